#include "physics/collision/MotionGuard.h"

#include <algorithm>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/Shapes.h"
#include "physics/collision/Sphere.h"
#include "physics/core/Bodies.h"
#include "physics/core/Statics.h"

namespace TorvekPhysics::CollisionDetection {

void MotionGuard::Watch(std::span<const BodyPath> paths, float dt) {
    for (const BodyPath& path : paths) {
        if (path.IsIgnored) {
            ignored.push_back(path.Pair);
            continue;
        }
        const BodyLocation location = bodies.HandleToLocation[path.Pair.A.RawHandleValue()];
        if (location.SetIndex != 0) continue;
        const float3 from = bodies.ActiveSet().Poses[location.Index].Position;
        const float3 to = from + bodies.ActiveSet().Velocities[location.Index].Linear * dt;
        // What lies beside a free path has the other half of the body to get through first.
        const float strayedBy = std::max(Distance(from, path.From), Distance(to, path.To));
        if (!IsBall(location.Index) || !path.IsFree || !(strayedBy <= 0.8f * FindHeartRadius(location.Index))) {
            watched.push_back(location.Index);
        }
    }
}

void MotionGuard::WatchAll() {
    const BodySet& set = bodies.ActiveSet();
    for (int i = 0; i < set.Count; ++i) {
        const Collidable& collidable = set.Collidables[i];
        if (collidable.Continuity.Mode == ContinuousDetectionMode::Continuous && collidable.Shape.Exists() &&
            set.LocalInertias[i].InverseMass > 0) {
            watched.push_back(i);
        }
    }
}

void MotionGuard::HoldBodies(float dt) {
    std::ranges::sort(watched);
    const auto repeated = std::ranges::unique(watched);
    watched.erase(repeated.begin(), repeated.end());
    for (const int body : watched) {
        const float freeTime = FindFreeTime(body, dt);
        const BodySet& set = bodies.ActiveSet();
        if (freeTime < dt) set.Poses[body].Position -= set.Velocities[body].Linear * (dt - freeTime);
    }
    watched.clear();
    ignored.clear();
}

// Contacts hold up a ball wherever it lies. Other shapes are pushed out of each triangle on the shortest way, which
// leads out of a small one sideways: they would sink in between, however slowly, and are looked after in every step.
bool MotionGuard::IsBall(int body) const {
    return bodies.ActiveSet().Collidables[body].Shape.Type() == Sphere::TypeId;
}

// The heart is a ball about the centre that leaves at least half of the shape on each side. Compounds have none.
float MotionGuard::FindHeartRadius(int body) const {
    const TypedIndex shape = bodies.ActiveSet().Collidables[body].Shape;
    const ShapeBatch& batch = context.Shapes[shape.Type()];
    if (IsBall(body)) {
        return 0.5f * static_cast<const Sphere*>(batch.GetShapeData(shape.Index()))->Radius;
    }
    if (batch.Compound) return 0;
    const AngularExpansionData expansion = batch.ComputeBounds(shape.Index(), quaternion{}).AngularExpansion;
    return 0.5f * (expansion.MaximumRadius - expansion.MaximumAngularExpansion);
}

// Where something would reach its heart, a body may move on until they touch. What it touches already has a contact,
// whose spring let it sink in: along that it is turned.
float MotionGuard::FindFreeTime(int body, float dt) {
    constexpr float recoverySpeed = 0.01f;
    const float heartRadius = FindHeartRadius(body);
    float3& velocity = bodies.ActiveSet().Velocities[body].Linear;
    if (!(heartRadius > 0) || (IsBall(body) && Length(velocity) * dt <= heartRadius)) return dt;
    for (int turns = 0; turns < 4; ++turns) {
        const auto hit = FindFirstHit(body, heartRadius, dt);
        if (!hit) return dt;
        const float speed = Dot(velocity, hit->Normal);
        if (-speed * hit->T0 > 1.2f * heartRadius) return hit->T0 + heartRadius / speed;
        velocity += hit->Normal * ((hit->T0 > 0 ? 0.9f * speed * hit->T0 / dt : recoverySpeed) - speed);
    }
    return 0;
}

std::optional<SweepHit> MotionGuard::FindFirstHit(int body, float heartRadius, float dt) {
    struct Enumerator {
        MotionGuard& Guard;
        const int Body;
        const float HeartRadius, Dt;
        std::optional<SweepHit> First{};
        CollidableReference Static{};

        bool LoopBody(int leafIndex) {
            const CollidableReference reference = Guard.broadPhase.staticLeaves[leafIndex];
            if (reference.Mobility() != CollidableMobility::Static) return true;
            const CollidablePair pair{{CollidableMobility::Dynamic, Guard.bodies.ActiveSet().IndexToHandle[Body]},
                                      reference};
            const auto hit = Guard.Sweep(pair, Body, HeartRadius, Dt);
            // Of equals the older static, wherever the tree keeps it.
            if (hit && (!First || hit->T0 < First->T0 ||
                        (hit->T0 == First->T0 && reference.RawHandleValue() < Static.RawHandleValue()))) {
                First = hit;
                Static = reference;
            }
            return true;
        }
    };
    Enumerator enumerator{*this, body, heartRadius, dt};
    const float3 from = bodies.ActiveSet().Poses[body].Position;
    const float3 to = from + bodies.ActiveSet().Velocities[body].Linear * dt;
    const float3 reach{heartRadius, heartRadius, heartRadius};
    broadPhase.StaticTree.GetOverlaps({Min(from, to) - reach, Max(from, to) + reach}, enumerator);
    return enumerator.First;
}

// Nothing for a static that the body is on its way out of.
std::optional<SweepHit> MotionGuard::Sweep(const CollidablePair& pair, int body, float heartRadius, float dt) {
    class ChildFilter final : public ISweepFilter {
    public:
        ChildFilter(IPairFilter& filter, const CollidablePair& pair) : filter(filter), pair(pair) {}
        bool AllowTest(int childA, int childB) override { return filter.AllowChildren(pair, childA, childB); }

    private:
        IPairFilter& filter;
        const CollidablePair& pair;
    };
    if (!filter.AllowPair(pair) || std::ranges::find(ignored, pair) != ignored.end()) return std::nullopt;

    const int place = statics.HandleToIndex[pair.B.RawHandleValue()];
    const RigidPose& pose = statics.Poses[place];
    const TypedIndex shape = statics.Collidables[place].Shape;
    const Sphere heart{heartRadius};
    const float3 velocity = bodies.ActiveSet().Velocities[body].Linear;
    const SweptShape sweptHeart{Sphere::TypeId, &heart, {}, BodyVelocity(velocity), {}};
    const SweptShape sweptStatic{
        shape.Type(), context.Shapes[shape.Type()].GetShapeData(shape.Index()), pose.Orientation, {}, {}};
    ChildFilter childFilter(filter, pair);
    const auto hit = context.SweepTasks.GetTask(Sphere::TypeId, shape.Type())
                         ->Sweep(sweptHeart, sweptStatic, pose.Position - bodies.ActiveSet().Poses[body].Position,
                                 {dt, 0.01f * dt, 0.01f * dt, 25}, childFilter, context);
    return hit && Dot(velocity, hit->Normal) < 0 ? hit : std::nullopt;
}

}  // namespace TorvekPhysics::CollisionDetection
