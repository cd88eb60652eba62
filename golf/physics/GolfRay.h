// Rays through a golf world: what lies under the ball, ahead of it or below a target.
#pragma once

#include <limits>

#include "math/Vectors.h"
#include "physics/collision/CollidableReference.h"

namespace Pendra::Physics {

// Distances along a ray count in lengths of its direction.
struct GolfRay {
    float3 origin{};
    float3 direction{};
    float distance = 0;
    bool onlyStatic = false;    // passes through the ball
    int materialToIgnore = -1;  // by its index in the level
};

struct GolfRayHit {
    float3 position{};
    float3 normal{};
    float distance = std::numeric_limits<float>::max();
    TorvekPhysics::CollidableReference collidable{};
};

}  // namespace Pendra::Physics
