/*
 * Gathers the exported data of the spawn points in list order, skips those with a negative id and
 * hands the material list on to each export.
 */
#include "golf/gameplay/SpawnPointManager.h"

namespace Pendra::Puttwave {

Physics::SpawnPointManagerData SpawnPointManager::Export(
    std::span<const Ref<Physics::PhysicsMaterialData>> materials) const {
    Physics::SpawnPointManagerData data;
    for (const Ref<Physics::SpawnPoint>& point : spawnPoints) {
        if (point->ID() >= 0) {
            data.spawnPointDatas.push_back(point->Export(materials));
        }
    }
    return data;
}

}  // namespace Pendra::Puttwave
