// Sits beside the rendering camera and moves it: to the virtual camera of the highest priority, with a cut or a flight.
#pragma once

#include <string>
#include <vector>

#include "base/Event.h"
#include "engine/cameras/VirtualCamera.h"

namespace Pendra::Engine {

// How long the picture takes from one virtual camera to another, named after their objects; "*" is any.
struct CameraBlend {
    std::string from = "*", to = "*";
    float seconds = 0;  // 0 cuts

    static constexpr auto Fields() {
        return FieldsOf(Field{"from", &CameraBlend::from}, Field{"to", &CameraBlend::to},
                        Field{"seconds", &CameraBlend::seconds}.Between(0, 60));
    }
};

// A settled view is copied to the rendering camera bit for bit, provided that the camera's object stands at the root of
// its scene or below objects that neither turn nor move it.
class CameraBrain : public ListedComponent<CameraBrain> {
public:
    // The view that is shown or being blended to. It stays when all are switched off.
    Ref<VirtualCamera> ActiveCamera() const { return views.empty() ? nullptr : views.back().camera; }
    bool IsBlending() const { return views.size() > 1; }
    // Whether the picture is made of this one, alone or in a blend.
    bool IsLive(const VirtualCamera& camera) const;

    // The incoming view and the outgoing one, which is none at first. IsBlending tells already how it will go.
    Event<Ref<VirtualCamera>, Ref<VirtualCamera>> CameraActivated;

    // The first that fits counts; without one it cuts.
    std::vector<CameraBlend> Blends;

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"blends", &CameraBrain::Blends}); }

private:
    // A blend that is interrupted goes on below the next one, so that the picture never jumps.
    struct View {
        Ref<VirtualCamera> camera;
        CameraState state;  // the last one, should the camera be destroyed or start anew meanwhile
        float elapsed = 0, duration = 0;
    };

    void Awake() override;
    static void UpdateCameras();

    void ChooseView();
    float BlendSeconds(const VirtualCamera& from, const VirtualCamera& to) const;
    void Advance(float seconds);
    void Show(const CameraState& state);

    std::vector<View> views;  // the last is the active one
};

}  // namespace Pendra::Engine
