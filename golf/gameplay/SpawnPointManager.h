// The places of a hole from which shots are played.
#pragma once

#include "golf/data/SpawnPoint.h"

namespace Pendra::Puttwave {

class SpawnPointManager : public Engine::Component {
public:
    const std::vector<Ref<Physics::SpawnPoint>>& SpawnPoints() const { return spawnPoints; }

    // Those with an id, in order.
    Physics::SpawnPointManagerData Export(std::span<const Ref<Physics::PhysicsMaterialData>> materials) const;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"spawnPoints", &SpawnPointManager::spawnPoints});
    }

private:
    std::vector<Ref<Physics::SpawnPoint>> spawnPoints;
};

}  // namespace Pendra::Puttwave
