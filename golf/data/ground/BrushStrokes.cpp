/*
 * Turns a few brush points into many short straight strokes and measures how far a place is from
 * them. The constructor samples a smooth curve, and Add() stores each sample and widens the box
 * around all of them. Distance() asks that box first and goes through the strokes only for places
 * near enough.
 */
#include "golf/data/ground/BrushStrokes.h"

#include <algorithm>
#include <limits>

#include "base/Json.h"
#include "engine/Easing.h"
#include "engine/Segment.h"

namespace Pendra::Puttwave {

namespace {

constexpr float farAway = std::numeric_limits<float>::max();

// The curve through the middle two of four points that follow one another.
float OnCurve(float before, float from, float to, float after, float t) {
    // The curve passes through its middle points: t = 0 gives `from` and t = 1 gives `to`. For 0,
    // 1, 2, 3 both a and b are 0, and t = 0.5 gives 1.5.
    const float a = 3 * (from - to) + after - before, b = 2 * before - 5 * from + 4 * to - after;
    return from + 0.5f * t * (to - before + t * (b + t * a));
}

}  // namespace

BrushStrokes::BrushStrokes(const std::vector<BrushPoint>& along)
    : minimum{farAway, farAway}, maximum{-farAway, -farAway} {
    constexpr int steps = 6;  // from one point to the next
    for (std::size_t i = 0; i + 1 < along.size(); ++i) {
        // At both ends the outermost point stands in for the neighbour that is not there.
        const BrushPoint &before = along[i == 0 ? 0 : i - 1], &from = along[i], &to = along[i + 1];
        const BrushPoint& after = along[std::min(i + 2, along.size() - 1)];
        for (int step = 0; step < steps; ++step) {
            const float t = static_cast<float>(step) / steps;
            Add({OnCurve(before.x, from.x, to.x, after.x, t), OnCurve(before.z, from.z, to.z, after.z, t),
                 Lerp(from.radius, to.radius, Engine::EaseInAndOut(t))});
        }
    }
    // The loop stops at step 5 of 6, so the last point is still to be added. Three points give 2 *
    // 6 + 1 = 13; a single one gives just itself.
    if (!along.empty()) {
        Add(along.back());
    }
}

void BrushStrokes::Add(BrushPoint point) {
    points.push_back(point);
    minimum = {std::min(minimum.x, point.x - point.radius), std::min(minimum.y, point.z - point.radius)};
    maximum = {std::max(maximum.x, point.x + point.radius), std::max(maximum.y, point.z + point.radius)};
}

float BrushStrokes::Distance(float2 place, float far) const {
    // Distance to the box, 0 within it. It is never more than the distance to the strokes: 3
    // metres off one side and 4 off the other give 5.
    const float atLeast = Length(float2{std::max({minimum.x - place.x, place.x - maximum.x, 0.0f}),
                                        std::max({minimum.y - place.y, place.y - maximum.y, 0.0f})});
    if (atLeast > far || points.empty()) {
        return atLeast;
    }
    // The first point against itself covers a brush of one point, for which the loop has no pair.
    float nearest = DistanceToStroke(place, points[0], points[0]);
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        nearest = std::min(nearest, DistanceToStroke(place, points[i], points[i + 1]));
    }
    return nearest;
}

float DistanceToStroke(float2 place, const BrushPoint& from, const BrushPoint& to) {
    const float2 start{from.x, from.z}, end{to.x, to.z};
    const float share = Engine::NearestShare(place, start, end);
    // The width is taken where the centre line is nearest: halfway from radius 2 to 4 it is 3, so
    // a place 5 metres off is 2 from the edge.
    return ::Distance(place, Lerp(start, end, share)) - Lerp(from.radius, to.radius, share);
}

}  // namespace Pendra::Puttwave

namespace Pendra {

void JsonForm<Puttwave::BrushPoint>::Read(const JsonValue& json, Puttwave::BrushPoint& point) {
    json.Components("xzr", {&point.x, &point.z, &point.radius});
}
void JsonForm<Puttwave::BrushPoint>::Write(JsonWriter& json, const Puttwave::BrushPoint& point) {
    json.Components("xzr", {point.x, point.z, point.radius});
}

}  // namespace Pendra
