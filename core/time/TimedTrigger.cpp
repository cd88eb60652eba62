/*
 * Adds up scaled frame time while running and raises the event only when the state flips, so
 * updates past the limit stay silent.
 */
#include "core/time/TimedTrigger.h"

#include "core/time/TimeSystem.h"

namespace Pendra::Utilities {

void TimedTrigger::Update() {
    if (isRunning) {
        currentTime += Time::TimeSystem::DeltaTime();
        SetIsTriggered(currentTime >= triggerTime);
    }
}

void TimedTrigger::ResetTrigger() {
    SetIsTriggered(false);
    currentTime = 0;
}

void TimedTrigger::SetIsTriggered(bool triggered) {
    if (triggered != isTriggered) {
        // Stored before the event, so that a handler that asks IsTriggered gets the new state.
        isTriggered = triggered;
        OnTrigger.Raise(triggered);
    }
}

}  // namespace Pendra::Utilities
