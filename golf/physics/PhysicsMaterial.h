// What the ground is made of, as the ball feels it. Angles are in degrees, speeds in metres per second.
#pragma once

#include <cstdint>
#include <string>

#include "base/Fields.h"

namespace Pendra::Physics {

struct PhysicsMaterial {
    std::string name = "Unknown";  // unique within a level
    float velocityLoss = 1;        // per second of rolling
    float rollAngleMin = 5;        // on gentler slopes the whole velocityLoss applies,
    float rollAngleMax = 10;       // on steeper ones none of it
    float angularVelocityDamping = 0.6f;
    float bounceThreshold = 1.4f;  // the smallest impact that bounces
    float afterTheFirstBounceVelocityDamping = 0.94f;
    float groundedDamping = 0;
    float bounceDamping = 0.72f;
    float stopSpeed = 0.08f;
    float bounciness = 0.58f;
    bool canBounceOn = true;
    bool isKillZone = false;     // the ball is lost on touch
    bool isOutOfBounds = false;  // the ball is lost when it stops here
    bool isWater = false;
    std::uint8_t clubTypeByte = 0;  // the club that a shot from here must use

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"name", &PhysicsMaterial::name}, Field{"velocityLoss", &PhysicsMaterial::velocityLoss},
            Field{"rollAngleMin", &PhysicsMaterial::rollAngleMin},
            Field{"rollAngleMax", &PhysicsMaterial::rollAngleMax},
            Field{"angularVelocityDamping", &PhysicsMaterial::angularVelocityDamping},
            Field{"bounceThreshold", &PhysicsMaterial::bounceThreshold},
            Field{"afterTheFirstBounceVelocityDamping", &PhysicsMaterial::afterTheFirstBounceVelocityDamping},
            Field{"groundedDamping", &PhysicsMaterial::groundedDamping},
            Field{"bounceDamping", &PhysicsMaterial::bounceDamping}, Field{"stopSpeed", &PhysicsMaterial::stopSpeed},
            Field{"bounciness", &PhysicsMaterial::bounciness}, Field{"canBounceOn", &PhysicsMaterial::canBounceOn},
            Field{"isKillZone", &PhysicsMaterial::isKillZone}, Field{"isOutOfBounds", &PhysicsMaterial::isOutOfBounds},
            Field{"isWater", &PhysicsMaterial::isWater}, Field{"clubTypeByte", &PhysicsMaterial::clubTypeByte});
    }
};

}  // namespace Pendra::Physics
