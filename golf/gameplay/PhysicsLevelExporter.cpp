/*
 * Gathers what the ball's physics needs from a hole's scene into one PhysicsLevelData. Exporters
 * are first found under their parents, then their materials are collected without repeats, and
 * only then are the records written, because these refer to materials by index. Spawn points share
 * the same material list, while foliage, bounds and the hole do without it.
 */
#include "golf/gameplay/PhysicsLevelExporter.h"

#include "core/bounds/BoundsGroup.h"
#include "engine/ui/Rectangle.h"
#include "golf/gameplay/GolfHole.h"
#include "golf/gameplay/SpawnPointManager.h"

namespace Pendra::Physics {

namespace {

void AddMaterials(std::vector<Ref<PhysicsMaterialData>>& materials, const auto& users) {
    for (const auto& user : users) {
        const Ref<PhysicsMaterialData> material = user->MaterialData();
        // Keeps the first place of each material, so grass, sand, grass gives grass 0 and sand 1.
        // Users without a material add nothing.
        if (material && IndexOfMaterial(materials, material) < 0) {
            materials.push_back(material);
        }
    }
}

template <class Record, class Exporter>
std::vector<Record> ExportAll(const std::vector<Exporter*>& exporters, Materials materials) {
    std::vector<Record> records;
    for (const Exporter* exporter : exporters) {
        records.push_back(exporter->Export(materials));
    }
    return records;
}

}  // namespace

bool XZExporterObjectFilter::Check(const Engine::GameObject& object) const {
    const float3 position = object.Transform().Position();
    // Height plays no part, and only the object's position is tested, not its extent.
    return Engine::Rectangle{corner, corner + size}.Contains({position.x, position.z});
}

PhysicsLevelExporter::Filters PhysicsLevelExporter::GetFilters(const Parents& parents) {
    Filters filters;
    for (const Ref<Engine::Transform>& parent : parents) {
        if (parent) {
            // Filters are read from the parents themselves, not from objects below them. Empty
            // parent slots are skipped.
            std::ranges::copy(parent->GetComponents<ExporterObjectFilter>(), std::back_inserter(filters));
        }
    }
    return filters;
}

PhysicsLevelData PhysicsLevelExporter::Export() const {
    PhysicsLevelData level;
    level.SetName(levelData);
    level.levelName = levelData;
    // The empty type_identity argument only tells the lambda which exporter to look for. Each
    // search uses the filters on the very parents it searches, so a filter on the box parents has
    // no effect on spheres.
    const auto find = [&]<class Exporter>(std::type_identity<Exporter>, const Parents& parents) {
        return GetExporters<Exporter>(GetFilters(parents), parents);
    };
    const auto surfaces = find(std::type_identity<PhysicsLevelSurfaceExporter>(), {physicsObjectsParent});
    const auto spheres = find(std::type_identity<SphereShapeExporter>(), sphereShapeParents);
    const auto boxes = find(std::type_identity<BoxShapeExporter>(), boxShapeParents);
    const auto capsules = find(std::type_identity<CapsuleShapeExporter>(), capsuleShapeParents);

    // A reference into the level itself, so the indices in the records fit the list that is
    // returned. Every user of materials must be added before the first export below; one added
    // later would not be found in the list.
    std::vector<Ref<PhysicsMaterialData>>& materials = level.materialDatas;
    AddMaterials(materials, surfaces);
    AddMaterials(materials, spheres);
    AddMaterials(materials, boxes);
    AddMaterials(materials, capsules);
    AddMaterials(materials, spawnPointManager->SpawnPoints());

    for (const PhysicsLevelSurfaceExporter* surface : surfaces) {
        // Surfaces without a mesh give no record, which is why they don't go through ExportAll.
        // Their materials stay in the list all the same.
        if (auto data = surface->Export(materials)) {
            level.physicsLevelSurfaceDatas.push_back(std::move(*data));
        }
    }
    level.sphereShapeDatas = ExportAll<SphereShapeData>(spheres, materials);
    level.boxShapeDatas = ExportAll<BoxShapeData>(boxes, materials);
    level.capsuleShapeDatas = ExportAll<CapsuleShapeData>(capsules, materials);

    // Foliage is exported with the level's global values, which each exporter uses or ignores
    // according to the source.
    for (const FoliageExporter* foliage : find(std::type_identity<FoliageExporter>(), {treeObjectsParent})) {
        level.foliageDatas.push_back(
            foliage->Export(foliageAccelerationSource, foliageAcceleration, foliageSpeedMultipler));
    }
    level.spacialCellSize = foliageCellSize;
    level.bounds = ExportBounds();
    level.spawnPointsData = spawnPointManager->Export(materials);
    level.physicsHoleData = golfHole->Export();
    level.killZoneYPosition = killZoneYPosition;
    return level;
}

std::vector<BoundsData> PhysicsLevelExporter::ExportBounds() const {
    std::vector<BoundsData> bounds;
    for (const Bounds::BoundsGroup* group : boundsObjectsParent->GetComponentsInChildren<Bounds::BoundsGroup>()) {
        // The points are copied, so the record doesn't depend on the scene's group. Each group
        // gives one record.
        bounds.push_back({{group->Points().begin(), group->Points().end()}});
    }
    return bounds;
}

}  // namespace Pendra::Physics
