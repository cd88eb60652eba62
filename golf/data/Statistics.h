// What a player has achieved so far.
#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Pendra::Puttwave::GameData {

// On one spawn point of one hole.
struct StatsForSpawnpoint {
    std::int32_t holesInOne = 0, shotsTaken = 0, goodShots = 0, PerfectShots = 0;
    float bestDistanceToHole = 0;  // metres

    bool operator==(const StatsForSpawnpoint&) const = default;
};

struct Statistics {
    std::int32_t duelsWon = 0, totalDuels = 0;
    std::int32_t winStreak = 0, maxWinStreak = 0;
    std::int32_t maxFameLevel = 0;
    std::int32_t highestUnlockedMatchLevel = 0;
    std::int32_t totalHoleInOne = 0;
    std::int32_t softCurrencyEarnedInTotal = 0;
    // By the hole's id, then by the spawn point's full hash.
    std::map<std::string, std::map<std::string, StatsForSpawnpoint, std::less<>>, std::less<>> statsForSpawnpoints;
};

}  // namespace Pendra::Puttwave::GameData
