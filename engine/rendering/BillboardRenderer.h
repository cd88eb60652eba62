// A flat picture that always faces the viewer.
#pragma once

#include "engine/rendering/Renderer.h"

namespace Pendra::Engine {

class BillboardRenderer : public Renderer {
public:
    float2 Size() const { return size; }
    void SetSize(float2 value);

    void Collect(const View& view, std::vector<DrawItem>& items) override;

    static constexpr auto Fields() { return FieldsOf<Renderer>(Field{"size", &BillboardRenderer::size}); }

protected:
    const Engine::Material& DefaultMaterial() const override;

private:
    float2 size{1, 1};  // in metres, at scale 1
    Mesh mesh;
};

}  // namespace Pendra::Engine
