// The golf physics of the hole that is played, and what the game knows about its materials beyond the physics.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/singletons/SingletonMonoBehaviour.h"
#include "golf/data/PhysicsLevelData.h"
#include "golf/physics/GolfPhysics.h"

namespace Pendra::Physics {

class PhysicsSystem : public Utilities::SingletonMonoBehaviour<PhysicsSystem> {
public:
    // Takes the place of the hole before. Throws std::invalid_argument for a level that can't be played.
    void CreatePhysicsWorld(GolfPhysicsConfiguration configuration, const PhysicsLevelData& levelData);

    // Null before the first hole.
    Physics::GolfPhysics* GolfPhysics() const { return golfPhysics.get(); }

    // Of a material of the hole's ground; null for others.
    Ref<PhysicsMaterialData> ToPhysicsMaterialData(const PhysicsMaterial& material) const;

    // A level document; none if it can't be read.
    static std::optional<PhysicsLevel> ImportFromFile(const std::string& path);

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(
            Field{"physicsMaterialDatas", &PhysicsSystem::physicsMaterialDatas}.Required());
    }

private:
    void ConfigurePhysicsMaterials();

    std::unique_ptr<Physics::GolfPhysics> golfPhysics;
    std::map<std::string, Ref<PhysicsMaterialData>> physicsMaterialsToData;
    std::vector<Ref<PhysicsMaterialData>> physicsMaterialDatas;  // the first stands for materials that are not here
};

}  // namespace Pendra::Physics
