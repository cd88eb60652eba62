// Work that a switch of scenes waits for besides the scenes.
#pragma once

#include <functional>

#include "engine/Routine.h"

namespace Pendra::Scenes {

// Such as waiting for the other player of a duel.
class SceneLoaderTask {
public:
    // Starts the routine that does it.
    using Start = std::function<Engine::RoutineHandle()>;

    explicit SceneLoaderTask(Start task) : task(std::move(task)) {}
    virtual ~SceneLoaderTask() = default;

    virtual void RunTask() {
        running = task();
        hasStarted = true;
    }
    bool HasStarted() const { return hasStarted; }
    bool IsCompleted() const { return hasStarted && !running.IsRunning(); }

    // From 0 to 1; whoever does the task sets it.
    float Progress() const { return progress; }
    void SetProgress(float value) { progress = value; }

private:
    Start task;
    Engine::RoutineHandle running;
    bool hasStarted = false;
    float progress = 0;
};

}  // namespace Pendra::Scenes
