/*
 * Thins out the trees to measure their cost. Every second one goes, starting with the first, so of
 * five trees three are destroyed.
 */
#include "core/debugging/DebugOptimizationTests.h"

#include "engine/rendering/DetailGroup.h"

namespace Pendra::Debugging {

void DebugOptimizationTests::RemoveHalfTrees() {
    if (treesGameObject) {
        const auto trees = treesGameObject->GetComponentsInChildren<Engine::DetailGroup>();
        for (std::size_t i = 0; i < trees.size(); i += 2) {
            Destroy(trees[i]->GameObject());
        }
    }
}

}  // namespace Pendra::Debugging
