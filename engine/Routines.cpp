/*
 * Runs routines across frames. The list owns one RunningRoutine for each started routine, which
 * records the innermost coroutine that is suspended, what it waits for and since when. Continue
 * and ContinueAtEndOfFrame resume those whose wait is over, then let routines that await an ended
 * one go on. Ending only sets a mark; FreeEnded destroys the coroutines later.
 */
#include "engine/Routines.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Component.h"
#include "engine/GameObject.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"

namespace Pendra::Engine {

std::vector<std::unique_ptr<RunningRoutine>> Routines::all;
std::int64_t Routines::frameEnds = 0;
bool Routines::someEnded = false;

namespace {

// Sums of frame times are rounded; a wait of a second is over after sixty frames of a sixtieth.
constexpr double tolerance = 1e-5;

}  // namespace

RoutineHandle Routines::Start(Component& owner, Routine routine) {
    // The empty handle counts as not running, and the routine is destroyed without having executed
    // a line.
    if (!owner.gameObject->ActiveInHierarchy() || owner.destroyed) {
        LogError("A routine of " + Lifecycle::Describe(owner) + " can't start: the object is switched off");
        return {};
    }
    owner.hasRoutines = true;
    const Routine::Handle first = routine.handle;
    // The list holds pointers, so this reference stays valid when the routine starts others and
    // the list grows.
    RunningRoutine& started = *all.emplace_back(std::make_unique<RunningRoutine>(owner, std::move(routine)));
    // This must be set before the first resume, because the Wait functions write through it.
    first.promise().running = &started;
    started.waiting = first;
    const RoutineHandle handle(&started);
    // Runs the routine up to its first wait, or to its end, before Start returns.
    Resume(started);
    return handle;
}

void Routines::Stop(RunningRoutine& routine) {
    // The coroutine isn't destroyed here, so a routine may stop itself; its code then runs on to
    // its next wait and isn't resumed after that.
    routine.ended = true;
    routine.EndRefs();
    someEnded = true;
}

void Routines::StopAll(Component& owner) {
    if (owner.hasRoutines) {
        owner.hasRoutines = false;
        for (const auto& routine : all) {
            if (&routine->owner == &owner && !routine->ended) {
                Stop(*routine);
            }
        }
    }
}

void Routines::Resume(RunningRoutine& running) {
    // Cleared first, because the resumed code may set a new wait.
    running.wait = nullptr;
    running.waiting.resume();
    // This asks the outermost coroutine, so the end of a nested one doesn't count as the end of
    // the whole.
    if (running.routine.handle.done()) {
        Stop(running);
        if (const std::exception_ptr exception = running.routine.handle.promise().exception) {
            Lifecycle::LogException(running.owner, "a routine", exception);
        }
    }
}

bool Routines::IsOver(RunningRoutine& running) {
    try {
        return running.wait->IsOver();
    } catch (...) {
        // A condition that throws ends its routine; the exception is logged and doesn't enter the
        // coroutine.
        Stop(running);
        Lifecycle::LogException(running.owner, "the condition of a routine", std::current_exception());
        return false;
    }
}

void Routines::Continue() {
    const std::size_t count = all.size();  // routines that start meanwhile wait for the next frame
    for (std::size_t i = 0; i < count; ++i) {
        RunningRoutine& running = *all[i];
        // A wait that began in frame 7 is asked from frame 8 on.
        if (!running.ended && running.wait && running.waitingSince < Clock::FrameCount() && IsOver(running)) {
            Resume(running);
        }
    }
    ContinueAwaiting();
}

void Routines::ContinueAtEndOfFrame() {
    // Counted up before the loop: a routine that waits again during the fifth end of frame stores
    // 5, and 5 < 5 holds it back until the sixth.
    ++frameEnds;
    const std::size_t count = all.size();
    for (std::size_t i = 0; i < count; ++i) {
        RunningRoutine& running = *all[i];
        if (!running.ended && !running.wait && running.waitingSince < frameEnds) {
            Resume(running);
        }
    }
    ContinueAwaiting();
}

// A routine that awaits another goes on in the frame in which the other ends, and may thereby end itself.
void Routines::ContinueAwaiting() {
    // The mark is cleared before the pass, so an end during the pass causes another. If A awaits
    // B, B awaits C and they are listed in that order, the end of C resumes B in the first pass
    // and A in the second.
    while (std::exchange(someEnded, false)) {
        for (std::size_t i = 0; i < all.size(); ++i) {
            RunningRoutine& running = *all[i];
            if (!running.ended && running.waitingSince == awaitsRoutine && IsOver(running)) {
                Resume(running);
            }
        }
    }
}

void Routines::FreeEnded() {
    const auto isEnded = [](const auto& routine) { return routine->ended; };
    // What a routine holds may stop or start others when it is freed, so they leave the list first.
    while (std::any_of(all.begin(), all.end(), isEnded)) {
        std::vector<std::unique_ptr<RunningRoutine>> ended, running;
        for (auto& routine : std::exchange(all, {})) {
            (routine->ended ? ended : running).push_back(std::move(routine));
        }
        all = std::move(running);
        // If this marks others as ended, the loop goes round again.
        ended.clear();
    }
}

std::coroutine_handle<> Routine::promise_type::Begin(promise_type& parentRoutine) {
    parent = &parentRoutine;
    // A nested routine shares the entry of its parent, so its waits suspend the whole chain.
    // Returning its handle starts it at once, in the same frame.
    running = parent->running;
    return Handle::from_promise(*this);
}

std::coroutine_handle<> Routine::promise_type::End() noexcept {
    // Goes straight on in the parent, whose await_resume rethrows a stored exception; without a
    // parent, control returns to Resume.
    return parent ? std::coroutine_handle<>(Handle::from_promise(*parent)) : std::noop_coroutine();
}

void Routine::promise_type::Wait(RoutineWait& wait) {
    running->waiting = Handle::from_promise(*this);
    running->wait = &wait;
    running->waitingSince = Clock::FrameCount();
}

void Routine::promise_type::WaitForRoutine(RoutineWait& wait) {
    Wait(wait);
    running->waitingSince = Routines::awaitsRoutine;
}

void Routine::promise_type::WaitForEndOfFrame() {
    running->waiting = Handle::from_promise(*this);
    // A null wait is what tells this kind of waiting from the others.
    running->wait = nullptr;
    running->waitingSince = Routines::frameEnds;
}

RoutineHandle::RoutineHandle(RunningRoutine* running) : running(running) {}

void RoutineHandle::Stop() const {
    if (running) {
        Routines::Stop(*running);
    }
}

void ClockWait::await_suspend(Routine::Handle routine) {
    // The time counts from the co_await, not from the construction.
    end = clock() + seconds;
    routine.promise().Wait(*this);
}
bool ClockWait::IsOver() {
    return clock() >= end - tolerance;
}

Seconds::Seconds(double seconds) : ClockWait(seconds, &Clock::Time) {}

RealSeconds::RealSeconds(double seconds) : ClockWait(seconds, &Clock::RealtimeSinceStartup) {}

}  // namespace Pendra::Engine
