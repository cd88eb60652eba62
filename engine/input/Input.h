// Keyboard, mouse and touch, as controls that can be read at any time in a frame and as the frame's events in order.
// Positions are in pixels from the window's lower left corner.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "math/Vectors.h"

namespace Pendra::Engine {

// Physical keys, numbered as on a USB keyboard.
// clang-format off
enum class Key : std::uint16_t {
    None = 0,
    A = 4, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit1 = 30, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0,
    Enter = 40, Escape, Backspace, Tab, Space,
    F1 = 58, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Home = 74, PageUp, Delete, End, PageDown, Right, Left, Down, Up,
    LeftControl = 224, LeftShift, LeftAlt, LeftSystem, RightControl, RightShift, RightAlt, RightSystem,
    Back = 270,  // of a phone
};
// clang-format on

enum class MouseButton : std::uint8_t { Left, Right, Middle };

struct InputEvent {
    enum class Kind : std::uint8_t {
        KeyPressed,  // again and again while the key is held
        KeyReleased,
        TextEntered,
        MouseMoved,
        MousePressed,
        MouseReleased,
        MouseScrolled,
        TouchBegan,
        TouchMoved,
        TouchEnded,
        TouchCanceled,
    };

    Kind kind{};
    Key key = Key::None;
    MouseButton button = MouseButton::Left;
    std::int64_t finger = 0;  // tells the fingers on the screen apart
    float2 position{};        // of mouse and touch
    float2 scroll{};          // notches to the right and away from the user
    std::string text{};       // UTF-8
};

// Something that is pressed and released.
struct ButtonControl {
    bool IsPressed = false;
    bool WasPressedThisFrame = false;
    bool WasReleasedThisFrame = false;
};

struct Mouse {
    float2 Position{};
    float2 Delta{};   // since the last frame
    float2 Scroll{};  // since the last frame
    std::array<ButtonControl, 3> Buttons{};

    const ButtonControl& operator[](MouseButton button) const { return Buttons[static_cast<std::size_t>(button)]; }
};

// One of the places that fingers take; a finger keeps its place until it is lifted.
struct TouchControl {
    ButtonControl Press;
    float2 Position{};
    float2 StartPosition{};
    float2 Delta{};          // since the last frame
    double StartTime = 0;    // seconds, as handed to BeginFrame
    bool WasTapped = false;  // lifted in this frame, soon and near where it began

    bool IsInProgress() const { return Press.IsPressed || Press.WasReleasedThisFrame; }

private:
    friend class Input;
    std::int64_t finger = 0;
};

class Input {
public:
    static constexpr std::size_t touchCount = 10;
    static constexpr double longestTap = 0.2;   // seconds
    static constexpr float widestTap = 0.025f;  // of the screen's height

    // The devices of the machine the game runs on.
    static Input& Devices();

    const ButtonControl& operator[](Key key) const { return keys[static_cast<std::size_t>(key) % keyCount]; }
    const Engine::Mouse& Mouse() const { return mouse; }
    std::span<const TouchControl, touchCount> Touches() const { return touches; }
    // The finger that came down when no other was on the screen.
    const TouchControl& PrimaryTouch() const { return touches[primary]; }
    // What happened since the last frame, oldest first.
    std::span<const InputEvent> Events() const { return events; }

    // Forgets the last frame's events and changes; `time` in seconds only grows.
    void BeginFrame(double time, uint2 screenSize);
    // What the window reports, and what tests play.
    void Feed(InputEvent event);
    // Lets go of everything, as when the window loses the focus.
    void ReleaseAll();

private:
    static constexpr std::size_t keyCount = 512;

    void FeedTouch(const InputEvent& event);
    TouchControl* TouchOf(std::int64_t finger);

    std::array<ButtonControl, keyCount> keys{};
    Engine::Mouse mouse;
    std::array<TouchControl, touchCount> touches{};
    std::size_t primary = 0;
    std::vector<InputEvent> events;
    double time = 0;
    uint2 screenSize{1, 1};
};

}  // namespace Pendra::Engine
