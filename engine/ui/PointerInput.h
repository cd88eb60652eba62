// Fingers and mouse on the widgets: taps go to buttons, drags to whoever takes them.
#pragma once

#include <vector>

#include "engine/Layer.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

class Camera;
class GameObject;
class Graphic;

struct PointerEvent {
    int Finger = 0;                    // tells pointers apart that touch at the same time; the mouse is -1
    float2 Position{};                 // on the screen, in pixels from its lower left corner
    float2 Delta{};                    // since the last event of this pointer
    float2 PressPosition{};            // where it came down
    Engine::Camera* Camera = nullptr;  // that draws the canvas; none for an overlay
    bool IsUsed = false;               // whoever uses it up says so to those who look at it later

    void Use() { IsUsed = true; }
};

// Interfaces of components. An event goes to the object under the pointer or the nearest one above it that has the
// component.
class IPointerHandler {
public:
    virtual ~IPointerHandler() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
// A drag that begins on a button inside cancels the button's tap.
class IDragHandler {
public:
    virtual ~IDragHandler() = default;
    virtual void OnBeginDrag(PointerEvent& event) = 0;
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnEndDrag(PointerEvent& event) = 0;
};

class PointerInput {
public:
    // How far a pointer may move and still tap, as a share of the screen's height.
    static constexpr float tapReach = 0.01f;

    // While blocked no widget gets any input; what goes on ends at once, without taps.
    static void SetBlocked(bool blocked);
    static bool IsBlocked();

    // The graphics at a point of the screen that catch touches, of all canvases, the topmost first.
    static std::vector<Graphic*> GraphicsAt(float2 screen);
    // Whether one of them lies on one of these layers.
    static bool IsOver(float2 screen, LayerMask layers = LayerMask::Everything());

    // Takes part in the game's frames from now on; canvases call it.
    static void Join();

private:
    struct Pointers;
};

}  // namespace Pendra::Engine
