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

struct MovingCollidable {
    const TorvekPhysics::Collidable& Collidable;
    const RigidPose& Pose;
    const BodyVelocity& Velocity;
};

// The way on which a static was last looked for. What a ball hits may send it elsewhere.
struct BallPath {
    CollidablePair Pair{};
    float3 From{}, To{};
    float FreeWidth = -1;  // a ball that strays no further from the way doesn't sink in by half

    // The way is free if the ball was swept, or had no need to be, and met nothing.
    BallPath(const CollidablePair& pair, const MovingCollidable& ball, float dt, bool isFree, const Shapes& shapes);

    bool Covers(float3 from, float3 to) const { return std::max(Distance(from, From), Distance(to, To)) <= FreeWidth; }
};

// `closingSpeed` is a speed that no two points of the pair exceed.
std::optional<PairImpact> SweepCollidables(const MovingCollidable& a, const MovingCollidable& b,
                                           float speculativeMargin, float closingSpeed, float dt, ISweepFilter& filter,
                                           const SweepContext& context);

// How long a ball may move on before it sinks in by half. One that has done so is turned along the surface.
float FindFreeTime(const Collidable& ball, const RigidPose& pose, BodyVelocity& velocity,
                   const MovingCollidable& ground, float dt, ISweepFilter& filter, const SweepContext& context);

}  // namespace TorvekPhysics::CollisionDetection
