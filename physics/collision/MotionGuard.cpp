#include "physics/collision/MotionGuard.h"

#include <algorithm>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/Shapes.h"
#include "physics/collision/Sphere.h"
#include "physics/core/Bodies.h"
#include "physics/core/Statics.h"

namespace TorvekPhysics::CollisionDetection {

namespace {

class ChildFilter final : public ISweepFilter {
public:
    ChildFilter(IPairFilter& filter, const CollidablePair& pair) : filter(filter), pair(pair) {}
    bool AllowTest(int childA, int childB) override { return filter.AllowChildren(pair, childA, childB); }

private:
    IPairFilter& filter;
    const CollidablePair& pair;
};

}  // namespace

void MotionGuard::Watch(std::span<const BodyPath> paths, float dt) {
    for (const BodyPath& path : paths) {
        const BodyLocation location = bodies.HandleToLocation[path.Pair.A.RawHandleValue()];
        if (location.SetIndex != 0) continue;
        const float heartRadius = FindHeartRadius(location.Index);
        const float3 from = bodies.ActiveSet().Poses[location.Index].Position;
        const float3 to = from + bodies.ActiveSet().Velocities[location.Index].Linear * dt;
        // What lies beside a free path has the other half to get through first.
        const float strayedBy = std::max(Distance(from, path.From), Distance(to, path.To));
        if (!(heartRadius > 0) || (path.IsFree && strayedBy <= 0.8f * heartRadius)) continue;
        strayed.push_back(path.Pair);
    }
}

void MotionGuard::WatchAll(float dt) {
    const BodySet& set = bodies.ActiveSet();
    for (int i = 0; i < set.Count; ++i) {
        if (set.Collidables[i].Continuity.Mode != ContinuousDetectionMode::Continuous ||
            set.LocalInertias[i].InverseMass == 0 || !set.Collidables[i].Shape.Exists()) {
            continue;
        }
        struct Enumerator {
            MotionGuard& Guard;
            const CollidableReference Body;

            bool LoopBody(int leafIndex) {
                const CollidablePair pair{Body, Guard.broadPhase.staticLeaves[leafIndex]};
                if (pair.B.Mobility() == CollidableMobility::Static && Guard.filter.AllowPair(pair)) {
                    Guard.strayed.push_back(pair);
                }
                return true;
            }
        };
        Enumerator enumerator{*this, {CollidableMobility::Dynamic, set.IndexToHandle[i]}};
        const float3 from = set.Poses[i].Position, to = from + set.Velocities[i].Linear * dt;
        const float heartRadius = FindHeartRadius(i);
        const float3 reach{heartRadius, heartRadius, heartRadius};
        if (heartRadius > 0)
            broadPhase.StaticTree.GetOverlaps({Min(from, to) - reach, Max(from, to) + reach}, enumerator);
    }
}

void MotionGuard::HoldBodies(float dt) {
    if (strayed.empty()) return;
    // Which worker found a pair must not matter.
    std::ranges::sort(strayed, {}, [](const CollidablePair& pair) { return std::pair(pair.A.Packed, pair.B.Packed); });
    for (const CollidablePair& pair : strayed) {
        const int body = bodies.HandleToLocation[pair.A.RawHandleValue()].Index;
        const float freeTime = FindFreeTime(pair, body, dt);
        if (freeTime >= dt) continue;
        if (held.empty() || held.back().Index != body) held.push_back({body, freeTime});
        held.back().FreeTime = std::min(held.back().FreeTime, freeTime);
    }
    const BodySet& set = bodies.ActiveSet();
    for (const auto& [body, freeTime] : held) {
        set.Poses[body].Position -= set.Velocities[body].Linear * (dt - freeTime);
    }
    strayed.clear();
    held.clear();
}

// The heart is a ball about the centre that leaves at least half of the shape on each side. Compounds have none.
float MotionGuard::FindHeartRadius(int body) const {
    const TypedIndex shape = bodies.ActiveSet().Collidables[body].Shape;
    const ShapeBatch& batch = context.Shapes[shape.Type()];
    if (shape.Type() == Sphere::TypeId) {
        return 0.5f * static_cast<const Sphere*>(batch.GetShapeData(shape.Index()))->Radius;
    }
    if (batch.Compound) return 0;
    const AngularExpansionData expansion = batch.ComputeBounds(shape.Index(), quaternion{}).AngularExpansion;
    return 0.5f * (expansion.MaximumRadius - expansion.MaximumAngularExpansion);
}

// How long a body may move on before something reaches its heart. What it touches already has a contact, whose spring
// let it sink in: along that it is turned.
float MotionGuard::FindFreeTime(const CollidablePair& pair, int body, float dt) const {
    constexpr float recoverySpeed = 0.01f;
    const int ground = statics.HandleToIndex[pair.B.RawHandleValue()];
    const RigidPose& groundPose = statics.Poses[ground];
    const TypedIndex groundShape = statics.Collidables[ground].Shape;
    const SweepTask* const task = context.SweepTasks.GetTask(Sphere::TypeId, groundShape.Type());
    const Sphere heart{FindHeartRadius(body)};
    const RigidPose& pose = bodies.ActiveSet().Poses[body];
    float3& velocity = bodies.ActiveSet().Velocities[body].Linear;
    ChildFilter childFilter(filter, pair);
    for (int turns = 0; turns < 4; ++turns) {
        const auto hit =
            task->Sweep({Sphere::TypeId, &heart, {}, BodyVelocity(velocity), {}},
                        {groundShape.Type(),
                         context.Shapes[groundShape.Type()].GetShapeData(groundShape.Index()),
                         groundPose.Orientation,
                         BodyVelocity(),
                         {}},
                        groundPose.Position - pose.Position, {dt, 0.01f * dt, 0.01f * dt, 25}, childFilter, context);
        const float speed = hit ? Dot(velocity, hit->Normal) : 0;
        if (!(speed < 0)) return dt;  // it may also be on its way out
        if (-speed * hit->T0 > heart.Radius) return hit->T0;
        velocity += hit->Normal * ((hit->T0 > 0 ? 0.9f * speed * hit->T0 / dt : recoverySpeed) - speed);
    }
    return 0;
}

}  // namespace TorvekPhysics::CollisionDetection
