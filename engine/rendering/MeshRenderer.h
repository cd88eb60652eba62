// Shows a mesh at the object's place.
#pragma once

#include "engine/rendering/Renderer.h"

namespace Pendra::Engine {

class MeshRenderer : public Renderer {
public:
    // The type is spelled Engine::Mesh here, as this method hides the shorter name within the
    // class.
    Ref<Engine::Mesh> Mesh() const { return mesh; }
    // May be null: Collect then adds nothing.
    void SetMesh(Ref<Engine::Mesh> value) { mesh = value; }

    void Collect(const View& view, std::vector<DrawItem>& items) override;

    static constexpr auto Fields() { return FieldsOf<Renderer>(Field{"mesh", &MeshRenderer::mesh}); }

private:
    Ref<Engine::Mesh> mesh;
};

}  // namespace Pendra::Engine
