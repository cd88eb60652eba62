/*
 * Builds the visible ground of a hole, one surface for each kind of ground. BuildGround() divides
 * the land into triangles and cuts them along the edge of play and of the areas; only then does
 * SurfaceBuilder lift the corners to their heights, sum up their normals and sort the triangles by
 * kind. Areas with a depth but no bank are sunk and get upright walls.
 */
#include "golf/data/ground/GroundMesh.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <unordered_map>

#include "engine/Easing.h"
#include "golf/data/ground/LandTriangles.h"

namespace Pendra::Puttwave {

namespace {

using Engine::Color;
using Engine::SmoothStep;

// Lifts the land to its heights, paints it and sorts it by kind.
class SurfaceBuilder {
public:
    // Keeps references to the ground and to the land's triangles, so both have to outlive the
    // builder.
    SurfaceBuilder(const HoleGround& ground, const LandTriangles& land)
        : ground(ground), triangles(land.triangles), normals(land.places.size()) {
        for (const float2 place : land.places) {
            corners.push_back({InMillimetres(place.x), InMillimetres(ground.Height(place)), InMillimetres(place.y)});
        }
        for (const LandTriangles::Triangle& triangle : triangles) {
            const auto [a, b, c] = triangle.corners;
            // Not normalised yet: its length is twice the triangle's area, so large triangles
            // count for more in a corner's sum. AddCorner() normalises the sum.
            const float3 normal = Cross(corners[b] - corners[a], corners[c] - corners[a]);
            for (const std::uint32_t corner : triangle.corners) {
                normals[corner] += normal;
            }
        }
    }

    std::vector<GroundSurface> Build() {
        for (const int area : {LandTriangles::Rough, LandTriangles::Beyond}) {
            AddArea(area);
        }
        for (std::size_t area = 0; area < ground.Layout().areas.size(); ++area) {
            AddArea(static_cast<int>(area));
        }
        // Moves the result out, so a builder is good for one call.
        return std::move(surfaces);
    }

private:
    // Rounds to whole millimetres: 1.23456 becomes 1.235.
    static float InMillimetres(float metres) { return std::nearbyint(metres * 1000) / 1000; }

    const Ref<GroundKind>& KindOf(int area) const {
        const HoleLayout& layout = ground.Layout();
        return area == LandTriangles::Rough    ? layout.rough
               : area == LandTriangles::Beyond ? layout.beyond
                                               : layout.areas[area].ground;
    }

    GroundSurface& SurfaceOf(const Ref<GroundKind>& kind) {
        const auto found = std::ranges::find(surfaces, kind, &GroundSurface::kind);
        if (found != surfaces.end()) {
            return *found;
        }
        // May move the surfaces in memory, so a reference from an earlier call must not be used
        // after this one.
        surfaces.emplace_back().kind = kind;
        return surfaces.back();
    }

    void AddArea(int area) {
        const float drop = UprightDropOf(area);
        // Made anew for each area. Two areas of one kind share a surface but no corners, since
        // each has its own drop.
        std::unordered_map<std::uint32_t, std::uint32_t> indices;  // in the surface
        for (const LandTriangles::Triangle& triangle : triangles) {
            if (triangle.area != area) {
                continue;
            }
            // Asked for within the loop, so that an area without triangles leaves no empty surface
            // behind.
            GroundSurface& surface = SurfaceOf(KindOf(area));
            for (const std::uint32_t corner : triangle.corners) {
                const auto next = static_cast<std::uint32_t>(surface.positions.size());
                const auto [found, isNew] = indices.try_emplace(corner, next);
                if (isNew) {
                    AddCorner(surface, corners[corner] - float3{0, drop, 0}, normals[corner],
                              PaintAt(area, corners[corner]));
                }
                surface.triangles.push_back(found->second);
            }
        }
        if (drop != 0) {
            AddWalls(area, drop);
        }
    }

    float UprightDropOf(int area) const {
        const std::vector<GroundArea>& areas = ground.Layout().areas;
        // The sign is checked first, so that a negative area is never looked up in the list.
        return area >= 0 && areas[area].bank == 0 ? areas[area].depth : 0;
    }

    // Along the sides that belong to only one of the area's triangles.
    void AddWalls(int area, float drop) {
        // Neighbouring triangles run along their common side in opposite directions, so it cancels
        // out. Of (0, 1, 2) and (0, 2, 3), the side between 0 and 2 ends at 0, while 0-1, 1-2, 2-3
        // and 3-0 keep 1 and form the outline. Their reverses hold -1 and are skipped below. An
        // ordered map also keeps the order of the walls the same for the same land.
        std::map<std::pair<std::uint32_t, std::uint32_t>, int> sides;
        for (const LandTriangles::Triangle& triangle : triangles) {
            for (int i = 0; triangle.area == area && i < 3; ++i) {
                const std::uint32_t from = triangle.corners[i], to = triangle.corners[(i + 1) % 3];
                ++sides[{from, to}];
                --sides[{to, from}];
            }
        }
        for (const auto& [side, count] : sides) {
            if (count > 0) {
                AddWall(SurfaceOf(KindOf(area)), corners[side.first], corners[side.second], drop,
                        PaintAt(area, corners[side.first]));
            }
        }
    }

    static void AddCorner(GroundSurface& surface, float3 position, float3 normal, Color color) {
        surface.positions.push_back(position);
        surface.normals.push_back(Normalize(normal));
        surface.colors.push_back(color);
    }

    // Faces the area whose outline runs from one corner to the other.
    static void AddWall(GroundSurface& surface, float3 from, float3 to, float drop, Color color) {
        const float3 down{0, -drop, 0};
        const float3 normal = Cross(to - from, down);
        const auto first = static_cast<std::uint32_t>(surface.positions.size());
        // The wall gets four corners of its own, because sharing those of the ground would bend
        // its flat normal.
        for (const float3 corner : {from, to, to + down, from + down}) {
            AddCorner(surface, corner, normal, color);
        }
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) {
            surface.triangles.push_back(first + corner);
        }
    }

    Color PaintAt(int area, float3 corner) const {
        const GroundKind& kind = *KindOf(area);
        const float2 place{corner.x, corner.z};
        // Two noises of different scale are mixed 60 to 40. Up to 0.25 the plain colour remains,
        // from 0.75 on it is all patch colour, and 0.5 lies halfway.
        const float patch = SmoothStep(0.25f, 0.75f, 0.6f * LandNoise(place, 17, 5) + 0.4f * LandNoise(place, 5, 6));
        const Color within = Lerp(kind.color, kind.patchColor, patch);
        // Returns before the blend below, which would have no span to work on with a width of 0.
        if (area < 0 || kind.edgeWidth == 0) {
            return within;
        }
        // The distance is negative within the area, so its negation is the depth inside. With an
        // edge 2 metres wide, a place 1 metre in lies halfway between the colours.
        return Lerp(kind.edgeColor, within, SmoothStep(0, kind.edgeWidth, -DistanceToKind(kind, place)));
    }

    // Takes the nearest over all areas of the kind, so where two of them overlap, no edge is
    // painted across the middle.
    float DistanceToKind(const GroundKind& kind, float2 place) const {
        const std::vector<GroundArea>& areas = ground.Layout().areas;
        float nearest = std::numeric_limits<float>::max();
        for (std::size_t area = 0; area < areas.size(); ++area) {
            if (areas[area].ground.Get() == &kind) {
                nearest = std::min(nearest, ground.DistanceToArea(area, place));
            }
        }
        return nearest;
    }

    const HoleGround& ground;
    const std::vector<LandTriangles::Triangle>& triangles;
    std::vector<float3> corners, normals;
    std::vector<GroundSurface> surfaces;
};

}  // namespace

std::vector<GroundSurface> BuildGround(const HoleGround& ground) {
    LandTriangles land = DivideLand(ground);
    LandCutter cutter(land);
    // Negated, so that the land outside play has the sign that the inside of an area has.
    cutter.Cut(LandTriangles::Beyond, [&](float2 place) { return -ground.DistanceToPlay(place); });
    const std::vector<GroundArea>& areas = ground.Layout().areas;
    for (std::size_t area = 0; area < areas.size(); ++area) {
        // An area without a ground is not cut out.
        if (areas[area].ground) {
            cutter.Cut(static_cast<int>(area), [&](float2 place) { return ground.DistanceToArea(area, place); });
        }
    }
    return SurfaceBuilder(ground, land).Build();
}

}  // namespace Pendra::Puttwave
