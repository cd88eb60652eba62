// How golf is tuned: the ball, how shots are launched, the wind, the pull of the hole and how far a shot may go.
#pragma once

#include <cstdint>
#include <memory>

#include "math/Vectors.h"

namespace Pendra::Physics {

struct PhysicsLevel;

// A value: the facade, every world and the solver keep copies of their own, which share the level.
struct GolfPhysicsConfiguration {
    static constexpr float unitsToFeet = 0.833333f;

    float3 gravity{0, -10, 0};  // that launches are aimed with; what pulls on the ball is fixed in its world
    float ballRadius = 0.05f;
    std::shared_ptr<const PhysicsLevel> physicsLevel;
    float timestep = 1 / 60.0f;
    std::int32_t stepsPerUpdate = 1;

    float distanceTargetSpreadScale = 0.1f;
    float precisionTargetSpreadScale = 0.6f;
    std::int32_t velocitySolverSteps = 40;
    std::int32_t velocityNanFixSteps = 4;  // how often the first guess at a long shot's speed may be doubled
    float shortShotMinVelocity = 0;
    float shortShotMaxVelocity = 20;

    float windMinimumValue = 0.2f;
    float windMaximumValue = 2;
    std::int32_t windSeed = 2826127;

    float killHeight = -10;  // published by worlds; the level's killZoneYPosition is what ends a shot

    float accuracyMaxAngle = 15;  // in degrees, like the two below; reached by an input of 1
    float curlMaxAngle = 45;
    float sideSpinMaxAngle = 30;
    float topBackSpinMaxValue = 0.5f;   // factor on top spin
    float topBackSpinMinValue = 0.75f;  // factor on back spin

    float holeGravity = 20;  // pull on a ball that rolls over the hole,
    float holeGravityRadius = 0.2f;
    float holeDamping = 0.5f;  // and the share of its speed that each step takes

    float maxShotRange = 310 * unitsToFeet;
    float minShotRange = unitsToFeet;
    float targetErrorEpsilon = 0.0002f;
    float groundCheckDistance = 0.02f;  // a ball this far above the ground still counts as on it

    static GolfPhysicsConfiguration Default() { return {}; }
};

}  // namespace Pendra::Physics
