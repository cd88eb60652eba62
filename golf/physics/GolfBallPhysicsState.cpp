/*
 * Writes a ball's state as one string, each entry as name:value with a dash behind it.
 */
#include "golf/physics/GolfBallPhysicsState.h"

#include "golf/physics/PhysicsMaterial.h"
#include "golf/physics/RecordText.h"

namespace Pendra::Physics {

// isGrounded, isInHole and the slope and over-hole fields are not in the text, so two states with
// equal texts can still differ.
std::string GolfBallPhysicsState::ToString() const {
    std::string text;
    // The parentheses make the string from ValueText join first; name + ":" would add two char
    // pointers, which doesn't compile.
    const auto add = [&](const char* name, const auto& value) { text += name + (":" + ValueText(value) + "-"); };
    add("isStopped", isStopped);
    add("bounceCount", bounceCount);
    add("shouldBounce", shouldBounce);
    add("isRolling", isRolling);
    add("hasTouchedWater", hasTouchedWater);
    add("hasTouchedKillZone", hasTouchedKillZone);
    add("framesCollisionShouldBeIgnoredFor", framesCollisionShouldBeIgnoredFor);
    add("frame", frame);
    add("collisionState", collisionState);
    // A default state has no material, so null is caught before the name is read.
    add("physicsMaterial", physicsMaterial ? physicsMaterial->name : "null");
    add("isOutOfBounds", isOutOfBounds);
    add("isShortShot", isShortShot);
    add("shouldRoll", shouldRoll);
    add("isBouncingEnabled", isBouncingEnabled);
    add("topBackSpin", topBackSpin);
    add("curlAcceleration", curlAcceleration);
    add("sideSpinAngle", sideSpinAngle);
    add("hasCurlEnded", hasCurlEnded);
    add("position", position);
    add("velocity", velocity);
    add("angularVelocity", angularVelocity);
    add("isValid", isValid);
    add("isAwake", isAwake);
    return text;
}

}  // namespace Pendra::Physics
