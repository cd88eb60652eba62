// A small world for tests: everything may touch, gravity pulls down, nothing sleeps unless allowed to.
#pragma once

#include "physics/collision/Box.h"
#include "physics/collision/Sphere.h"
#include "physics/core/Simulation.h"

namespace TorvekPhysics {

// Accepts all pairs and gives them one material. The vector is behind a pointer, so entries reach
// the test even from a copy of this struct; nothing guards it, so use it in worlds stepped without
// threads.
struct TestContacts {
    std::vector<CollidablePair>* touching = nullptr;  // one entry for each manifold with contacts
    float friction = 0.5f;
    Constraints::SpringSettings spring{30, 1};

    void Initialize(Simulation&) {}
    bool AllowContactGeneration(int, CollidableReference, CollidableReference) { return true; }
    bool AllowContactGeneration(int, const CollidablePair&, int, int) { return true; }
    template <class Manifold>
    bool ConfigureContactManifold(int, const CollidablePair& pair, Manifold& manifold,
                                  PairMaterialProperties& material) {
        if (touching && manifold.Count > 0) touching->push_back(pair);
        material = {friction, 2, spring};
        return true;
    }
    void ConfigureContactManifold(int, const CollidablePair&, int, int, ConvexContactManifold&) {}
    void Dispose() {}
};

struct TestMotion {
    float3 gravity{0, -10, 0};
    TorvekPhysics::AngularIntegrationMode mode = TorvekPhysics::AngularIntegrationMode::Nonconserving;
    float dt = 0;

    TorvekPhysics::AngularIntegrationMode AngularIntegrationMode() const { return mode; }
    // Must run before IntegrateVelocity, which reads the step length from here.
    void PrepareForIntegration(float value) { dt = value; }
    void IntegrateVelocity(int, const RigidPose&, const BodyInertia& inertia, int, BodyVelocity& velocity) const {
        // An inverse mass of 0 stands for a body that nothing can push, so gravity leaves it
        // alone; with the default gravity others gain 10 / 60 of downward speed a step.
        if (inertia.InverseMass > 0) velocity.Linear += gravity * dt;
    }
};

struct TestWorld {
    static constexpr float dt = 1 / 60.0f;

    // Declared before the simulation, which takes its memory from here and so must be destroyed
    // first.
    BufferPool pool;
    std::unique_ptr<Simulation> simulation;

    explicit TestWorld(const TestContacts& contacts = {}, const TestMotion& motion = {}, int iterations = 8,
                       int fallbackBatchThreshold = 64)
        : simulation(Simulation::Create(pool, contacts, motion, nullptr, iterations, fallbackBatchThreshold,
                                        {4, 4, 0, 4, 16, 4, 2})) {}

    // Bodies that are added from now on may sleep after 32 steps of rest.
    void AllowSleep() {
        // The cast relies on Simulation::Create making a PositionFirstTimestepper when it is given
        // none.
        static_cast<PositionFirstTimestepper&>(*simulation->Timestepper).shouldSleep = true;
        sleepThreshold = 0.01f;
    }

    template <class Shape>
    StaticHandle AddStatic(const Shape& shape, float3 position, quaternion orientation = {}) {
        return simulation->Statics.Add({RigidPose(position, orientation), {simulation->Shapes.Add(shape), margin, {}}});
    }
    // Of mass 1.
    template <class Shape>
    BodyHandle AddBody(const Shape& shape, float3 position, float3 velocity = {}) {
        // The inertia of a unit cube, whatever the shape; balls and capsules get it too.
        BodyInertia inertia;
        inertia.InverseMass = 1;
        inertia.InverseInertiaTensor = {6, 0, 6, 0, 0, 6};
        BodyDescription description = BodyDescription::CreateDynamic(
            position, inertia, {simulation->Shapes.Add(shape), margin, {}}, {sleepThreshold, 32});
        description.Velocity.Linear = velocity;
        return simulation->Bodies.Add(description);
    }
    void Step(int count = 1, IThreadDispatcher* threads = nullptr) {
        for (int i = 0; i < count; ++i) simulation->Timestep(dt, threads);
    }
    // Looked up by handle at each call, because a body can move in memory; do not keep the
    // reference over a step or an added body.
    RigidPose& Pose(BodyHandle body) { return simulation->Bodies.GetBodyReference(body).Pose(); }
    BodyVelocity& Velocity(BodyHandle body) { return simulation->Bodies.GetBodyReference(body).Velocity(); }
    int ConstraintCount() const {
        int count = 0;
        // Counts the active set alone; constraints of sleeping bodies are not in it.
        for (const ConstraintBatch& batch : simulation->Solver.ActiveSet().Batches) {
            for (const TypeBatch& typeBatch : batch.TypeBatches) count += typeBatch.ConstraintCount;
        }
        return count;
    }

    static constexpr float margin = 0.04f;
    // Negative until AllowSleep, and no speed is below that, so bodies stay awake. It is read when
    // a body is added; changing it later does not touch earlier ones.
    float sleepThreshold = -1;
};

}  // namespace TorvekPhysics
