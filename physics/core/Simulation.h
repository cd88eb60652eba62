// A physics world: owns all its parts and moves them on, one step at a time.
#pragma once

#include <functional>

#include "physics/collision/NarrowPhase.h"
#include "physics/collision/Shapes.h"
#include "physics/core/BatchCompressor.h"
#include "physics/core/BodyLayoutOptimizer.h"
#include "physics/core/ConstraintLayoutOptimizer.h"
#include "physics/core/IslandAwakener.h"
#include "physics/core/IslandSleeper.h"
#include "physics/core/PoseIntegrator.h"
#include "physics/core/Solver.h"
#include "physics/core/Statics.h"

namespace TorvekPhysics {

// First capacities; everything grows as needed.
struct SimulationAllocationSizes {
    int Bodies = 4096;
    int Statics = 4096;
    int Islands = 0;
    int ShapesPerType = 128;
    int Constraints = 16384;
    int ConstraintsPerTypeBatch = 256;
    int ConstraintCountPerBodyEstimate = 8;
};

// The order of a step's stages.
class ITimestepper {
public:
    virtual ~ITimestepper() = default;
    virtual void Timestep(Simulation& simulation, float dt, IThreadDispatcher* threadDispatcher) = 0;
};

// Bodies move with the velocities of the last step before contacts are sought. Handlers are called after their stage,
// in the order in which they were added.
class PositionFirstTimestepper final : public ITimestepper {
public:
    using TimestepperStageHandler = std::function<void(float dt, IThreadDispatcher* threadDispatcher)>;

    // Whether resting bodies fall asleep.
    bool shouldSleep = false;
    std::vector<TimestepperStageHandler> Slept, BeforeCollisionDetection, CollisionsDetected, ConstraintsSolved;

    void Timestep(Simulation& simulation, float dt, IThreadDispatcher* threadDispatcher) override;
};

class IRayHitHandler {
public:
    virtual bool AllowTest(CollidableReference collidable) = 0;
    // Lowering maximumT shortens the ray for what is still to come. The child is that of a compound or a mesh.
    virtual void OnRayHit(const RayData& ray, float& maximumT, float t, float3 normal, CollidableReference collidable,
                          int childIndex) = 0;

protected:
    ~IRayHitHandler() = default;
};

class Simulation {
public:
    // All memory comes from the pool, which outlives the simulation and gets everything back from it. Without a
    // timestepper the simulation makes a PositionFirstTimestepper.
    template <INarrowPhaseCallbacks NarrowPhaseCallbacks, IPoseIntegratorCallbacks PoseIntegratorCallbacks>
    static std::unique_ptr<Simulation> Create(BufferPool& bufferPool, const NarrowPhaseCallbacks& narrowPhaseCallbacks,
                                              const PoseIntegratorCallbacks& poseIntegratorCallbacks,
                                              std::unique_ptr<ITimestepper> timestepper, int solverIterationCount,
                                              int solverFallbackBatchThreshold,
                                              const SimulationAllocationSizes& initialAllocationSizes = {});
    ~Simulation();
    Simulation(const Simulation&) = delete;
    Simulation& operator=(const Simulation&) = delete;

    TorvekPhysics::BufferPool& BufferPool;
    TorvekPhysics::Shapes Shapes;
    TorvekPhysics::BroadPhase BroadPhase;
    TorvekPhysics::Bodies Bodies;
    TorvekPhysics::Statics Statics;
    TorvekPhysics::Solver Solver;
    TorvekPhysics::PairCache PairCache;
    IslandSleeper Sleeper;
    IslandAwakener Awakener;
    TorvekPhysics::BodyLayoutOptimizer BodyLayoutOptimizer;
    TorvekPhysics::ConstraintLayoutOptimizer ConstraintLayoutOptimizer;
    BatchCompressor SolverBatchCompressor;
    std::unique_ptr<IPoseIntegrator> PoseIntegrator;
    std::unique_ptr<INarrowPhase> NarrowPhase;
    std::unique_ptr<ITimestepper> Timestepper;
    // With several workers, results don't depend on which of them did what.
    bool Deterministic = false;

    void Timestep(float dt, IThreadDispatcher* threadDispatcher = nullptr) {
        Timestepper->Timestep(*this, dt, threadDispatcher);
    }

    // The stages, for timesteppers.
    void Sleep() { Sleeper.Update(); }
    void IntegrateBodiesAndUpdateBoundingBoxes(float dt, IThreadDispatcher* threadDispatcher);
    void CollisionDetection(float dt, IThreadDispatcher* threadDispatcher);
    void Solve(float dt, IThreadDispatcher* threadDispatcher);
    // Keeps memory in good order, a little in each step.
    void IncrementallyOptimizeDataStructures();

    void RayCast(float3 origin, float3 direction, float maximumT, IRayHitHandler& hitHandler, int id = 0) const;

    struct PoseAndShape {
        const RigidPose& Pose;  // valid until a body or static is added
        TypedIndex Shape;
    };
    PoseAndShape GetPoseAndShape(CollidableReference reference) const;

    // Forgets everything but keeps the memory.
    void Clear();

private:
    Simulation(TorvekPhysics::BufferPool& bufferPool, const SimulationAllocationSizes& sizes, int solverIterationCount,
               int solverFallbackBatchThreshold, std::unique_ptr<ITimestepper> timestepper);
    IThreadDispatcher* WorkersFor(IThreadDispatcher* threadDispatcher) const;

    const TorvekPhysics::CollisionDetection::CollisionTaskRegistry collisionTaskRegistry;
    const TorvekPhysics::CollisionDetection::SweepTaskRegistry sweepTaskRegistry;
};

template <INarrowPhaseCallbacks NarrowPhaseCallbacks, IPoseIntegratorCallbacks PoseIntegratorCallbacks>
std::unique_ptr<Simulation> Simulation::Create(TorvekPhysics::BufferPool& bufferPool,
                                               const NarrowPhaseCallbacks& narrowPhaseCallbacks,
                                               const PoseIntegratorCallbacks& poseIntegratorCallbacks,
                                               std::unique_ptr<ITimestepper> timestepper, int solverIterationCount,
                                               int solverFallbackBatchThreshold,
                                               const SimulationAllocationSizes& initialAllocationSizes) {
    std::unique_ptr<Simulation> simulation(new Simulation(bufferPool, initialAllocationSizes, solverIterationCount,
                                                          solverFallbackBatchThreshold, std::move(timestepper)));
    simulation->PoseIntegrator = std::make_unique<TorvekPhysics::PoseIntegrator<PoseIntegratorCallbacks>>(
        simulation->Bodies, simulation->Shapes, simulation->BroadPhase, poseIntegratorCallbacks);
    simulation->NarrowPhase = std::make_unique<TorvekPhysics::NarrowPhase<NarrowPhaseCallbacks>>(
        *simulation,
        NarrowPhaseParts{simulation->Bodies, simulation->Statics, simulation->Shapes, simulation->BroadPhase,
                         simulation->Solver, simulation->PairCache, simulation->Awakener,
                         simulation->collisionTaskRegistry, simulation->sweepTaskRegistry},
        narrowPhaseCallbacks);
    return simulation;
}

}  // namespace TorvekPhysics
