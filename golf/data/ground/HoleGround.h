// The land that a layout describes: how high it is, and how far from each of its areas a place lies. Plain arithmetic
// only, so that every machine finds the same ground.
#pragma once

#include <cstdint>

#include "golf/data/ground/HoleLayout.h"

namespace Pendra::Puttwave {

// Places are seen from above: x, and the world's z as y.
class HoleGround {
public:
    using Polygon = std::vector<float2>;

    HoleGround(HoleLayout layout, std::vector<Polygon> playArea);

    // With the areas' rims as areas of their own.
    const HoleLayout& Layout() const { return layout; }
    const std::vector<Polygon>& PlayArea() const { return playArea; }

    float Height(float2 place) const;

    // Metres to the edge of the layout's area with that index; below zero within it.
    float DistanceToArea(std::size_t area, float2 place) const;
    float DistanceToPlay(float2 place) const;
    // Whether the rough lies on top, and no other ground within so many metres.
    bool IsRough(float2 place, float margin) const;

private:
    float ShapedBy(std::size_t area, float2 place, float height) const;

    HoleLayout layout;
    std::vector<Polygon> playArea;
    std::vector<BrushStrokes> strokes;  // of each area
};

// From 0 to 1, without any order. Each channel is a pattern of its own.
float Scattered(std::int32_t x, std::int32_t z, std::uint32_t channel);
// The same, changing smoothly from one place to another so many metres away.
float LandNoise(float2 place, float length, std::uint32_t channel);

}  // namespace Pendra::Puttwave
