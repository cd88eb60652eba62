// A line through any number of points.
#pragma once

#include "engine/rendering/Renderer.h"
#include "engine/rendering/Ribbon.h"

namespace Pendra::Engine {

// Its material's main texture runs once along the whole line unless its scale says otherwise.
class LineRenderer : public Renderer {
public:
    std::span<const float3> Positions() const { return positions; }
    int PositionCount() const { return static_cast<int>(positions.size()); }
    void SetPositions(std::span<const float3> values);
    void SetPositionCount(int count);  // new points lie at zero
    void SetPosition(int index, float3 value);

    const Engine::Gradient& ColorGradient() const { return colors; }
    void SetColorGradient(Engine::Gradient value);
    // In metres, at the first point and at the last, times the multiplier.
    void SetWidths(float start, float end);
    float WidthMultiplier() const { return widthMultiplier; }
    void SetWidthMultiplier(float value);

    void Collect(const View& view, std::vector<DrawItem>& items) override;

    static constexpr auto Fields() {
        return FieldsOf<Renderer>(
            Field{"positions", &LineRenderer::positions}, Field{"colors", &LineRenderer::colors},
            Field{"startWidth", &LineRenderer::startWidth}, Field{"endWidth", &LineRenderer::endWidth},
            Field{"widthMultiplier", &LineRenderer::widthMultiplier},
            Field{"useWorldSpace", &LineRenderer::useWorldSpace}, Field{"loop", &LineRenderer::loop});
    }

protected:
    const Engine::Material& DefaultMaterial() const override;

private:
    std::vector<float3> positions;
    Gradient colors;
    float startWidth = 0.1f, endWidth = 0.1f, widthMultiplier = 1;
    bool useWorldSpace = true;  // else the points move with the object
    bool loop = false;          // back to the first point

    Mesh mesh;
    bool changed = true;
};

}  // namespace Pendra::Engine
