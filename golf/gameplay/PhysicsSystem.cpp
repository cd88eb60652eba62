/*
 * Builds the physics of a hole from its level data, then links the material names on its ground to
 * the game's own material data. The links are made anew with each world, so lookups answer for the
 * current hole alone. Reading a level document stands apart and touches no instance.
 */
#include "golf/gameplay/PhysicsSystem.h"

#include "base/Files.h"
#include "base/Json.h"

namespace Pendra::Physics {

void PhysicsSystem::CreatePhysicsWorld(GolfPhysicsConfiguration configuration, const PhysicsLevelData& levelData) {
    // Level and world are complete before the old world is replaced; if making either throws, the
    // former world and its links stay.
    configuration.physicsLevel = std::make_shared<const PhysicsLevel>(levelData.CreatePhysicsLevel());
    golfPhysics = std::make_unique<Physics::GolfPhysics>(configuration);
    ConfigurePhysicsMaterials();
}

void PhysicsSystem::ConfigurePhysicsMaterials() {
    physicsMaterialsToData.clear();
    const PhysicsLevel& level = golfPhysics->PhysicsLevel();
    for (const PhysicsLevelSurface& surface : level.levelSurfaces) {
        const std::string& name = level.physicsMaterials[surface.materialIndex].name;
        // Throws std::out_of_range when the list is empty.
        Ref<PhysicsMaterialData> linked = physicsMaterialDatas.at(0);
        for (const Ref<PhysicsMaterialData>& data : physicsMaterialDatas) {
            if (data->materialName == name) {
                linked = data;  // of several the last
            }
        }
        physicsMaterialsToData[name] = linked;
    }
}

Ref<PhysicsMaterialData> PhysicsSystem::ToPhysicsMaterialData(const PhysicsMaterial& material) const {
    const auto found = physicsMaterialsToData.find(material.name);
    return found == physicsMaterialsToData.end() ? nullptr : found->second;
}

std::optional<PhysicsLevel> PhysicsSystem::ImportFromFile(const std::string& path) {
    const std::optional<std::string> text = ReadFile(path);
    if (!text) {
        return std::nullopt;
    }
    try {
        return PhysicsLevel::Import(*text, path);
    } catch (const JsonError&) {
        return std::nullopt;
    }
}

}  // namespace Pendra::Physics
