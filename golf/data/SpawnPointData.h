// The spawn points of a hole as its level data keeps them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/DataAsset.h"
#include "golf/physics/PhysicsSpawnPoint.h"

namespace Pendra::Physics {

// A group of spawn points; its hash begins the full hash of each of them.
class SpawnPointGroupData : public Engine::DataAsset {
public:
    std::string groupHash = "Group";

    static constexpr auto Fields() { return FieldsOf<DataAsset>(Field{"groupHash", &SpawnPointGroupData::groupHash}); }
};

struct SpawnPointData {
    std::string hash;  // the number within the group
    std::string groupHash;
    float3 position{};
    std::int32_t materialIndex = 0;  // -1 if the level has no such material
    bool isStarting = false;
    bool isMidGame = false;

    std::string FullHash() const { return groupHash + hash; }
    PhysicsSpawnPoint ToPhysicsSpawnPoint() const;

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"hash", &SpawnPointData::hash}, Field{"groupHash", &SpawnPointData::groupHash},
            Field{"position", &SpawnPointData::position}, Field{"materialIndex", &SpawnPointData::materialIndex},
            Field{"isStarting", &SpawnPointData::isStarting}, Field{"isMidGame", &SpawnPointData::isMidGame});
    }
};

struct SpawnPointManagerData {
    std::vector<SpawnPointData> spawnPointDatas;

    PhysicsSpawnPointSet ToPhysicsSpawnPoints() const;
    std::vector<SpawnPointData> GetGroup(std::string_view groupHash) const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"spawnPointDatas", &SpawnPointManagerData::spawnPointDatas});
    }
};

}  // namespace Pendra::Physics
