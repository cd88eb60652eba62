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

// A ball that rolls touches the ground all the time. Only a core of it is swept, so that what it would sink into counts
// as an impact.
struct SweptCollidable {
    Sphere Core;
    SweptShape Shape;

    SweptCollidable(const MovingCollidable& collidable, const Shapes& shapes) {
        const TypedIndex shape = collidable.Collidable.Shape;
        Shape = {shape.Type(),
                 shapes[shape.Type()].GetShapeData(shape.Index()),
                 collidable.Pose.Orientation,
                 collidable.Velocity,
                 {}};
        if (shape.Type() == Sphere::TypeId) {
            Core.Radius = static_cast<const Sphere*>(Shape.Data)->Radius * 0.9f;
            Shape.Data = &Core;
        }
    }
    SweptCollidable(const SweptCollidable&) = delete;
};

}  // namespace

std::optional<PairImpact> FindImpact(const MovingCollidable& a, const MovingCollidable& b, float speculativeMargin,
                                     float closingSpeed, float dt, ISweepFilter& filter, const SweepContext& context) {
    const SweepTask* const task = context.SweepTasks.GetTask(a.Collidable.Shape.Type(), b.Collidable.Shape.Type());
    if (!task) return std::nullopt;

    SweepSettings settings{dt, std::numeric_limits<float>::max(), std::numeric_limits<float>::max(), 25};
    for (const ContinuousDetectionSettings& continuity : {a.Collidable.Continuity, b.Collidable.Continuity}) {
        if (continuity.Mode != ContinuousDetectionMode::Continuous) continue;
        settings.MinimumProgression = std::min(settings.MinimumProgression, continuity.MinimumSweepTimestep);
        settings.ConvergenceThreshold = std::min(settings.ConvergenceThreshold, continuity.SweepConvergenceThreshold);
    }
    const SweptCollidable sweptA(a, context.Shapes), sweptB(b, context.Shapes);
    const auto hit =
        task->Sweep(sweptA.Shape, sweptB.Shape, b.Pose.Position - a.Pose.Position, settings, filter, context);
    if (!hit) return std::nullopt;
    return PairImpact{b.Velocity.Linear - a.Velocity.Linear, a.Velocity.Angular, b.Velocity.Angular, hit->T0,
                      std::max(speculativeMargin, closingSpeed * (hit->T1 - hit->T0))};
}

}  // namespace TorvekPhysics::CollisionDetection
