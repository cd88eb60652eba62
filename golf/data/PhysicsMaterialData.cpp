/*
 * Turns a ground asset into the material of a level, value by value. The initialisers are
 * designated, so they have to stay in the order in which PhysicsMaterial declares its members. The
 * club type is narrowed to one byte on the way.
 */
#include "golf/data/PhysicsMaterialData.h"

namespace Pendra::Physics {

PhysicsMaterial PhysicsMaterialData::ToPhysicsMaterial() const {
    return {
        .name = materialName,
        .velocityLoss = velocityLoss,
        .rollAngleMin = rollAngleMin,
        .rollAngleMax = rollAngleMax,
        .angularVelocityDamping = angularVelocityDamping,
        .bounceThreshold = bounceThreshold,
        .afterTheFirstBounceVelocityDamping = afterFirstBounceVelocityDamping,
        .groundedDamping = groundedDamping,
        .bounceDamping = bounceDamping,
        .stopSpeed = stopSpeed,
        .bounciness = bounciness,
        .canBounceOn = canBounceOn,
        .isKillZone = isKillZone,
        .isOutOfBounds = isOutOfBounds,
        .isWater = isWater,
        .clubTypeByte = static_cast<std::uint8_t>(clubType),
    };
}

}  // namespace Pendra::Physics
