/*
 * Builds small holes and checks the surfaces that come out: that they cover the land once and
 * close tightly, that each kind has the size drawn for it, and that edges stay smooth where areas
 * overlap. Expected sizes come from plain geometry, with some tolerance because round edges are
 * made of straight sides. The last test compares heights of the ground itself with those of the
 * mesh.
 */
#include "golf/data/ground/GroundMesh.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <numbers>
#include <set>
#include <tuple>

namespace Pendra::Puttwave {
namespace {

constexpr float landSize = 128;

// Areas point to these kinds and Find looks surfaces up by their addresses, so each test keeps its
// Kinds for as long as the ground and surfaces.
struct Kinds {
    GroundKind rough, beyond, water, beach, green, sand, cup;
};

GroundArea Area(GroundKind& ground, std::vector<BrushPoint> along) {
    GroundArea area;
    area.ground = &ground;
    area.along = std::move(along);
    return area;
}

// A pond with a beach, and a green with a bunker and a cup, in a square play area.
HoleGround SmallHole(Kinds& kinds) {
    kinds.cup.detail = 0.08f;
    HoleLayout layout;
    layout.size = landSize;
    layout.rough = &kinds.rough;
    layout.beyond = &kinds.beyond;

    GroundArea pond = Area(kinds.water, {{-20, 0, 10}});
    pond.level = -2;
    pond.rim = &kinds.beach;
    GroundArea green = Area(kinds.green, {{10, 0, 8}, {20, 5, 8}});
    green.level = 1;
    green.slope = {0, 0.1f};
    GroundArea bunker = Area(kinds.sand, {{10, -12, 5}});
    bunker.depth = 1.5f;
    bunker.bank = 2;
    GroundArea cup = Area(kinds.cup, {{12, 0, 0.16f}});
    cup.depth = 0.4f;
    cup.bank = 0;
    // Later areas lie on top: the bunker bites into the green's edge, and the cup must follow the
    // green that it is cut from.
    layout.areas = {pond, green, bunker, cup};
    return {layout, {{{-50, -50}, {50, -50}, {50, 50}, {-50, 50}}}};
}

template <class Visit>
void ForEachTriangle(const GroundSurface& surface, Visit visit) {
    for (std::size_t i = 0; i < surface.triangles.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return surface.positions[surface.triangles[i + k]]; };
        visit(corner(0), corner(1), corner(2));
    }
}

// As seen from above; what faces down counts below zero.
float SeenArea(const GroundSurface& surface) {
    float area = 0;
    // Half the cross product's y is the triangle's area on the map, so upright walls add nothing.
    ForEachTriangle(surface, [&](float3 a, float3 b, float3 c) { area += Cross(b - a, c - a).y / 2; });
    return area;
}

const GroundSurface& Find(const std::vector<GroundSurface>& surfaces, const GroundKind& kind) {
    // The kind must have a surface, as the result is dereferenced unchecked.
    return *std::ranges::find_if(surfaces, [&](const GroundSurface& surface) { return surface.kind == Ref(&kind); });
}

TEST(GroundMesh, CoversTheWholeLandOnceWithoutGaps) {
    Kinds kinds;
    const auto surfaces = BuildGround(SmallHole(kinds));
    EXPECT_EQ(surfaces.front().kind, Ref(&kinds.rough));

    using Place = std::tuple<float, float, float>;
    // Neighbours walk a common side in opposite directions, so its count returns to 0. A side with
    // one triangle leaves 1 and, reversed, -1. Corners are compared exactly, so even a tiny gap
    // shows.
    std::map<std::pair<Place, Place>, int> openSides;
    float area = 0;
    for (const GroundSurface& surface : surfaces) {
        area += SeenArea(surface);
        ForEachTriangle(surface, [&](float3 a, float3 b, float3 c) {
            EXPECT_GT(Length(Cross(b - a, c - a)), 1e-6f);
            for (const auto& [from, to] : {std::pair(a, b), {b, c}, {c, a}}) {
                const Place start{from.x, from.y, from.z}, end{to.x, to.y, to.z};
                ++openSides[{start, end}];
                --openSides[{end, start}];
            }
        });
    }
    EXPECT_NEAR(area, landSize * landSize, 1);
    for (const auto& [side, count] : openSides) {
        const auto& [x, y, z] = side.first;
        // Only the land's outer border may stay open. Looking at the start is enough, because the
        // reversed side has an entry too.
        const bool isOnBorder = std::max(std::abs(x), std::abs(z)) == landSize / 2;
        EXPECT_TRUE(count == 0 || isOnBorder) << x << " " << y << " " << z;
    }
}

TEST(GroundMesh, PaintsAreasWithSmoothEdges) {
    Kinds kinds;
    const auto surfaces = BuildGround(SmallHole(kinds));
    constexpr float pi = std::numbers::pi_v<float>;
    EXPECT_NEAR(SeenArea(Find(surfaces, kinds.water)), pi * 100, 3);
    // The beach is the ring between radius 10 and 11, the default rimWidth being 1: 121 - 100 =
    // 21.
    EXPECT_NEAR(SeenArea(Find(surfaces, kinds.beach)), pi * 21, 2);
    EXPECT_NEAR(SeenArea(Find(surfaces, kinds.cup)), pi * 0.16f * 0.16f, 0.01f);
    // The play area is 100 metres square; the rest of the land lies beyond.
    EXPECT_NEAR(SeenArea(Find(surfaces, kinds.beyond)), landSize * landSize - 10000, 1);
}

TEST(GroundMesh, PaintsOverEdgesWithoutNotches) {
    Kinds kinds;
    HoleLayout layout;
    layout.size = landSize;
    layout.rough = &kinds.rough;
    layout.beyond = &kinds.beyond;
    // The green's edge runs beneath this bunker. The rim of rough covers that edge around the
    // sand, so it must no longer hold any corner off the bunker's circle.
    GroundArea bunker = Area(kinds.sand, {{0, 8, 5}});
    bunker.rim = &kinds.rough;
    layout.areas = {Area(kinds.green, {{-20, 0, 8}, {20, 3, 8}}), bunker};
    const auto surfaces = BuildGround({layout, {}});

    const auto& rough = Find(surfaces, kinds.rough).positions;
    int count = 0;
    for (const float3 corner : Find(surfaces, kinds.sand).positions) {
        if (std::ranges::find(rough, corner) != rough.end()) {
            EXPECT_NEAR(Distance(float2{corner.x, corner.z}, float2{0, 8}), 5, 0.01f);
            ++count;
        }
    }
    // Keeps the test from passing when sand and rough share no corners.
    EXPECT_GT(count, 20);
}

TEST(GroundMesh, ShapesTheLandAsItIsDrawn) {
    Kinds kinds;
    const HoleGround ground = SmallHole(kinds);
    EXPECT_EQ(ground.Height({-20, 3}), -2);
    EXPECT_EQ(ground.Height({10, 0}), 1);
    // The slope rises 0.1 a metre along z from the green's first point: 1 + 4 * 0.1.
    EXPECT_NEAR(ground.Height({18, 4}), 1.4f, 1e-5f);
    // The first place lies 4 metres inside the bunker, past its bank of 2, and so at full depth;
    // the second is 1 metre outside.
    EXPECT_LT(ground.Height({10, -13}), ground.Height({10, -18}) - 1);

    const auto surfaces = BuildGround(ground);
    float lowest = 0;
    for (const float3 corner : Find(surfaces, kinds.cup).positions) {
        // Height leaves out the cup's depth because its bank is 0, so the difference shows how far
        // the mesh itself sinks the floor.
        lowest = std::min(lowest, corner.y - ground.Height({corner.x, corner.z}));
    }
    EXPECT_NEAR(lowest, -0.4f, 0.002f);
}

}  // namespace
}  // namespace Pendra::Puttwave
