// What the follow and aim components of cameras share: places on the screen, and easing.
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/rendering/Matrix.h"
#include "engine/rendering/Screen.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

// The part of the way that is covered in so many seconds, when `damping` seconds cover nearly all of it (99 %).
inline float ShareCovered(float seconds, float damping) {
    return damping > 0 ? 1 - std::exp(-4.6f * seconds / damping) : 1;
}

// A place on the screen from 0 to 1, counted from its upper left corner, and how far a subject may stray from it.
struct ScreenZone {
    float2 place{0.5f, 0.5f};
    float2 size{};

    // The place in the zone that is nearest to another on the screen.
    float2 Nearest(float2 other) const {
        return {std::clamp(other.x, place.x - size.x / 2, place.x + size.x / 2),
                std::clamp(other.y, place.y - size.y / 2, place.y + size.y / 2)};
    }
};

// A view's edges, a metre in front of it.
class Lens {
public:
    explicit Lens(float fieldOfView) {
        const float halfHeight = ViewSlope(fieldOfView);
        half = {halfHeight * Screen::Aspect(), halfHeight};
    }

    // What lies in the direction (x, y, 1) of the view.
    float2 DirectionTo(float2 place) const { return {(place.x - 0.5f) * 2 * half.x, (0.5f - place.y) * 2 * half.y}; }
    float2 PlaceOf(float2 direction) const {
        return {0.5f + direction.x / half.x / 2, 0.5f - direction.y / half.y / 2};
    }

private:
    float2 half;
};

}  // namespace Pendra::Engine
