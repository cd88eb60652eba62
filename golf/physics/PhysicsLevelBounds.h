// The play area, as polygons seen from above. A ball outside all of them is out of bounds.
#pragma once

#include <vector>

#include "base/Fields.h"
#include "math/Vectors.h"

namespace Pendra::Physics {

struct BoundsGroup {
    std::vector<float3> points;  // the corners in order; their heights don't matter

    bool IsInBounds(float3 point) const;

    static constexpr auto Fields() { return FieldsOf(Field{"points", &BoundsGroup::points}); }
};

struct PhysicsLevelBounds {
    std::vector<BoundsGroup> boundsGroups;

    bool IsInBounds(float3 position) const;

    static constexpr auto Fields() { return FieldsOf(Field{"boundsGroups", &PhysicsLevelBounds::boundsGroups}); }
};

}  // namespace Pendra::Physics
