/*
 * Finds the state that a history has reached at a given frame, and writes histories as text.
 */
#include "golf/physics/GolfBallStateHistory.h"

#include <algorithm>

#include "golf/physics/RecordText.h"

namespace Pendra::Physics {

std::string GolfBallCollisionState::ToString() const {
    return "Frame: " + ValueText(frame) + " Vel: " + ValueText(velocity) + " Pos: " + ValueText(position);
}

int GolfBallStateHistory::GetStateIndexForFrame(std::int32_t frame) const {
    // Relies on the frames being in order. With 10, 40 and 90, frame 40 has reached two states and
    // gets index 1; frame 5 has reached none and gets the last, 2. An empty history gives -1, for
    // which GetState throws.
    const auto later = std::ranges::upper_bound(golfBallCollisionStates, frame, {}, &GolfBallCollisionState::frame);
    const auto reached = static_cast<int>(later - golfBallCollisionStates.begin());
    return (reached > 0 ? reached : StateCount()) - 1;
}

std::string GolfBallStateHistory::ToString() const {
    std::string text = "GolfBallStateHistory with " + ValueText(StateCount()) + " states:\n";
    for (int i = 0; i < StateCount(); ++i) {
        const GolfBallCollisionState& state = GetState(i);
        text += "[" + ValueText(i) + "] (" + ValueText(state.frame) + ")- " + state.ToString() + "\n";
    }
    return text;
}

}  // namespace Pendra::Physics
