/*
 * Checks the distance testers and the depth refiner against a brute-force search that knows a
 * shape only by its support function. The generators of the fixture pair a random shape with that
 * function; Check and CheckDepth put four such pairs into lanes, run the code under test and
 * compare lane by lane with a ReferencePair. Its widest gap can fall short of the true distance
 * but not exceed it, and so can the gap along a reported normal, so agreement with both pins the
 * result down. Two fixed cases at the end cover an obtuse triangle and a pose with a NaN.
 */
#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <random>

#include "physics/collision/DepthRefiner.h"
#include "physics/collision/GJKDistanceTester.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {
namespace {

// The furthest point of a shape along a direction, in the shape's own frame.
using Support = std::function<float3(float3 direction)>;

struct ReferencePair {
    Support a, b;
    float3 offsetB{};
    quaternion orientationA{}, orientationB{};

    // Between two planes that keep the shapes apart, B being on the side that the direction leads to: never more than
    // their distance.
    float GapAlong(float3 direction) const {
        // A support works in its shape's frame, so the direction is turned in and the point turned
        // back out. B is asked for the opposite direction: unit spheres 3 apart along X give the
        // points 1 and 2 and a gap of 1. The direction has to be of unit length for the gap to be
        // a distance.
        const float3 onA = Rotate(orientationA, a(Rotate(Conjugate(orientationA), direction)));
        const float3 onB = offsetB + Rotate(orientationB, b(Rotate(Conjugate(orientationB), -direction)));
        return Dot(direction, onB - onA);
    }

    // Climbs from the best of many directions to nearly the widest gap. Negative for shapes that overlap.
    float FindWidestGap() const {
        float3 best{0, 1, 0};
        for (int i = 0; i < 300; ++i) {
            // Spreads 300 directions over the sphere in a spiral. The half step keeps y between
            // -0.997 and 0.997, so the square root gets a positive number.
            const float y = 1 - (float(i) + 0.5f) / 150, r = std::sqrt(1 - y * y), angle = float(i) * 2.3999632f;
            const float3 direction{r * std::cos(angle), y, r * std::sin(angle)};
            if (GapAlong(direction) > GapAlong(best)) best = direction;
        }
        std::mt19937 random(1);
        std::normal_distribution<float> normal;
        int failures = 0;
        // Takes random steps uphill and shrinks them after 16 failures in a row. From 0.1 it takes
        // 19 shrinkings to get under 1e-5, and a success in between just starts the count of
        // failures again.
        for (float step = 0.1f; step > 1e-5f;) {
            const float3 next = Normalize(best + float3{normal(random), normal(random), normal(random)} * step);
            if (GapAlong(next) > GapAlong(best)) {
                best = next;
                failures = 0;
            } else if (++failures > 15) {
                step *= 0.6f;
                failures = 0;
            }
        }
        return GapAlong(best);
    }
};

class DistanceTesters : public testing::Test {
protected:
    std::mt19937 random{7};

    float Uniform(float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); }
    float3 InBox(float size) { return {Uniform(-size, size), Uniform(-size, size), Uniform(-size, size)}; }
    quaternion Turn() {
        std::normal_distribution<float> normal;
        return Normalize(quaternion{normal(random), normal(random), normal(random), normal(random)});
    }

    // Four pairs at once, and the same with A and B exchanged, by another tester where there is one.
    template <class Tester, class Flipped, class ShapeA, class ShapeB>
    void Check(const char* name, const std::function<std::pair<ShapeA, Support>()>& makeA,
               const std::function<std::pair<ShapeB, Support>()>& makeB, float epsilon = 0) {
        int apart = 0;
        for (int round = 0; round < 40; ++round) {
            typename ShapeA::template Wide<float4> a;
            typename ShapeB::template Wide<float4> b;
            Vector3Wide offset;
            QuaternionWide orientationA, orientationB;
            ReferencePair pairs[4];
            for (int i = 0; i < 4; ++i) {
                const auto [shapeA, supportA] = makeA();
                const auto [shapeB, supportB] = makeB();
                // Lane 0 keeps the shapes near each other, so that overlaps occur too; the wider
                // lanes are more often apart.
                pairs[i] = {supportA, supportB, InBox(i == 0 ? 1.0f : 3.0f), Turn(), Turn()};
                a.WriteSlot(i, shapeA);
                b.WriteSlot(i, shapeB);
                WriteSlot(pairs[i].offsetB, i, offset);
                WriteSlot(pairs[i].orientationA, i, orientationA);
                WriteSlot(pairs[i].orientationB, i, orientationB);
            }
            const PairDistances there = Tester::Test(a, b, offset, orientationA, orientationB, int4{});
            // With the roles exchanged the offset changes sign, and ClosestA is then the point on
            // B relative to B's position.
            const PairDistances back = Flipped::Test(b, a, -offset, orientationB, orientationA, int4{});
            for (int i = 0; i < 4; ++i) {
                SCOPED_TRACE(std::string(name) + " " + std::to_string(round) + "." + std::to_string(i));
                const float widestGap = pairs[i].FindWidestGap();
                if (std::abs(widestGap) < 0.005f) continue;
                EXPECT_EQ(there.Intersected[i] < 0, widestGap < 0) << widestGap;
                EXPECT_EQ(back.Intersected[i] < 0, widestGap < 0) << widestGap;
                if (widestGap < 0) continue;
                ++apart;

                // Not less than some gap, and no more than the gap along the normal.
                const float distance = there.Distance[i] + epsilon;
                const float3 normal = ReadSlot(there.Normal, i), onA = ReadSlot(there.ClosestA, i);
                EXPECT_GT(distance, widestGap - 1e-3f);
                // The normal points from B to A, the reverse of what GapAlong takes, hence the
                // minus.
                EXPECT_NEAR(distance, pairs[i].GapAlong(-normal), 1e-3f);
                EXPECT_NEAR(back.Distance[i] + epsilon, distance, 1e-3f);
                EXPECT_NEAR(Length(normal), 1, 1e-4f);
                // The nearest points face each other.
                const float3 onB = ReadSlot(offset, i) + ReadSlot(back.ClosestA, i);
                EXPECT_LT(Length(onA - onB - normal * there.Distance[i]), 0.02f);
            }
        }
        // Of 160 pairs, more than 40 have to be measured, or the distance checks above could pass
        // by being skipped.
        EXPECT_GT(apart, 40) << name;
    }

    // Most of them overlap.
    template <class FinderA, class FinderB, class ShapeA, class ShapeB>
    void CheckDepth(const char* name, const std::function<std::pair<ShapeA, Support>()>& makeA,
                    const std::function<std::pair<ShapeB, Support>()>& makeB) {
        for (int round = 0; round < 60; ++round) {
            typename FinderA::ShapeWide a;
            typename FinderB::ShapeWide b;
            Vector3Wide offset, initialNormal;
            QuaternionWide orientation;
            ReferencePair pairs[4];
            for (int i = 0; i < 4; ++i) {
                const auto [shapeA, supportA] = makeA();
                const auto [shapeB, supportB] = makeB();
                const bool isAligned = i == 1;
                // A stays unturned because FindMinimumDepth takes B's orientation alone, so the
                // results are in A's frame. Lane 1 turns neither shape, which makes the faces of
                // two boxes parallel, and lane 0 ranges far enough for some pairs to be apart.
                pairs[i] = {supportA, supportB, InBox(i == 0 ? 3.0f : 0.7f), {}, isAligned ? quaternion{} : Turn()};
                a.WriteSlot(i, shapeA);
                b.WriteSlot(i, shapeB);
                WriteSlot(pairs[i].offsetB, i, offset);
                WriteSlot(Normalize(pairs[i].offsetB), i, initialNormal);
                WriteSlot(pairs[i].orientationB, i, orientation);
            }
            const auto orientationB = Matrix3x3Wide::CreateFromQuaternion(orientation);
            const RefinedDepth refined = DepthRefiner<FinderA, FinderB>::FindMinimumDepth(
                a, b, offset, orientationB, initialNormal, int4{}, Splat(1e-5f), Splat(-10.0f));
            for (int i = 0; i < 4; ++i) {
                SCOPED_TRACE(std::string(name) + " " + std::to_string(round) + "." + std::to_string(i));
                const float3 normal = ReadSlot(refined.Normal, i), onA = ReadSlot(refined.WitnessOnA, i);
                // The normal leads from A to B here, the opposite of the distance testers', and a
                // depth is positive for an overlap. B's surface therefore lies back from A's
                // witness by the depth.
                const float3 onB = onA - normal * refined.Depth[i];
                EXPECT_NEAR(refined.Depth[i], -pairs[i].GapAlong(normal), 1e-3f);
                // The search gives an upper bound of the least depth, so the refiner must do as
                // well or better within 1e-3.
                EXPECT_LT(refined.Depth[i], -pairs[i].FindWidestGap() + 1e-3f);
                EXPECT_NEAR(Length(normal), 1, 1e-4f);
                EXPECT_NEAR(Dot(onA, normal), Dot(pairs[i].a(normal), normal), 2e-3f);
                // The other shape's point faces it.
                const float3 inB = Rotate(Conjugate(pairs[i].orientationB), onB - pairs[i].offsetB);
                for (const float3 side : {float3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}, {0, 0, -1}}) {
                    EXPECT_LT(Dot(inB, side), Dot(pairs[i].b(side + float3{1e-6f, 1e-6f, 1e-6f}), side) + 0.02f);
                }
            }
        }
    }

    // The generators are std::function members because Check and CheckDepth deduce the shape type
    // from that signature, which a bare lambda would not allow. The inner lambda holds a copy of
    // the shape, so the support outlives the call.
    std::function<std::pair<Sphere, Support>()> sphere = [this] {
        const Sphere shape{Uniform(0.1f, 0.8f)};
        return std::pair<Sphere, Support>{shape, [=](float3 d) { return Normalize(d) * shape.Radius; }};
    };
    std::function<std::pair<Capsule, Support>()> capsule = [this] {
        const Capsule shape(Uniform(0.1f, 0.5f), Uniform(0.1f, 3));
        return std::pair<Capsule, Support>{
            shape,
            [=](float3 d) { return Normalize(d) * shape.Radius + float3{0, std::copysign(shape.HalfLength, d.y), 0}; }};
    };
    std::function<std::pair<Cylinder, Support>()> cylinder = [this] {
        const Cylinder shape{Uniform(0.1f, 1), Uniform(0.1f, 1)};
        return std::pair<Cylinder, Support>{shape, [=](float3 d) {
                                                const float2 across = NormalizeOr(float2{d.x, d.z}, {}) * shape.Radius;
                                                return float3{across.x, std::copysign(shape.HalfLength, d.y), across.y};
                                            }};
    };
    std::function<std::pair<Box, Support>()> box = [this] {
        const Box shape(Uniform(0.1f, 2), Uniform(0.1f, 2), Uniform(0.1f, 2));
        return std::pair<Box, Support>{shape, [=](float3 d) {
                                           return float3{std::copysign(shape.HalfWidth, d.x),
                                                         std::copysign(shape.HalfHeight, d.y),
                                                         std::copysign(shape.HalfLength, d.z)};
                                       }};
    };
    // From long and thin to nearly even.
    std::function<std::pair<Triangle, Support>()> triangle = [this] {
        // From 0.001 to 1, spread evenly over the powers of ten.
        const float thinness = std::pow(10.0f, Uniform(-3, 0));
        const float3 a = InBox(1), ab = InBox(1);
        // C starts on the line through A and B, somewhere from one length before A to one length
        // past B, and is then moved off it by up to the thinness along each axis. A start outside
        // the edge tends to make an obtuse corner at A or B.
        const Triangle shape{a, a + ab, a + ab * Uniform(-1, 2) + InBox(1) * thinness};
        return std::pair<Triangle, Support>{shape, [=](float3 d) {
                                                const float3 ab = Dot(shape.A, d) > Dot(shape.B, d) ? shape.A : shape.B;
                                                return Dot(shape.C, d) > Dot(ab, d) ? shape.C : ab;
                                            }};
    };
    // Seven random corners, the last one twice.
    std::function<std::pair<ConvexHull, Support>()> hull = [this] {
        // The hull and its support refer to these points after the generator returns. A deque
        // keeps earlier elements in place when it grows at the end, where a vector could move
        // them. Static storage keeps them for the rest of the run.
        static std::deque<std::array<Vector3Wide, 2>> storage;
        std::array<Vector3Wide, 2>& points = storage.emplace_back();
        for (int i = 0; i < 8; ++i) {
            // Corner i is in lane i % 4 of bundle i / 4. At i = 7 the value read is corner 6,
            // written one pass before, so the last lane is filled by a repeat.
            WriteSlot(i < 7 ? InBox(1) : ReadSlot(points[1], 2), i % 4, points[std::size_t(i / 4)]);
        }
        ConvexHull shape;
        shape.Points = {points.data(), 2};
        return std::pair<ConvexHull, Support>{shape, [&points](float3 d) {
                                                  float3 furthest = ReadSlot(points[0], 0);
                                                  for (int i = 1; i < 8; ++i) {
                                                      const float3 point = ReadSlot(points[std::size_t(i / 4)], i % 4);
                                                      if (Dot(point, d) > Dot(furthest, d)) furthest = point;
                                                  }
                                                  return furthest;
                                              }};
    };
};

template <class FinderA, class FinderB>
using General = GJKDistanceTester<FinderA, FinderB>;

TEST_F(DistanceTesters, AgreeWithBruteForceBothWaysRound) {
    using OnSphere = SphereSupportFinder;
    using OnCapsule = CapsuleSupportFinder;
    using OnBox = BoxSupportFinder;
    using OnCylinder = CylinderSupportFinder;
    using OnTriangle = TriangleSupportFinder;
    using OnHull = ConvexHullSupportFinder;
    // The second tester gets the shapes in reverse order, so its finders are swapped. Here a
    // tester for one kind of pair is set against the general one.
    Check<SpherePairDistanceTester, General<OnSphere, OnSphere>>("sphere, sphere", sphere, sphere);
    Check<SphereCapsuleDistanceTester, General<OnCapsule, OnSphere>>("sphere, capsule", sphere, capsule);
    Check<SphereBoxDistanceTester, General<OnBox, OnSphere>>("sphere, box", sphere, box);
    Check<SphereCylinderDistanceTester, General<OnCylinder, OnSphere>>("sphere, cylinder", sphere, cylinder);
    Check<SphereTriangleDistanceTester, General<OnTriangle, OnSphere>>("sphere, triangle", sphere, triangle);
    Check<CapsulePairDistanceTester, General<OnCapsule, OnCapsule>>("capsule, capsule", capsule, capsule);
    Check<CapsuleBoxDistanceTester, General<OnBox, OnCapsule>>("capsule, box", capsule, box);
    Check<General<OnCapsule, OnHull>, General<OnHull, OnCapsule>>("capsule, hull", capsule, hull);

    // Pairs without a sphere or capsule get this margin added back to their distance; the ones
    // above pass none.
    constexpr float epsilon = General<OnBox, OnBox>::ContainmentEpsilon;
    Check<General<OnBox, OnBox>, General<OnBox, OnBox>>("box, box", box, box, epsilon);
    Check<General<OnBox, OnTriangle>, General<OnTriangle, OnBox>>("box, triangle", box, triangle, epsilon);
    Check<General<OnCylinder, OnBox>, General<OnBox, OnCylinder>>("cylinder, box", cylinder, box, epsilon);
    Check<General<OnCylinder, OnHull>, General<OnHull, OnCylinder>>("cylinder, hull", cylinder, hull, epsilon);
    Check<General<OnHull, OnHull>, General<OnHull, OnHull>>("hull, hull", hull, hull, epsilon);
    Check<General<OnTriangle, OnTriangle>, General<OnTriangle, OnTriangle>>("triangles", triangle, triangle, epsilon);
}

TEST_F(DistanceTesters, RefineDepthsToTheLeast) {
    CheckDepth<BoxSupportFinder, BoxSupportFinder>("box, box", box, box);
    CheckDepth<ConvexHullSupportFinder, SphereSupportFinder>("hull, sphere", hull, sphere);
    CheckDepth<ConvexHullSupportFinder, CapsuleSupportFinder>("hull, capsule", hull, capsule);
    CheckDepth<ConvexHullSupportFinder, ConvexHullSupportFinder>("hull, hull", hull, hull);
    CheckDepth<ConvexHullSupportFinder, TriangleSupportFinder>("hull, triangle", hull, triangle);
    CheckDepth<CylinderSupportFinder, BoxSupportFinder>("cylinder, box", cylinder, box);
    CheckDepth<CylinderSupportFinder, CylinderSupportFinder>("cylinders", cylinder, cylinder);
}

TEST(SphereTriangleDistance, TakesTheNearestEdgeBeyondAnObtuseCorner) {
    TriangleWide triangle;
    triangle.Broadcast({{-1, 0, 0}, {1, 0, 0}, {0, 0, 0.2f}});
    // In the triangle's frame the centre is at (-0.99, 0, 0.402), outside the lines of both edges
    // that meet at C: about 0.39 from AC and 0.004 from BC. Its projection falls within AC but
    // beyond the end of BC, so going by BC would lead to C, about 1.01 away.
    const PairDistances distances =
        SphereTriangleDistanceTester::Test({Splat(0.1f)}, triangle, Broadcast(float3{0.99f, 0, -0.402f}),
                                           QuaternionWide{}, Broadcast(quaternion{}), int4{});
    // On the edge from A to C, from whose line the centre is this far.
    const float expected = std::abs(-0.99f * 0.2f - 0.402f * 1 + 0.2f) / std::sqrt(1.04f);
    EXPECT_NEAR(distances.Distance[0], expected - 0.1f, 1e-5f);
}

TEST(GeneralDistance, EndsForAPoseThatIsNotANumber) {
    BoxWide box;
    box.Broadcast(Box(1, 1, 1));
    const float nothing = std::nanf("");
    // Lane 0 has a NaN in x, lanes 1 and 2 are 3 apart along X and Y, and lane 3 is 0.5 apart
    // along Z. Unit boxes reach 0.5 each, so the middle lanes have a gap of 3 - 1 = 2 and lane 3
    // alone overlaps, which is bit 3 of the mask. The NaN lane must neither report a hit nor keep
    // the call from ending.
    const Vector3Wide offset{{nothing, 3, 0, 0}, {0, 0, 3, 0}, {0, 0, 0, 0.5f}};
    const PairDistances distances = General<BoxSupportFinder, BoxSupportFinder>::Test(
        box, box, offset, Broadcast(quaternion{}), Broadcast(quaternion{}), int4{});
    EXPECT_EQ(MaskBits(distances.Intersected), 0b1000);
    EXPECT_NEAR(distances.Distance[1], 2, 1e-3f);
    EXPECT_NEAR(distances.Distance[2], 2, 1e-3f);
}

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
