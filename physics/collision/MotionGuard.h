// Contacts keep a fast body out of what lay on its way when they were sought. But they, or the application, may send it
// on another way. So before it moves it is looked after once more, and no ball falls through the ground.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "physics/collision/PairSweeps.h"

namespace TorvekPhysics {
class Bodies;
class Statics;
}  // namespace TorvekPhysics

namespace TorvekPhysics::CollisionDetection {

// The way on which contacts of a body with a static were last sought.
struct BodyPath {
    CollidablePair Pair{};
    float3 From{}, To{};
    bool IsFree = false;  // nothing was met on it
};

class MotionGuard {
public:
    using ChildFilter = std::function<bool(const CollidablePair& pair, int childA, int childB)>;

    // All outlive the guard.
    MotionGuard(const Bodies& bodies, const Statics& statics, const SweepContext& context, ChildFilter allowTest)
        : bodies(bodies), statics(statics), context(context), allowTest(std::move(allowTest)) {}

    // First takes the paths, from each worker, then holds the bodies that strayed from them where they would sink in by
    // half. They go on in the next step, whose tests find what they have reached.
    void Watch(std::span<const BodyPath> paths, float dt);
    void HoldBodies(float dt);

private:
    struct HeldBody {
        int Index;
        float FreeTime;
    };

    float FindHeartRadius(int body) const;
    float FindFreeTime(const CollidablePair& pair, int body, float dt) const;

    const Bodies& bodies;
    const Statics& statics;
    const SweepContext context;
    const ChildFilter allowTest;
    std::vector<CollidablePair> strayed;  // these two only keep their memory between steps
    std::vector<HeldBody> held;
};

}  // namespace TorvekPhysics::CollisionDetection
