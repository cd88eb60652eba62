// A polygon on the ground that can be found by the points inside it.
#pragma once

#include <vector>

#include "engine/Layer.h"
#include "engine/ListedComponent.h"
#include "math/Vectors.h"

namespace Pendra::Bounds {

class PolygonCollider : public Engine::ListedComponent<PolygonCollider> {
public:
    const std::vector<float3>& Points() const { return points; }
    void SetPoints(std::vector<float3> newPoints) { points = std::move(newPoints); }

    // Whether an enabled collider on one of the layers lies above or below the point.
    static bool IsAnyAt(float3 point, Engine::LayerMask layers);

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"points", &PolygonCollider::points}); }

private:
    std::vector<float3> points;  // the corners in order, in the world; their heights don't matter
};

}  // namespace Pendra::Bounds
