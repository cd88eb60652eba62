// Questions of the screens about the player of this device.
#pragma once

#include <string>
#include <string_view>

#include "base/Ref.h"
#include "core/records/Price.h"

namespace Pendra::Puttwave {

class MatchData;

namespace GameData {
struct StatsForSpawnpoint;
struct Statistics;
}  // namespace GameData

namespace Utilities {

// What the answers are made of. The duel, the fame road and the account know it; they are built on this folder.
class IPlayerRecords {
public:
    virtual ~IPlayerRecords() = default;
    virtual int MasteryLevel() const = 0;
    virtual int Fame() const = 0;
    virtual int RequiredFame(int masteryLevel) const = 0;
    virtual const GameData::Statistics& Statistics() const = 0;
    virtual std::string CurrentHoleID() const = 0;  // of the match that is being played
    virtual Core::Price NameChangeCost() const = 0;
};

class PlayerExtensions {
public:
    // To be called when the game starts, before anybody asks.
    static void SetRecords(Ref<const IPlayerRecords> playerRecords) { records = playerRecords; }

    static bool GetIsUnlocked(const MatchData& match);
    static int GetFameRequiredToUnlock(const MatchData& match);  // how much is missing; 0 for an unlocked match
    static Core::Price GetNameChangePrice() { return records->NameChangeCost(); }

    // Null where the player has never played. Without a hole: on the one that is being played.
    static const GameData::StatsForSpawnpoint* GetSpawnpointStats(std::string_view holeID,
                                                                  std::string_view spawnpointHash);
    static const GameData::StatsForSpawnpoint* GetSpawnpointStats(std::string_view spawnpointHash) {
        return GetSpawnpointStats(records->CurrentHoleID(), spawnpointHash);
    }

private:
    static inline Ref<const IPlayerRecords> records;
};

}  // namespace Utilities
}  // namespace Pendra::Puttwave
