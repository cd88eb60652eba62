// What rows share that push in one direction only.
#pragma once

#include "math/Lanes.h"

namespace TorvekPhysics::Constraints::InequalityHelpers {

// A positive error is worked off at the spring's rate, but no faster than within the step; a negative one leaves room
// to move.
template <class Float>
[[gnu::always_inline]] inline Float ComputeBiasVelocity(Float error, Float positionErrorToVelocity, float inverseDt) {
    return Min(error * inverseDt, error * positionErrorToVelocity);
}

// Keeps the accumulated impulse from falling below zero, and makes the impulse what really is applied.
template <class Float>
[[gnu::always_inline]] inline void ClampPositive(Float& accumulatedImpulse, Float& impulse) {
    const Float previous = accumulatedImpulse;
    accumulatedImpulse = Max(accumulatedImpulse + impulse, Float{});
    impulse = accumulatedImpulse - previous;
}

}  // namespace TorvekPhysics::Constraints::InequalityHelpers
