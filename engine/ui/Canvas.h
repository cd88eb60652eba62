// The surface that widgets lie on. Every widget stands below one.
#pragma once

#include "engine/ListedComponent.h"
#include "engine/rendering/FlatBatch.h"
#include "engine/ui/Brush.h"

namespace Pendra::Engine {

class Camera;
class Graphic;
class Painter;
class RectTransform;

enum class CanvasMode : std::uint8_t {
    Overlay,  // over the finished picture; the world's units are pixels there
    Camera,   // fills a camera's view at some distance, drawn by it over everything else
    World,    // stands in the scene wherever its object does
};
constexpr auto NamesOf(CanvasMode) {
    return EnumNames(CanvasMode::Overlay, "Overlay", "Camera", "World");
}

class Canvas : public ListedComponent<Canvas> {
public:
    CanvasMode Mode() const { return mode; }
    void SetMode(CanvasMode value) { mode = value; }
    // Of a canvas that is not an overlay; the main camera unless set.
    void SetCamera(Ref<Engine::Camera> value) { camera = value; }
    // Null for an overlay.
    Engine::Camera* DrawingCamera() const;
    void SetPlaneDistance(float metres) { planeDistance = metres; }

    // Pixels for one unit. There are always at least as many units as the reference size has, on any screen.
    float ScaleFactor() const;
    // In units.
    float2 Size() const;

    // The graphics at a point of the screen that catch touches, the topmost first.
    std::vector<Graphic*> GraphicsAt(float2 screen);

    // The enabled ones, the topmost last.
    static std::vector<Canvas*> All();

    // Brings layout and picture up to date; called in every frame, and cheap when nothing changed.
    static void UpdateAll();
    // The finished picture, in the units of the canvas's object.
    const FlatBatch& Picture();
    // How often the picture had to be drawn anew.
    int PaintedCount() const { return paintedCount; }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"mode", &Canvas::mode}, Field{"camera", &Canvas::camera},
                                   Field{"planeDistance", &Canvas::planeDistance}.Between(0.01, 100000),
                                   Field{"referenceSize", &Canvas::referenceSize}, Field{"order", &Canvas::order});
    }

private:
    // A graphic in its place, as it was last seen.
    struct Shown {
        Graphic* graphic;
        std::uint64_t look;
        float2 size;
        Brush::Surroundings surroundings;
        float2 shadowOffset;
        Color shadowColor;  // clear for none

        bool operator==(const Shown&) const = default;
    };
    // Drawn after everything else, out of all masks.
    struct Raised {
        RectTransform* rectangle;
        Brush::Surroundings surroundings;
    };

    void OnEnable() override;
    void OnDisable() override;

    void PlaceInWorld();
    void FollowCamera();
    void Look();
    void LookIfAnyIsGone();
    void LookAt(Engine::Transform& place, const Brush::Surroundings& parent, bool isRaised = false);
    void LookAt(RectTransform& rectangle, Brush::Surroundings& surroundings);
    void Paint();
    static void DrawOverlays(Painter& painter);
    void DrawWith(Painter& painter);
    void DrawByCamera(Engine::Camera& drawing);

    CanvasMode mode = CanvasMode::Overlay;
    Ref<Engine::Camera> camera;
    float planeDistance = 1;
    float2 referenceSize{1080, 1920};
    int order = 0;  // canvases of a higher order lie on top

    std::vector<Shown> shown, before;
    std::vector<Raised> raised;
    std::uint64_t goneCount = 0;
    float2 lastSize{};
    FlatBatch batch;
    bool isPainted = false;
    std::uint32_t atlasGeneration = 0;
    int paintedCount = 0;
    Ref<Engine::Camera> drawnBy;
};

}  // namespace Pendra::Engine
