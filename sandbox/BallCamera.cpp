#include "sandbox/BallCamera.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Transform.h"
#include "engine/cameras/Framing.h"
#include "engine/rendering/Camera.h"
#include "sandbox/RDPhysicsResearch.h"
#include "sandbox/ShotAim.h"

namespace Pendra::RD::Oskrel {

namespace {

// The share of a way that is made in this frame when nearly all of it takes so many seconds.
float ShareOfWay(float seconds) {
    return Engine::ShareCovered(Engine::Clock::DeltaTime(), seconds);
}

float3 Level(float3 direction, float3 otherwise) {
    return NormalizeOr({direction.x, 0, direction.z}, otherwise);
}

}  // namespace

void BallCamera::Follow(RDPhysicsResearch& newResearch, ShotAim& newAim) {
    research = &newResearch;
    aim = &newAim;
    JumpBehindBall();
}

void BallCamera::JumpBehindBall() {
    overview = 0;
    ahead = Level(research->Target().Position() - research->GolfPhysics().BallPosition(), {0, 0, 1});
    pose = BehindBall();
}

void BallCamera::LateUpdate() {
    if (!research) {
        return;
    }
    // A ball that is shot while the player looks at the target, or brought back from afar, is not worth a rush over the
    // whole hole.
    constexpr float farAway = 25;
    const bool isBallReady = research->IsBallReady();
    if (isBallReady != wasBallReady && Distance(pose.position, research->Ball().Position()) > farAway) {
        JumpBehindBall();
    }
    wasBallReady = isBallReady;

    const Pose wanted = WantedPose();
    const float share = ShareOfWay(isBallReady ? 1.4f : 0.55f);
    pose = {Lerp(pose.position, wanted.position, share), Lerp(pose.lookedAt, wanted.lookedAt, share)};

    constexpr float leastHeight = 1;
    const float3 above = pose.position + float3{0, 20, 0};
    const auto ground = research->GolfPhysics().Raycast(above, {0, -1, 0}, 20 + leastHeight);
    if (ground) {
        pose.position.y = std::max(pose.position.y, ground->position.y + leastHeight);
    }
    Transform().SetPosition(pose.position);
    Transform().LookAt(pose.lookedAt);
    GetComponent<Engine::Camera>()->Subject = overview > 0.5f ? &research->Target() : &research->Ball();
}

BallCamera::Pose BallCamera::WantedPose() {
    const Physics::GolfBallPhysics& ball = research->BallPhysics();
    if (!research->IsBallReady()) {
        TurnTowards(ball.Velocity(), 1.5f);
        overview = 0;
        return FollowingBall();
    }
    TurnTowards(research->Target().Position() - ball.Position(), 0.9f);
    overview = Lerp(overview, aim->IsAiming() ? 1.0f : 0.0f, ShareOfWay(1.2f));
    const Pose above = AboveTarget(), behind = BehindBall();
    return {Lerp(behind.position, above.position, overview), Lerp(behind.lookedAt, above.lookedAt, overview)};
}

void BallCamera::TurnTowards(float3 direction, float seconds) {
    const float3 wanted = Level(direction, ahead);
    const bool isBehind = Dot(wanted, ahead) < -0.99f;  // then either way round will do
    const float3 towards = isBehind ? Cross({0, 1, 0}, ahead) : wanted;
    ahead = Level(Lerp(ahead, towards, ShareOfWay(seconds)), ahead);
}

BallCamera::Pose BallCamera::AboveTarget() const {
    const float3 target = research->Target().Position();
    const float distance = Distance(target, research->Ball().Position());
    const float away = std::min(8 + 0.2f * distance, 32.0f);
    return {target - ahead * away + float3{0, away * 0.9f, 0}, target};
}

// Shows the ball above the button, the whole arc of the path and the place where it comes down.
BallCamera::Pose BallCamera::BehindBall() const {
    const float3 ball = research->GolfPhysics().BallPosition();
    const float3 right = Cross({0, 1, 0}, ahead);  // beside the path, which is then seen as a curve
    const float length = Distance(research->Target().Position(), ball);
    const float away = 5 + 0.035f * length, height = 0.36f * away;
    const float3 place = ball - ahead * away + right * (0.2f * away) + float3{0, height, 0};
    return {AboveGroundBetween(place, ball), ball + ahead * 5 + float3{0, std::min(0.03f * length, height), 0}};
}

// Higher, where a bunker's lip or a mound would hide the ball.
float3 BallCamera::AboveGroundBetween(float3 place, float3 ball) const {
    const float3 seen = ball + float3{0, 0.1f, 0};
    for (int i = 0; i < 8; ++i) {
        const float3 way = place - seen;
        if (!research->GolfPhysics().Raycast(seen, Normalize(way), Length(way))) {
            break;
        }
        place.y += 0.5f;
    }
    return place;
}

BallCamera::Pose BallCamera::FollowingBall() const {
    const float3 ball = research->Ball().Position();
    const float3 right = Cross({0, 1, 0}, ahead);
    return {ball - ahead * 6 + right * 1.2f + float3{0, 2.6f, 0}, ball + ahead * 2};
}

}  // namespace Pendra::RD::Oskrel
