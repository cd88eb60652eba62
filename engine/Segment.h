// The straight line from one point to another, on the ground or in a picture.
#pragma once

#include <algorithm>

#include "math/Vectors.h"

namespace Pendra::Engine {

// Where the line comes nearest to the point, as a share of the way: 0 at the start, 1 at the end.
constexpr float NearestShare(float2 point, float2 start, float2 end) {
    const float2 way = end - start;
    const float lengthSquared = LengthSquared(way);
    return lengthSquared > 0 ? std::clamp(Dot(point - start, way) / lengthSquared, 0.0f, 1.0f) : 0;
}

}  // namespace Pendra::Engine
