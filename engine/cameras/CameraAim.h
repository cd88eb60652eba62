// Turns a virtual camera so that what it looks at stays at a place on the screen.
#pragma once

#include "engine/Component.h"
#include "engine/cameras/Framing.h"

namespace Pendra::Engine {

class VirtualCamera;

class CameraAim : public Component {
public:
    float3 TrackedObjectOffset{};          // from the target to the point to look at, along the world's axes
    float ScreenX = 0.5f, ScreenY = 0.5f;  // from the upper left corner, 0 to 1
    float DeadZoneWidth = 0, DeadZoneHeight = 0;
    float HorizontalDamping = 0.5f, VerticalDamping = 0.5f;  // seconds in which it catches up; 0 is at once

    // An infinite time turns it all the way.
    void Turn(VirtualCamera& camera, float seconds);
    // Needs a target.
    float3 PointToLookAt(const VirtualCamera& camera) const;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"offset", &CameraAim::TrackedObjectOffset},
                                   Field{"screenX", &CameraAim::ScreenX}, Field{"screenY", &CameraAim::ScreenY},
                                   Field{"deadZoneWidth", &CameraAim::DeadZoneWidth}.Between(0, 2),
                                   Field{"deadZoneHeight", &CameraAim::DeadZoneHeight}.Between(0, 2),
                                   Field{"horizontalDamping", &CameraAim::HorizontalDamping}.Between(0, 60),
                                   Field{"verticalDamping", &CameraAim::VerticalDamping}.Between(0, 60));
    }
};

}  // namespace Pendra::Engine
