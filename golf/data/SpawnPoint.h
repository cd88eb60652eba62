// A place in a hole's scene from which a shot may be played.
#pragma once

#include <span>

#include "engine/Component.h"
#include "golf/data/PhysicsMaterialData.h"
#include "golf/data/SpawnPointData.h"

namespace Pendra::Physics {

class SpawnPoint : public Engine::Component {
public:
    int ID() const { return id; }
    std::string Hash() const { return std::to_string(id); }
    const std::string& GroupHash() const { return groupData->groupHash; }
    // By this the spawn point is known to the opponent's phone and to the server.
    std::string FullHash() const { return GroupHash() + Hash(); }
    bool IsStarting() const { return isStarting; }
    bool IsMidGame() const { return isMidGame; }
    Ref<SpawnPointGroupData> GroupData() const { return groupData; }
    Ref<PhysicsMaterialData> MaterialData() const { return materialData; }
    float3 Position() const;

    // As the level data keeps it; the materials are the level's.
    SpawnPointData Export(std::span<const Ref<PhysicsMaterialData>> materials) const;

    std::string ToText() const;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"isStarting", &SpawnPoint::isStarting},
                                   Field{"isMidGame", &SpawnPoint::isMidGame},
                                   Field{"groupData", &SpawnPoint::groupData}.Required(),
                                   Field{"materialData", &SpawnPoint::materialData}, Field{"id", &SpawnPoint::id});
    }

private:
    bool isStarting = false;
    bool isMidGame = false;
    Ref<SpawnPointGroupData> groupData;
    Ref<PhysicsMaterialData> materialData;  // what the ball lies on
    int id = -1;                            // unique within the group; with -1 it is not exported
};

}  // namespace Pendra::Physics
