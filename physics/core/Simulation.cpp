/*
 * Wires the parts of a physics world together and drives them through a step. The constructor
 * hands the parts references to one another, and Create adds the pose integrator and the narrow
 * phase afterwards, so the stages may run only on a simulation made by Create. A step integrates
 * bodies, looks for collisions and then solves constraints, so that velocities solved in one step
 * move the bodies in the next. Ray casts run from the broad phase's leaves through pose and shape
 * lookup to the caller's handler.
 */
#include "physics/core/Simulation.h"

#include "physics/core/DefaultTypes.h"

namespace TorvekPhysics {

void PositionFirstTimestepper::Timestep(Simulation& simulation, float dt, IThreadDispatcher* threadDispatcher) {
    const auto call = [&](const std::vector<TimestepperStageHandler>& handlers) {
        for (const TimestepperStageHandler& handler : handlers) handler(dt, threadDispatcher);
    };
    // With the flag off, the Slept handlers aren't called either, while the other three lists run
    // in every step.
    if (shouldSleep) {
        simulation.Sleep();
        call(Slept);
    }
    simulation.IntegrateBodiesAndUpdateBoundingBoxes(dt, threadDispatcher);
    call(BeforeCollisionDetection);
    simulation.CollisionDetection(dt, threadDispatcher);
    call(CollisionsDetected);
    simulation.Solve(dt, threadDispatcher);
    call(ConstraintsSolved);
    simulation.IncrementallyOptimizeDataStructures();
}

// Parts are built in the order of their declaration in the class, and each takes references to
// parts before it, so moving a member there can hand out a reference to something not yet built.
// With the default sizes the broad phase gets capacities of 4096 and 4096 + 4096 = 8192.
Simulation::Simulation(TorvekPhysics::BufferPool& bufferPool, const SimulationAllocationSizes& sizes,
                       int solverIterationCount, int solverFallbackBatchThreshold,
                       std::unique_ptr<ITimestepper> timestepper)
    : BufferPool(bufferPool),
      Shapes(bufferPool, sizes.ShapesPerType),
      BroadPhase(bufferPool, sizes.Bodies, sizes.Bodies + sizes.Statics),
      Bodies(bufferPool, Shapes, BroadPhase, sizes.Bodies, sizes.Islands, sizes.ConstraintCountPerBodyEstimate),
      Statics(bufferPool, Shapes, Bodies, BroadPhase, sizes.Statics),
      Solver(Bodies, bufferPool, solverIterationCount, solverFallbackBatchThreshold, sizes.Constraints, sizes.Islands,
             sizes.ConstraintsPerTypeBatch),
      PairCache(bufferPool, 2048),
      Sleeper(Bodies, Solver, BroadPhase, PairCache),
      Awakener(Bodies, Statics, Solver, BroadPhase, PairCache, Sleeper),
      BodyLayoutOptimizer(Bodies, Solver, 0.005f),
      ConstraintLayoutOptimizer(Bodies, Solver, 0.044f),
      SolverBatchCompressor(Solver, Bodies, 0.01f, 0.0005f),
      Timestepper(timestepper ? std::move(timestepper) : std::make_unique<PositionFirstTimestepper>()),
      collisionTaskRegistry(DefaultTypes::CreateDefaultCollisionTaskRegistry()),
      sweepTaskRegistry(DefaultTypes::CreateDefaultSweepTaskRegistry()) {
    // Bodies is built before these three, so it can only learn of them here.
    Bodies.Initialize(Solver, &Awakener, &Sleeper);
    DefaultTypes::RegisterDefaults(Solver);
}

// Clear has to come first, as it still works on the buffers that the Dispose calls then give back
// to the pool.
Simulation::~Simulation() {
    Clear();
    Solver.Dispose();
    BroadPhase.Dispose();
    if (NarrowPhase) NarrowPhase->Dispose();
    PairCache.Dispose();
    Sleeper.Dispose();
    Bodies.Dispose();
    Statics.Dispose();
    Shapes.Dispose();
}

// With less to do, handing out work takes longer than doing it.
IThreadDispatcher* Simulation::WorkersFor(IThreadDispatcher* threadDispatcher) const {
    // With 99 active bodies the stage gets null and stays on the calling thread; with 100 it gets
    // the dispatcher. The broad phase update and the solver are handed the dispatcher whatever the
    // count.
    constexpr int leastBodies = 100;
    return Bodies.ActiveSet().Count < leastBodies ? nullptr : threadDispatcher;
}

void Simulation::IntegrateBodiesAndUpdateBoundingBoxes(float dt, IThreadDispatcher* threadDispatcher) {
    NarrowPhase->HoldBodies(dt);
    PoseIntegrator->IntegrateBodiesAndUpdateBoundingBoxes(dt, WorkersFor(threadDispatcher));
}

void Simulation::CollisionDetection(float dt, IThreadDispatcher* threadDispatcher) {
    BroadPhase.Update(threadDispatcher);
    NarrowPhase->DispatchOverlaps(dt, WorkersFor(threadDispatcher));
    // Looks at the dispatcher that was passed in, not at what WorkersFor made of it, so a small
    // world with a dispatcher still flushes deterministically. Without a dispatcher there are no
    // workers whose order could matter.
    NarrowPhase->Flush(Deterministic && threadDispatcher);
}

void Simulation::Solve(float dt, IThreadDispatcher* threadDispatcher) {
    Solver.Solve(dt, threadDispatcher);
}

void Simulation::IncrementallyOptimizeDataStructures() {
    BodyLayoutOptimizer.IncrementalOptimize();
    ConstraintLayoutOptimizer.Update(BufferPool);
    SolverBatchCompressor.Compress();
}

void Simulation::RayCast(float3 origin, float3 direction, float maximumT, IRayHitHandler& hitHandler, int id) const {
    struct Dispatcher final : IShapeRayHitHandler {
        Dispatcher(const TorvekPhysics::Simulation& simulation, IRayHitHandler& hitHandler)
            : simulation(simulation), hitHandler(hitHandler) {}

        void RayTest(CollidableReference reference, const RayData& ray, float& maximumT) {
            if (!hitHandler.AllowTest(reference)) return;
            // Shapes report a hit with a child index only, so the collidable is kept here for
            // OnRayHit to pass on. It has to be set before the shape is tested.
            collidable = reference;
            const auto [pose, shape] = simulation.GetPoseAndShape(reference);
            simulation.Shapes[shape.Type()].RayTest(shape.Index(), pose, ray, maximumT, *this);
        }
        void OnRayHit(const RayData& ray, float& maximumT, float t, float3 normal, int childIndex) override {
            hitHandler.OnRayHit(ray, maximumT, t, normal, collidable, childIndex);
        }

        const TorvekPhysics::Simulation& simulation;
        IRayHitHandler& hitHandler;
        CollidableReference collidable{};
    };
    Dispatcher dispatcher(*this, hitHandler);
    BroadPhase.RayCast(origin, direction, maximumT, dispatcher, id);
}

// Bodies and statics number their handles separately: body 5 and static 5 are different things,
// and mobility picks the table. A body's location also names its set, so sleeping bodies are found
// too. The handle must belong to something present, as nothing is checked here.
Simulation::PoseAndShape Simulation::GetPoseAndShape(CollidableReference reference) const {
    if (reference.Mobility() == CollidableMobility::Static) {
        const int index = Statics.HandleToIndex[reference.RawHandleValue()];
        return {Statics.Poses[index], Statics.Collidables[index].Shape};
    }
    const BodyLocation location = Bodies.HandleToLocation[reference.RawHandleValue()];
    const BodySet& set = Bodies.Sets[location.SetIndex];
    return {set.Poses[location.Index], set.Collidables[location.Index].Shape};
}

void Simulation::Clear() {
    // Null when Create fails before the narrow phase is made, since the destructor then runs on
    // the half-built simulation and comes through here.
    if (NarrowPhase) NarrowPhase->ForgetContacts();
    Solver.Clear();
    Bodies.Clear();
    Statics.Clear();
    Shapes.Clear();
    BroadPhase.Clear();
    PairCache.Clear();
    Sleeper.Clear();
    BodyLayoutOptimizer.Restart();
    ConstraintLayoutOptimizer.Restart();
    SolverBatchCompressor.Restart();
}

}  // namespace TorvekPhysics
