/*
 * Finds balls whose motion no longer follows the path their contacts were sought on, and keeps
 * them from sinking into a static. Watch compares motion and path and lists the pairs that
 * strayed. HoldBalls then sweeps these pairs, sets a ball back by the part of the step it may not
 * travel, and empties the lists. It must run after the last Watch of a step and before positions
 * advance. Watch appends without a lock, so its calls may not overlap.
 */
#include "physics/collision/BallGuard.h"

#include <algorithm>

#include "physics/collision/Shapes.h"
#include "physics/collision/Sphere.h"
#include "physics/core/Bodies.h"
#include "physics/core/Statics.h"

namespace TorvekPhysics::CollisionDetection {

namespace {

constexpr float coreOfSinkingBall = 0.5f;

struct PairFilter final : ISweepFilter {
    const BallGuard::ChildFilter& AllowChildren;
    const CollidablePair& Pair;

    PairFilter(const BallGuard::ChildFilter& allowChildren, const CollidablePair& pair)
        : AllowChildren(allowChildren), Pair(pair) {}
    bool AllowTest(int childA, int childB) override { return AllowChildren(Pair, childA, childB); }
};

}  // namespace

// The shape is read as a sphere without a check of its type. Unless the way is free, FreeWidth
// stays at -1, which no distance satisfies, so Watch takes the pair as strayed.
BallPath::BallPath(const CollidablePair& pair, const MovingCollidable& ball, float dt, bool isFree,
                   const Shapes& shapes)
    : Pair(pair), From(ball.Pose.Position), To(From + ball.Velocity.Linear * dt) {
    if (!isFree) return;
    const TypedIndex shape = ball.Collidable.Shape;
    const float radius = static_cast<const Sphere*>(shapes[shape.Type()].GetShapeData(shape.Index()))->Radius;
    FreeWidth = (coreOfRollingBall - coreOfSinkingBall) * radius;
}

void BallGuard::Watch(std::span<const BallPath> paths, float dt) {
    for (const BallPath& path : paths) {
        const BodyLocation location = bodies.HandleToLocation[path.Pair.A.RawHandleValue()];
        if (location.SetIndex != 0) continue;
        const float3 from = bodies.ActiveSet().Poses[location.Index].Position;
        const float3 to = from + bodies.ActiveSet().Velocities[location.Index].Linear * dt;
        // Both motions are straight and take the same time, so their distance is greatest at one
        // of the ends; nothing between needs a test.
        const float strayedBy = std::max(Distance(from, path.From), Distance(to, path.To));
        if (!(strayedBy <= path.FreeWidth)) strayed.push_back(path.Pair);
    }
}

void BallGuard::HoldBalls(float dt) {
    if (strayed.empty()) return;
    // Which worker found a pair must not matter.
    std::ranges::sort(strayed, {}, [](const CollidablePair& pair) { return std::pair(pair.A.Packed, pair.B.Packed); });
    for (const CollidablePair& pair : strayed) {
        // Sorted by A, the pairs of one ball follow each other, so held.back() is enough to find
        // its entry and keep the shortest time.
        const int ball = bodies.HandleToLocation[pair.A.RawHandleValue()].Index;
        const float freeTime = FindFreeTime(pair, ball, dt);
        if (freeTime >= dt) continue;
        if (held.empty() || held.back().BodyIndex != ball) held.push_back({ball, freeTime});
        held.back().FreeTime = std::min(held.back().FreeTime, freeTime);
    }
    const BodySet& set = bodies.ActiveSet();
    for (const auto& [ball, freeTime] : held) {
        // The later move by the whole dt then covers only freeTime's share: at speed 100, dt 0.016
        // and freeTime 0.01, 0.6 back and 1.6 on make 1.0.
        set.Poses[ball].Position -= set.Velocities[ball].Linear * (dt - freeTime);
    }
    strayed.clear();
    held.clear();
}

// How long a ball may move on before it sinks in by half. One that has done so is turned along the surface.
float BallGuard::FindFreeTime(const CollidablePair& pair, int ball, float dt) const {
    static constexpr BodyVelocity atRest{};
    constexpr float recoverySpeed = 0.01f;
    const BodySet& set = bodies.ActiveSet();
    const int ground = statics.HandleToIndex[pair.B.RawHandleValue()];
    PairFilter filter(allowTest, pair);
    // A turned ball may meet something else, so it is swept anew. If four sweeps begin sunk in,
    // the 0 returned makes HoldBalls keep the ball in place.
    for (int turns = 0; turns < 4; ++turns) {
        const auto hit = SweepPair({set.Collidables[ball], set.Poses[ball], set.Velocities[ball]},
                                   {statics.Collidables[ground], statics.Poses[ground], atRest}, coreOfSinkingBall, dt,
                                   filter, context);
        if (!hit) return dt;
        if (hit->T0 > 0) return hit->T0;
        float3& velocity = set.Velocities[ball].Linear;
        // Replaces the speed along the normal and leaves the rest: at -3 along it, 3.01 is added,
        // which leaves 0.01 outwards.
        velocity += hit->Normal * (recoverySpeed - Dot(velocity, hit->Normal));
    }
    return 0;
}

}  // namespace TorvekPhysics::CollisionDetection
