// Looks at the target from above while the player moves it, else along the shot from behind the ball, and follows the
// ball when it flies.
#pragma once

#include "engine/Component.h"
#include "math/Vectors.h"

namespace Pendra::RD::Oskrel {

class RDPhysicsResearch;
class ShotAim;

class BallCamera : public Engine::Component {
public:
    // Jumps to its place at the new ball.
    void Follow(RDPhysicsResearch& research, ShotAim& aim);

private:
    struct Pose {
        float3 position, lookedAt;
    };

    void LateUpdate() override;
    void JumpBehindBall();
    Pose WantedPose();
    void TurnTowards(float3 direction, float seconds);
    Pose AboveTarget() const;
    Pose BehindBall() const;
    float3 AboveGroundBetween(float3 place, float3 ball) const;
    Pose FollowingBall() const;

    Ref<RDPhysicsResearch> research;
    Ref<ShotAim> aim;
    Pose pose{};
    float3 ahead{0, 0, 1};  // level, from the ball to where the player looks
    float overview = 0;     // 1 above the target, 0 behind the ball
    bool wasBallReady = true;
};

}  // namespace Pendra::RD::Oskrel
