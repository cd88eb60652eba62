#include "sandbox/BallCamera.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Transform.h"
#include "sandbox/RDPhysicsResearch.h"
#include "sandbox/ShotAim.h"

namespace Pendra::RD::Oskrel {

namespace {

// The share of a way that is made in this frame when most of it takes so many seconds.
float ShareOfWay(float seconds) {
    return 1 - std::exp(-3 * Engine::Clock::DeltaTime() / seconds);
}

float3 Level(float3 direction, float3 otherwise) {
    return NormalizeOr({direction.x, 0, direction.z}, otherwise);
}

}  // namespace

void BallCamera::Follow(RDPhysicsResearch& newResearch, ShotAim& newAim) {
    research = &newResearch;
    aim = &newAim;
    overview = 0;
    flightDirection = Level(research->Target().Position() - research->GolfPhysics().BallPosition(), {0, 0, 1});
    pose = BehindBall();
}

void BallCamera::LateUpdate() {
    if (!research) {
        return;
    }
    const Pose wanted = WantedPose();
    const float share = ShareOfWay(research->IsBallMoving() ? 0.35f : 0.9f);
    pose = {Lerp(pose.position, wanted.position, share), Lerp(pose.lookedAt, wanted.lookedAt, share)};

    constexpr float leastHeight = 1;
    const float3 above = pose.position + float3{0, 20, 0};
    const auto ground = research->GolfPhysics().Raycast(above, {0, -1, 0}, 20 + leastHeight);
    if (ground) {
        pose.position.y = std::max(pose.position.y, ground->position.y + leastHeight);
    }
    Transform().SetPosition(pose.position);
    Transform().LookAt(pose.lookedAt);
}

BallCamera::Pose BallCamera::WantedPose() {
    if (research->IsBallMoving()) {
        const float3 velocity = research->GolfPhysics().GolfPhysicsWorld().GolfBallPhysics().Velocity();
        flightDirection =
            Level(Lerp(flightDirection, Level(velocity, flightDirection), ShareOfWay(1)), flightDirection);
        overview = 0;
        return FollowingBall();
    }
    flightDirection = Level(research->Target().Position() - research->GolfPhysics().BallPosition(), flightDirection);
    const bool isAiming = aim->RestingTime() < 1.8;
    overview = Lerp(overview, isAiming ? 1.0f : 0.0f, ShareOfWay(0.8f));
    const Pose above = AboveTarget(), behind = BehindBall();
    return {Lerp(behind.position, above.position, overview), Lerp(behind.lookedAt, above.lookedAt, overview)};
}

BallCamera::Pose BallCamera::AboveTarget() const {
    const float3 target = research->Target().Position();
    const float distance = Distance(target, research->Ball().Position());
    const float away = std::min(8 + 0.2f * distance, 32.0f);
    return {target - flightDirection * away + float3{0, away * 0.9f, 0}, target};
}

BallCamera::Pose BallCamera::BehindBall() const {
    const float3 ball = research->GolfPhysics().BallPosition();
    const float3 right = Cross({0, 1, 0}, flightDirection);  // beside the path, which is then seen as a curve
    return {ball - flightDirection * 4.4f + right * 0.8f + float3{0, 2.4f, 0}, ball + flightDirection * 5};
}

BallCamera::Pose BallCamera::FollowingBall() const {
    const float3 ball = research->Ball().Position();
    const float3 right = Cross({0, 1, 0}, flightDirection);
    return {ball - flightDirection * 6 + right * 1.2f + float3{0, 2.6f, 0}, ball + flightDirection * 2};
}

}  // namespace Pendra::RD::Oskrel
