/*
 * Turns the ball by the way it has gone since the last Update, whoever moved it.
 */
#include "golf/gameplay/GolfBall.h"

#include "engine/Transform.h"
#include "engine/rendering/TrailRenderer.h"

namespace Pendra::Puttwave {

float3 GolfBall::Position() const {
    return Transform().Position();
}
void GolfBall::SetPosition(float3 position) {
    Transform().SetPosition(position);
}

void GolfBall::ClearTrail() {
    if (trailRenderer) {
        trailRenderer->Clear();
    }
}

void GolfBall::Awake() {
    // Otherwise the first Update would roll the ball for the whole way from the origin.
    lastPosition = Position();
}

void GolfBall::Update() {
    const float3 way = Position() - lastPosition;
    // Level and square to the movement; a resting ball gets a zero axis and so no turn. At 50
    // degrees a metre, 0.1 m along X turns it by -5 degrees about Z.
    const float3 axis = NormalizeOr(Cross({0, 1, 0}, way), {});
    const quaternion roll = EulerDegrees(axis * (Length(way) * rotationSpeed));
    Transform().SetLocalRotation(Normalize(roll * Transform().LocalRotation()));
    lastPosition = Position();
}

}  // namespace Pendra::Puttwave
