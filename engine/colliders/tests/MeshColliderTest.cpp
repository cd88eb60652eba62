/*
 * Casts rays and balls at flat square floors and compares the hits with values worked out by hand.
 * The fixture's one mesh spans -1 to 1 in x and z and is shared by all floors, which AddFloor sets
 * at the heights asked for.
 */
#include "engine/colliders/MeshCollider.h"

#include <gtest/gtest.h>

#include "engine/TestScene.h"

namespace Pendra::Engine {
namespace {

struct Colliders : testing::Test {
    Colliders() {
        const float3 corners[] = {{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}};
        const std::uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
        square.SetPositions(corners);
        square.SetTriangles(triangles);
    }

    MeshCollider& AddFloor(float height) {
        auto& collider = scene.Add<MeshCollider>();
        collider.SetMesh(&square);
        collider.Transform().SetPosition({0, height, 0});
        return collider;
    }

    TestScene scene;
    Mesh square;
    MeshCollider::Hit hits[2];
};

TEST_F(Colliders, RayMeetsTheNearestFirst) {
    AddFloor(0);
    const Ref second = &AddFloor(2);
    const Ref first = &AddFloor(3);
    // From a height of 10 the floors are 10, 8 and 7 away; there is room for two hits, so the
    // farthest drops out.
    EXPECT_EQ(MeshCollider::RaycastAll({0.5f, 10, 0}, {0, -1, 0}, 20, hits), 2u);
    EXPECT_EQ(hits[0].collider, first);
    EXPECT_EQ(hits[1].collider, second);
    EXPECT_EQ(hits[1].distance, 8);
    EXPECT_EQ(hits[1].point, (float3{0.5f, 2, 0}));
    EXPECT_EQ(hits[1].normal, (float3{0, 1, 0}));

    EXPECT_EQ(MeshCollider::RaycastAll({0.5f, 10, 0}, {0, -1, 0}, 7.5f, hits), 1u);
    EXPECT_EQ(MeshCollider::RaycastAll({1.5f, 10, 0}, {0, -1, 0}, 20, hits), 0u);
    EXPECT_EQ(MeshCollider::RaycastAll({0, -10, 0}, {0, 1, 0}, 20, hits), 0u) << "Backs are not solid";
}

TEST_F(Colliders, BallTouchesWithItsSide) {
    AddFloor(0);
    ASSERT_EQ(MeshCollider::SphereCastAll({0, 5, 0}, 0.5f, {0, -1, 0}, 10, hits), 1u);
    EXPECT_NEAR(hits[0].distance, 4.5f, 1e-4);
    EXPECT_NEAR(hits[0].point.y, 0, 1e-4);
    // The middle is 0.3 beyond the edge, within the radius of 0.5, so the ball touches the edge
    // and the normal leans outwards. At 1.6 it is 0.6 beyond and passes.
    EXPECT_EQ(MeshCollider::SphereCastAll({1.3f, 5, 0}, 0.5f, {0, -1, 0}, 10, hits), 1u);
    EXPECT_GT(hits[0].normal.x, 0.1f);
    EXPECT_EQ(MeshCollider::SphereCastAll({1.6f, 5, 0}, 0.5f, {0, -1, 0}, 10, hits), 0u);
    EXPECT_EQ(MeshCollider::SphereCastAll({0, 5, 0}, 0, {0, -1, 0}, 10, hits), 1u);
}

TEST_F(Colliders, FollowTheirObjects) {
    MeshCollider& floor = AddFloor(0);
    EXPECT_EQ(MeshCollider::RaycastAll({0, 10, 0}, {0, -1, 0}, 20, hits), 1u);
    floor.Transform().SetPosition({0, 4, 0});
    // The cast above has already built the solid, so it must be built anew. Only the scale of 3
    // brings {2, 2} onto the floor, and the minus mirrors its winding.
    floor.Transform().SetLocalScale({-3, 1, 3});
    EXPECT_EQ(MeshCollider::RaycastAll({2, 10, 2}, {0, -1, 0}, 20, hits), 1u);
    EXPECT_EQ(hits[0].point.y, 4);
    floor.SetEnabled(false);
    EXPECT_EQ(MeshCollider::RaycastAll({0, 10, 0}, {0, -1, 0}, 20, hits), 0u);
}

}  // namespace
}  // namespace Pendra::Engine
