// Copies of objects that the game makes and throws away often. They are switched off instead of destroyed and used
// again.
#pragma once

#include <vector>

#include "engine/GameObject.h"

namespace Pendra::Pooling {

// The idle copies of one template. Those in use are their users'; whoever has one gives it back with RecycleOrDestroy.
class Pool : public Referable {
public:
    // Throws when the template is itself a copy from a pool.
    explicit Pool(Engine::GameObject& original, int startSize = 0);

    // A copy that is switched on: the one returned last, or a new one. It is on before it moves to its place.
    Engine::GameObject& Get();
    Engine::GameObject& Get(Engine::Transform& parent);  // it keeps its place in the world
    Engine::GameObject& Get(float3 position, quaternion rotation);

    // These concern idle copies only.
    void Clear();
    void DestroyInstance();
    void SetSize(int size);
    int Size() const;

    const Ref<Engine::GameObject>& Original() const { return original; }

    // Also for objects that come from no pool; they are destroyed.
    static void RecycleOrDestroy(Engine::GameObject& object);
    static void RecycleOrDestroy(Engine::Component& component) { RecycleOrDestroy(component.GameObject()); }

private:
    friend class Pooled;

    void AddInstance();
    void ForgetDestroyed();

    Ref<Engine::GameObject> original;
    std::vector<Ref<Engine::GameObject>> instances;  // the last is the next to be used
};

// Marks a copy and knows where it came from.
class Pooled : public Engine::Component {
public:
    // Once more for an idle copy changes nothing. Without its pool the copy is destroyed.
    void Recycle();

private:
    friend class Pool;

    Ref<Pooling::Pool> pool;
    bool isIdle = true;
};

}  // namespace Pendra::Pooling
