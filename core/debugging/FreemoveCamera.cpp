/*
 * Steers a camera by keyboard and mouse, moving, turning and zooming once a frame. Movement and
 * zoom approach a wanted value at a limited rate, while turning follows the mouse at once. Awake
 * has to come first, as it stores the home position and finds the camera that Zoom writes to;
 * OnDestroy releases the mouse that Awake locked.
 */
#include "core/debugging/FreemoveCamera.h"

#include <algorithm>

#include "core/time/TimeSystem.h"
#include "engine/Transform.h"
#include "engine/input/Device.h"
#include "engine/input/Input.h"
#include "golf/physics/PhysicsMath.h"

namespace Pendra::Puttwave::Debugging {
namespace {

using Engine::Key;
using Physics::PhysicsMath::MoveTowards;
using Time::TimeSystem;

bool IsPressed(Key key) {
    return Engine::Input::Devices()[key].IsPressed;
}

// 1, -1 or 0 for both and neither.
float Axis(bool forward, bool back) {
    return static_cast<float>(forward) - static_cast<float>(back);
}

float3 WantedDirection() {
    const float3 direction{Axis(IsPressed(Key::D), IsPressed(Key::A)),
                           Axis(IsPressed(Key::Space), IsPressed(Key::LeftControl) || IsPressed(Key::RightControl)),
                           Axis(IsPressed(Key::W), IsPressed(Key::S))};
    // Length one keeps diagonals from being faster: W and D give about (0.71, 0, 0.71). Without
    // keys, or with opposite ones, it stays zero.
    return NormalizeOr(direction, {});
}

}  // namespace

void FreemoveCamera::Awake() {
    Engine::Device::LockMouse(true);
    homePosition = Transform().Position();
    camera = GetComponent<Engine::Camera>();
    targetFov = camera->FieldOfView;
}

void FreemoveCamera::OnDestroy() {
    Engine::Device::LockMouse(false);
}

void FreemoveCamera::Update() {
    Move();
    Turn();
    Zoom();
}

void FreemoveCamera::Move() {
    if (Engine::Input::Devices()[Key::H].WasPressedThisFrame) {
        // Only the position is reset; the velocity stays, so a moving camera flies on from home.
        Transform().SetPosition(homePosition);
    }
    const bool isSprinting = IsPressed(Key::LeftShift) || IsPressed(Key::RightShift);
    const float3 wanted = Transform().TransformDirection(WantedDirection()) * (isSprinting ? maxSprintSpeed : maxSpeed);
    const float seconds = TimeSystem::DeltaTime();
    // With the defaults it takes half a second from rest to 20, and the same rate brakes when the
    // keys are let go.
    currentMovementVector = MoveTowards(currentMovementVector, wanted, acceleration * seconds);
    Transform().SetPosition(Transform().Position() + currentMovementVector * seconds);
}

void FreemoveCamera::Turn() {
    const float2 moved = Engine::Input::Devices().Mouse().Delta * (mouseSensitivity * TimeSystem::DeltaTime());
    float3 angles = Transform().EulerAngles();
    const float pitch = angles.x - moved.y;
    // Angles can come back as 0 to 360, so 350 must become -10 first; otherwise a slight look
    // upwards would be clamped to 85, steeply down.
    angles.x = std::clamp(pitch > 180 ? pitch - 360 : pitch, -85.0f, 85.0f);
    angles.y += moved.x;
    Transform().SetEulerAngles(angles);
}

void FreemoveCamera::Zoom() {
    const float seconds = TimeSystem::DeltaTime();
    targetFov += Engine::Input::Devices().Mouse().Scroll.y * fovSensitivity * seconds;
    targetFov = std::clamp(targetFov, minFov, maxFov);
    // The wheel moves only the target. At 20 degrees a second, going from 60 to 120 takes three
    // seconds.
    camera->FieldOfView = MoveTowards(camera->FieldOfView, targetFov, fovAccelerationRate * seconds);
}

}  // namespace Pendra::Puttwave::Debugging
