/*
 * Checks what PlayerExtensions answers about matches and spawn points, using a scripted player in
 * place of a real one. Building a ScriptedRecords hands it to PlayerExtensions, whose static calls
 * then answer from it, so each test makes its own before asking anything.
 */
#include "golf/data/PlayerExtensions.h"

#include <gtest/gtest.h>

#include "golf/data/MatchData.h"
#include "golf/data/Statistics.h"

namespace Pendra::Puttwave::Utilities {
namespace {

// Has mastery level 3 and has played from one spawn point.
class ScriptedRecords : public Referable, public IPlayerRecords {
public:
    ScriptedRecords() {
        statistics.statsForSpawnpoints["Sandpiper"]["Duel2"].shotsTaken = 7;
        // The tests never use their records variable by name: this call is its whole effect, and
        // without it the questions would not reach this player.
        PlayerExtensions::SetRecords(this);
    }
    int MasteryLevel() const override { return 3; }
    int Fame() const override { return 250; }
    int RequiredFame(int masteryLevel) const override { return 100 * masteryLevel; }
    const GameData::Statistics& Statistics() const override { return statistics; }
    std::string CurrentHoleID() const override { return "Sandpiper"; }
    Core::Price NameChangeCost() const override { return {Core::CurrencyType::Hard, 50}; }

private:
    GameData::Statistics statistics;
};

TEST(PlayerExtensions, UnlocksMatchesUpToThePlayersMasteryLevel) {
    const ScriptedRecords records;
    MatchData match;
    match.masteryLevel = 3;
    EXPECT_TRUE(PlayerExtensions::GetIsUnlocked(match));
    EXPECT_EQ(PlayerExtensions::GetFameRequiredToUnlock(match), 0);
    match.masteryLevel = 4;
    EXPECT_FALSE(PlayerExtensions::GetIsUnlocked(match));
    // Level 4 takes 100 * 4 = 400 fame and the player has 250, which leaves 150.
    EXPECT_EQ(PlayerExtensions::GetFameRequiredToUnlock(match), 150);
}

TEST(PlayerExtensions, FindsTheStatisticsOfASpawnPoint) {
    const ScriptedRecords records;
    ASSERT_TRUE(PlayerExtensions::GetSpawnpointStats("Duel2"));
    EXPECT_EQ(PlayerExtensions::GetSpawnpointStats("Duel2")->shotsTaken, 7);
    EXPECT_EQ(PlayerExtensions::GetSpawnpointStats("Duel3"), nullptr);
    // The hole counts as well: Duel2 has statistics on Sandpiper but none on FoxBend.
    EXPECT_EQ(PlayerExtensions::GetSpawnpointStats("FoxBend", "Duel2"), nullptr);
}

}  // namespace
}  // namespace Pendra::Puttwave::Utilities
