/*
 * Converts a hole's stored spawn points for the physics, keeping their order, and picks out single
 * groups. The two parts of a hash are joined on the way: "Group" and "7" become "Group7".
 */
#include "golf/data/SpawnPointData.h"

#include <algorithm>
#include <iterator>

namespace Pendra::Physics {

PhysicsSpawnPoint SpawnPointData::ToPhysicsSpawnPoint() const {
    return {.position = position,
            .hash = FullHash(),
            .materialIndex = materialIndex,
            .isStarting = isStarting,
            .isMidGame = isMidGame};
}

PhysicsSpawnPointSet SpawnPointManagerData::ToPhysicsSpawnPoints() const {
    PhysicsSpawnPointSet set;
    std::ranges::transform(spawnPointDatas, std::back_inserter(set.points), &SpawnPointData::ToPhysicsSpawnPoint);
    return set;
}

// Gives copies, in stored order; an unknown group gives an empty list.
std::vector<SpawnPointData> SpawnPointManagerData::GetGroup(std::string_view groupHash) const {
    std::vector<SpawnPointData> group;
    std::ranges::copy_if(spawnPointDatas, std::back_inserter(group),
                         [&](const SpawnPointData& point) { return point.groupHash == groupHash; });
    return group;
}

}  // namespace Pendra::Physics
