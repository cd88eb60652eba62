/*
 * Drives the constraint solver directly, with bodies that have no shapes and contacts made by hand
 * through SolverWorld::Touch. The solver spreads constraints over batches in which no body occurs
 * twice; what finds no place below the threshold goes into one fallback batch. The tests cover
 * that placement, removal, bodies moving in memory, solving with and without threads, and the
 * helpers that rearrange constraints. ExpectConsistent checks the links between bodies and
 * constraints after such changes.
 */
#include "physics/core/Solver.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/Shapes.h"
#include "physics/constraints/ContactConstraints.h"
#include "physics/core/BatchCompressor.h"
#include "physics/core/Bodies.h"
#include "physics/core/ConstraintLayoutOptimizer.h"
#include "physics/core/ThreadDispatcher.h"

namespace TorvekPhysics {
namespace {

using Constraints::SpringSettings;
using Constraints::Contact::Contact1;
using Constraints::Contact::Contact1OneBody;
using Constraints::Contact::Contact2;

// Bodies without shapes, and the solver that holds them together.
struct SolverWorld {
    BufferPool pool;
    Shapes shapes{pool, 1};
    BroadPhase broadPhase{pool, 1, 1};
    Bodies bodies{pool, shapes, broadPhase, 16, 0, 4};
    Solver solver;

    SolverWorld(int bodyCount, int fallbackBatchThreshold, int iterationCount = 8)
        : solver(bodies, pool, iterationCount, fallbackBatchThreshold, 16, 0, 4) {
        bodies.Initialize(solver, nullptr, nullptr);
        solver.Register<Contact1OneBody>();
        solver.Register<Contact1>();
        solver.Register<Contact2>();
        BodyInertia inertia;
        inertia.InverseMass = 1;
        // The inverse inertia of a unit cube of mass 1, whose moment is 1/6 about each axis.
        inertia.InverseInertiaTensor = {6, 0, 6, 0, 0, 6};
        bodies.EnsureCapacity(bodyCount);
        for (int i = 0; i < bodyCount; ++i) {
            bodies.Add(BodyDescription::CreateDynamic({}, inertia, {}, {}));
            bodies.Inertias[i] = inertia;
        }
    }
    ~SolverWorld() {
        solver.Dispose();
        bodies.Dispose();
    }

    BodyVelocity& Velocity(int body) { return bodies.ActiveSet().Velocities[body]; }

    ConstraintHandle Touch(int a, int b, float3 normal = {0, 1, 0}) {
        Contact1 contact;
        // For the contact, body a lies on the side the normal points to, one unit from b, with the
        // contact halfway. Touch(1, 0) with the default normal thus puts body 1 on top of body 0.
        contact.CopyManifoldWideProperties(normal * -1.0f, normal, {0.5f, 2, SpringSettings(30, 1)});
        contact.Contacts[0] = {normal * -0.5f, 0.001f};
        const BodyHandle handles[2] = {{a}, {b}};
        return solver.Add(handles, contact);
    }
    int BatchOf(ConstraintHandle handle) { return solver.HandleToConstraint[handle.Value].BatchIndex; }

    // Every constraint lies where its location says, and holds the bodies that list it.
    void ExpectConsistent() {
        // Starts from each body's own list and checks three links: handle to slot and back, slot
        // to body, and body to the batch's set of occupied bodies.
        for (int body = 0; body < bodies.ActiveSet().Count; ++body) {
            for (const BodyConstraintReference& reference : bodies.ActiveSet().Constraints[body]) {
                const ConstraintHandle handle = reference.ConnectingConstraintHandle;
                const ConstraintReference slot = solver.GetConstraintReference(handle);
                EXPECT_EQ(slot.TypeBatch().IndexToHandle[slot.IndexInTypeBatch], handle);
                int connected[4];
                solver.EnumerateConnectedBodies(handle, connected);
                EXPECT_EQ(connected[reference.BodyIndexInConstraint], body);
                if (BatchOf(handle) < solver.FallbackBatchThreshold()) {
                    // The set holds handles, not indices, and the two part once bodies are
                    // swapped. The fallback batch is left out because a body may occur in it more
                    // than once.
                    const int value = bodies.ActiveSet().IndexToHandle[body].Value;
                    EXPECT_TRUE(solver.batchReferencedHandles[BatchOf(handle)].Contains(value));
                }
            }
        }
    }
};

TEST(Solver, PutsConstraintsWhereTheirBodiesAreFree) {
    SolverWorld world(4, 2);
    // Each row is two bodies and the expected batch. With a threshold of 2, batches 0 and 1 are
    // exclusive and 2 is the fallback: {2, 3} still fits into batch 0 beside {0, 1}, but {1, 3}
    // finds body 1 taken in both and falls back.
    const int pairs[][3] = {{0, 1, 0}, {1, 2, 1}, {2, 3, 0}, {1, 3, 2}, {0, 2, 2}};
    for (const auto& [a, b, batch] : pairs) EXPECT_EQ(world.BatchOf(world.Touch(a, b)), batch);
    EXPECT_TRUE(world.solver.FallbackExists());
    EXPECT_EQ(world.solver.ActiveSet().Fallback.BodyCount(), 4);
    world.ExpectConsistent();
}

TEST(Solver, DropsEmptyBatchesFromTheEndOnly) {
    SolverWorld world(4, 8);
    const ConstraintHandle first = world.Touch(0, 1), second = world.Touch(0, 1), third = world.Touch(0, 1);
    // Batch 1 is now empty but stays, as dropping it would shift the index of batch 2. Once the
    // third constraint goes, both empty batches go with it.
    world.solver.Remove(second);
    EXPECT_EQ(world.solver.ActiveSet().Batches.Count, 3);
    world.solver.Remove(third);
    EXPECT_EQ(world.solver.ActiveSet().Batches.Count, 1);
    EXPECT_EQ(world.solver.batchReferencedHandles.Count, 1);
    world.solver.Remove(first);
    EXPECT_EQ(world.solver.ActiveSet().Batches.Count, 0);
}

TEST(Solver, ForgetsFallbackBodiesWithTheirLastConstraint) {
    SolverWorld world(3, 0);
    const ConstraintHandle first = world.Touch(0, 1), second = world.Touch(1, 2);
    // With threshold 0 all constraints are in the fallback batch. The scale of a body is its
    // number of constraints there, 2 for the one in the middle.
    EXPECT_EQ(world.solver.ActiveSet().Fallback.GetJacobiScaleForBody(1), 2);
    world.solver.Remove(first);
    EXPECT_EQ(world.solver.ActiveSet().Fallback.BodyCount(), 2);
    world.solver.Remove(second);
    EXPECT_EQ(world.solver.ActiveSet().Fallback.BodyCount(), 0);
    EXPECT_FALSE(world.solver.ActiveSet().Fallback.bodyConstraintReferences.Keys.Allocated());
}

// Claims type id 4, which Contact1 already has, and borrows that type's layout and loops, so that
// the processor is otherwise complete.
struct Impostor {
    static constexpr std::string_view Name = "Impostor";
    static const Constraints::TypeProcessor& TypeProcessor() {
        static const Constraints::TypeProcessor& real = Contact1::TypeProcessor();
        static const Constraints::TypeProcessor impostor("Impostor", 4, real.Layout(), real.Loops({}), real.Loops({}));
        return impostor;
    }
};

TEST(Solver, RefusesASecondTypeForOneId) {
    SolverWorld world(1, 1);
    world.solver.Register<Contact1>();
    try {
        world.solver.Register<Impostor>();
        FAIL();
    } catch (const std::invalid_argument& error) {
        EXPECT_STREQ(error.what(),
                     "Type processor Contact1TypeProcessor has already been registered for this description's type id "
                     "(Impostor, 4). Cannot register two types with the same type id.");
    }
}

TEST(Solver, FollowsBodiesThatMoveInMemory) {
    SolverWorld world(6, 1);
    world.Touch(5, 0);
    world.Touch(5, 1);  // in the fallback batch, as the next
    world.Touch(2, 5);
    world.Touch(2, 3);
    const auto swap = [&](int a, int b) {
        // The solver is told first, while the bodies' data still lies at the old indices.
        world.solver.UpdateForBodyMemorySwap(a, b);
        world.bodies.ActiveSet().Swap(a, b, world.bodies.HandleToLocation);
    };
    // These two bodies share a constraint, so both of its references change at once. The later
    // swaps take bodies from different batches and, with 4, one that has no constraints.
    swap(5, 2);
    world.ExpectConsistent();
    swap(0, 1);
    world.ExpectConsistent();
    swap(2, 4);
    world.ExpectConsistent();
    EXPECT_EQ(world.solver.ActiveSet().Fallback.GetJacobiScaleForBody(4), 2);  // once body 5
}

// A body in the middle is pressed from both sides; the contacts' springs give way a little.
TEST(Solver, StopsBodiesWithAndWithoutFallback) {
    // Threshold 0 puts both contacts into the fallback batch, 8 puts them into batches 0 and 1.
    // The masses are equal and the momenta 1, 0 and -1 add up to nothing, so all three must end at
    // rest.
    for (const int threshold : {0, 8}) {
        SolverWorld world(3, threshold, 60);
        world.Touch(1, 0);
        world.Touch(2, 1);
        world.Velocity(0).Linear = {0, 1, 0};
        world.Velocity(2).Linear = {0, -1, 0};
        world.solver.Solve(1.0f / 60);
        for (int body = 0; body < 3; ++body) EXPECT_NEAR(world.Velocity(body).Linear.y, 0, 0.15f) << threshold;
    }
}

// Random contacts between 400 bodies, more than the synchronized batches take.
std::vector<BodyVelocity> SolveCrowd(IThreadDispatcher* dispatcher, int threshold) {
    SolverWorld world(400, threshold);
    std::mt19937 random(5);
    std::uniform_real_distribution<float> speed(-1, 1);
    for (int i = 0; i < 400; ++i) world.Velocity(i).Linear = {speed(random), speed(random), speed(random)};
    // About 7.5 contacts for each body. Four batches can hold at most 4 * 200 = 800 of them, so
    // with threshold 4 the rest goes into the fallback batch.
    for (int i = 0; i < 1500; ++i) {
        const int a = int(random() % 400), b = int(random() % 400);
        const float3 normal = Normalize(float3{speed(random), speed(random), speed(random)});
        if (a != b) world.Touch(a, b, normal);
    }
    for (int step = 0; step < 3; ++step) world.solver.Solve(1.0f / 60, dispatcher);
    const auto& velocities = world.bodies.ActiveSet().Velocities;
    return {velocities.begin(), velocities.begin() + 400};
}

TEST(Solver, GivesTheSameBitsWithAnyNumberOfWorkers) {
    for (const int threshold : {4, 64}) {
        const std::vector<BodyVelocity> expected = SolveCrowd(nullptr, threshold);
        for (const int workers : {2, 5}) {
            Pendra::Physics::GolfThreadDispatcher dispatcher(workers);
            const std::vector<BodyVelocity> velocities = SolveCrowd(&dispatcher, threshold);
            // Compares bytes, since == would let 0 pass for -0.
            EXPECT_EQ(std::memcmp(velocities.data(), expected.data(), expected.size() * sizeof(BodyVelocity)), 0);
        }
    }
}

TEST(BatchCompressor, MovesConstraintsIntoFreedBatches) {
    SolverWorld world(40, 4);
    std::vector<ConstraintHandle> low;
    // Twenty separate pairs share batch 0. Each further copy needs a batch of its own, so the
    // copies fill 1, 2, 3 and the fallback batch, and removing low leaves batch 0 empty at the
    // front.
    for (int i = 0; i < 20; ++i) low.push_back(world.Touch(2 * i, 2 * i + 1));
    std::vector<ConstraintHandle> high;
    for (int copy = 0; copy < 4; ++copy) {  // the last of them in the fallback batch
        for (int i = 0; i < 20; ++i) high.push_back(world.Touch(2 * i, 2 * i + 1));
    }
    EXPECT_TRUE(world.solver.FallbackExists());
    for (const ConstraintHandle handle : low) world.solver.Remove(handle);

    BatchCompressor compressor(world.solver, world.bodies, 0.5f, 0.25f);
    for (int step = 0; step < 200; ++step) compressor.Compress();
    world.ExpectConsistent();
    EXPECT_EQ(world.solver.ActiveSet().Batches.Count, 4);
    EXPECT_THROW(compressor.SetTargetCandidateFraction(1.5f), std::invalid_argument);
}

TEST(ConstraintLayoutOptimizer, SortsConstraintsByTheirLowestBody) {
    SolverWorld world(200, 8);
    std::vector<int> order(100);
    for (int i = 0; i < 100; ++i) order[std::size_t(i)] = i;
    std::shuffle(order.begin(), order.end(), std::mt19937(1));
    // The lower body comes second, so connected[1] below is the lowest body of a constraint; once
    // sorted, slot i must hold the pair 2i and 2i + 1. No two pairs share a body, so all lie in
    // one type batch.
    for (const int i : order) world.Touch(2 * i + 1, 2 * i);

    ConstraintLayoutOptimizer optimizer(world.bodies, world.solver, 0.2f);
    for (int step = 0; step < 100; ++step) optimizer.Update(world.pool);
    world.ExpectConsistent();
    const TypeBatch& typeBatch = world.solver.ActiveSet().Batches[0].TypeBatches[0];
    for (int i = 0; i < 100; ++i) {
        int connected[4];
        Contact1::TypeProcessor().EnumerateConnectedBodyIndices(typeBatch, i, connected);
        EXPECT_EQ(connected[1], 2 * i);
    }
}

}  // namespace
}  // namespace TorvekPhysics
