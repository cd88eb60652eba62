/*
 * Registers one component type and five data asset types in a single call; a new type must be
 * added to these lists to be registered with them.
 */
#include "golf/data/GolfDataContent.h"

#include "engine/ComponentRegistry.h"
#include "golf/data/MatchData.h"
#include "golf/data/PhysicsLevelData.h"
#include "golf/data/SpawnPoint.h"
#include "golf/data/ground/GroundKind.h"

namespace Pendra::Puttwave {

void RegisterGolfDataContent() {
    Engine::ComponentRegistry::Register<Physics::SpawnPoint>();
    Engine::RegisterDataAssets<GroundKind, MatchData, Physics::PhysicsLevelData, Physics::PhysicsMaterialData,
                               Physics::SpawnPointGroupData>();
}

}  // namespace Pendra::Puttwave
