/*
 * Turns scene objects into physics records with the object's place and scale worked in. Materials
 * are written as indices into the level's list, so that list must be filled before the solid
 * exporters are called. Foliage carries its own numbers instead of a material.
 */
#include "golf/gameplay/PhysicsExporters.h"

#include <algorithm>

#include "engine/Transform.h"
#include "engine/rendering/MeshRenderer.h"

namespace Pendra::Physics {

std::optional<PhysicsLevelSurfaceData> PhysicsLevelSurfaceExporter::Export(Materials materials) const {
    const Ref<Engine::MeshRenderer> shown = meshFilter ? meshFilter : GetComponent<Engine::MeshRenderer>();
    const Ref<Engine::Mesh> mesh = shown ? shown->Mesh() : nullptr;
    if (!mesh) {
        return std::nullopt;
    }
    PhysicsLevelSurfaceData surface;
    surface.name = Name();
    surface.materialIndex = IndexOfMaterial(materials, MaterialData());
    surface.indices.assign(mesh->Triangles().begin(), mesh->Triangles().end());
    // Only the place and the object's own scale are applied. A turn or a parent's scale would be
    // lost, hence the limits on such objects.
    const float3 position = shown->Transform().Position(), scale = shown->Transform().LocalScale();
    for (const float3 vertex : mesh->Positions()) {
        surface.vertices.push_back(position + scale * vertex);
    }
    return surface;
}

float3 ShapeExporter::RealPosition() const {
    // The centre is scaled, then turned, then moved. On an unturned object at (5, 0, 0) with scale
    // 2, a centre of (0, 1, 0) ends up at (5, 2, 0).
    return Transform().Position() + Rotate(RealRotation(), center * Scale());
}
quaternion ShapeExporter::RealRotation() const {
    return Transform().Rotation();
}
float3 ShapeExporter::Scale() const {
    return Transform().LossyScale();
}
float ShapeExporter::MaxRadius() const {
    const float3 scale = Scale();
    // A round shape has one radius, so uneven scales must come down to one number: with (1, 2, 3),
    // a radius of 0.5 becomes 1.5.
    return std::max({scale.x, scale.y, scale.z});
}

SphereShapeData SphereShapeExporter::Export(Materials materials) const {
    return {RealPosition(), RealRadius(), IndexOfMaterial(materials, MaterialData())};
}
BoxShapeData BoxShapeExporter::Export(Materials materials) const {
    return {RealPosition(), RealRotation(), RealScale(), IndexOfMaterial(materials, MaterialData())};
}
CapsuleShapeData CapsuleShapeExporter::Export(Materials materials) const {
    return {RealPosition(), RealRotation(), RealRadius(), RealLength(), IndexOfMaterial(materials, MaterialData())};
}

float FoliageExporter::AverageScale() const {
    const float3 scale = Transform().LossyScale();
    // Foliage takes the mean where the solid shapes take the largest: (1, 2, 3) gives 2.
    return (scale.x + scale.y + scale.z) / 3;
}

FoliageData FoliageExporter::Export(FoliageAccelerationSource source, float globalAcceleration,
                                    float globalSpeedMultiplier) const {
    // The source decides both numbers together; a foliage's own value is never mixed with a global
    // one.
    const bool isOwn = source == FoliageAccelerationSource::Foliage;
    FoliageData foliage{isOwn ? acceleration : globalAcceleration, isOwn ? speedMultiplier : globalSpeedMultiplier, {}};
    for (const FoliageFragmentData& fragment : fragments) {
        // Transforming the point leaves the radius untouched, so that is scaled separately.
        foliage.Fragments.push_back({Transform().TransformPoint(fragment.Position), fragment.Radius * AverageScale()});
    }
    return foliage;
}

}  // namespace Pendra::Physics
