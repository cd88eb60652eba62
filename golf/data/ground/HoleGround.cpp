/*
 * Finds the height of a hole's land at a place and the signed distances to its edges. The
 * constructor turns rims into areas before it makes the strokes, so that one index means the same
 * area in both lists. A height starts as noise, gains hills outside the play area and then passes
 * through the areas in order, each reshaping what those below it left.
 */
#include "golf/data/ground/HoleGround.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/Easing.h"

namespace Pendra::Puttwave {

using Engine::EaseInAndOut;
using Engine::SmoothStep;

namespace {

constexpr float farAway = std::numeric_limits<float>::max();

// Below zero inside. Each side that crosses the place's z to its left flips isInside, so an odd
// number means inside. A level side never passes the test for a crossing, which keeps the division
// from being by zero.
float DistanceToPolygon(float2 place, const HoleGround::Polygon& corners) {
    float nearest = farAway;
    bool isInside = false;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const float2 from = corners[i == 0 ? corners.size() - 1 : i - 1], to = corners[i];
        nearest = std::min(nearest, DistanceToStroke(place, {from.x, from.y, 0}, {to.x, to.y, 0}));
        if ((from.y > place.y) != (to.y > place.y)) {
            isInside ^= from.x + (to.x - from.x) * (place.y - from.y) / (to.y - from.y) < place.x;
        }
    }
    return isInside ? -nearest : nearest;
}

// Rims as areas of their own, each below the one that it belongs to.
std::vector<GroundArea> WithRims(const std::vector<GroundArea>& areas) {
    std::vector<GroundArea> all;
    for (const GroundArea& area : areas) {
        if (area.rim) {
            // Filled before the push_back below, which may move the vector's elements. The rim
            // gets neither level nor depth, so it paints the land without shaping it.
            GroundArea& rim = all.emplace_back();
            rim.ground = area.rim;
            rim.along = area.along;
            for (BrushPoint& point : rim.along) {
                point.radius += area.rimWidth;
            }
        }
        all.push_back(area);
    }
    return all;
}

}  // namespace

float Scattered(std::int32_t x, std::int32_t z, std::uint32_t channel) {
    std::uint32_t hash = static_cast<std::uint32_t>(x) * 0x9E3779B1u ^ static_cast<std::uint32_t>(z) * 0x85EBCA77u;
    hash = (hash ^ channel * 0xC2B2AE3Du) * 0x27D4EB2Fu;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    return static_cast<float>((hash ^ hash >> 13) & 0xFFFF) / 65535.0f;
}

float LandNoise(float2 place, float length, std::uint32_t channel) {
    const float2 at = place / length;
    // A plain cast would round towards 0; with floor, -0.3 lies in cell -1, 0.7 of the way along.
    const float2 cell{std::floor(at.x), std::floor(at.y)};
    const auto x = static_cast<std::int32_t>(cell.x), z = static_cast<std::int32_t>(cell.y);
    const float alongX = EaseInAndOut(at.x - cell.x), alongZ = EaseInAndOut(at.y - cell.y);
    return Lerp(Lerp(Scattered(x, z, channel), Scattered(x + 1, z, channel), alongX),
                Lerp(Scattered(x, z + 1, channel), Scattered(x + 1, z + 1, channel), alongX), alongZ);
}

HoleGround::HoleGround(HoleLayout given, std::vector<Polygon> play)
    : layout(std::move(given)), playArea(std::move(play)) {
    layout.areas = WithRims(layout.areas);
    for (const GroundArea& area : layout.areas) {
        strokes.emplace_back(area.along);
    }
}

float HoleGround::DistanceToArea(std::size_t area, float2 place) const {
    return strokes[area].Distance(place, layout.areas[area].bank + 5);
}

bool HoleGround::IsRough(float2 place, float margin) const {
    for (std::size_t area = layout.areas.size(); area-- > 0;) {
        const Ref<GroundKind>& ground = layout.areas[area].ground;
        // An area without ground counts as exactly the margin away, so that neither test below
        // stops at it.
        const float distance = ground ? strokes[area].Distance(place, margin) : margin;
        if (ground == layout.rough && distance <= 0) {
            return true;  // whatever lies below
        }
        if (ground != layout.rough && distance < margin) {
            return false;
        }
    }
    return true;
}

float HoleGround::DistanceToPlay(float2 place) const {
    float nearest = farAway;
    for (const Polygon& polygon : playArea) {
        nearest = std::min(nearest, DistanceToPolygon(place, polygon));
    }
    // Without polygons all the land counts as play, and Height adds no hills.
    return playArea.empty() ? -farAway : nearest;
}

float HoleGround::Height(float2 place) const {
    float height = layout.relief * (LandNoise(place, layout.reliefLength, 1) - 0.5f +
                                    0.35f * (LandNoise(place, layout.reliefLength * 0.4f, 2) - 0.5f));
    if (const float outside = DistanceToPlay(place); outside > 0) {
        // From 0.25 to 1.2: with a rimHeight of 25 the hills add 6.25 to 30 metres from 130 metres
        // outside onwards.
        const float hills = 0.25f + 0.75f * LandNoise(place, 70, 3) + 0.2f * LandNoise(place, 24, 4);
        height += layout.rimHeight * hills * SmoothStep(4, 130, outside);
    }
    for (std::size_t area = 0; area < layout.areas.size(); ++area) {
        height = ShapedBy(area, place, height);
    }
    return height;
}

float HoleGround::ShapedBy(std::size_t index, float2 place, float height) const {
    const GroundArea& area = layout.areas[index];
    if (!area.level && area.depth == 0) {
        return height;
    }
    const float distance = DistanceToArea(index, place);
    if (area.level && distance < area.bank) {
        const float2 fromFirst = place - float2{area.along[0].x, area.along[0].z};
        const float level = *area.level + Dot(area.slope, fromFirst);
        // Within the area the level holds fully, and halfway along the bank it counts for half. A
        // bank of 0 must not reach SmoothStep, whose two ends would be the same.
        height = Lerp(level, height, area.bank > 0 ? SmoothStep(0, area.bank, distance) : 0);
    }
    if (area.bank > 0 && distance < 0) {
        // With a depth of 1.5 and a bank of 2, a place 1 metre inside sinks by 0.75. A depth
        // without a bank is left out of the height.
        height -= area.depth * SmoothStep(0, area.bank, -distance);
    }
    return height;
}

}  // namespace Pendra::Puttwave
