/*
 * Keeps the idle copies in a vector used as a stack: Get takes from its back and Recycle puts them
 * there. A copy in use is not in the vector; its Pooled component leads back to the pool. Idle
 * copies can be destroyed from outside and leave null entries, so these are erased before the back
 * is used.
 */
#include "core/pooling/Pool.h"

#include <stdexcept>
#include <utility>

#include "base/Text.h"

namespace Pendra::Pooling {

using Engine::GameObject;

Pool::Pool(GameObject& original, int startSize) : original(&original) {
    if (original.GetComponent<Pooled>()) {
        throw std::invalid_argument(Quoted(original.Path()) + " comes from a pool and can't be the template of one");
    }
    SetSize(startSize);
}

void Pool::AddInstance() {
    GameObject& copy = Instantiate(*original);
    copy.SetActive(false);
    copy.AddComponent<Pooled>().pool = this;
    instances.push_back(&copy);
}

// A scene that ends takes its idle copies with it.
void Pool::ForgetDestroyed() {
    std::erase(instances, nullptr);
}

GameObject& Pool::Get() {
    ForgetDestroyed();
    if (instances.empty()) {
        AddInstance();
    }
    GameObject& copy = *instances.back();
    instances.pop_back();
    // Without this Recycle would take the copy for idle and ignore its return.
    copy.GetComponent<Pooled>()->isIdle = false;
    copy.SetActive(true);
    return copy;
}

GameObject& Pool::Get(Engine::Transform& parent) {
    GameObject& copy = Get();
    copy.Transform().SetParent(&parent);
    return copy;
}

GameObject& Pool::Get(float3 position, quaternion rotation) {
    GameObject& copy = Get();
    copy.Transform().SetPositionAndRotation(position, rotation);
    return copy;
}

void Pool::Clear() {
    SetSize(0);
}

void Pool::DestroyInstance() {
    ForgetDestroyed();
    if (!instances.empty()) {
        Destroy(instances.back());
        instances.pop_back();
    }
}

void Pool::SetSize(int size) {
    ForgetDestroyed();
    while (Size() > size) {
        DestroyInstance();
    }
    while (Size() < size) {
        AddInstance();
    }
}

int Pool::Size() const {
    // Null entries are subtracted here, as a const function can't erase them.
    return static_cast<int>(instances.size() - std::ranges::count(instances, nullptr));
}

void Pool::RecycleOrDestroy(GameObject& object) {
    if (auto* pooled = object.GetComponent<Pooled>()) {
        pooled->Recycle();
    } else {
        Destroy(object);
    }
}

void Pooled::Recycle() {
    if (!pool) {
        Destroy(GameObject());
    } else if (!std::exchange(isIdle, true)) {
        Transform().SetParent(nullptr);
        pool->instances.push_back(&GameObject());
        GameObject().SetActive(false);
    }
}

}  // namespace Pendra::Pooling
