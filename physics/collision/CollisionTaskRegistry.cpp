/*
 * Keeps the tasks in the order in which their batches are flushed, and a square table that leads
 * from two shape types to a task. The table stores task indices, so putting a task in front has to
 * correct them.
 */
#include "physics/collision/CollisionTaskRegistry.h"

namespace TorvekPhysics::CollisionDetection {

int CollisionTaskRegistry::Register(std::unique_ptr<CollisionTask> task) {
    const int index = task->SubtaskGenerator ? 0 : Count();
    // A task put at 0 turns stored indices 0 and 1 into 1 and 2. Empty entries stay -1, as the new
    // index is never negative.
    for (auto& reference : topLevelMatrix) {
        if (reference.TaskIndex >= index) ++reference.TaskIndex;
    }
    const auto& added = **tasks.insert(tasks.begin() + index, std::move(task));

    const int a = added.ShapeTypeIndexA, b = added.ShapeTypeIndexB;
    // Without shape types a task is reached only by its index.
    if (a < 0 && b < 0) return index;
    if (std::max(a, b) >= matrixSize) ResizeMatrix(std::max(a, b) + 1);
    const CollisionTaskReference reference{index, added.BatchSize, a, added.PairType};
    topLevelMatrix[std::size_t(a * matrixSize + b)] = reference;
    topLevelMatrix[std::size_t(b * matrixSize + a)] = reference;
    return index;
}

// Entries move because the row length changes: from size 2 to 3, types (1, 0) go from place 2 to
// 3.
void CollisionTaskRegistry::ResizeMatrix(int newSize) {
    std::vector<CollisionTaskReference> resized(std::size_t(newSize * newSize));
    for (int a = 0; a < std::min(matrixSize, newSize); ++a) {
        for (int b = 0; b < std::min(matrixSize, newSize); ++b) {
            resized[std::size_t(a * newSize + b)] = GetTaskReference(a, b);
        }
    }
    topLevelMatrix = std::move(resized);
    matrixSize = newSize;
}

}  // namespace TorvekPhysics::CollisionDetection
