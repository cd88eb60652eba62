/*
 * Turns a spawn point of the scene into its level record, and into text. Export() replaces the
 * material reference by its index in the list it is given, so that list must have the same order
 * as the level's own.
 */
#include "golf/data/SpawnPoint.h"

#include <sstream>

#include "engine/Transform.h"
#include "golf/data/PhysicsLevelData.h"

namespace Pendra::Physics {

float3 SpawnPoint::Position() const {
    return Transform().Position();
}

SpawnPointData SpawnPoint::Export(std::span<const Ref<PhysicsMaterialData>> materials) const {
    return {.hash = Hash(),
            .groupHash = GroupHash(),
            .position = Position(),
            .materialIndex = IndexOfMaterial(materials, materialData),
            .isStarting = isStarting,
            .isMidGame = isMidGame};
}

std::string SpawnPoint::ToText() const {
    std::ostringstream text;
    text << std::boolalpha << "id:" << id << ", isStarting:" << isStarting << ", isMidGame:" << isMidGame
         << ", groupData:" << (groupData ? groupData->Name() : "")
         << ", materialData:" << (materialData ? materialData->Name() : "");
    return text.str();
}

}  // namespace Pendra::Physics
