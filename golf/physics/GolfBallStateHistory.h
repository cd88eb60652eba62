// The key moments of a shot: launch, bounces, the start of rolling and the stop. With them another device plays the
// same shot.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Fields.h"
#include "math/Vectors.h"

namespace Pendra::Physics {

struct GolfBallCollisionState {
    std::int32_t frame = 0;  // steps since the launch
    float3 velocity{};
    float3 position{};

    std::string ToString() const;
    bool operator==(const GolfBallCollisionState&) const = default;

    static constexpr auto Fields() {
        return FieldsOf(Field{"frame", &GolfBallCollisionState::frame},
                        Field{"velocity", &GolfBallCollisionState::velocity},
                        Field{"position", &GolfBallCollisionState::position});
    }
};

struct GolfBallStateHistory {
    std::vector<GolfBallCollisionState> golfBallCollisionStates;  // frames never decrease

    int StateCount() const { return static_cast<int>(golfBallCollisionStates.size()); }
    // Throw std::out_of_range where there is no such state.
    std::int32_t LastFrame() const { return GetState(StateCount() - 1).frame; }
    const GolfBallCollisionState& GetState(int index) const {
        return golfBallCollisionStates.at(static_cast<std::size_t>(index));
    }
    // The state from which a ball that switches to this history at the frame goes on: the last one until then, or
    // the last of all when there is none.
    int GetStateIndexForFrame(std::int32_t frame) const;

    void Add(const GolfBallCollisionState& state) { golfBallCollisionStates.push_back(state); }
    void Clear() { golfBallCollisionStates.clear(); }

    std::string ToString() const;
    bool operator==(const GolfBallStateHistory&) const = default;
};

}  // namespace Pendra::Physics
