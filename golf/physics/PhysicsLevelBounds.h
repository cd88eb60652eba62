// The play area, as polygons seen from above. A ball outside all of them is out of bounds.
#pragma once

#include <span>
#include <vector>

#include "base/Fields.h"
#include "math/Vectors.h"

namespace Pendra::Physics {

// Whether the polygon with these corners, in order, holds the point. Heights don't matter.
bool IsInPolygon(std::span<const float3> corners, float3 point);

struct BoundsGroup {
    std::vector<float3> points;  // the corners

    bool IsInBounds(float3 point) const { return IsInPolygon(points, point); }

    static constexpr auto Fields() { return FieldsOf(Field{"points", &BoundsGroup::points}); }
};

struct PhysicsLevelBounds {
    std::vector<BoundsGroup> boundsGroups;

    bool IsInBounds(float3 position) const;

    static constexpr auto Fields() { return FieldsOf(Field{"boundsGroups", &PhysicsLevelBounds::boundsGroups}); }
};

}  // namespace Pendra::Physics
