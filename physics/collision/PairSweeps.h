// Collidables that move further in a step than contacts are sought are tested where they first meet, not where they
// stand: otherwise they would pass through each other.
#pragma once

#include "physics/collision/ContactManifold.h"
#include "physics/collision/SweepTask.h"
#include "physics/core/BodyTypes.h"

namespace TorvekPhysics::CollisionDetection {

// What the test of a swept pair starts from, and what leads its contacts back to the start of the step.
struct PairImpact {
    float3 RelativeLinearVelocity{};  // of B as A sees it
    float3 AngularA{}, AngularB{};
    float T = 0;                  // seconds from the start of the step
    float SpeculativeMargin = 0;  // reaches the surfaces, however roughly the time is known

    // Contacts hold for the whole step, so their depth is told as of its start.
    void ReturnToStart(ConvexContactManifold& manifold) const;
    void ReturnToStart(NonconvexContactManifold& manifold) const;

private:
    float DepthAtStart(float depth, float3 offset, float3 normal, float3 offsetB) const;
};

// A collidable as it is now.
struct MovingCollidable {
    const TorvekPhysics::Collidable& Collidable;
    const RigidPose& Pose;
    const BodyVelocity& Velocity;
};

// `closingSpeed` is a speed that no two points of the pair exceed.
std::optional<PairImpact> FindImpact(const MovingCollidable& a, const MovingCollidable& b, float speculativeMargin,
                                     float closingSpeed, float dt, ISweepFilter& filter, const SweepContext& context);

}  // namespace TorvekPhysics::CollisionDetection
