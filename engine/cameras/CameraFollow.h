// How a virtual camera keeps to what it follows: by an offset, by a place on the screen, or along a path.
// Damping is the time in seconds in which it catches up; 0 is at once.
#pragma once

#include "base/Enums.h"
#include "engine/Component.h"
#include "engine/cameras/Framing.h"

namespace Pendra::Engine {

class CameraPath;
class VirtualCamera;

class CameraFollow : public Component {
public:
    // An infinite time brings the camera to where it would settle.
    virtual void Place(VirtualCamera& camera, float seconds) = 0;
};

enum class OffsetSpace { Target, World };
constexpr auto NamesOf(OffsetSpace) {
    return EnumNames(OffsetSpace::Target, "Target", "World");
}

// Stands at an offset from the target, which turns with the target unless it counts in the world.
class OffsetFollow : public CameraFollow {
public:
    float3 FollowOffset{0, 2, -6};
    OffsetSpace Space = OffsetSpace::Target;
    float3 Damping{};  // along each axis of that space

    void Place(VirtualCamera& camera, float seconds) override;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"offset", &OffsetFollow::FollowOffset}, Field{"space", &OffsetFollow::Space},
                                   Field{"damping", &OffsetFollow::Damping});
    }
};

// Keeps the target at a distance and at a place on the screen, without turning.
class FramingFollow : public CameraFollow {
public:
    float Distance = 8;
    float ScreenX = 0.5f, ScreenY = 0.5f;  // from the upper left corner, 0 to 1
    float DeadZoneWidth = 0, DeadZoneHeight = 0;
    float XDamping = 1, YDamping = 1, ZDamping = 1;

    void Place(VirtualCamera& camera, float seconds) override;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"distance", &FramingFollow::Distance}.Between(0.01, 1e5),
                                   Field{"screenX", &FramingFollow::ScreenX}, Field{"screenY", &FramingFollow::ScreenY},
                                   Field{"deadZoneWidth", &FramingFollow::DeadZoneWidth}.Between(0, 2),
                                   Field{"deadZoneHeight", &FramingFollow::DeadZoneHeight}.Between(0, 2),
                                   Field{"xDamping", &FramingFollow::XDamping}.Between(0, 60),
                                   Field{"yDamping", &FramingFollow::YDamping}.Between(0, 60),
                                   Field{"zDamping", &FramingFollow::ZDamping}.Between(0, 60));
    }
};

// Stands on a path.
class PathFollow : public CameraFollow {
public:
    Ref<CameraPath> Path;
    float PathPosition = 0;  // 0 is the path's start, 1 its end

    void Place(VirtualCamera& camera, float seconds) override;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"path", &PathFollow::Path}, Field{"pathPosition", &PathFollow::PathPosition});
    }
};

}  // namespace Pendra::Engine
