/*
 * Turns each enabled projector on a layer that the view shows into a mark for the painter, with a
 * matrix from the world into the projector's cube.
 */
#include "engine/rendering/Projector.h"

#include "engine/GameObject.h"

namespace Pendra::Engine {

const Engine::Material& Projector::DefaultMaterial() const {
    static const Engine::Material mark("Mark");
    return mark;
}

void Projector::CollectAll(const View& view, std::vector<ProjectedMark>& marks) {
    for (const Projector* projector : AllEnabled()) {
        if (!view.layers.Has(projector->GameObject().Layer())) continue;
        const Engine::Transform& transform = projector->Transform();
        const float halfHeight = projector->OrthographicSize, halfWidth = halfHeight * projector->AspectRatio;
        const Matrix projection = Orthographic(halfWidth, halfHeight, projector->NearClip, projector->FarClip);
        // The placement leaves out the object's scale, so only the fields set the picture's size.
        // The mark points to the material, which must outlive the drawing.
        marks.push_back(
            {.worldToProjector = projection * InverseOfPlacement(Placement(transform.Position(), transform.Rotation())),
             .material = &projector->DrawnMaterial(),
             .layers = projector->Layers});
    }
}

}  // namespace Pendra::Engine
