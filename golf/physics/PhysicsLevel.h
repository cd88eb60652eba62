// A hole as the ball feels it: ground, shapes, foliage, play area, the hole itself and where shots start. Positions are
// those of the hole's scene.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Fields.h"
#include "golf/physics/Foliage.h"
#include "golf/physics/PhysicsLevelBounds.h"
#include "golf/physics/PhysicsMaterial.h"
#include "golf/physics/PhysicsSpawnPoint.h"
#include "golf/physics/StaticShapes.h"

namespace Pendra::Physics {

// A piece of ground: triangles over vertices that already stand where they belong.
struct PhysicsLevelSurface {
    std::string name;
    std::int32_t materialIndex = 0;
    std::vector<float3> vertices;
    float3 tranlsation{};  // spelled so in documents; neither this nor the rotation is applied
    quaternion rotation{0, 0, 0, 0};
    std::vector<std::int32_t> indices;  // three for each triangle, wound as in the scene

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"name", &PhysicsLevelSurface::name}, Field{"materialIndex", &PhysicsLevelSurface::materialIndex},
            Field{"vertices", &PhysicsLevelSurface::vertices}, Field{"tranlsation", &PhysicsLevelSurface::tranlsation},
            Field{"rotation", &PhysicsLevelSurface::rotation}, Field{"indices", &PhysicsLevelSurface::indices});
    }
};

struct PhysicsHole {
    float radius = 1;
    float3 position{};          // the ball is holed within the radius of this point
    float3 entrancePosition{};  // on the ground, where players aim

    static constexpr auto Fields() {
        return FieldsOf(Field{"radius", &PhysicsHole::radius}, Field{"position", &PhysicsHole::position},
                        Field{"entrancePosition", &PhysicsHole::entrancePosition});
    }
};

struct PhysicsLevel {
    std::vector<PhysicsLevelSurface> levelSurfaces;
    std::vector<SphereShape> sphereShapes;
    std::vector<BoxShape> boxShapes;
    std::vector<CapsuleShape> capsuleShapes;
    PhysicsSpawnPointSet spawnPoints;
    std::vector<PhysicsMaterial> physicsMaterials;  // every materialIndex counts in here
    std::vector<Foliage> foliages;
    float spacialCellSize = 0;  // edge of a cell of the foliage's map
    PhysicsLevelBounds bounds;
    PhysicsHole physicsHole;
    float killZoneYPosition = 0;  // at this height or lower the ball is lost

    // That of the first surface, which a playable level has.
    const PhysicsMaterial& DefaultMaterial() const {
        return physicsMaterials[static_cast<std::size_t>(levelSurfaces[0].materialIndex)];
    }

    // The level as an indented JSON document.
    static std::string Export(const PhysicsLevel& level);
    // Throws a JsonError that names the source and the member at fault.
    static PhysicsLevel Import(std::string_view text, std::string source = "level");

    static constexpr auto Fields() {
        return FieldsOf(Field{"levelSurfaces", &PhysicsLevel::levelSurfaces},
                        Field{"sphereShapes", &PhysicsLevel::sphereShapes}.Required(),
                        Field{"boxShapes", &PhysicsLevel::boxShapes}.Required(),
                        Field{"capsuleShapes", &PhysicsLevel::capsuleShapes}.Required(),
                        Field{"spawnPoints", &PhysicsLevel::spawnPoints}.Required(),
                        Field{"physicsMaterials", &PhysicsLevel::physicsMaterials}.Required(),
                        Field{"foliages", &PhysicsLevel::foliages}.Required(),
                        Field{"spacialCellSize", &PhysicsLevel::spacialCellSize},
                        Field{"bounds", &PhysicsLevel::bounds}.Required(),
                        Field{"physicsHole", &PhysicsLevel::physicsHole}.Required(),
                        Field{"killZoneYPosition", &PhysicsLevel::killZoneYPosition});
    }
};

}  // namespace Pendra::Physics
