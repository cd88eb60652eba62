// Routines are coroutines that wait across frames:
//
//     Routine Blink(int times) {
//         for (int i = 0; i < times; ++i) {
//             light->SetEnabled(!light->Enabled());
//             co_await Seconds(0.5);
//         }
//     }
//     ...
//     StartRoutine(Blink(3));
//
// Take parameters by value: what they refer to may be gone after the first wait.
#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <type_traits>
#include <utility>

#include "base/Ref.h"

namespace Pendra::Engine {

class Component;
class RunningRoutine;

// What a routine waits for, asked once in each frame, the first time in the frame after it began to wait.
class RoutineWait {
public:
    virtual bool IsOver() = 0;

protected:
    ~RoutineWait() = default;
};

// Started with Component::StartRoutine, or awaited by another routine: `co_await Blink(3);`. An exception reaches the
// routine that awaits this one; if there is none it is logged.
class [[nodiscard]] Routine {
public:
    class promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) {
            handle.destroy();
        }
    }

    auto operator co_await() &&;

private:
    friend class Routines;

    explicit Routine(Handle handle) : handle(handle) {}

    Handle handle;
};

class Routine::promise_type {
public:
    promise_type() = default;

    template <class First, class... Rest>
    explicit promise_type(const First&, const Rest&...) {
        static_assert(std::is_empty_v<First> || !isRoutineLambda<First>,
                      "A lambda that is a routine must capture nothing: its captures die before it ends. "
                      "Hand them in as parameters.");
    }

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct ContinueParent {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(Handle ended) noexcept { return ended.promise().End(); }
            void await_resume() noexcept {}
        };
        return ContinueParent{};
    }
    void return_void() {}
    void unhandled_exception() { exception = std::current_exception(); }

    // Waits until the wait is over; it must live until then.
    void Wait(RoutineWait& wait);
    void WaitForRoutine(RoutineWait& wait);
    void WaitForEndOfFrame();

private:
    friend class Routine;
    friend class Routines;

    template <class T>
    static constexpr bool returnsRoutine = false;
    template <class T, class... Parameters>
    static constexpr bool returnsRoutine<Routine (T::*)(Parameters...) const> = true;
    template <class T, class... Parameters>
    static constexpr bool returnsRoutine<Routine (T::*)(Parameters...)> = true;

    template <class T>
    static constexpr bool isRoutineLambda = [] {
        if constexpr (requires { &T::operator(); }) {
            return returnsRoutine<decltype(&T::operator())>;
        }
        return false;
    }();

    std::coroutine_handle<> Begin(promise_type& parentRoutine);
    std::coroutine_handle<> End() noexcept;

    RunningRoutine* running = nullptr;
    promise_type* parent = nullptr;
    std::exception_ptr exception;
};

inline auto Routine::operator co_await() && {
    struct Nested {
        bool await_ready() { return false; }
        std::coroutine_handle<> await_suspend(Handle parent) {
            return routine.handle.promise().Begin(parent.promise());
        }
        void await_resume() {
            if (routine.handle.promise().exception) {
                std::rethrow_exception(routine.handle.promise().exception);
            }
        }
        Routine routine;
    };
    return Nested{std::move(*this)};
}

// A routine that was started. It may be awaited, too: the waiting routine goes on when this one has ended or was
// stopped, for whatever reason.
class RoutineHandle {
public:
    RoutineHandle() = default;

    bool IsRunning() const { return static_cast<bool>(running); }
    void Stop() const;

    auto operator co_await() const;

private:
    friend class Routines;

    explicit RoutineHandle(RunningRoutine* running);

    Ref<RunningRoutine> running;
};

// The next frame, after all Update hooks.
class NextFrame final : RoutineWait {
public:
    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle routine) { routine.promise().Wait(*this); }
    void await_resume() const {}

private:
    bool IsOver() override { return true; }
};

// The end of this frame, when everything has been drawn.
class EndOfFrame {
public:
    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle routine) { routine.promise().WaitForEndOfFrame(); }
    void await_resume() const {}
};

// Until a clock has gone on by so many seconds.
class ClockWait : RoutineWait {
public:
    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle routine);
    void await_resume() const {}

protected:
    ClockWait(double seconds, double (*clock)()) : seconds(seconds), clock(clock) {}
    ~ClockWait() = default;

private:
    bool IsOver() override;

    double seconds, end = 0;
    double (*clock)();
};

// Game time: it follows the time scale and stands still in a pause.
class Seconds final : public ClockWait {
public:
    explicit Seconds(double seconds);
};

class RealSeconds final : public ClockWait {
public:
    explicit RealSeconds(double seconds);
};

// Until the condition holds. If it holds already, the routine goes on at once.
class Until final : RoutineWait {
public:
    explicit Until(std::function<bool()> condition) : condition(std::move(condition)) {}
    bool await_ready() const { return condition(); }
    void await_suspend(Routine::Handle routine) { routine.promise().Wait(*this); }
    void await_resume() const {}

private:
    bool IsOver() override { return condition(); }

    std::function<bool()> condition;
};

inline auto RoutineHandle::operator co_await() const {
    class Ended final : RoutineWait {
    public:
        explicit Ended(RoutineHandle routine) : routine(routine) {}
        bool await_ready() const { return !routine.IsRunning(); }
        void await_suspend(Routine::Handle waiting) { waiting.promise().WaitForRoutine(*this); }
        void await_resume() const {}

    private:
        bool IsOver() override { return !routine.IsRunning(); }

        RoutineHandle routine;
    };
    return Ended(*this);
}

}  // namespace Pendra::Engine
