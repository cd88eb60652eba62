// Plain values that layouts are made of. Lengths are in canvas units, y points up.
#pragma once

#include <algorithm>

#include "base/Enums.h"
#include "base/JsonForm.h"
#include "math/Vectors.h"

namespace Pendra {

namespace Engine {

struct Rectangle {
    float2 min{}, max{};

    constexpr float2 Size() const { return max - min; }
    constexpr float2 Center() const { return (min + max) / 2; }
    constexpr bool Contains(float2 point) const {
        return point.x >= min.x && point.y >= min.y && point.x < max.x && point.y < max.y;
    }
    constexpr bool Overlaps(const Rectangle& other) const {
        return min.x < other.max.x && min.y < other.max.y && other.min.x < max.x && other.min.y < max.y;
    }
    constexpr Rectangle Intersection(const Rectangle& other) const {
        return {{std::max(min.x, other.min.x), std::max(min.y, other.min.y)},
                {std::min(max.x, other.max.x), std::min(max.y, other.max.y)}};
    }
    constexpr bool operator==(const Rectangle&) const = default;
};

// What is kept free on each side. In files one number for all sides, [horizontal, vertical] or
// [left, top, right, bottom].
struct Margins {
    float left = 0, top = 0, right = 0, bottom = 0;

    constexpr float2 Size() const { return {left + right, top + bottom}; }
    constexpr Rectangle Inside(const Rectangle& outer) const {
        return {{outer.min.x + left, outer.min.y + bottom}, {outer.max.x - right, outer.max.y - top}};
    }
    constexpr bool operator==(const Margins&) const = default;
};

// Where something stands in a larger rectangle.
enum class Alignment { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
constexpr auto NamesOf(Alignment) {
    return EnumNames(Alignment::TopLeft, "TopLeft", "Top", "TopRight", "Left", "Center", "Right", "BottomLeft",
                     "Bottom", "BottomRight");
}
// From (0, 0) at the lower left to (1, 1).
constexpr float2 ShareOf(Alignment alignment) {
    const int place = static_cast<int>(alignment);
    return {static_cast<float>(place % 3) / 2, 1 - static_cast<float>(place / 3) / 2};
}

// The two points of the parent, as shares of its size, that a rectangle's corners hold on to. In files:
//   an Alignment       one point
//   "Fill"             the whole parent
//   "TopEdge", "BottomEdge", "LeftEdge", "RightEdge", "MiddleRow", "MiddleColumn"    all along one side or the middle
//   {"min": [0, 0], "max": [1, 0.5]}
struct Anchors {
    float2 min{0, 0}, max{1, 1};

    constexpr bool operator==(const Anchors&) const = default;
};

}  // namespace Engine

template <>
struct JsonForm<Engine::Margins> {
    static void Read(const JsonValue& json, Engine::Margins& value);
    static void Write(JsonWriter& json, const Engine::Margins& value);
};
template <>
struct JsonForm<Engine::Anchors> {
    static void Read(const JsonValue& json, Engine::Anchors& value);
    static void Write(JsonWriter& json, const Engine::Anchors& value);
};

}  // namespace Pendra
