// The box with faces along the world's axes that holds a shape. Boxes that touch overlap.
#pragma once

#include "math/Vectors.h"

namespace TorvekPhysics {

struct BoundingBox {
    float3 Min{}, Max{};

    constexpr bool operator==(const BoundingBox&) const = default;
};

}  // namespace TorvekPhysics
