// One polygon of a hole's play area, drawn in its scene.
#pragma once

#include <span>
#include <vector>

#include "engine/Component.h"
#include "math/Vectors.h"

namespace Pendra::Engine {
class LineRenderer;
}

namespace Pendra::Bounds {

class PolygonCollider;

class BoundsGroup : public Engine::Component {
public:
    // The corners in order, in the world. Their heights don't matter.
    std::span<const float3> Points() const { return points; }

    bool IsInBounds(float3 point) const;

    // For whoever draws a hole: bring the collider and the outline in line with the corners.
    void UpdatePolygon();
    void UpdateLineRenderer();

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"points", &BoundsGroup::points}, Field{"polygon", &BoundsGroup::polygon},
                                   Field{"lineRenderer", &BoundsGroup::lineRenderer});
    }

private:
    std::vector<float3> points;
    Ref<PolygonCollider> polygon;
    Ref<Engine::LineRenderer> lineRenderer;
};

}  // namespace Pendra::Bounds
