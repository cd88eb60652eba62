// Writes down a hole's scene as the ball feels it.
#pragma once

#include <algorithm>

#include "engine/GameObject.h"
#include "golf/gameplay/PhysicsExporters.h"

namespace Pendra::Puttwave {
class GolfHole;
class SpawnPointManager;
}  // namespace Pendra::Puttwave

namespace Pendra::Physics {

// Put on a parent of exporters, it says which of them take part.
class ExporterObjectFilter : public Engine::Component {
public:
    virtual bool Check(const Engine::GameObject& object) const = 0;
};

// Those whose objects stand in a rectangle on the ground.
class XZExporterObjectFilter : public ExporterObjectFilter {
public:
    bool Check(const Engine::GameObject& object) const override;

    static constexpr auto Fields() {
        return FieldsOf<ExporterObjectFilter>(Field{"corner", &XZExporterObjectFilter::corner},
                                              Field{"size", &XZExporterObjectFilter::size});
    }

private:
    float2 corner{}, size{};  // the corner of least X and Z
};

// Where in the scene things lie, and how foliage slows the ball.
class PhysicsLevelExporter : public Engine::Component {
public:
    using Parents = std::vector<Ref<Engine::Transform>>;
    using Filters = std::vector<ExporterObjectFilter*>;

    // Materials are listed as they are met, the ground's first.
    PhysicsLevelData Export() const;

    // Those on the parents themselves.
    static Filters GetFilters(const Parents& parents);
    // On and below the parents. Of those that may be left out only what a filter accepts; without filters all.
    template <class Exporter>
    static std::vector<Exporter*> GetExporters(const Filters& filters, const Parents& parents);

    static constexpr auto Fields() {
        using This = PhysicsLevelExporter;
        return FieldsOf<Component>(Field{"levelData", &This::levelData}.Required(),
                                   Field{"physicsObjectsParent", &This::physicsObjectsParent}.Required(),
                                   Field{"treeObjectsParent", &This::treeObjectsParent},
                                   Field{"sphereShapeParents", &This::sphereShapeParents},
                                   Field{"boxShapeParents", &This::boxShapeParents},
                                   Field{"capsuleShapeParents", &This::capsuleShapeParents},
                                   Field{"boundsObjectsParent", &This::boundsObjectsParent}.Required(),
                                   Field{"spawnPointManager", &This::spawnPointManager}.Required(),
                                   Field{"golfHole", &This::golfHole}.Required(),
                                   Field{"foliageCellSize", &This::foliageCellSize}.Between(0.1, 1000),
                                   Field{"foliageAccelerationSource", &This::foliageAccelerationSource},
                                   Field{"foliageAcceleration", &This::foliageAcceleration},
                                   Field{"foliageSpeedMultipler", &This::foliageSpeedMultipler},
                                   Field{"killZoneYPosition", &This::killZoneYPosition});
    }

private:
    std::vector<BoundsData> ExportBounds() const;

    std::string levelData;  // name of the data asset that the level becomes
    Ref<Engine::Transform> physicsObjectsParent;
    Ref<Engine::Transform> treeObjectsParent;
    Parents sphereShapeParents, boxShapeParents, capsuleShapeParents;
    Ref<Engine::Transform> boundsObjectsParent;
    Ref<Puttwave::SpawnPointManager> spawnPointManager;
    Ref<Puttwave::GolfHole> golfHole;

    float foliageCellSize = 10;
    FoliageAccelerationSource foliageAccelerationSource = FoliageAccelerationSource::Global;
    float foliageAcceleration = -1;   // metres per second squared
    float foliageSpeedMultipler = 1;  // per second
    float killZoneYPosition = -10;    // catches a ball that got below the ground
};

template <class Exporter>
std::vector<Exporter*> PhysicsLevelExporter::GetExporters(const Filters& filters, const Parents& parents) {
    std::vector<Exporter*> exporters;
    for (const Ref<Engine::Transform>& parent : parents) {
        if (parent) {
            std::ranges::copy_if(parent->GetComponentsInChildren<Exporter>(), std::back_inserter(exporters),
                                 [&](const Exporter* exporter) {
                                     return filters.empty() || !exporter->IsFiltrable() ||
                                            std::ranges::any_of(filters, [&](const ExporterObjectFilter* filter) {
                                                return filter->Check(exporter->GameObject());
                                            });
                                 });
        }
    }
    return exporters;
}

}  // namespace Pendra::Physics
