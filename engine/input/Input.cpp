/*
 * Turns input events into the state of keys, mouse and touches. BeginFrame clears what belongs to
 * a single frame; Feed then applies each event to its control and appends it to the frame's list.
 * What is held down lasts from frame to frame until its release is fed. Touches go through
 * FeedTouch, which gives each finger a place.
 */
#include "engine/input/Input.h"

#include <algorithm>

namespace Pendra::Engine {

namespace {

void Press(ButtonControl& control) {
    // The repeated press of a held key is not a new one. A press and release within one frame
    // leave both marks set.
    control.WasPressedThisFrame |= !control.IsPressed;
    control.IsPressed = true;
}
void Release(ButtonControl& control) {
    control.WasReleasedThisFrame |= control.IsPressed;
    control.IsPressed = false;
}
void BeginFrame(ButtonControl& control) {
    control.WasPressedThisFrame = control.WasReleasedThisFrame = false;
}

}  // namespace

Input& Input::Devices() {
    static Input devices;
    return devices;
}

void Input::BeginFrame(double now, uint2 size) {
    time = now;
    screenSize = size;
    events.clear();
    for (ButtonControl& key : keys) Engine::BeginFrame(key);
    for (ButtonControl& button : mouse.Buttons) Engine::BeginFrame(button);
    mouse.Delta = mouse.Scroll = {};
    for (TouchControl& touch : touches) {
        Engine::BeginFrame(touch.Press);
        touch.Delta = {};
        touch.WasTapped = false;
    }
}

void Input::Feed(InputEvent event) {
    using Kind = InputEvent::Kind;
    ButtonControl& key = keys[static_cast<std::size_t>(event.key) % keyCount];
    ButtonControl& button = mouse.Buttons[static_cast<std::size_t>(event.button)];

    switch (event.kind) {
        case Kind::KeyPressed:
            Press(key);
            break;
        case Kind::KeyReleased:
            Release(key);
            break;
        case Kind::TextEntered:
            break;
        case Kind::MousePressed:
            Press(button);
            [[fallthrough]];
        case Kind::MouseMoved:
            // The movements of a frame add up: from 10 to 13 to 18 gives 3 + 5 = 8. A press can
            // come at a new position, so it counts as well.
            mouse.Delta += event.position - mouse.Position;
            mouse.Position = event.position;
            break;
        case Kind::MouseReleased:
            Release(button);
            break;
        case Kind::MouseScrolled:
            mouse.Scroll += event.scroll;
            break;
        default:
            FeedTouch(event);
            break;
    }
    events.push_back(std::move(event));
}

void Input::FeedTouch(const InputEvent& event) {
    if (event.kind == InputEvent::Kind::TouchBegan) {
        // Asked before the new finger is pressed, as it would otherwise find itself.
        const bool alone =
            std::ranges::none_of(touches, [](const TouchControl& touch) { return touch.Press.IsPressed; });
        // A place released in this frame is not free until the next BeginFrame, so that its
        // release and tap can still be read. With no place free, the finger is only in the events.
        const auto free =
            std::ranges::find_if(touches, [](const TouchControl& touch) { return !touch.IsInProgress(); });
        if (free == touches.end()) return;
        *free = {};
        free->finger = event.finger;
        free->Position = free->StartPosition = event.position;
        free->StartTime = time;
        Press(free->Press);
        if (alone) primary = static_cast<std::size_t>(free - touches.begin());
        return;
    }

    TouchControl* touch = TouchOf(event.finger);
    if (!touch) return;
    touch->Delta += event.position - touch->Position;
    touch->Position = event.position;
    if (event.kind == InputEvent::Kind::TouchMoved) return;
    Release(touch->Press);
    // On a screen 1000 pixels high, a tap ends at most 25 pixels from its start. A canceled touch
    // is no tap, however short.
    touch->WasTapped = event.kind == InputEvent::Kind::TouchEnded && time - touch->StartTime <= longestTap &&
                       Distance(touch->Position, touch->StartPosition) <= widestTap * static_cast<float>(screenSize.y);
}

TouchControl* Input::TouchOf(std::int64_t finger) {
    const auto touch = std::ranges::find_if(touches, [finger](const TouchControl& candidate) {
        // A lifted place keeps its old finger number, so only pressed ones may match.
        return candidate.Press.IsPressed && candidate.finger == finger;
    });
    return touch == touches.end() ? nullptr : &*touch;
}

// Goes through Feed, so that readers of the events learn of the releases too. Touches are canceled
// rather than ended, so none becomes a tap.
void Input::ReleaseAll() {
    for (std::size_t key = 0; key < keyCount; ++key) {
        if (keys[key].IsPressed) Feed({.kind = InputEvent::Kind::KeyReleased, .key = static_cast<Key>(key)});
    }
    for (std::size_t button = 0; button < mouse.Buttons.size(); ++button) {
        if (mouse.Buttons[button].IsPressed) {
            Feed({.kind = InputEvent::Kind::MouseReleased,
                  .button = static_cast<MouseButton>(button),
                  .position = mouse.Position});
        }
    }
    for (const TouchControl& touch : touches) {
        if (touch.Press.IsPressed) {
            Feed({.kind = InputEvent::Kind::TouchCanceled, .finger = touch.finger, .position = touch.Position});
        }
    }
}

}  // namespace Pendra::Engine
