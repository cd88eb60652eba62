// What the physics engine asks the golf world while it steps: how bodies fall and what touches what.
#pragma once

#include <algorithm>

#include "golf/physics/GolfContact.h"
#include "math/PortableMath.h"
#include "physics/core/Simulation.h"

namespace Pendra::Physics {

// Gravity and damping. The damping values are the share of the velocity that is lost in a second.
struct GolfIntegrator {
    const float3 gravity{};
    const float linearDamping = 0;
    const float angularDamping = 0;
    float timestep = -1;  // what follows holds for steps of this length
    float3 gravityDt{};
    float linearDampingDt = 0;
    float angularDampingDt = 0;

    TorvekPhysics::AngularIntegrationMode AngularIntegrationMode() const {
        return TorvekPhysics::AngularIntegrationMode::Nonconserving;
    }
    void PrepareForIntegration(float dt) {
        if (dt == timestep) {
            return;  // powers are slow, and mostly one step is as long as the last
        }
        timestep = dt;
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
    static float KeptShare(float damping, float dt) { return Pow(std::clamp(1.0 - damping, 0.0, 1.0), dt); }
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
