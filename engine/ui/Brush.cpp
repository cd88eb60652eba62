/*
 * Turns boxes, pictures and letters into flat polygons for the batch. Box, Picture and Draw each
 * build four corners through Corner, which applies tint, grey and silhouette, and hand them to
 * Add. Add cuts them to the regions, places them on the canvas, cuts them to the clip rectangle
 * and passes on what is left. Surroundings and regions stay in force until they are set again, so
 * they have to be set before drawing.
 */
#include "engine/ui/Brush.h"

#include <cmath>

#include "engine/ui/Atlas.h"

namespace Pendra::Engine {
namespace {

// A convex outline while it is cut: each half-plane may add one corner.
struct Outline {
    // Four corners, three half-planes of a region and four sides of the clip rectangle make at
    // most 11.
    std::array<FlatVertex, 16> corners;
    std::size_t count = 0;

    void Add(const FlatVertex& corner) {
        if (count < corners.size()) corners[count++] = corner;
    }
};

// Blends every value of the corner, not just the position, so that a cut shape looks as if the
// rest were merely hidden.
FlatVertex Between(const FlatVertex& a, const FlatVertex& b, float t) {
    FlatVertex middle;
    middle.position = Lerp(a.position, b.position, t);
    middle.coordinate = Lerp(a.coordinate, b.coordinate, t);
    middle.color = Lerp(Color(a.color), Color(b.color), t);
    middle.shape = a.shape + (b.shape - a.shape) * t;
    middle.detail = a.detail + (b.detail - a.detail) * t;
    return middle;
}

// Keeps the side on which Dot(position, normal) is at least `distance`.
void Cut(Outline& outline, float2 normal, float distance) {
    // The outline is rewritten in place, so the old corners have to be read from a copy.
    const Outline whole = outline;
    outline.count = 0;
    for (std::size_t i = 0; i < whole.count; ++i) {
        const FlatVertex &from = whole.corners[i], &to = whole.corners[(i + 1) % whole.count];
        const float a = Dot(from.position, normal) - distance, b = Dot(to.position, normal) - distance;
        if (a >= 0) outline.Add(from);
        // The edge crosses the line, so a and b differ and the division holds: with a = 1 and b =
        // -3 the new corner lies a quarter of the way along.
        if ((a >= 0) != (b >= 0)) outline.Add(Between(from, to, a / (a - b)));
    }
}

// Bottom left, top left, top right, bottom right. Draw relies on 1 and 2 being the top ones.
std::array<float2, 4> CornersOf(const Rectangle& area) {
    return {area.min, {area.min.x, area.max.y}, area.max, {area.max.x, area.min.y}};
}

}  // namespace

Rectangle Placement2::Around(const Rectangle& rectangle) const {
    Rectangle around{Point(rectangle.min), Point(rectangle.min)};
    // All four corners count, since after a turn any of them may be the outermost.
    for (const float2 corner : CornersOf(rectangle)) {
        const float2 point = Point(corner);
        around.min = {std::min(around.min.x, point.x), std::min(around.min.y, point.y)};
        around.max = {std::max(around.max.x, point.x), std::max(around.max.y, point.y)};
    }
    return around;
}

// Solves Point for its argument. With right {2, 0}, up {0, 2} and origin {1, 1}, the point {5, 3}
// comes from {2, 1}.
float2 Placement2::Inverse(float2 point) const {
    const float2 p = point - origin;
    const float area = right.x * up.y - right.y * up.x;
    if (std::abs(area) < 1e-12f) return {1e9f, 1e9f};
    return {(p.x * up.y - p.y * up.x) / area, (right.x * p.y - right.y * p.x) / area};
}

void Brush::Add(std::span<const FlatVertex, 4> corners, Ref<Texture> texture) {
    const Region everything;
    const std::span<const Region> shown = regions.empty() ? std::span(&everything, 1) : std::span(regions);
    // Each region yields a polygon of its own, so where regions overlap the shape is drawn more
    // than once.
    for (const Region& region : shown) {
        Outline outline;
        for (const FlatVertex& corner : corners) outline.Add(corner);
        // Regions are given in the space of the graphic, so this has to happen before the corners
        // are placed; the clip rectangle is compared with placed corners.
        for (const HalfPlane& half : region) Cut(outline, half.normal, half.distance);

        Rectangle around{{1e9f, 1e9f}, {-1e9f, -1e9f}};
        for (FlatVertex& corner : std::span(outline.corners).first(outline.count)) {
            const float2 point = corner.position = surroundings.placement.Point(corner.position);
            around.min = {std::min(around.min.x, point.x), std::min(around.min.y, point.y)};
            around.max = {std::max(around.max.x, point.x), std::max(around.max.y, point.y)};
        }
        const Rectangle& clip = surroundings.clip;
        if (!around.Overlaps(clip)) continue;
        if (around.min.x < clip.min.x) Cut(outline, {1, 0}, clip.min.x);
        if (around.min.y < clip.min.y) Cut(outline, {0, 1}, clip.min.y);
        // An upper bound is a lower bound with both signs turned: x <= 100 becomes -x >= -100.
        if (around.max.x > clip.max.x) Cut(outline, {-1, 0}, -clip.max.x);
        if (around.max.y > clip.max.y) Cut(outline, {0, -1}, -clip.max.y);
        if (outline.count < 3) continue;

        // Triangles around the first corner, which fill the outline because it is convex. Five
        // corners take the first 9 indices, three triangles.
        constexpr std::uint16_t fan[] = {0, 1, 2, 0, 2, 3,  0, 3,  4,  0, 4,  5,  0, 5,  6,  0, 6,  7,  0, 7,  8,
                                         0, 8, 9, 0, 9, 10, 0, 10, 11, 0, 11, 12, 0, 12, 13, 0, 13, 14, 0, 14, 15};
        batch->Add(std::span(outline.corners).first(outline.count), std::span(fan).first((outline.count - 2) * 3),
                   *surroundings.material, texture ? texture : Atlas::Shared().Picture());
    }
}

FlatVertex Brush::Corner(float2 position, float2 coordinate, Color color, float4 shape, float4 detail) const {
    // Replaces whatever the caller put in the fourth place. Grey runs from 0 to 1, so 2 can stand
    // for a silhouette.
    detail[3] = surroundings.isSilhouette ? 2 : surroundings.grey;
    // White times the tint leaves the tint's colour alone; the alpha is kept, so the shape stays.
    if (surroundings.isSilhouette) color = {1, 1, 1, color.a};
    return {position, coordinate, color * surroundings.tint, shape, detail};
}

void Brush::Box(const Rectangle& area, const BoxLook& look) {
    const float2 half = area.Size() / 2, middle = area.Center();
    if (half.x <= 0 || half.y <= 0) return;
    // The radius can't exceed half the shorter side: a box of 40 by 20 with radius 30 gets 10.
    const float4 shape{half.x, half.y, std::min({look.radius, half.x, half.y}), look.softness};
    // A softness of 4 makes the polygon 3.5 larger on each side, while the shape keeps the true
    // half size.
    const float beyond = look.softness / 2 + 1.5f;  // the edge fades outwards too
    const float2 white = Atlas::Shared().White();
    std::array<FlatVertex, 4> corners;
    std::size_t i = 0;
    for (const float2 side : {float2{-1, -1}, float2{-1, 1}, float2{1, 1}, float2{1, -1}}) {
        const float2 place = side * (half + float2{beyond, beyond});
        corners[i++] = Corner(middle + place, white, side.y > 0 ? look.top : look.bottom, shape,
                              float4{place.x, place.y, look.thickness, 0});
    }
    Add(corners, {});
}

void Brush::Picture(const Rectangle& area, const Rectangle& from, Color color, float cornerRadius,
                    Ref<Texture> texture) {
    const float2 half = area.Size() / 2, middle = area.Center();
    if (half.x <= 0 || half.y <= 0) return;
    const float radius = std::min({cornerRadius, half.x, half.y});
    // Without a radius the shape stays all zero, unlike a box, which passes its half size even
    // with square corners.
    const float4 shape = radius > 0 ? float4{half.x, half.y, radius, 0} : float4{};
    const auto places = CornersOf(area), coordinates = CornersOf(from);
    std::array<FlatVertex, 4> corners;
    for (std::size_t i = 0; i < 4; ++i) {
        const float2 place = places[i] - middle;
        corners[i] = Corner(places[i], coordinates[i], color, shape, float4{place.x, place.y, 0, 0});
    }
    Add(corners, texture);
}

void Brush::Draw(const Letter& letter) {
    // The -1 sets letters apart: boxes and rounded pictures have half their width here, which is
    // above 0. The last value is 2048 / 16 = 128.
    const float4 shape{-1, letter.edge, letter.softness, Atlas::fieldStepsAcross};
    const auto places = CornersOf(letter.area), coordinates = CornersOf(letter.from);
    std::array<FlatVertex, 4> corners;
    for (std::size_t i = 0; i < 4; ++i) {
        const bool isTop = i == 1 || i == 2;
        corners[i] = Corner(places[i], coordinates[i], isTop ? letter.top : letter.bottom, shape, float4{});
    }
    Add(corners, {});
}

}  // namespace Pendra::Engine
