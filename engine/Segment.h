// The straight line from one point to another, in a picture, on the ground or in space.
#pragma once

#include <algorithm>

#include "math/Vectors.h"

namespace Pendra::Engine {

// Where the line comes nearest to the point, as a share of the way: 0 at the start, 1 at the end.
template <class Point>
constexpr float NearestShare(Point point, Point start, Point end) {
    const Point way = end - start;
    const float lengthSquared = LengthSquared(way);
    return lengthSquared > 0 ? std::clamp(Dot(point - start, way) / lengthSquared, 0.0f, 1.0f) : 0;
}

}  // namespace Pendra::Engine
