// The routines under way; for the engine itself.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/Routine.h"

namespace Pendra::Engine {

class RunningRoutine : public Referable {
public:
    explicit RunningRoutine(Component& owner, Routine routine) : owner(owner), routine(std::move(routine)) {}

private:
    friend class Routine::promise_type;
    friend class Routines;

    Component& owner;
    Routine routine;
    std::coroutine_handle<> waiting;  // this routine, or the one inside it that waits
    RoutineWait* wait = nullptr;      // null for the end of the frame
    std::int64_t waitingSince = 0;
    bool ended = false;
};

class Routines {
public:
    static RoutineHandle Start(Component& owner, Routine routine);
    static void Stop(RunningRoutine& routine);
    static void StopAll(Component& owner);

    // The two moments of a frame at which routines go on: after all updates and when all is drawn.
    static void Continue();
    static void ContinueAtEndOfFrame();
    // Ended routines are freed here, never while they may still be running.
    static void FreeEnded();

private:
    friend class Routine::promise_type;

    static void Resume(RunningRoutine& routine);
    static bool IsOver(RunningRoutine& routine);
    static void ContinueAwaiting();

    static constexpr std::int64_t awaitsRoutine = -1;  // in place of the moment since when it waits

    static std::vector<std::unique_ptr<RunningRoutine>> all;
    static std::int64_t frameEnds;  // counted, so that a wait begun at the end of a frame lasts to the next one's
    static bool someEnded;
};

}  // namespace Pendra::Engine
