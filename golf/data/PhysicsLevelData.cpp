/*
 * Turns the stored data of a level into the level that the physics use. Required members are
 * checked first, then each list is converted record by record in its stored order, so that indices
 * into the materials stay right.
 */
#include "golf/data/PhysicsLevelData.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

namespace Pendra::Physics {

namespace {

// The conversion may be a member function or a lambda, as std::invoke calls both. Results are
// stored by value even if it returns a reference.
template <class Record, class Convert>
auto Converted(const std::vector<Record>& records, Convert convert) {
    std::vector<std::decay_t<std::invoke_result_t<Convert, const Record&>>> converted;
    converted.reserve(records.size());
    for (const Record& record : records) {
        converted.push_back(std::invoke(convert, record));
    }
    return converted;
}

}  // namespace

PhysicsLevelSurface PhysicsLevelSurfaceData::ToPhysicsLevelSurface() const {
    return {.name = name,
            .materialIndex = materialIndex,
            .vertices = vertices,
            .tranlsation = translation,
            .rotation = rotation,
            .indices = indices};
}

Foliage FoliageData::ToFoliage() const {
    return {Acceleration, SpeedMultiplier, Converted(Fragments, &FoliageFragmentData::ToFoliageFragment)};
}

PhysicsLevel PhysicsLevelData::CreatePhysicsLevel() const {
    const auto need = [&](bool present, const char* member) {
        if (!present) {
            throw std::invalid_argument("The level data " + Name() + " lacks " + member);
        }
    };
    // These checks must stay ahead of the building below, which dereferences the same members
    // unchecked. The first one lacking is named in the exception.
    need(spawnPointsData.has_value(), "spawnPointsData");
    need(bounds.has_value(), "bounds");
    need(physicsHoleData.has_value(), "physicsHoleData");
    // An empty list of materials passes; only an empty reference within it is refused.
    need(std::ranges::all_of(materialDatas, &Ref<PhysicsMaterialData>::operator bool), "one of its materialDatas");

    PhysicsLevel level;
    level.levelSurfaces = Converted(physicsLevelSurfaceDatas, &PhysicsLevelSurfaceData::ToPhysicsLevelSurface);
    level.sphereShapes = Converted(sphereShapeDatas, &SphereShapeData::CreateShape);
    level.boxShapes = Converted(boxShapeDatas, &BoxShapeData::CreateShape);
    level.capsuleShapes = Converted(capsuleShapeDatas, &CapsuleShapeData::CreateShape);
    level.spawnPoints = spawnPointsData->ToPhysicsSpawnPoints();
    level.physicsMaterials =
        Converted(materialDatas, [](const Ref<PhysicsMaterialData>& data) { return data->ToPhysicsMaterial(); });
    level.foliages = Converted(foliageDatas, &FoliageData::ToFoliage);
    level.spacialCellSize = spacialCellSize;
    level.bounds.boundsGroups = Converted(*bounds, &BoundsData::ToPhysicsBoundsGroup);
    level.physicsHole = physicsHoleData->ToPhysicsHole();
    level.killZoneYPosition = killZoneYPosition;
    return level;
}

std::int32_t IndexOfMaterial(std::span<const Ref<PhysicsMaterialData>> materials,
                             const Ref<PhysicsMaterialData>& material) {
    // The first match counts if a material is listed twice, and -1 stands for one that isn't
    // listed.
    const auto found = std::ranges::find(materials, material);
    return found == materials.end() ? -1 : static_cast<std::int32_t>(found - materials.begin());
}

}  // namespace Pendra::Physics
