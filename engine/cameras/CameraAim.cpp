#include "engine/cameras/CameraAim.h"

#include <numbers>

#include "engine/cameras/VirtualCamera.h"

namespace Pendra::Engine {

namespace {

// In radians: yaw turns from Z to X, pitch downwards.
struct Heading {
    float yaw = 0, pitch = 0;
};

Heading HeadingOf(float3 forward) {
    return {std::atan2(forward.x, forward.z), std::asin(std::clamp(-forward.y, -1.0f, 1.0f))};
}

quaternion RotationOf(Heading heading) {
    return AxisAngle({0, 1, 0}, heading.yaw) * AxisAngle({1, 0, 0}, heading.pitch);
}

// The level heading in which a point in the world direction is seen in the view's direction (x, y, 1). First the
// pitch that brings it to the right height, then the yaw.
Heading HeadingToShow(float3 world, float2 seen) {
    const float3 unit = Normalize(world);
    const float3 view = Normalize(float3{seen.x, seen.y, 1});
    const float reach = std::sqrt(view.y * view.y + view.z * view.z);
    const float rise = std::asin(std::clamp(unit.y / reach, -1.0f, 1.0f));
    return {std::atan2(unit.x, unit.z) - std::atan2(view.x, reach * std::cos(rise)), std::atan2(view.y, view.z) - rise};
}

}  // namespace

float3 CameraAim::PointToLookAt(const VirtualCamera& camera) const {
    return camera.LookAt->Position() + TrackedObjectOffset;
}

void CameraAim::Turn(VirtualCamera& camera, float seconds) {
    if (!camera.LookAt) return;
    const float3 towards = PointToLookAt(camera) - camera.Transform().Position();
    if (!(towards.x * towards.x + towards.z * towards.z > 0)) return;  // right above or below there is no heading

    const quaternion rotation = camera.Transform().Rotation();
    const Lens lens(camera.FieldOfView);
    const ScreenZone zone{{ScreenX, ScreenY}, {DeadZoneWidth, DeadZoneHeight}};
    const float3 seen = Rotate(Conjugate(rotation), towards);
    const float2 place = seen.z > 0 ? zone.Nearest(lens.PlaceOf(float2{seen.x, seen.y} / seen.z)) : zone.place;

    const Heading now = HeadingOf(Rotate(rotation, {0, 0, 1}));
    Heading next = HeadingToShow(towards, lens.DirectionTo(place));
    const float horizontal = ShareCovered(seconds, HorizontalDamping);
    const float vertical = ShareCovered(seconds, VerticalDamping);
    if (horizontal < 1) {
        next.yaw = now.yaw + std::remainder(next.yaw - now.yaw, 2 * std::numbers::pi_v<float>) * horizontal;
    }
    if (vertical < 1) next.pitch = now.pitch + (next.pitch - now.pitch) * vertical;
    camera.Transform().SetRotation(RotationOf(next));
}

}  // namespace Pendra::Engine
