// Views that the game may take. The brain on the rendering camera (CameraBrain.h) shows one of them.
#pragma once

#include <optional>

#include "engine/ListedComponent.h"
#include "engine/Transform.h"

namespace Pendra::Engine {

struct CameraState {
    float3 position{};
    quaternion rotation{};
    float fieldOfView = 60, farClip = 1200;
    std::optional<float3> subject;  // what the view is turned to
};

// Stands where its object stands. A follow component (CameraFollow.h) on the same object moves it, an aim (CameraAim.h)
// turns it; without one of them the game may set the place or the rotation itself.
class VirtualCamera : public ListedComponent<VirtualCamera> {
public:
    int Priority = 0;  // of those that are switched on the highest is shown, and among equals the latest
    Ref<Engine::Transform> Follow, LookAt;  // each may be none
    float FieldOfView = 60;                 // from bottom to top, in degrees
    float FarClip = 1200;

    // Where it stood and looked when it was last worked out: in each frame after the LateUpdate hooks.
    const CameraState& State() const { return state; }

    // Places it at once. It eases on from there, also when it is switched on next.
    void ForcePlace(float3 position, quaternion rotation);

    // First the follow component, then the aim. For callers that can't wait for the frame's own update.
    void UpdateState(float seconds = 0);

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"priority", &VirtualCamera::Priority}, Field{"follow", &VirtualCamera::Follow},
                                   Field{"lookAt", &VirtualCamera::LookAt},
                                   Field{"fieldOfView", &VirtualCamera::FieldOfView}.Between(1, 179),
                                   Field{"farClip", &VirtualCamera::FarClip}.Between(0.2, 1e6));
    }

private:
    void OnEnable() override;

    CameraState state;
    bool goesOn = false;  // from where it stands; otherwise the next update takes up the targets at once
    bool wasForced = false;
};

}  // namespace Pendra::Engine
