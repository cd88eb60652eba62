// What the physics engine asks the golf world while it steps: how bodies fall and what touches what.
#pragma once

#include <algorithm>
#include <cmath>

#include "golf/physics/GolfContact.h"
#include "physics/core/Simulation.h"

namespace Pendra::Physics {

// Gravity and damping. The damping values are the share of the velocity that is lost in a second.
struct GolfIntegrator {
    float3 gravity{};
    float linearDamping = 0;
    float angularDamping = 0;
    float3 gravityDt{};  // this and the two below hold for the present step
    float linearDampingDt = 0;
    float angularDampingDt = 0;

    TorvekPhysics::AngularIntegrationMode AngularIntegrationMode() const {
        return TorvekPhysics::AngularIntegrationMode::Nonconserving;
    }
    void PrepareForIntegration(float dt) {
        gravityDt = gravity * dt;
        linearDampingDt = KeptShare(linearDamping, dt);
        angularDampingDt = KeptShare(angularDamping, dt);
    }
    void IntegrateVelocity(int, const TorvekPhysics::RigidPose&, const TorvekPhysics::BodyInertia& localInertia, int,
                           TorvekPhysics::BodyVelocity& velocity) const {
        if (localInertia.InverseMass > 0) {
            velocity.Linear = (velocity.Linear + gravityDt) * linearDampingDt;
            velocity.Angular *= angularDampingDt;
        }
    }

private:
    static float KeptShare(float damping, float dt) {
        return static_cast<float>(std::pow(std::clamp(1.0 - damping, 0.0, 1.0), static_cast<double>(dt)));
    }
};

// Contacts are without friction: the ball's own rules slow it down.
struct GolfNarrowPhaseCallbacks {
    GolfContactEventsHandler* events = nullptr;
    TorvekPhysics::Constraints::SpringSettings contactSpringiness{30, 1};

    void Initialize(TorvekPhysics::Simulation& simulation) { events->Initialize(simulation.Bodies); }
    bool AllowContactGeneration(int, TorvekPhysics::CollidableReference a, TorvekPhysics::CollidableReference b) {
        return a.Mobility() == TorvekPhysics::CollidableMobility::Dynamic ||
               b.Mobility() == TorvekPhysics::CollidableMobility::Dynamic;
    }
    bool AllowContactGeneration(int, const TorvekPhysics::CollidablePair&, int, int) { return true; }
    template <class Manifold>
    bool ConfigureContactManifold(int, const TorvekPhysics::CollidablePair& pair, Manifold& manifold,
                                  TorvekPhysics::PairMaterialProperties& material) {
        material = {.FrictionCoefficient = 0, .MaximumRecoveryVelocity = 2, .SpringSettings = contactSpringiness};
        events->LevelSeams(pair, manifold);
        events->HandleManifold(pair, manifold);
        return true;
    }
    void ConfigureContactManifold(int, const TorvekPhysics::CollidablePair&, int, int,
                                  TorvekPhysics::ConvexContactManifold&) {}
    void Dispose() {}
};

}  // namespace Pendra::Physics
