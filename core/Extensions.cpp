/*
 * Finds transforms by name, either level by level or one whole branch after another.
 */
#include "core/Extensions.h"

#include "engine/Transform.h"

namespace Pendra::Utilities {

Engine::Transform* FindChildBreadthFirst(Engine::Transform& parent, std::string_view name) {
    std::vector<Engine::Transform*> found{&parent};
    // The list doubles as the queue. It is walked by index because the insert below may move its
    // elements, which would invalidate iterators.
    for (std::size_t i = 0; i < found.size(); ++i) {
        if (found[i]->Name() == name) {
            return found[i];
        }
        const auto children = found[i]->Children();
        // Children join at the end, so a whole level is checked before the next.
        found.insert(found.end(), children.begin(), children.end());
    }
    return nullptr;
}

Engine::Transform* FindChildDepthFirst(const Engine::Transform& parent, std::string_view name) {
    for (int i = 0; i < parent.ChildCount(); ++i) {
        if (Engine::Transform* found = parent.Child(i).FindInTree(name)) {
            return found;
        }
    }
    return nullptr;
}

}  // namespace Pendra::Utilities
