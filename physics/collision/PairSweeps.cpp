#include "physics/collision/PairSweeps.h"

#include <limits>

#include "physics/collision/Shapes.h"
#include "physics/collision/Sphere.h"

namespace TorvekPhysics::CollisionDetection {

// The surfaces close at v . n. Where they part, the contact counts as no deeper for that than at the impact, so that
// ground behind a ridge can't push what has not got there.
float PairImpact::DepthAtStart(float depth, float3 offset, float3 normal, float3 offsetB) const {
    const float3 velocity = RelativeLinearVelocity + Cross(AngularB, offset - offsetB) - Cross(AngularA, offset);
    const float atStart = depth - Dot(velocity, normal) * T;
    return std::min(atStart, std::max(depth, 0.0f));
}

void PairImpact::ReturnToStart(ConvexContactManifold& manifold) const {
    for (int i = 0; i < manifold.Count; ++i) {
        ConvexContact& contact = manifold.Contacts[i];
        contact.Depth = DepthAtStart(contact.Depth, contact.Offset, manifold.Normal, manifold.OffsetB);
    }
}
void PairImpact::ReturnToStart(NonconvexContactManifold& manifold) const {
    for (int i = 0; i < manifold.Count; ++i) {
        NonconvexContact& contact = manifold.Contacts[i];
        contact.Depth = DepthAtStart(contact.Depth, contact.Offset, contact.Normal, manifold.OffsetB);
    }
}

namespace {

// A ball that rolls touches the ground all the time. It is swept a little smaller, so that only what it would sink into
// counts as an impact.
constexpr float coreOfRollingBall = 0.9f;
constexpr float coreOfSinkingBall = 0.5f;

struct SweptCollidable {
    Sphere Core;
    SweptShape Shape;

    // Of a ball only the core is swept.
    SweptCollidable(const MovingCollidable& collidable, const Shapes& shapes, float coreOfBall) {
        const TypedIndex shape = collidable.Collidable.Shape;
        Shape = {shape.Type(),
                 shapes[shape.Type()].GetShapeData(shape.Index()),
                 collidable.Pose.Orientation,
                 collidable.Velocity,
                 {}};
        if (shape.Type() == Sphere::TypeId) {
            Core.Radius = static_cast<const Sphere*>(Shape.Data)->Radius * coreOfBall;
            Shape.Data = &Core;
        }
    }
    SweptCollidable(const SweptCollidable&) = delete;
};

std::optional<SweepHit> Sweep(const MovingCollidable& a, const MovingCollidable& b, float coreOfBall, float dt,
                              ISweepFilter& filter, const SweepContext& context) {
    const SweepTask* const task = context.SweepTasks.GetTask(a.Collidable.Shape.Type(), b.Collidable.Shape.Type());
    if (!task) return std::nullopt;

    SweepSettings settings{dt, std::numeric_limits<float>::max(), std::numeric_limits<float>::max(), 25};
    for (const ContinuousDetectionSettings& continuity : {a.Collidable.Continuity, b.Collidable.Continuity}) {
        if (continuity.Mode != ContinuousDetectionMode::Continuous) continue;
        settings.MinimumProgression = std::min(settings.MinimumProgression, continuity.MinimumSweepTimestep);
        settings.ConvergenceThreshold = std::min(settings.ConvergenceThreshold, continuity.SweepConvergenceThreshold);
    }
    const SweptCollidable sweptA(a, context.Shapes, coreOfBall), sweptB(b, context.Shapes, coreOfBall);
    return task->Sweep(sweptA.Shape, sweptB.Shape, b.Pose.Position - a.Pose.Position, settings, filter, context);
}

}  // namespace

BallPath::BallPath(const CollidablePair& pair, const MovingCollidable& ball, float dt, bool isFree,
                   const Shapes& shapes)
    : Pair(pair), From(ball.Pose.Position), To(From + ball.Velocity.Linear * dt) {
    if (!isFree) return;
    const TypedIndex shape = ball.Collidable.Shape;
    const float radius = static_cast<const Sphere*>(shapes[shape.Type()].GetShapeData(shape.Index()))->Radius;
    FreeWidth = (coreOfRollingBall - coreOfSinkingBall) * radius;
}

std::optional<PairImpact> SweepCollidables(const MovingCollidable& a, const MovingCollidable& b,
                                           float speculativeMargin, float closingSpeed, float dt, ISweepFilter& filter,
                                           const SweepContext& context) {
    const auto hit = Sweep(a, b, coreOfRollingBall, dt, filter, context);
    if (!hit) return std::nullopt;
    return PairImpact{b.Velocity.Linear - a.Velocity.Linear, a.Velocity.Angular, b.Velocity.Angular, hit->T0,
                      std::max(speculativeMargin, closingSpeed * (hit->T1 - hit->T0))};
}

float FindFreeTime(const Collidable& ball, const RigidPose& pose, BodyVelocity& velocity,
                   const MovingCollidable& ground, float dt, ISweepFilter& filter, const SweepContext& context) {
    constexpr float recoverySpeed = 0.01f;
    for (int turns = 0; turns < 4; ++turns) {
        const auto hit = Sweep({ball, pose, velocity}, ground, coreOfSinkingBall, dt, filter, context);
        if (!hit) return dt;
        if (hit->T0 > 0) return hit->T0;
        velocity.Linear += hit->Normal * (recoverySpeed - Dot(velocity.Linear, hit->Normal));
    }
    return 0;
}

}  // namespace TorvekPhysics::CollisionDetection
