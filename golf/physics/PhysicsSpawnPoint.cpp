/*
 * Finds spawn points by going through the list in order and comparing hashes, whole for a single
 * point and by their beginning for a group.
 */
#include "golf/physics/PhysicsSpawnPoint.h"

#include <algorithm>

#include "golf/physics/RecordText.h"

namespace Pendra::Physics {

std::string PhysicsSpawnPoint::ToString() const {
    return "Spawnpoint id=" + ValueText(id) + ", hash=" + hash + ", materialIndex=" + ValueText(materialIndex) +
           " isStarting=" + ValueText(isStarting) + " isMidGame=" + ValueText(isMidGame) +
           " position=" + ValueText(position);
}

const PhysicsSpawnPoint* PhysicsSpawnPointSet::GetPoint(std::string_view hash) const {
    const auto point = std::ranges::find(points, hash, &PhysicsSpawnPoint::hash);
    // Points into the set's own vector, so it holds only until that vector changes.
    return point == points.end() ? nullptr : &*point;
}

std::vector<PhysicsSpawnPoint> PhysicsSpawnPointSet::GetGroup(std::string_view group) const {
    // Room for every point, so that no match is cut off; the surplus goes once the count is known.
    std::vector<PhysicsSpawnPoint> found(points.size());
    found.resize(GetGroupNonAlloc(group, found));
    return found;
}

int PhysicsSpawnPointSet::GetGroupNonAlloc(std::string_view group, std::span<PhysicsSpawnPoint> spawnPoints) const {
    std::size_t count = 0;
    for (const PhysicsSpawnPoint& point : points) {
        // Stops before writing past the caller's memory. With 3 matches and room for 2 the result
        // is 2, so a full span doesn't tell whether more would have matched.
        if (count == spawnPoints.size()) {
            break;
        }
        if (point.hash.starts_with(group)) {
            spawnPoints[count++] = point;
        }
    }
    return static_cast<int>(count);
}

}  // namespace Pendra::Physics
