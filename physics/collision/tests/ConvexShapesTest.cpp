/*
 * Holds the convex shapes to values worked out by hand and to a slower reference that knows a
 * shape only by its signed distance. Rays pass through RayTestBothWays, which compares the scalar
 * with the wide ray test before it hands back the scalar hit. ExpectHits takes rays with known
 * answers, while ExpectRaysToMeetTheSurface draws random ones and lets MarchTo find where they
 * hit.
 */
#include <gtest/gtest.h>

#include <random>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"

using namespace TorvekPhysics;

namespace {

constexpr float halfTurn = 3.14159265f;
const quaternion quarterTurnAboutZ = AxisAngle({0, 0, 1}, halfTurn / 2);

void ExpectNear(float3 actual, float3 expected, float tolerance = 1e-5f) {
    EXPECT_NEAR(actual.x, expected.x, tolerance);
    EXPECT_NEAR(actual.y, expected.y, tolerance);
    EXPECT_NEAR(actual.z, expected.z, tolerance);
}

// The same ray, alone and in lane 2 of a bundle of others.
template <class Shape>
std::optional<RayHit> RayTestBothWays(const Shape& shape, const RigidPose& pose, float3 origin, float3 direction) {
    typename Shape::template Wide<float4> wide;
    wide.Broadcast(shape);
    RayWide rays{Broadcast(float3{40, 1, 2}), Broadcast(float3{-1, 0, 0})};
    WriteSlot(origin, 2, rays.Origin);
    WriteSlot(direction, 2, rays.Direction);
    const RayHitsWide hits = wide.RayTest(Broadcast(pose), rays);

    const std::optional<RayHit> hit = shape.RayTest(pose, origin, direction);
    EXPECT_EQ(hit.has_value(), hits.Intersected[2] != 0);
    if (hit && hits.Intersected[2]) {
        EXPECT_NEAR(hit->T, hits.T[2], 1e-5f * std::max(1.0f, hit->T));
        ExpectNear(hit->Normal, ReadSlot(hits.Normal, 2), 1e-4f);
    }
    return hit;
}

struct RayCase {
    const char* Name;
    float3 Origin, Direction;
    std::optional<RayHit> Expected;
};

template <class Shape>
void ExpectHits(const Shape& shape, std::initializer_list<RayCase> cases) {
    for (const RayCase& ray : cases) {
        SCOPED_TRACE(ray.Name);
        const std::optional<RayHit> hit = RayTestBothWays(shape, RigidPose{}, ray.Origin, ray.Direction);
        ASSERT_EQ(hit.has_value(), ray.Expected.has_value());
        if (!hit) continue;
        EXPECT_NEAR(hit->T, ray.Expected->T, 1e-5f);
        ExpectNear(hit->Normal, ray.Expected->Normal);
    }
}

TEST(ConvexShapes, RaysHitTheNearSideAndStartInsideAtZero) {
    // T counts multiples of the direction, not length: from z = -10 the surface is 8 away, and a
    // direction of length 2 covers that in T = 4. A start inside gives T = 0 and the offset from
    // the centre over the radius as normal, here 1 / 2 = 0.5.
    ExpectHits(Sphere{2}, {{"ahead", {0, 0, -10}, {0, 0, 2}, RayHit{4, {0, 0, -1}}},
                           {"from the centre", {0, 0, 0}, {0, 1, 0}, RayHit{0, {0, 0, 0}}},
                           {"from inside", {1, 0, 0}, {0, 1, 0}, RayHit{0, {0.5f, 0, 0}}},
                           {"away", {5, 0, 0}, {1, 0, 0}, std::nullopt}});
    // The round ends have their centres at y = 2 and -2 and their tips at 3 and -3, hence T = 7.
    // At y = 2.6 the ray is 0.6 above a centre, so it meets the surface at x = sqrt(1 - 0.36) =
    // 0.8, after 4.2.
    ExpectHits(Capsule(1, 4),
               {{"along the axis", {0, -10, 0}, {0, 1, 0}, RayHit{7, {0, -1, 0}}},
                {"along the axis, from inside", {0.5f, 1, 0}, {0, 1, 0}, RayHit{0, {0.5f, 0, 0}}},
                {"along the axis, from within the end", {0, 2.5f, 0}, {0, 1, 0}, RayHit{0, {0, 0.5f, 0}}},
                {"along the axis, beside it", {1.5f, 0, 0}, {0, 1, 0}, std::nullopt},
                {"along the axis, away", {0, 4, 0}, {0, 1, 0}, std::nullopt},
                {"at the side", {5, 1, 0}, {-2, 0, 0}, RayHit{2, {1, 0, 0}}},
                {"at the round end", {5, 2.6f, 0}, {-1, 0, 0}, RayHit{4.2f, {0.8f, 0.6f, 0}}}});
    // Takes half the length, so the cap is at y = 2; the ray past the edge gets down there at x =
    // 1.9, beyond the radius of 1.
    ExpectHits(Cylinder{1, 2}, {{"at the cap", {0, 5, 0}, {0, -1, 0}, RayHit{3, {0, 1, 0}}},
                                {"at the side", {-5, 0, 0}, {1, 0, 0}, RayHit{4, {-1, 0, 0}}},
                                {"past the edge", {0.9f, 3, 0}, {1, -1, 0}, std::nullopt},
                                {"along the axis, from inside", {0, 1, 0.5f}, {0, -1, 0}, RayHit{0, {0, 0, 0.5f}}},
                                {"along the axis, beside it", {0, 1, 1.5f}, {0, -1, 0}, std::nullopt},
                                {"along the axis, away", {0, 5, 0}, {0, 1, 0}, std::nullopt}});
    ExpectHits(Box(2, 4, 6), {{"ahead", {5, 0, 0}, {-1, 0, 0}, RayHit{4, {1, 0, 0}}},
                              {"away", {-5, 0, 0}, {-1, 0, 0}, std::nullopt},
                              {"from inside", {0.5f, 0, 0}, {1, 0, 0}, RayHit{0, {1, 0, 0}}},
                              {"past a corner", {5, 2, 3.5f}, {-1, 0, 0}, std::nullopt}});
    // Rays hit the front alone, and the point (0.6, 0.6) lies outside because 0.6 + 0.6 exceeds 1.
    ExpectHits(Triangle{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
               {{"at the front", {0.2f, 1, 0.2f}, {0, -1, 0}, RayHit{1, {0, 1, 0}}},
                {"at the back", {0.2f, -1, 0.2f}, {0, 1, 0}, std::nullopt},
                {"past the edge", {0.6f, 1, 0.6f}, {0, -1, 0}, std::nullopt},
                {"from behind", {0.2f, -1, 0.2f}, {0, -1, 0}, std::nullopt}});
}

// These overloads give the signed distance in the shape's own frame, negative inside.
float DistanceTo(const Sphere& sphere, float3 p) {
    return Length(p) - sphere.Radius;
}
float DistanceTo(const Capsule& capsule, float3 p) {
    return Length(p - float3{0, std::clamp(p.y, -capsule.HalfLength, capsule.HalfLength), 0}) - capsule.Radius;
}
// Works on how far the point is past the side and past the cap. The first term counts only inside,
// the second only outside: for radius 1 and half length 2, (4, 6, 0) gives (3, 4) and so 5.
float DistanceTo(const Cylinder& cylinder, float3 p) {
    const float2 outside{Length(float2{p.x, p.z}) - cylinder.Radius, std::abs(p.y) - cylinder.HalfLength};
    return std::min(std::max(outside.x, outside.y), 0.0f) +
           Length(float2{std::max(outside.x, 0.0f), std::max(outside.y, 0.0f)});
}
float DistanceTo(const Box& box, float3 p) {
    const float3 outside =
        float3{std::abs(p.x), std::abs(p.y), std::abs(p.z)} - float3{box.HalfWidth, box.HalfHeight, box.HalfLength};
    return std::min(std::max({outside.x, outside.y, outside.z}), 0.0f) + Length(Max(outside, float3{}));
}

// Marches along the ray by the distance to the shape, which is how far it is safe to go.
template <class Shape>
std::optional<float> MarchTo(const Shape& shape, const RigidPose& pose, float3 origin, float3 direction) {
    // A length along the ray, provided that the direction is a unit vector. Running out of steps
    // or passing 100 counts as a miss.
    float t = 0;
    for (int step = 0; step < 2000 && t < 100; ++step) {
        const float3 point = origin + direction * t - pose.Position;
        const float distance = DistanceTo(shape, Rotate(Conjugate(pose.Orientation), point));
        // An origin inside has a negative distance and returns 0 at once, which matches the T = 0
        // of the shapes' own tests.
        if (distance < 1e-4f) return t;
        t += distance;
    }
    return std::nullopt;
}

template <class Shape>
void ExpectRaysToMeetTheSurface(const Shape& shape) {
    std::mt19937 random(7);
    std::normal_distribution<float> normal;
    const auto vector = [&] { return float3{normal(random), normal(random), normal(random)}; };
    int hits = 0, disagreements = 0;
    for (int i = 0; i < 4000; ++i) {
        const float3 turn = vector();
        const RigidPose pose(vector() * 3, AxisAngle(Normalize(turn), Length(turn)));
        // One ray in four starts close to the centre, often inside. Of the rays along Y, those
        // with i % 8 == 0 start close and those with i % 8 == 1 are drawn from the wider spread.
        const float3 origin = pose.Position + vector() * (i % 4 == 0 ? 0.5f : 4.0f);
        // Every eighth ray runs along the shape's own Y.
        const float3 direction =
            i % 8 < 2 ? TurnedAxes(pose.Orientation).y : Normalize(pose.Position + vector() * 0.7f - origin);
        const std::optional<float> expected = MarchTo(shape, pose, origin, direction);
        // Half a unit vector doubles T, so the comparison below multiplies by 0.5 to get back to a
        // length.
        const std::optional<RayHit> hit = RayTestBothWays(shape, pose, origin, direction * 0.5f);
        hits += expected.has_value();
        // A ray that grazes the surface may go either way.
        if (expected.has_value() != hit.has_value() || (hit && std::abs(hit->T * 0.5f - *expected) > 0.02f))
            ++disagreements;
    }
    // Keeps the test from passing on misses alone.
    EXPECT_GT(hits, 1500);
    EXPECT_LT(disagreements, 12);
}

TEST(ConvexShapes, RaysFromAnywhereMeetTheSurfaceWhereItIs) {
    ExpectRaysToMeetTheSurface(Sphere{1.2f});
    ExpectRaysToMeetTheSurface(Capsule(0.7f, 2));
    ExpectRaysToMeetTheSurface(Cylinder{0.9f, 0.8f});
    ExpectRaysToMeetTheSurface(Box(1, 2, 3));
}

TEST(ConvexShapes, NoRaySlipsBetweenTheSideAndTheCapOfACylinder) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> anywhere(-1, 1);
    const Cylinder cylinder{1.3f, 0.7f};
    for (int i = 0; i < 5000; ++i) {
        const float angle = halfTurn * anywhere(random);
        const float3 rim{1.3f * std::cos(angle), i % 2 ? 0.7f : -0.7f, 1.3f * std::sin(angle)};
        const float3 inside{0.6f * anywhere(random), 0.5f * anywhere(random), 0.6f * anywhere(random)};
        // The ray crosses the rim circle at T = 2 and reaches the inner point at T = 3. That point
        // is at most 0.85 from the axis and 0.5 from the middle, within 1.3 and 0.7, so each ray
        // has to hit.
        ASSERT_TRUE(RayTestBothWays(cylinder, {}, rim + (rim - inside) * 2, inside - rim)) << "over " << angle;
    }
}

TEST(ConvexShapes, WiresAreAsThickAsTheyAre) {
    const Capsule wire(0.001f, 4);
    for (const float height : {-1.9f, 0.1f, 2.0f}) {
        const float3 origin{3, height + 2, 0};
        // The ray passes the axis at T = 1 at the given height, and its offset in z is how near it
        // comes: 0.98 of the radius hits, 1.02 misses. At height 2 the side turns into the round
        // end.
        EXPECT_TRUE(RayTestBothWays(wire, {}, origin + float3{0, 0, 0.00098f}, {-3, -2, 0})) << height;
        EXPECT_FALSE(RayTestBothWays(wire, {}, origin + float3{0, 0, 0.00102f}, {-3, -2, 0})) << height;
    }
}

TEST(ConvexShapes, BoundsFollowTheOrientation) {
    ExpectNear(Sphere{2}.ComputeBounds(quarterTurnAboutZ).Max, {2, 2, 2});
    ExpectNear(Capsule(1, 4).ComputeBounds({}).Max, {1, 3, 1});
    ExpectNear(Capsule(1, 4).ComputeBounds(quarterTurnAboutZ).Max, {3, 1, 1});
    ExpectNear(Box(2, 4, 6).ComputeBounds(quarterTurnAboutZ).Min, {-2, -1, -3});
    ExpectNear(Cylinder{1, 2}.ComputeBounds(quarterTurnAboutZ).Max, {2, 1, 1});
    // After an eighth of a turn the half length adds 2 / sqrt(2) and the radius 1 / sqrt(2) on
    // both X and Y.
    ExpectNear(Cylinder{1, 2}.ComputeBounds(AxisAngle({0, 0, 1}, halfTurn / 4)).Max,
               {3 / std::sqrt(2.0f), 3 / std::sqrt(2.0f), 1});
    const Triangle triangle = Triangle{{0, 0, 0}, {2, 0, 0}, {0, 3, 0}};
    ExpectNear(triangle.ComputeBounds(quarterTurnAboutZ).Min, {-3, 0, 0});
    ExpectNear(triangle.ComputeBounds(quarterTurnAboutZ).Max, {0, 2, 0});
}

TEST(ConvexShapes, TurningCarriesTheSurfaceNoFurtherThanTheyTell) {
    const auto expect = [](AngularExpansionData data, float radius, float expansion) {
        EXPECT_NEAR(data.MaximumRadius, radius, 1e-6f);
        EXPECT_NEAR(data.MaximumAngularExpansion, expansion, 1e-6f);
    };
    // The first value is the distance from the origin to the farthest point, the second is that
    // less the distance to the nearest surface. The box has its corner at sqrt(14) and its nearest
    // face at 1; the triangle touches the origin, so nothing is taken off.
    expect(Sphere{2}.ComputeAngularExpansionData(), 2, 0);
    expect(Capsule(1, 4).ComputeAngularExpansionData(), 3, 2);
    expect(Box(2, 4, 6).ComputeAngularExpansionData(), std::sqrt(14.0f), std::sqrt(14.0f) - 1);
    expect(Cylinder{1, 2}.ComputeAngularExpansionData(), std::sqrt(5.0f), std::sqrt(5.0f) - 1);
    expect(Triangle{{0, 0, 0}, {2, 0, 0}, {0, 3, 0}}.ComputeAngularExpansionData(), 3, 3);
}

TEST(ConvexShapes, SphereInertiaIsThatOfASolidBall) {
    // 2/5 m r^2 = 0.4 * 100 * 0.25 = 10, whose inverse is 0.1.
    const BodyInertia inertia = Sphere{0.5f}.ComputeInertia(100);
    EXPECT_FLOAT_EQ(inertia.InverseMass, 0.01f);
    EXPECT_FLOAT_EQ(inertia.InverseInertiaTensor.XX, 0.1f);
    EXPECT_EQ(inertia.InverseInertiaTensor.YX, 0);
}

TEST(ConvexShapes, WritingALaneLeavesTheOthers) {
    BoxWide boxes;
    boxes.Broadcast(Box(2, 4, 6));
    boxes.WriteSlot(2, Box(20, 40, 60));
    for (int lane = 0; lane < 4; ++lane) {
        const float scale = lane == 2 ? 10.0f : 1.0f;
        EXPECT_EQ(boxes.HalfWidth[lane], 1 * scale);
        EXPECT_EQ(boxes.HalfHeight[lane], 2 * scale);
        EXPECT_EQ(boxes.HalfLength[lane], 3 * scale);
    }
}

}  // namespace
