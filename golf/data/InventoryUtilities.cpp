/*
 * Converts backend items number by number, so a price with only soft currency keeps it and gets 0
 * for the hard.
 */
#include "golf/data/InventoryUtilities.h"

namespace Pendra::Puttwave::Utilities {

Core::UpgradeCost InventoryUtilities::ToUpgradeCost(const BackendAPI::Model::UpgradeCostDto& upgradeCost) {
    const auto& price = upgradeCost.MonetaryValue.value();
    return {.cost = {price.SoftCurrency.value_or(0), price.HardCurrency.value_or(0)},
            .cards = upgradeCost.Cards.value_or(0)};
}

// BallStats limits the ratings itself, so 7 becomes 5.
Contents::BallStats InventoryUtilities::ToBallStats(const BackendAPI::Model::BallDefinitionDto& ball) {
    return {ball.GuidelineLength.value_or(0), ball.WindResistance.value_or(0)};
}

}  // namespace Pendra::Puttwave::Utilities
