// Arms and legs: bends the joint in the middle so that the end comes to where it should be.
#pragma once

#include <optional>

#include "engine/Transform.h"

namespace Pendra::Engine {

struct TwoBoneLimb {
    Ref<Transform> root, middle, tip;  // such as upper arm, lower arm and hand
    // Where the middle joint points as it bends, in the space of the upper bone: knees forward, elbows back.
    float3 bend{0, 0, 1};

    // Brings the tip to the position, or as near as the bones reach. The middle joint points towards `hint`, a
    // direction in the world; without one it keeps to the side where it is.
    void Reach(float3 position, std::optional<float3> hint = {}) const;
};

}  // namespace Pendra::Engine
