// A hole's physics as a data asset. The level export writes it from the hole's scene; the ball's world is built from
// it. What each record means stands beside the physics record that it becomes.
#pragma once

#include <optional>
#include <span>

#include "golf/data/PhysicsMaterialData.h"
#include "golf/data/SpawnPointData.h"
#include "golf/physics/PhysicsLevel.h"

namespace Pendra::Physics {

// A mesh with its own translation and rotation but no scale, so a scaled mesh must have its scale
// in the vertices already.
struct PhysicsLevelSurfaceData {
    std::string name;
    std::vector<float3> vertices;
    float3 translation{};
    std::vector<std::int32_t> indices;
    quaternion rotation{};
    // Left alone, this means the first material and not "none", for which IndexOfMaterial() has
    // -1.
    std::int32_t materialIndex = 0;

    PhysicsLevelSurface ToPhysicsLevelSurface() const;

    static constexpr auto Fields() {
        using This = PhysicsLevelSurfaceData;
        return FieldsOf(Field{"name", &This::name}, Field{"vertices", &This::vertices},
                        Field{"translation", &This::translation}, Field{"indices", &This::indices},
                        Field{"rotation", &This::rotation}, Field{"materialIndex", &This::materialIndex});
    }
};

struct SphereShapeData {
    float3 Position{};
    float Radius = 0;
    std::int32_t MaterialIndex = 0;

    // The braces fill the shape by position and not by name, so the order here has to follow that
    // of SphereShape.
    SphereShape CreateShape() const { return {Position, Radius, MaterialIndex}; }

    // The strings are kept apart from the members' own names: the capitalised Position goes by
    // "position". Renaming a member therefore leaves the asset's names as they are, while changing
    // a string does not.
    static constexpr auto Fields() {
        return FieldsOf(Field{"position", &SphereShapeData::Position}, Field{"radius", &SphereShapeData::Radius},
                        Field{"materialIndex", &SphereShapeData::MaterialIndex});
    }
};

struct BoxShapeData {
    float3 Position{};
    quaternion Rotation{};
    float3 Scale{};  // full sizes
    std::int32_t MaterialIndex = 0;

    // Position and Scale are both float3, so if they were swapped here the code would still
    // compile and build a wrong box.
    BoxShape CreateShape() const { return {Position, Rotation, Scale, MaterialIndex}; }

    static constexpr auto Fields() {
        return FieldsOf(Field{"position", &BoxShapeData::Position}, Field{"rotation", &BoxShapeData::Rotation},
                        Field{"scale", &BoxShapeData::Scale}, Field{"materialIndex", &BoxShapeData::MaterialIndex});
    }
};

struct CapsuleShapeData {
    float3 Position{};
    quaternion Rotation{};
    float Radius = 0;
    float Length = 0;
    std::int32_t MaterialIndex = 0;

    // Radius and Length are both floats, so the compiler would not notice if they changed places.
    CapsuleShape CreateShape() const { return {Position, Rotation, Radius, Length, MaterialIndex}; }

    static constexpr auto Fields() {
        return FieldsOf(Field{"position", &CapsuleShapeData::Position}, Field{"rotation", &CapsuleShapeData::Rotation},
                        Field{"radius", &CapsuleShapeData::Radius}, Field{"length", &CapsuleShapeData::Length},
                        Field{"materialIndex", &CapsuleShapeData::MaterialIndex});
    }
};

struct FoliageFragmentData {
    float3 Position{};
    float Radius = 0;

    FoliageFragment ToFoliageFragment() const { return {Position, Radius}; }

    static constexpr auto Fields() {
        // A radius from 0 to 10000 is the only range that this header sets for a field.
        return FieldsOf(Field{"position", &FoliageFragmentData::Position},
                        Field{"radius", &FoliageFragmentData::Radius}.Between(0, 1e4));
    }
};

struct FoliageData {
    float Acceleration = 0;
    float SpeedMultiplier = 1;
    // One acceleration and one multiplier hold for the whole list, so foliage that should act
    // differently needs a FoliageData of its own.
    std::vector<FoliageFragmentData> Fragments;

    Foliage ToFoliage() const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"fragments", &FoliageData::Fragments}, Field{"acceleration", &FoliageData::Acceleration},
                        Field{"speedMultiplier", &FoliageData::SpeedMultiplier});
    }
};

struct BoundsData {
    // A group of positions. It is wrapped in a struct so that a level can keep several groups
    // apart.
    std::vector<float3> positions;

    BoundsGroup ToPhysicsBoundsGroup() const { return {positions}; }

    static constexpr auto Fields() { return FieldsOf(Field{"positions", &BoundsData::positions}); }
};

struct PhysicsHoleData {
    float radius = 1;
    float3 position{};
    // Starts at the origin and is not derived from position, so both have to be set for a hole
    // that lies elsewhere.
    float3 entrancePosition{};

    PhysicsHole ToPhysicsHole() const { return {radius, position, entrancePosition}; }

    static constexpr auto Fields() {
        return FieldsOf(Field{"radius", &PhysicsHoleData::radius}, Field{"position", &PhysicsHoleData::position},
                        Field{"entrancePosition", &PhysicsHoleData::entrancePosition});
    }
};

class PhysicsLevelData : public Engine::DataAsset {
public:
    std::vector<PhysicsLevelSurfaceData> physicsLevelSurfaceDatas;
    std::vector<FoliageData> foliageDatas;
    // The order matters: with grass and sand in the list, materialIndex 1 is sand, but a new entry
    // put in front would turn it into grass. Surfaces, shapes and spawn points all store such
    // indices, so entries may only be moved or removed together with them.
    std::vector<Ref<PhysicsMaterialData>> materialDatas;  // every materialIndex counts in here
    // Each kind of shape has a list of its own, so a record needs no tag that tells its kind.
    std::vector<SphereShapeData> sphereShapeDatas;
    std::vector<BoxShapeData> boxShapeDatas;
    std::vector<CapsuleShapeData> capsuleShapeDatas;
    std::optional<SpawnPointManagerData> spawnPointsData;
    // No value and an empty list are two different states, and code that reads this has to check
    // for a value before it uses the list.
    std::optional<std::vector<BoundsData>> bounds;
    float spacialCellSize = 0;
    // Optional, so that a missing hole can be told from a default one, which would have radius 1
    // and lie at the origin.
    std::optional<PhysicsHoleData> physicsHoleData;
    float killZoneYPosition = 0;
    std::string levelName = "Default";
    // Text and not a number: compared with <, "10" would come before "2".
    std::string levelVersion = "1";

    // Throws std::invalid_argument that names what the asset lacks.
    PhysicsLevel CreatePhysicsLevel() const;

    static constexpr auto Fields() {
        using This = PhysicsLevelData;
        // Names the base class, unlike the plain structs above, which have none.
        return FieldsOf<DataAsset>(
            Field{"levelName", &This::levelName}, Field{"levelVersion", &This::levelVersion},
            Field{"materialDatas", &This::materialDatas}, Field{"physicsHoleData", &This::physicsHoleData},
            Field{"spawnPointsData", &This::spawnPointsData}, Field{"bounds", &This::bounds},
            Field{"killZoneYPosition", &This::killZoneYPosition}, Field{"spacialCellSize", &This::spacialCellSize},
            Field{"foliageDatas", &This::foliageDatas}, Field{"sphereShapeDatas", &This::sphereShapeDatas},
            Field{"boxShapeDatas", &This::boxShapeDatas}, Field{"capsuleShapeDatas", &This::capsuleShapeDatas},
            Field{"physicsLevelSurfaceDatas", &This::physicsLevelSurfaceDatas});
    }
};

// Where a level's list of materials has it, or -1.
std::int32_t IndexOfMaterial(std::span<const Ref<PhysicsMaterialData>> materials,
                             const Ref<PhysicsMaterialData>& material);

}  // namespace Pendra::Physics
