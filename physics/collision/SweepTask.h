// When do two shapes first touch that move and turn with constant velocities? A sweep task answers for two types of
// shapes, and the registry knows the task for each two types.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "physics/core/BodyTypes.h"
#include "physics/math/BufferPool.h"

namespace TorvekPhysics {
class Shapes;
}

namespace TorvekPhysics::CollisionDetection {

class SweepTaskRegistry;

// A shape on its way. It stands at a pose of its own within its body, as the children of compounds and meshes do.
struct SweptShape {
    int Type = 0;
    const void* Data = nullptr;
    quaternion Orientation{};  // of the body, at time 0
    BodyVelocity Velocity{};
    RigidPose LocalPose{};
};

struct SweepSettings {
    float MaximumT = 0;              // seconds; the sweep starts at 0
    float MinimumProgression = 0;    // the least time that a sample is taken to speak for
    float ConvergenceThreshold = 0;  // how close T0 and T1 should come
    int MaximumIterationCount = 25;
};

struct SweepHit {
    float T0 = 0, T1 = 0;  // apart up to T0, in touch by T1
    float3 Location{};     // measured from where A's body stands at time 0
    float3 Normal{};       // of unit length, from B towards A
};

// Which children of the two may touch; a convex shape is its own child 0.
class ISweepFilter {
public:
    virtual bool AllowTest(int childA, int childB) = 0;

protected:
    ~ISweepFilter() = default;
};

// What tasks with children need besides.
struct SweepContext {
    const TorvekPhysics::Shapes& Shapes;
    const SweepTaskRegistry& SweepTasks;
    TorvekUtilities::Memory::BufferPool& Pool;
};

// Tasks keep no state, so one may serve several workers at the same time.
class SweepTask {
public:
    virtual ~SweepTask() = default;

    const int ShapeTypeIndexA, ShapeTypeIndexB;

    // In either order. `offsetB` leads from A's body to B's. Without a filter, and for convex shapes only.
    std::optional<SweepHit> Sweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                  const SweepSettings& settings) const;
    std::optional<SweepHit> Sweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                  const SweepSettings& settings, ISweepFilter& filter,
                                  const SweepContext& context) const;

protected:
    SweepTask(int shapeTypeIndexA, int shapeTypeIndexB)
        : ShapeTypeIndexA(shapeTypeIndexA), ShapeTypeIndexB(shapeTypeIndexB) {}

    // Both get the shapes in the task's own order.
    virtual std::optional<SweepHit> PreorderedTypeSweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                                        const SweepSettings& settings) const = 0;
    virtual std::optional<SweepHit> PreorderedTypeSweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                                        const SweepSettings& settings, ISweepFilter& filter,
                                                        const SweepContext& context) const = 0;
};

// Filled while a simulation is set up, then only read.
class SweepTaskRegistry {
public:
    explicit SweepTaskRegistry(int initialShapeCount) { ResizeMatrix(initialShapeCount); }

    // Returns the task's index. A later task for the same types takes their place.
    int Register(std::unique_ptr<SweepTask> task);
    void ResizeMatrix(int newSize);

    // Null where no task sweeps these types.
    const SweepTask* GetTask(int topLevelTypeA, int topLevelTypeB) const {
        if (topLevelTypeA >= matrixSize || topLevelTypeB >= matrixSize) return nullptr;
        const int index = topLevelMatrix[std::size_t(topLevelTypeA * matrixSize + topLevelTypeB)];
        return index < 0 ? nullptr : tasks[std::size_t(index)].get();
    }

private:
    std::vector<std::unique_ptr<SweepTask>> tasks;
    std::vector<int> topLevelMatrix;  // row by row, symmetric
    int matrixSize = 0;
};

}  // namespace TorvekPhysics::CollisionDetection
