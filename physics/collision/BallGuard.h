// Contacts keep a fast ball out of what lay on its way when they were sought. But they, or the application, may send it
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

// The way on which contacts of a ball with a static were last sought.
struct BallPath {
    CollidablePair Pair{};
    float3 From{}, To{};
    float FreeWidth = -1;  // a ball that strays no further from the way doesn't sink in by half

    // The way is free if nothing was met on it.
    BallPath(const CollidablePair& pair, const MovingCollidable& ball, float dt, bool isFree, const Shapes& shapes);
};

class BallGuard {
public:
    using ChildFilter = std::function<bool(const CollidablePair& pair, int childA, int childB)>;

    // All outlive the guard.
    BallGuard(const Bodies& bodies, const Statics& statics, const SweepContext& context, ChildFilter allowTest)
        : bodies(bodies), statics(statics), context(context), allowTest(std::move(allowTest)) {}

    // First takes the paths, from each worker, then holds the balls that strayed from them where they would sink in.
    // They go on in the next step, whose tests find what they have reached.
    void Watch(std::span<const BallPath> paths, float dt);
    void HoldBalls(float dt);

private:
    struct HeldBall {
        int BodyIndex;
        float FreeTime;
    };

    float FindFreeTime(const CollidablePair& pair, int ball, float dt) const;

    const Bodies& bodies;
    const Statics& statics;
    const SweepContext context;
    const ChildFilter allowTest;
    std::vector<CollidablePair> strayed;  // these two only keep their memory between steps
    std::vector<HeldBall> held;
};

}  // namespace TorvekPhysics::CollisionDetection
