// Tells once when a wait has lasted too long, and once when it is over.
#pragma once

#include "base/Event.h"
#include "base/Fields.h"

namespace Pendra::Utilities {

// When a wait begins: ResetTrigger and SetIsRunning(true). In each frame: Update. When it ends: SetIsRunning(false) and
// ResetTrigger.
class TimedTrigger {
public:
    TimedTrigger() = default;
    // A copy has the same limit and starts anew, without handlers.
    TimedTrigger(const TimedTrigger& other) : triggerTime(other.triggerTime) {}
    TimedTrigger& operator=(const TimedTrigger& other) {
        triggerTime = other.triggerTime;
        return *this;
    }

    void Update();  // counts the frame's game time while it runs
    void ResetTrigger();

    bool IsRunning() const { return isRunning; }
    void SetIsRunning(bool running) { isRunning = running; }
    // Whether the limit was reached since the last reset. A change raises OnTrigger.
    bool IsTriggered() const { return isTriggered; }
    void SetIsTriggered(bool triggered);

    static constexpr auto Fields() { return FieldsOf(Field{"triggerTime", &TimedTrigger::triggerTime}); }

    Event<bool> OnTrigger;   // with the new state
    float triggerTime = 20;  // seconds

private:
    float currentTime = 0;
    bool isRunning = false, isTriggered = false;
};

}  // namespace Pendra::Utilities
