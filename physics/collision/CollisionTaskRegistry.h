// Which task tests two shapes of given types, and how it wants its pairs.
#pragma once

#include <memory>
#include <vector>

#include "physics/collision/PairRecords.h"
#include "physics/collision/UntypedList.h"

namespace TorvekPhysics::CollisionDetection {

class CollisionBatcher;

// Tests all pairs of a batch at once. Tasks keep no state, so one may serve several workers at the same time.
class CollisionTask {
public:
    virtual ~CollisionTask() = default;

    // The batch holds at most `BatchSize` records of the task's pair type; the results go to the batcher.
    virtual void ExecuteBatch(const UntypedList& batch, CollisionBatcher& batcher) const = 0;

    int BatchSize = 0;
    int ShapeTypeIndexA = -1, ShapeTypeIndexB = -1;
    bool SubtaskGenerator = false;  // makes pairs of children, which go back into the batcher
    CollisionTaskPairType PairType = CollisionTaskPairType::StandardPair;
};

struct CollisionTaskReference {
    std::int32_t TaskIndex = -1;  // -1 where no task tests these types
    std::int32_t BatchSize = 0;
    std::int32_t ExpectedFirstTypeId = 0;
    CollisionTaskPairType PairType = CollisionTaskPairType::StandardPair;

    bool operator==(const CollisionTaskReference&) const = default;
};

class CollisionTaskRegistry {
public:
    explicit CollisionTaskRegistry(int initialShapeCount) { ResizeMatrix(initialShapeCount); }

    // Returns the task's index. Tasks that make subtasks go first and move the others up, so that one pass over the
    // batches in their order also tests what they made. A later task for the same types takes their place.
    int Register(std::unique_ptr<CollisionTask> task);

    void ResizeMatrix(int newSize);
    const CollisionTaskReference& GetTaskReference(int typeA, int typeB) const {
        return topLevelMatrix[std::size_t(typeA * matrixSize + typeB)];
    }

    const CollisionTask& operator[](int taskIndex) const { return *tasks[std::size_t(taskIndex)]; }
    int Count() const { return int(tasks.size()); }

private:
    std::vector<std::unique_ptr<CollisionTask>> tasks;
    std::vector<CollisionTaskReference> topLevelMatrix;  // row by row, symmetric
    int matrixSize = 0;
};

}  // namespace TorvekPhysics::CollisionDetection
