/*
 * Tests both ways of asking whether a point is in bounds: through the groups of a registered
 * context, and through colliders on the bounds layer. The second test registers no context, which
 * shows that the colliders work without one.
 */
#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "core/bounds/BoundsSystem.h"
#include "core/bounds/PolygonCollider.h"
#include "core/singletons/TestSystems.h"
#include "engine/rendering/LineRenderer.h"

namespace Pendra::Bounds {
namespace {

using Utilities::AddPrepared;
using Utilities::AddSystem;
using Utilities::SetField;

BoundsGroup& AddSquare(Engine::TestScene& scene, float3 corner, float side) {
    // The corners differ in height by up to 6 units, to show that only x and z count.
    const std::vector<float3> points{corner, corner + float3{side, 3, 0}, corner + float3{side, -3, side},
                                     corner + float3{0, 0, side}};
    return AddPrepared<BoundsGroup>(scene, [&](BoundsGroup& group) { SetField(group, "points", points); });
}

TEST(Bounds, HoldWhatAnyPolygonOfTheHoleHolds) {
    Engine::TestScene scene;
    const auto& system = AddSystem<BoundsSystem>(scene);
    // No context has registered yet.
    EXPECT_ANY_THROW(system.IsInBounds({5, 0, 5}));

    const std::vector groups{Ref(&AddSquare(scene, {0, 0, 0}, 10)), Ref(&AddSquare(scene, {20, 0, 0}, 5))};
    AddPrepared<BoundsContext>(scene, [&](BoundsContext& context) { SetField(context, "boundsGroups", groups); });

    // The squares cover 0 to 10 and 20 to 25 along x, so 15 falls in the gap. Points on an edge
    // belong to one side only: x = 10 and z = 10 are inside, x = 0 and z = 0 outside.
    const std::pair<float3, bool> cases[] = {{{5, 0, 5}, true},   {{5, 99, 5}, true},  {{22, 0, 2}, true},
                                             {{15, 0, 5}, false}, {{-1, 0, 5}, false}, {{5, 0, 10}, true},
                                             {{5, 0, 0}, false},  {{10, 0, 5}, true},  {{0, 0, 5}, false}};
    for (const auto& [point, isInside] : cases) {
        EXPECT_EQ(system.IsInBounds(point), isInside) << point.x << " " << point.z;
    }
}

TEST(Bounds, ColliderAndOutlineFollowTheCorners) {
    Engine::TestScene scene;
    const auto& system = AddSystem<BoundsSystem>(scene);
    BoundsGroup& group = AddSquare(scene, {0, 0, 0}, 10);
    auto& polygon = scene.Add<PolygonCollider>(group.GameObject());
    auto& outline = scene.Add<Engine::LineRenderer>(group.GameObject());
    SetField(group, "polygon", &polygon);
    SetField(group, "lineRenderer", &outline);
    group.GameObject().SetLayer(Engine::Layer::Bounds);
    // The group has its corners, but the collider has not received them yet.
    EXPECT_FALSE(system.IsInBoundsPhysics({5, 0, 5}));

    group.UpdatePolygon();
    group.UpdateLineRenderer();

    EXPECT_TRUE(system.IsInBoundsPhysics({5, 40, 5}));
    EXPECT_FALSE(system.IsInBoundsPhysics({11, 0, 5}));
    EXPECT_EQ(outline.PositionCount(), 4);
    // The polygon still contains the point, so only the layer can turn the answer to false.
    group.GameObject().SetLayer(Engine::Layer::Default);
    EXPECT_FALSE(system.IsInBoundsPhysics({5, 40, 5}));
}

}  // namespace
}  // namespace Pendra::Bounds
