// The way that an object took in the last moments.
#pragma once

#include <deque>

#include "engine/rendering/Renderer.h"
#include "engine/rendering/Ribbon.h"

namespace Pendra::Engine {

class TrailRenderer : public Renderer {
public:
    // Forgets the way so far, as before a jump to another place.
    void Clear() { points.clear(); }
    bool Emitting() const { return emitting; }
    void SetEmitting(bool value) { emitting = value; }
    int PositionCount() const { return static_cast<int>(points.size()); }

    const Gradient& ColorGradient() const { return colors; }
    void SetColorGradient(Gradient value) { colors = std::move(value); }

    void Collect(const View& view, std::vector<DrawItem>& items) override;

    static constexpr auto Fields() {
        return FieldsOf<Renderer>(Field{"time", &TrailRenderer::time}.Between(0, 1000),
                                  Field{"minimumDistance", &TrailRenderer::minimumDistance}.Between(0.001, 1000),
                                  Field{"startWidth", &TrailRenderer::startWidth},
                                  Field{"endWidth", &TrailRenderer::endWidth}, Field{"colors", &TrailRenderer::colors},
                                  Field{"emitting", &TrailRenderer::emitting});
    }

protected:
    void OnDisable() override;
    const Engine::Material& DefaultMaterial() const override;

private:
    struct Point {
        float3 position;
        double time;
    };

    void LateUpdate() override;

    float time = 1;                         // seconds until a point fades
    float minimumDistance = 0.1f;           // metres between two points
    float startWidth = 0.2f, endWidth = 0;  // at the object, and at the far end
    Gradient colors;                        // from the object to the far end
    bool emitting = true;

    std::deque<Point> points;  // the newest first
    Mesh mesh;
};

}  // namespace Pendra::Engine
