// A kind of ground as a data asset: what the ball feels, and what only the game asks for.
#pragma once

#include "engine/DataAsset.h"
#include "golf/data/ClubType.h"
#include "golf/physics/PhysicsMaterial.h"

namespace Pendra::Physics {

// The first half becomes the material of the same name in a level, see there.
class PhysicsMaterialData : public Engine::DataAsset {
public:
    std::string materialName = "Unknown";
    // An asset that sets no club reaches the level with the byte of Driver.
    Puttwave::ClubType clubType = Puttwave::ClubType::Driver;

    float velocityLoss = 1;
    float groundedDamping = 0;
    // Degrees, as the second name in Fields() tells. The angle is a span from 5 to 10 by default,
    // and nothing here keeps the lower end below the upper one.
    float rollAngleMin = 5;
    float rollAngleMax = 10;
    float afterFirstBounceVelocityDamping = 0.94f;
    float bounceThreshold = 1.4f;
    float bounceDamping = 0.72f;
    float angularVelocityDamping = 0.6f;
    float stopSpeed = 0.08f;
    float bounciness = 0.58f;
    // These four flags are independent. Water, for instance, does not set isOutOfBounds by itself,
    // so an asset has to set each one that it means.
    bool canBounceOn = true;
    bool isKillZone = false;
    bool isOutOfBounds = false;
    bool isWater = false;

    // ToPhysicsMaterial() copies nothing from here on, so these three never reach a level's
    // material.
    bool shouldAutoload = false;
    float accuracyMultiplier = 1;  // of the shot mini-game
    bool shouldTriggerHappyCrowdReaction = false;

    PhysicsMaterial ToPhysicsMaterial() const;

    static constexpr auto Fields() {
        using This = PhysicsMaterialData;
        // Two values answer to a second name as well: rollAngleMin to "rollAngleDeg" and
        // afterFirstBounceVelocityDamping to "afterFirstBounceDamping". Without these, assets that
        // use the second names would no longer match.
        return FieldsOf<DataAsset>(
            Field{"materialName", &This::materialName}, Field{"clubType", &This::clubType},
            Field{"velocityLoss", &This::velocityLoss}, Field{"groundedDamping", &This::groundedDamping},
            Field{"rollAngleMin", &This::rollAngleMin}.AlsoNamed("rollAngleDeg"),
            Field{"rollAngleMax", &This::rollAngleMax},
            Field{"afterFirstBounceVelocityDamping", &This::afterFirstBounceVelocityDamping}.AlsoNamed(
                "afterFirstBounceDamping"),
            Field{"bounceThreshold", &This::bounceThreshold}, Field{"bounceDamping", &This::bounceDamping},
            Field{"angularVelocityDamping", &This::angularVelocityDamping}, Field{"stopSpeed", &This::stopSpeed},
            Field{"bounciness", &This::bounciness}, Field{"canBounceOn", &This::canBounceOn},
            Field{"isKillZone", &This::isKillZone}, Field{"isOutOfBounds", &This::isOutOfBounds},
            Field{"isWater", &This::isWater}, Field{"shouldAutoload", &This::shouldAutoload},
            Field{"accuracyMultiplier", &This::accuracyMultiplier},
            Field{"shouldTriggerHappyCrowdReaction", &This::shouldTriggerHappyCrowdReaction});
    }
};

}  // namespace Pendra::Physics
