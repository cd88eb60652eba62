// Looks along its object's forward direction and draws what it sees, in every frame while it is enabled.
#pragma once

#include "base/Event.h"
#include "engine/ListedComponent.h"
#include "engine/rendering/View.h"

namespace Pendra::Engine {

class Camera : public ListedComponent<Camera> {
public:
    float FieldOfView = 60;      // from bottom to top, in degrees
    float OrthographicSize = 0;  // half the height that is seen; 0 for a view with perspective
    float NearClip = 0.1f, FarClip = 1200;
    Engine::ClearFlags ClearFlags = Engine::ClearFlags::Sky;
    Color Background{0, 0, 0, 0};
    LayerMask CullingMask = LayerMask::Everything();
    int Depth = 0;                     // cameras of a lower depth draw first
    Ref<RenderTexture> TargetTexture;  // none: the window
    Ref<Engine::Transform> Subject;    // plants that would hide it are seen through; may be none

    // Raised just before and just after it draws. A handler may change where it draws to.
    Event<Camera&> PreRender, PostRender;

    // The first enabled camera that draws into the window, or null.
    static Camera* Main();
    // The enabled ones, in the order in which they draw.
    static std::vector<Camera*> InDrawingOrder();

    Engine::View View() const;
    // Draws once, now; also when the camera is switched off.
    void Render();

    // Screen points count in pixels from the lower left corner; z is the distance in front of the camera.
    float3 WorldToScreenPoint(float3 point) const { return View().WorldToScreen(point); }
    float3 ScreenToWorldPoint(float3 point) const { return View().ScreenToWorld(point); }
    Ray ScreenPointToRay(float2 point) const { return View().ScreenToRay(point); }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"fieldOfView", &Camera::FieldOfView}.Between(1, 179),
                                   Field{"orthographicSize", &Camera::OrthographicSize}.Between(0, 1e6),
                                   Field{"nearClip", &Camera::NearClip}, Field{"farClip", &Camera::FarClip},
                                   Field{"clearFlags", &Camera::ClearFlags}, Field{"background", &Camera::Background},
                                   Field{"cullingMask", &Camera::CullingMask}, Field{"depth", &Camera::Depth},
                                   Field{"targetTexture", &Camera::TargetTexture});
    }
};

}  // namespace Pendra::Engine
