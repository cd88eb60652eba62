// All that the ball's rules decide on, as one record that can be kept and given back.
#pragma once

#include <string>

#include "golf/physics/GolfBallStateHistory.h"
#include "math/Quaternion.h"

namespace Pendra::Physics {

struct PhysicsMaterial;

struct GolfBallPhysicsState {
    bool isStopped = true;
    std::int32_t bounceCount = 0;
    bool shouldBounce = false;  // a contact made a bounce, which the ball's next step applies
    bool isRolling = false;
    bool hasTouchedWater = false;
    bool hasTouchedKillZone = false;
    std::int32_t framesCollisionShouldBeIgnoredFor = 4;  // after the launch of a long shot
    std::int32_t frame = 0;                              // steps since the launch
    bool isGrounded = false;
    GolfBallCollisionState collisionState{};           // of the latest bounce, roll or stop
    const PhysicsMaterial* physicsMaterial = nullptr;  // under the ball or last touched; belongs to the level
    bool isOutOfBounds = false;
    bool isShortShot = false;
    bool shouldRoll = false;  // like shouldBounce
    bool isBouncingEnabled = true;
    float topBackSpin = 0;      // factor on the speed along the ground at the first bounce
    float3 curlAcceleration{};  // until the first contact
    float sideSpinAngle = 0;    // degrees by which the first bounce turns
    bool hasCurlEnded = false;
    float3 position{};
    float3 velocity{};
    float3 angularVelocity{};
    bool isInHole = false;
    bool isValid = false;  // of a ball; false in a record that nobody filled
    bool isAwake = false;
    bool isOnSlope = false;  // steeper than the material's rollAngleMin
    float slopeAngle = 0;    // degrees
    bool isOverHole = false;
    float3 slopeDirection{};  // downhill, over the ground

    static GolfBallPhysicsState Default() { return {.isValid = true}; }

    std::string ToString() const;
};

}  // namespace Pendra::Physics
