/*
 * Gives renderers one shared default material and packs a mesh and its placement into an item to
 * draw.
 */
#include "engine/rendering/Renderer.h"

#include "engine/GameObject.h"

namespace Pendra::Engine {

const Engine::Material& Renderer::DefaultMaterial() const {
    static const Engine::Material lit("Lit");
    return lit;
}

// The item only points to the mesh and the material, so both must outlive its drawing.
DrawItem Renderer::ItemOf(Mesh& mesh, const Matrix& placement) const {
    return {.mesh = &mesh,
            .material = &DrawnMaterial(),
            .placement = placement,
            .bones = {},
            .bounds = mesh.Bounds().Transformed(placement),
            .layer = GameObject().Layer(),
            .castsShadow = castsShadows};
}

}  // namespace Pendra::Engine
