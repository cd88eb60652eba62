/*
 * Answers questions about unlocking and past shots from the shared player records, which
 * SetRecords() has to supply before the first call.
 */
#include "golf/data/PlayerExtensions.h"

#include "golf/data/MatchData.h"
#include "golf/data/Statistics.h"

namespace Pendra::Puttwave::Utilities {

bool PlayerExtensions::GetIsUnlocked(const MatchData& match) {
    return records->MasteryLevel() >= match.masteryLevel;
}

int PlayerExtensions::GetFameRequiredToUnlock(const MatchData& match) {
    // With 500 fame required and 420 earned, a locked match gives 80.
    return GetIsUnlocked(match) ? 0 : records->RequiredFame(match.masteryLevel) - records->Fame();
}

const GameData::StatsForSpawnpoint* PlayerExtensions::GetSpawnpointStats(std::string_view holeID,
                                                                         std::string_view spawnpointHash) {
    const auto& holes = records->Statistics().statsForSpawnpoints;
    const auto hole = holes.find(holeID);
    if (hole == holes.end()) {
        return nullptr;
    }
    const auto spawnpoint = hole->second.find(spawnpointHash);
    // Points into the records' own map, so it holds only as long as that entry does.
    return spawnpoint == hole->second.end() ? nullptr : &spawnpoint->second;
}

}  // namespace Pendra::Puttwave::Utilities
