#include "engine/rendering/Renderer.h"

#include "engine/GameObject.h"

namespace Pendra::Engine {

void Renderer::SetSharedMaterial(Ref<const Engine::Material> value) {
    material = value;
    ownMaterial.reset();
}

Engine::Material& Renderer::Material() {
    if (!ownMaterial) ownMaterial = std::make_unique<Engine::Material>(DrawnMaterial());
    return *ownMaterial;
}

const Engine::Material& Renderer::DrawnMaterial() const {
    return ownMaterial ? *ownMaterial : material ? *material : DefaultMaterial();
}

const Engine::Material& Renderer::DefaultMaterial() const {
    static const Engine::Material lit("Lit");
    return lit;
}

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
