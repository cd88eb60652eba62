// Turns what the backend tells of items into the game's own values. Numbers that it leaves out count as 0.
#pragma once

#include "backend/model/ItemDefinitions.h"
#include "backend/model/MonetaryValueDto.h"
#include "core/records/Price.h"
#include "golf/data/BallStats.h"
#include "golf/data/ClubType.h"
#include "golf/data/RarityType.h"
#include "golf/data/TrainingType.h"

namespace Pendra::Puttwave::Utilities {

class InventoryUtilities {
public:
    // Throws for a cost without an amount of money.
    static Core::UpgradeCost ToUpgradeCost(const BackendAPI::Model::UpgradeCostDto& upgradeCost);
    static Contents::BallStats ToBallStats(const BackendAPI::Model::BallDefinitionDto& ball);

    static constexpr RarityType ToRarity(BackendAPI::Model::CardRarity rarity) {
        return static_cast<RarityType>(rarity);
    }
    static constexpr ClubType ParseClubType(BackendAPI::Model::ClubType clubType) {
        return static_cast<ClubType>(clubType);
    }
    // The backend counts from 1.
    static constexpr TrainingType ParseTrainingType(BackendAPI::Model::Training training) {
        return static_cast<TrainingType>(static_cast<int>(training) - 1);
    }
};

}  // namespace Pendra::Puttwave::Utilities
