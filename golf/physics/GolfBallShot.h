// A shot as the player made it, and as the ball leaves for it.
#pragma once

#include <string>

#include "math/Vectors.h"

namespace Pendra::Physics {

struct PhysicsSpawnPoint;

struct GolfBallShotInput {
    const PhysicsSpawnPoint* spawnPoint = nullptr;  // where the ball lies; belongs to the level
    bool isShortShot = false;                       // rolls along the ground instead of flying
    float3 targetPosition{};
    float2 wind{};          // along X and Z
    float accuracy = 0;     // 0 goes straight, 1 as far to the right as can be
    float power = 0;        // of a long shot: 0 lands at the target, more goes beyond; of a short one 0 to 1
    float topBackSpin = 0;  // -1 full back spin, 1 full top spin
    float sideSpin = 0;
    float curl = 0;
    float precision = 0;       // of the player: narrows the spread
    float windResistance = 0;  // of the player: 1 cancels the wind

    std::string ToString() const;
};

struct GolfBallShotProperties {
    float3 velocity{};          // metres per second
    float3 curlAcceleration{};  // until the ball touches something
    float topBackSpin = 0;      // 1 plus this is the factor of the first bounce
    float sideSpin = 0;         // degrees by which the first bounce turns
    float time = 0;             // expected to the target, in seconds
    bool isShortShot = false;

    static GolfBallShotProperties Default() { return {.topBackSpin = 1}; }
};

}  // namespace Pendra::Physics
