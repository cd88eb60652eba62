#include "engine/cameras/VirtualCamera.h"

#include <limits>
#include <utility>

#include "engine/cameras/CameraAim.h"
#include "engine/cameras/CameraFollow.h"

namespace Pendra::Engine {

void VirtualCamera::OnEnable() {
    ListedComponent::OnEnable();
    goesOn = std::exchange(wasForced, false);
}

void VirtualCamera::ForcePlace(float3 position, quaternion rotation) {
    Transform().SetPositionAndRotation(position, rotation);
    goesOn = true;
    wasForced = !IsActiveAndEnabled();
}

void VirtualCamera::UpdateState(float seconds) {
    // Where the camera stands depends on where it looks, and the other way round: a new view is worked out until both
    // agree, so that it doesn't slide into place before the player's eyes.
    int rounds = 1;
    if (!std::exchange(goesOn, true)) {
        seconds = std::numeric_limits<float>::infinity();
        rounds = 12;
    }
    auto* follow = GetComponent<CameraFollow>();
    auto* aim = GetComponent<CameraAim>();
    for (; rounds > 0; --rounds) {
        if (follow && follow->Enabled()) follow->Place(*this, seconds);
        if (aim && aim->Enabled()) aim->Turn(*this, seconds);
    }
    state = {Transform().Position(), Transform().Rotation(), FieldOfView, FarClip, {}};
    if (aim && LookAt) state.subject = aim->PointToLookAt(*this);
}

}  // namespace Pendra::Engine
