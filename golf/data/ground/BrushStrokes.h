// Round brush strokes, the way in which a hole's areas and woods are drawn on its map.
#pragma once

#include <vector>

#include "base/JsonForm.h"
#include "math/Vectors.h"

namespace Pendra::Puttwave {

// Where the brush passes, and how wide it is there. In files a list: [x, z, radius].
struct BrushPoint {
    float x = 0, z = 0, radius = 0;
};

// The brush swings smoothly from point to point. Places are seen from above: x, and the world's z as y.
class BrushStrokes {
public:
    explicit BrushStrokes(const std::vector<BrushPoint>& along);

    // Metres to the edge of what is painted, below zero within it. From farther away than `far` an estimate will do.
    float Distance(float2 place, float far) const;

    float2 Minimum() const { return minimum; }
    float2 Maximum() const { return maximum; }

private:
    void Add(BrushPoint point);

    std::vector<BrushPoint> points;  // short straight strokes
    float2 minimum, maximum;         // the box around them
};

// From a straight stroke between two points.
float DistanceToStroke(float2 place, const BrushPoint& from, const BrushPoint& to);

}  // namespace Pendra::Puttwave

namespace Pendra {

template <>
struct JsonForm<Puttwave::BrushPoint> {
    static void Read(const JsonValue& json, Puttwave::BrushPoint& point);
    static void Write(JsonWriter& json, const Puttwave::BrushPoint& point);
};

}  // namespace Pendra
