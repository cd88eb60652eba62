/*
 * Lets a sweep be asked for in either order of its two shapes, though a task is written for one
 * order only. A swapped call negates the offset on the way in, swaps the children that the filter
 * is asked about, and turns the hit back to the caller's view on the way out. The registry keeps
 * the table that leads from two shape types to their task.
 */
#include "physics/collision/SweepTask.h"

#include <utility>

namespace TorvekPhysics::CollisionDetection {

namespace {

// As seen from the other shape.
std::optional<SweepHit> Flip(std::optional<SweepHit> hit, float3 offsetB) {
    if (hit) {
        hit->Normal = -hit->Normal;
        // The task measured from B's body, which stands at `offsetB` from A's. With an offset of
        // {5, 0, 0}, a touch at {-1, 0, 0} from B lies at {4, 0, 0} from A.
        hit->Location += offsetB;
    }
    return hit;
}

class FlippedFilter final : public ISweepFilter {
public:
    explicit FlippedFilter(ISweepFilter& filter) : filter(filter) {}

    bool AllowTest(int childA, int childB) override { return filter.AllowTest(childB, childA); }

private:
    ISweepFilter& filter;
};

}  // namespace

std::optional<SweepHit> SweepTask::Sweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                         const SweepSettings& settings) const {
    if (a.Type == ShapeTypeIndexA) return PreorderedTypeSweep(a, b, offsetB, settings);
    return Flip(PreorderedTypeSweep(b, a, -offsetB, settings), offsetB);
}

std::optional<SweepHit> SweepTask::Sweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                         const SweepSettings& settings, ISweepFilter& filter,
                                         const SweepContext& context) const {
    if (a.Type == ShapeTypeIndexA) return PreorderedTypeSweep(a, b, offsetB, settings, filter, context);
    FlippedFilter flipped(filter);
    return Flip(PreorderedTypeSweep(b, a, -offsetB, settings, flipped, context), offsetB);
}

int SweepTaskRegistry::Register(std::unique_ptr<SweepTask> task) {
    const int index = int(tasks.size());
    const int a = task->ShapeTypeIndexA, b = task->ShapeTypeIndexB;
    // Must come before the entries are written, since the row width decides where they lie: types
    // 3 and 12 grow a table of 9 to 13 and go to 51 and 159.
    if (std::max(a, b) >= matrixSize) ResizeMatrix(std::max(a, b) + 1);
    topLevelMatrix[std::size_t(a * matrixSize + b)] = index;
    topLevelMatrix[std::size_t(b * matrixSize + a)] = index;
    tasks.push_back(std::move(task));
    return index;
}

void SweepTaskRegistry::ResizeMatrix(int newSize) {
    // GetTask turns -1 into null.
    std::vector<int> resized(std::size_t(newSize * newSize), -1);
    for (int a = 0; a < std::min(matrixSize, newSize); ++a) {
        for (int b = 0; b < std::min(matrixSize, newSize); ++b) {
            resized[std::size_t(a * newSize + b)] = topLevelMatrix[std::size_t(a * matrixSize + b)];
        }
    }
    topLevelMatrix = std::move(resized);
    matrixSize = newSize;
}

}  // namespace TorvekPhysics::CollisionDetection
