/*
 * Scales each frame's turn by the frame's length, so the speed does not depend on the frame rate.
 */
#include "engine/rendering/Turntable.h"

#include "engine/Clock.h"
#include "engine/Transform.h"

namespace Pendra::Engine {

void Turntable::Update() {
    const quaternion turn = EulerDegrees({0, degreesPerSecond * Clock::DeltaTime(), 0});
    // The turn stands on the left and so is applied after the present rotation, which keeps a
    // tilt.
    Transform().SetRotation(turn * Transform().Rotation());
}

}  // namespace Pendra::Engine
