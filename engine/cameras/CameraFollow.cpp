#include "engine/cameras/CameraFollow.h"

#include "engine/cameras/CameraPath.h"
#include "engine/cameras/VirtualCamera.h"

namespace Pendra::Engine {

namespace {

// Moves the camera a part of the way, each axis of the given frame at its own pace.
void Approach(VirtualCamera& camera, float3 goal, quaternion frame, float3 damping, float seconds) {
    const float3 shares{ShareCovered(seconds, damping.x), ShareCovered(seconds, damping.y),
                        ShareCovered(seconds, damping.z)};
    if (shares != float3{1, 1, 1}) {
        const float3 position = camera.Transform().Position();
        goal = position + Rotate(frame, Rotate(Conjugate(frame), goal - position) * shares);
    }
    camera.Transform().SetPosition(goal);
}

}  // namespace

void OffsetFollow::Place(VirtualCamera& camera, float seconds) {
    if (!camera.Follow) return;
    const quaternion frame = Space == OffsetSpace::Target ? camera.Follow->Rotation() : quaternion{};
    Approach(camera, camera.Follow->Position() + Rotate(frame, FollowOffset), frame, Damping, seconds);
}

void FramingFollow::Place(VirtualCamera& camera, float seconds) {
    if (!camera.Follow) return;
    const quaternion frame = camera.Transform().Rotation();
    const float3 position = camera.Transform().Position();
    const float3 seen = Rotate(Conjugate(frame), camera.Follow->Position() - position);

    // Where the target stands on the plane at the wanted distance, and where it should.
    const Lens lens(camera.FieldOfView);
    const ScreenZone zone{{ScreenX, ScreenY}, {DeadZoneWidth, DeadZoneHeight}};
    const float2 wanted = lens.DirectionTo(zone.Nearest(lens.PlaceOf(float2{seen.x, seen.y} / Distance))) * Distance;
    const float3 move = seen - float3{wanted.x, wanted.y, Distance};
    Approach(camera, position + Rotate(frame, move), frame, {XDamping, YDamping, ZDamping}, seconds);
}

void PathFollow::Place(VirtualCamera& camera, float /*seconds*/) {
    if (Path) camera.Transform().SetPosition(Path->PointAt(PathPosition));
}

}  // namespace Pendra::Engine
