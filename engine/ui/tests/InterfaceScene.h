// For tests: a canvas of 1080 x 1920 units, one pixel each, and fingers that touch it.
#pragma once

#include "engine/TestScene.h"
#include "engine/input/Input.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/rendering/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/InterfaceContent.h"
#include "engine/ui/PointerInput.h"

namespace Pendra::Engine {

// Sets up a playing scene with one canvas and turns calls such as Touch() and Tap() into input
// events. Each event gets a frame of its own: the clock moves on by 1/60 second, the devices begin
// the frame, take the event, and then the scene plays. The constructor registers the content
// before it adds the canvas, and lifts a block on input that an earlier test may have left, since
// that is shared between scenes.
class InterfaceScene : public TestScene {
public:
    explicit InterfaceScene(uint2 screen = {1080, 1920}) {
        RegisterRenderingContent();
        RegisterInterfaceContent();
        PointerInput::SetBlocked(false);
        Screen::SetSize(screen);
        canvas = &Add<Canvas>();
        Play();
    }

    RectTransform& AddRectangle(RectTransform* parent = nullptr, std::string name = "Rectangle") {
        Engine::Transform& above = parent ? parent->Transform() : canvas->Transform();
        return RectTransform::Of(AddObject(std::move(name), &above));
    }
    // A touchable rectangle whose middle lies at a point of the screen.
    RectTransform& AddTouchArea(float2 middle, float2 size, RectTransform* parent = nullptr) {
        RectTransform& area = AddRectangle(parent);
        // With both anchors at the parent's lower left corner and the pivot in the middle, the
        // position leads from that corner to the area's middle. Under a parent whose corner is at
        // (0, 200), a middle of {500, 800} is the screen's (500, 1000).
        area.SetAnchors({0, 0}, {0, 0});
        area.SetPivot({0.5f, 0.5f});
        area.SetSizeDelta(size);
        area.SetAnchoredPosition(middle);
        area.GameObject().AddComponent<TouchArea>();
        return area;
    }

    void Play(InputEvent event) {
        Input::Devices().BeginFrame(time += 1.0 / 60, Screen::Size());
        Input::Devices().Feed(std::move(event));
        PlayFrame();
    }
    void Play() {
        Input::Devices().BeginFrame(time += 1.0 / 60, Screen::Size());
        PlayFrame();
    }
    void Touch(float2 point, std::int64_t finger = 1) {
        Play({.kind = InputEvent::Kind::TouchBegan, .finger = finger, .position = point});
    }
    void Move(float2 point, std::int64_t finger = 1) {
        Play({.kind = InputEvent::Kind::TouchMoved, .finger = finger, .position = point});
    }
    void Lift(float2 point, std::int64_t finger = 1) {
        Play({.kind = InputEvent::Kind::TouchEnded, .finger = finger, .position = point});
    }
    // Takes two frames, one for the touch and one for the lift.
    void Tap(float2 point) {
        Touch(point);
        Lift(point);
    }

    Ref<Canvas> canvas;

private:
    double time = 0;
};

}  // namespace Pendra::Engine
