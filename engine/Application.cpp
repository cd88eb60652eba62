/*
 * Plays the frames of the game and keeps its pause, focus and quit state. PlayFrame moves the
 * clock first, then runs input, posted functions, scene loading, fixed steps, hooks and the
 * remaining stages in a fixed order, and frees destroyed objects last. Other threads get in only
 * through PostToMain, whose queue is behind a mutex; the rest of the state has no lock and belongs
 * to the game's thread.
 */
#include "engine/Application.h"

#include <unistd.h>

#include <array>
#include <mutex>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/Clock.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/Routines.h"
#include "engine/SceneManager.h"

namespace Pendra::Engine {
namespace {

struct State {
    bool playing = false, paused = false, focused = true, quitting = false;
};
State state;

std::mutex postedMutex;
std::vector<std::function<void()>> posted;

// The queue is swapped out under the lock and run without it. A function may therefore post
// another without a deadlock; that one waits for the next frame that is not paused.
void RunPosted() {
    std::vector<std::function<void()>> functions;
    {
        const std::lock_guard lock(postedMutex);
        functions.swap(posted);
    }
    for (const auto& function : functions) {
        CallLogged("A function posted to the main thread", function);
    }
}

void Run(FrameStage stage) {
    CallLogged(NameOf(stage), [&] { Application::Stage(stage).Raise(); });
}

// Tells that a frame is under way, until it is left in whatever manner.
struct Playing {
    Playing() {
        // When this throws, the destructor of the inner object does not run, so the flag stays set
        // for the outer frame that is still under way.
        if (std::exchange(state.playing, true)) {
            throw std::logic_error("A frame can't be played inside another");
        }
    }
    ~Playing() { state.playing = false; }
};

}  // namespace

void Application::PlayFrame(float seconds) {
    const Playing playing;
    // The clock stands and posted functions stay queued. If the input handlers end the pause, full
    // play begins with the next call, as this one returns anyway.
    if (state.paused) {
        Run(FrameStage::Input);  // which may tell that the player is back
        return;
    }
    Clock::BeginFrame(seconds);
    Run(FrameStage::Input);
    RunPosted();
    CallLogged("Loading a scene", SceneManager::ContinueLoading);
    // Runs no step, one or several, depending on how much game time has gathered. The call that
    // returns false also switches the clock back to frame times for the hooks below.
    while (Clock::BeginFixedStep()) {
        Lifecycle::FixedUpdate();
        Run(FrameStage::Physics);
    }
    Lifecycle::Update();
    Routines::Continue();
    Run(FrameStage::Animation);
    Run(FrameStage::FootPlacement);
    Lifecycle::LateUpdate();
    Run(FrameStage::Cameras);
    Run(FrameStage::Layout);
    Run(FrameStage::Draw);
    Run(FrameStage::Sound);
    Routines::ContinueAtEndOfFrame();
    // Last, because destroyed components must still stand for whatever runs earlier in the frame.
    Lifecycle::FreeDestroyed();
}

Event<>& Application::Stage(FrameStage stage) {
    static std::array<Event<>, NamesOf(FrameStage()).size()> stages;
    return stages.at(static_cast<std::size_t>(stage));
}

void Application::SetPaused(bool paused) {
    // The new state is stored before anyone is told, and setting the same state again tells
    // nobody.
    if (paused != std::exchange(state.paused, paused)) {
        Lifecycle::ApplicationPause(paused);
        CallLogged("A pause", [&] { PauseChanged().Raise(paused); });
    }
}
bool Application::IsPaused() {
    return state.paused;
}
Event<bool>& Application::PauseChanged() {
    static Event<bool> event;
    return event;
}

void Application::SetFocus(bool focused) {
    if (focused != std::exchange(state.focused, focused)) {
        CallLogged("A change of focus", [&] { FocusChanged().Raise(focused); });
    }
}
bool Application::HasFocus() {
    return state.focused;
}
Event<bool>& Application::FocusChanged() {
    static Event<bool> event;
    return event;
}

void Application::ReportLowMemory() {
    CallLogged("A low-memory notice", [] { LowMemory().Raise(); });
}
Event<>& Application::LowMemory() {
    static Event<> event;
    return event;
}
int Application::SystemMemoryMegabytes() {
    // Divides before it multiplies to keep the product small: 2,097,152 pages of 4096 bytes give
    // 2048, then 8,388,608, then 8192 megabytes.
    return static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * sysconf(_SC_PAGE_SIZE) / 1024);
}

void Application::Quit() {
    if (!std::exchange(state.quitting, true)) {
        Lifecycle::ApplicationQuit();
    }
}
bool Application::IsQuitting() {
    return state.quitting;
}

// Scenes go first, so that functions posted while they are torn down are dropped with the rest of
// the queue. The state returns to its defaults without raising the pause or focus events.
void Application::Reset() {
    if (state.playing) {
        throw std::logic_error("The game can't be reset inside a frame");
    }
    SceneManager::Reset();
    Lifecycle::FreeDestroyed();
    {
        const std::lock_guard lock(postedMutex);
        posted.clear();
    }
    Clock::Reset();
    state = {};
}

void Application::UseDeviceTime() {
    Clock::UseDeviceTime();
}

void PostToMain(std::function<void()> function) {
    const std::lock_guard lock(postedMutex);
    posted.push_back(std::move(function));
}

}  // namespace Pendra::Engine
