/*
 * Checks how backend models turn into the game's own values: absent numbers, a missing price and
 * the names of enum values.
 */
#include "golf/data/InventoryUtilities.h"

#include <gtest/gtest.h>

namespace Pendra::Puttwave::Utilities {
namespace {

namespace Model = BackendAPI::Model;

TEST(InventoryUtilities, CountsAbsentNumbersAsZero) {
    const auto cost = InventoryUtilities::ToUpgradeCost({.MonetaryValue = {{.HardCurrency = 5}}});
    EXPECT_EQ(cost, (Core::UpgradeCost{.cost = {0, 5}, .cards = 0}));
    // Absent numbers become 0, but a cost without any MonetaryValue is refused, even when cards
    // are given.
    EXPECT_ANY_THROW(InventoryUtilities::ToUpgradeCost({.Cards = 3}));
    EXPECT_EQ(InventoryUtilities::ToBallStats({.GuidelineLength = 7}), Contents::BallStats(5, 0));
}

TEST(InventoryUtilities, KeepsTheNamesOfTheBackend) {
    // Walks over all names that the backend's enum lists, so a value added there is tested without
    // a change here.
    for (const auto& [rarity, name] : NamesOf(Model::CardRarity{})) {
        EXPECT_EQ(NameOf(InventoryUtilities::ToRarity(rarity)), name);
    }
    for (const auto& [clubType, name] : NamesOf(Model::ClubType{})) {
        EXPECT_EQ(NameOf(InventoryUtilities::ParseClubType(clubType)), name);
    }
    for (const auto& [training, name] : NamesOf(Model::Training{})) {
        EXPECT_EQ(NameOf(InventoryUtilities::ParseTrainingType(training)), name);
    }
}

}  // namespace
}  // namespace Pendra::Puttwave::Utilities
