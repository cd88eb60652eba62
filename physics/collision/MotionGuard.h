// Contacts keep a fast body out of what lay on its way when they were sought. But they, or the application, may send it
// on another way. So before it moves it is looked after once more, and nothing falls through the ground.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "physics/collision/SweepTask.h"

namespace TorvekPhysics {
class Bodies;
class BroadPhase;
class Statics;
}  // namespace TorvekPhysics

namespace TorvekPhysics::CollisionDetection {

// The way on which contacts of a body with a static were last sought.
struct BodyPath {
    CollidablePair Pair{};
    float3 From{}, To{};
    bool IsFree = false;     // nothing was met on it
    bool IsIgnored = false;  // the application wants no contacts
};

// Which statics stop which bodies.
class IPairFilter {
public:
    virtual bool AllowPair(const CollidablePair& pair) = 0;
    virtual bool AllowChildren(const CollidablePair& pair, int childA, int childB) = 0;

protected:
    ~IPairFilter() = default;
};

class MotionGuard {
public:
    // All outlive the guard.
    MotionGuard(const Bodies& bodies, const Statics& statics, const BroadPhase& broadPhase, const SweepContext& context,
                IPairFilter& filter)
        : bodies(bodies), statics(statics), broadPhase(broadPhase), context(context), filter(filter) {}

    // First finds the bodies that need it, from each worker's paths, or takes all of them where nobody has looked yet.
    void Watch(std::span<const BodyPath> paths, float dt);
    void WatchAll();
    // Then holds those that would sink into a static by half where they touch it. They go on in the next step, whose
    // tests find what they have reached.
    void HoldBodies(float dt);

private:
    bool IsBall(int body) const;
    float FindHeartRadius(int body) const;
    float FindFreeTime(int body, float dt);
    std::optional<SweepHit> FindFirstHit(int body, float heartRadius, float dt);
    std::optional<SweepHit> Sweep(const CollidablePair& pair, int body, float heartRadius, float dt);

    const Bodies& bodies;
    const Statics& statics;
    const BroadPhase& broadPhase;
    const SweepContext context;
    IPairFilter& filter;
    std::vector<int> watched;  // these two only keep their memory between steps
    std::vector<CollidablePair> ignored;
};

}  // namespace TorvekPhysics::CollisionDetection
