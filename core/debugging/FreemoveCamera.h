// Flies a camera through the scene: W, A, S and D, Space and Control move it, Shift makes it fast, H brings it home,
// the mouse turns it and its wheel zooms.
#pragma once

#include "engine/rendering/Camera.h"

namespace Pendra::Puttwave::Debugging {

class FreemoveCamera : public Engine::Component {
public:
    static constexpr auto Fields() {
        using This = FreemoveCamera;
        return FieldsOf<Component>(
            Field{"acceleration", &This::acceleration}, Field{"maxSpeed", &This::maxSpeed},
            Field{"maxSprintSpeed", &This::maxSprintSpeed}, Field{"mouseSensitivity", &This::mouseSensitivity},
            Field{"minFov", &This::minFov}, Field{"maxFov", &This::maxFov},
            Field{"fovAccelerationRate", &This::fovAccelerationRate}, Field{"fovSensitivity", &This::fovSensitivity});
    }

private:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

    void Move();
    void Turn();
    void Zoom();

    // In metres and degrees, per second.
    float acceleration = 40, maxSpeed = 20, maxSprintSpeed = 80;
    float mouseSensitivity = 4;
    float minFov = 10, maxFov = 120, fovAccelerationRate = 20, fovSensitivity = 100;

    Ref<Engine::Camera> camera;
    float3 currentMovementVector{};
    float3 homePosition{};
    float targetFov = 60;
};

}  // namespace Pendra::Puttwave::Debugging
