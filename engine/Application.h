// The game as a whole: its frames, and what the device tells it.
#pragma once

#include <functional>

#include "base/Enums.h"
#include "base/Event.h"

namespace Pendra::Engine {

// The steps of a frame that belong to other parts of the engine, in the order in which they run.
enum class FrameStage : unsigned char {
    Input,          // first of all
    Physics,        // after the FixedUpdate hooks of each fixed step
    Animation,      // after the Update hooks and the routines
    FootPlacement,  // the poses are known
    Cameras,        // after the LateUpdate hooks
    Layout,         // of the user interface
    Draw,
    Sound,
};
constexpr auto NamesOf(FrameStage) {
    return EnumNames(FrameStage::Input, "Input", "Physics", "Animation", "FootPlacement", "Cameras", "Layout", "Draw",
                     "Sound");
}

class Application {
public:
    // Plays one frame that lasts so many seconds of real time. In a pause it only reads the input.
    static void PlayFrame(float seconds);

    // Whoever runs a stage of the frame adds a handler here, once.
    static Event<>& Stage(FrameStage stage);

    // The player has left the game for a while, or is back.
    static void SetPaused(bool paused);
    static bool IsPaused();
    static Event<bool>& PauseChanged();

    static void SetFocus(bool focused);
    static bool HasFocus();
    static Event<bool>& FocusChanged();

    static void ReportLowMemory();
    static Event<>& LowMemory();
    static int SystemMemoryMegabytes();

    // The game ends after this frame.
    static void Quit();
    static bool IsQuitting();

    // Puts the clocks to zero and destroys all scenes; the stages keep their handlers.
    static void Reset();
    // From now on the real time is the device's, not the sum of the frames.
    static void UseDeviceTime();
};

// Runs the function on the game's thread at the beginning of the next frame; may be called on any thread. Refs are for
// the game's thread: another may carry one along, but not look at what it refers to.
void PostToMain(std::function<void()> function);

}  // namespace Pendra::Engine
