/*
 * Builds the strip from two vertices for each distinct path point, both at the point itself. The
 * normals carry the path's direction with half the width as its length, and the second texture
 * coordinate tells the two sides apart, so the strip gets its width only in the shader.
 */
#include "engine/rendering/Ribbon.h"

#include <algorithm>

namespace Pendra::Engine {

namespace {

struct PathPoint {
    float3 position;
    float distance;  // from the path's start
};

std::vector<PathPoint> Measured(std::span<const float3> path) {
    std::vector<PathPoint> points;
    for (const float3 position : path) {
        const float step = points.empty() ? 0 : Distance(points.back().position, position);
        // Drops repeated points, so with two or more left the total length is above zero and can
        // be divided by.
        if (points.empty() || step > 0)
            points.push_back({position, points.empty() ? 0 : points.back().distance + step});
    }
    return points;
}

}  // namespace

void BuildRibbon(std::span<const float3> path, const RibbonLook& look, Mesh& mesh) {
    const std::vector<PathPoint> points = Measured(path);
    std::vector<float3> positions, directions;
    std::vector<float2> coordinates;
    std::vector<Color32> colors;
    std::vector<std::uint32_t> triangles;

    for (std::size_t i = 0; points.size() > 1 && i < points.size(); ++i) {
        const float3 before = points[i > 0 ? i - 1 : 0].position;
        const float3 after = points[std::min(i + 1, points.size() - 1)].position;
        // Runs from 0 to 1 by length, not by point count: points at 0, 1 and 4 metres get 0, 0.25
        // and 1.
        const float share = points[i].distance / points.back().distance;
        // The shader finds half the width in the direction's length.
        const float3 along = NormalizeOr(after - before, {0, 0, 1}) * (Lerp(look.startWidth, look.endWidth, share) / 2);
        const Color32 color = look.colors ? look.colors->Evaluate(share) : Color{};
        for (const float side : {0.0f, 1.0f}) {
            positions.push_back(points[i].position);
            directions.push_back(along);
            coordinates.push_back({share, side});
            colors.push_back(color);
        }
        if (i > 0) {
            const auto corner = static_cast<std::uint32_t>(2 * i);
            // Two triangles join this pair to the last: for i = 1 they are 0, 1, 2 and 2, 1, 3.
            triangles.insert(triangles.end(), {corner - 2, corner - 1, corner, corner, corner - 1, corner + 1});
        }
    }

    mesh.SetPositions(positions);
    mesh.SetNormals(directions);
    mesh.SetTextureCoordinates(coordinates);
    mesh.SetColors(colors);
    mesh.SetTriangles(triangles);
    mesh.RecalculateBounds();
    Bounds bounds = mesh.Bounds();
    // The positions cover just the middle line, so the bounds grow by half the larger width: 1.5
    // for widths 1 and 3.
    const float reach = std::max(look.startWidth, look.endWidth) / 2;
    bounds.extents += {reach, reach, reach};
    mesh.SetBounds(bounds);
}

}  // namespace Pendra::Engine
