/*
 * Picks and orders the enabled cameras and turns a camera's settings into a View, which holds the
 * values of that moment. Drawing itself is left to the current Rendering.
 */
#include "engine/rendering/Camera.h"

#include <algorithm>

#include "engine/Transform.h"
#include "engine/rendering/Rendering.h"

namespace Pendra::Engine {

Camera* Camera::Main() {
    const std::vector<Camera*> cameras = InDrawingOrder();
    // Cameras with a target texture are passed over, so the main one is the window's camera with
    // the lowest depth.
    const auto main = std::ranges::find_if(cameras, [](const Camera* camera) { return !camera->TargetTexture; });
    return main == cameras.end() ? nullptr : *main;
}

std::vector<Camera*> Camera::InDrawingOrder() {
    std::vector<Camera*> cameras = AllEnabled();
    // Stable, so that cameras of equal depth keep their order from AllEnabled.
    std::stable_sort(cameras.begin(), cameras.end(),
                     [](const Camera* a, const Camera* b) { return a->Depth < b->Depth; });
    return cameras;
}

Engine::View Camera::View() const {
    return {.position = Transform().Position(),
            .rotation = Transform().Rotation(),
            .fieldOfView = FieldOfView,
            .orthographicSize = OrthographicSize,
            .near = NearClip,
            .far = FarClip,
            .clear = ClearFlags,
            .background = Background,
            .layers = CullingMask,
            .target = TargetTexture,
            .subject = Subject ? std::optional(Subject->Position()) : std::nullopt};
}

void Camera::Render() {
    // Without a current Rendering nothing is drawn.
    if (Rendering* rendering = Rendering::Current()) rendering->Draw(*this);
}

}  // namespace Pendra::Engine
