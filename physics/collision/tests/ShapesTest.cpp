/*
 * Adds shapes to a Shapes registry and asks them for bounds, ray hits and overlaps, mostly against
 * values worked out by hand. ShapesTest owns the pool and the registry, and its RayTest goes
 * through the batch of the shape's type to a HitRecorder, which gathers what is reported.
 * CompoundTest and MeshTest build on it with ready-made children and triangles. Where no simple
 * number exists, two ways to the same answer are compared: single rays with batched ones, and a
 * cube-shaped hull with a box.
 */
#include "physics/collision/Shapes.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include <random>
#include <stdexcept>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Compound.h"
#include "physics/collision/ConvexHull.h"
#include "physics/collision/Mesh.h"
#include "physics/collision/Sphere.h"
#include "physics/core/RayBatcher.h"

using namespace TorvekPhysics;
using testing::ElementsAre;

namespace {

// Turns +X to +Y and +Y to -X; the expected values of the turned shapes below rest on this
// direction.
const quaternion quarterTurnAboutZ = AxisAngle({0, 0, 1}, 3.14159265f / 2);

void ExpectNear(float3 actual, float3 expected, float tolerance = 1e-5f) {
    EXPECT_NEAR(actual.x, expected.x, tolerance);
    EXPECT_NEAR(actual.y, expected.y, tolerance);
    EXPECT_NEAR(actual.z, expected.z, tolerance);
}

struct Hit {
    float T;
    float3 Normal;
    int ChildIndex;
};

// Keeps all hits; on request each one ends the ray where it hit.
struct HitRecorder : IShapeRayHitHandler {
    // maximumT is a reference to the limit of the ray under way, so writing to it cuts off what
    // lies farther on. Without that, hits behind the nearest one may be reported too, in no fixed
    // order.
    void OnRayHit(const RayData&, float& maximumT, float t, float3 normal, int childIndex) override {
        Hits.push_back({t, normal, childIndex});
        if (ShortensRays) maximumT = t;
    }

    std::vector<Hit> Hits;
    bool ShortensRays = false;
};

struct ShapesTest : testing::Test {
    // Hits come back in the order in which the batch reports them, which need not be by distance.
    // T counts in lengths of `direction`, which is not normalised here.
    std::vector<Hit> RayTest(TypedIndex shape, const RigidPose& pose, float3 origin, float3 direction,
                             float maximumT = 1000, bool shortensRays = false) {
        HitRecorder recorder;
        recorder.ShortensRays = shortensRays;
        shapes[shape.Type()].RayTest(shape.Index(), pose, RayData{origin, 0, direction}, maximumT, recorder);
        return recorder.Hits;
    }

    // The list's own storage ends with the calling expression, so the values are copied to memory
    // that lasts as long as the fixture's pool.
    template <class T>
    Buffer<T> InPool(std::initializer_list<T> values) {
        Buffer<T> buffer = pool.Take<T>(int(values.size()));
        std::copy(values.begin(), values.end(), buffer.begin());
        return buffer;
    }

    // Eight corners in two bundles, six faces in two.
    ConvexHull MakeCubeHull(float halfSize, float3 center = {}) {
        ConvexHull hull;
        hull.Points = pool.Take<Vector3Wide>(2);
        hull.BoundingPlanes = pool.Take<HullBoundingPlanes>(2);
        // Six faces fill six of the eight lanes. The last two lanes of the second bundle are
        // written by no face and keep these zeros.
        hull.BoundingPlanes.Clear(0, 2);
        for (int i = 0; i < 8; ++i) {
            // The three low bits of i choose the signs: 5 is binary 101 and gives (1, -1, 1),
            // which goes to lane 1 of bundle 1.
            const float3 corner{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f};
            WriteSlot(center + corner * halfSize, i % 4, hull.Points[i / 4]);
        }
        const float3 normals[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
        for (int i = 0; i < 6; ++i) {
            WriteSlot(normals[i], i % 4, hull.BoundingPlanes[i / 4].Normal);
            // The offset is the distance of the plane from the origin along its normal, so a
            // centre elsewhere shifts it. With half size 2 and centre (10, 10, 10), the +X face
            // gets 12 and the -X face 2 - 10 = -8.
            hull.BoundingPlanes[i / 4].Offset[i % 4] = halfSize + Dot(center, normals[i]);
        }
        return hull;
    }

    // Must stay above `shapes`, which is built from it; members are made in the order of
    // declaration and destroyed in reverse.
    TorvekUtilities::Memory::BufferPool pool;
    Shapes shapes{pool, 4};
};

TEST_F(ShapesTest, AreFoundByTypeAndIndexAlsoAfterTheirBatchHasGrown) {
    EXPECT_EQ(shapes.RegisteredTypeSpan(), 0);
    for (int i = 0; i < 20; ++i) {
        const TypedIndex index = shapes.Add(Box(float(i), 1, 1));
        // Boxes have type 2, and indices count up from 0 within a type.
        EXPECT_EQ(index, TypedIndex(2, i));
    }
    // The span is the highest type in use plus one, so it is 3 although types 0 and 1 hold nothing
    // yet.
    EXPECT_EQ(shapes.RegisteredTypeSpan(), 3);
    for (int i = 0; i < 20; ++i) {
        // Box takes full widths and stores halves.
        EXPECT_EQ(static_cast<const Box*>(shapes[2].GetShapeData(i))->HalfWidth, i * 0.5f);
    }
    // One that is there already may be added again, also while its batch grows.
    while (shapes.Add(*static_cast<const Box*>(shapes[2].GetShapeData(7))).Index() < 100) continue;
    // The loop adds copies of box 7 until index 100 is taken, so this one has half of 7 as its
    // half width. The argument refers into the batch's own memory, so growth must not lose it
    // before it is stored.
    EXPECT_EQ(static_cast<const Box*>(shapes[2].GetShapeData(100))->HalfWidth, 3.5f);
    shapes.Clear();
    EXPECT_EQ(shapes.Add(Box(1, 1, 1)), TypedIndex(2, 0));
}

TEST_F(ShapesTest, RaysHitUpToTheirMaximumAndNotBeyond) {
    const TypedIndex sphere = shapes.Add(Sphere{1});
    // The sphere's near side is at z = -1, exactly 4 from the origin of the ray, and a hit at the
    // maximum itself counts.
    EXPECT_EQ(RayTest(sphere, {}, {0, 0, -5}, {0, 0, 1}, 4).size(), 1u);
    EXPECT_TRUE(RayTest(sphere, {}, {0, 0, -5}, {0, 0, 1}, 3.9f).empty());
}

// Six rays: four lanes, then what is left. Every third one is too short.
TEST_F(ShapesTest, RaysInABatchHitLikeSingleOnes) {
    const TypedIndex indices[] = {shapes.Add(Sphere{1}), shapes.Add(Box(1, 2, 3)), shapes.Add(Capsule(0.5f, 1)),
                                  shapes.Add(MakeCubeHull(1))};
    // The turn lays the box's height of 2 along X, so rays with x up to 0.5 still meet it.
    const RigidPose pose({0, 0, 1}, quarterTurnAboutZ);
    for (TypedIndex index : indices) {
        Trees::TreeRay treeRays[6];
        RayData rays[6];
        std::uint16_t pointers[6];
        std::vector<float> expected;
        for (int i = 0; i < 6; ++i) {
            const float3 origin{0.1f * float(i), 0.05f, -10 - float(i)};
            // Rays 2 and 5 end after 3, long before the shapes, which lie about 10 or more away.
            // That leaves four hits of six.
            const float maximumT = i % 3 == 2 ? 3.0f : 100.0f;
            // CreateFrom also fills rays[i], which nothing else sets.
            treeRays[i] = Trees::TreeRay::CreateFrom(origin, {0, 0, 1}, maximumT, i, rays[i]);
            // The batch reaches its rays through these indices, here simply all of them in order.
            pointers[i] = std::uint16_t(i);
            for (const Hit& hit : RayTest(index, pose, origin, {0, 0, 1}, maximumT)) expected.push_back(hit.T);
        }
        HitRecorder recorder;
        shapes[index.Type()].RayTest(index.Index(), pose, Trees::RaySource{treeRays, rays, pointers, 6}, recorder);
        // Stops the test before the loop below could read past the end of either list.
        ASSERT_EQ(recorder.Hits.size(), 4u);
        // Compared by position, so the batch has to report rays 0, 1, 3 and 4 in the same order as
        // the single tests.
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(recorder.Hits[std::size_t(i)].T, expected[std::size_t(i)], 1e-5f);
    }
}

TEST_F(ShapesTest, AngularExpansionIsAskedOfConvexShapesOnly) {
    Compound compound;
    const TypedIndex index = shapes.Add(compound);
    // A compound is no convex shape, so the call for bounds by orientation alone must throw; it
    // needs no children for that.
    EXPECT_THROW(shapes[index.Type()].ComputeBounds(index.Index(), quaternion{}), std::logic_error);
}

TEST_F(ShapesTest, HullsAnswerLikeTheBoxTheyForm) {
    const ConvexHull hull = MakeCubeHull(1);
    const Box box(2, 2, 2);
    std::mt19937 random(5);
    std::normal_distribution<float> normal;
    const auto vector = [&] { return float3{normal(random), normal(random), normal(random)}; };
    int hits = 0;
    for (int i = 0; i < 1000; ++i) {
        const RigidPose pose(vector(), AxisAngle(Normalize(vector()), normal(random)));
        // Every fourth ray starts close to the world's origin, and some of those start within the
        // shapes.
        const float3 origin = vector() * (i % 4 ? 4.0f : 0.3f);
        // The ray is aimed at a random point around the shape and reaches it at T = 1, so many
        // rays hit and some just miss.
        const float3 direction = pose.Position + vector() - origin;
        const std::optional<RayHit> hit = hull.RayTest(pose, origin, direction);
        const std::optional<RayHit> expected = box.RayTest(pose, origin, direction);
        // Both must agree before either is read; the test ends here if they don't.
        ASSERT_EQ(hit.has_value(), expected.has_value());
        hits += hit.has_value();
        ExpectNear(hull.ComputeBounds(pose.Orientation).Max, box.ComputeBounds(pose.Orientation).Max);
        if (!hit) continue;
        EXPECT_NEAR(hit->T, expected->T, 1e-4f);
        // A ray that starts inside has T = 0 and crosses no face on its way in, so its normal is
        // not compared.
        if (hit->T > 0) ExpectNear(hit->Normal, expected->Normal, 1e-4f);
    }
    // Keeps the test from passing on rays that nearly all miss, which would compare little.
    EXPECT_GT(hits, 300);

    const AngularExpansionData data = hull.ComputeAngularExpansionData();
    // The corners of the cube are the square root of 3 from its centre and its faces 1; the
    // expansion is the difference between the two.
    EXPECT_FLOAT_EQ(data.MaximumRadius, std::sqrt(3.0f));
    EXPECT_FLOAT_EQ(data.MaximumAngularExpansion, std::sqrt(3.0f) - 1);
}

// The ray is parallel to the faces above and below.
TEST_F(ShapesTest, RaysThatPassAboveAHullMiss) {
    const ConvexHull hull = MakeCubeHull(1);
    EXPECT_FALSE(hull.RayTest({}, {0, 1.5f, -5}, {0, 0, 1}));
    EXPECT_TRUE(hull.RayTest({}, {0, 0.5f, -5}, {0, 0, 1}));
    // The hull lies behind this ray, so its line meets the faces at negative T alone.
    EXPECT_FALSE(hull.RayTest({}, {0, 0, -5}, {0, 0, -1}));
}

TEST_F(ShapesTest, WideHullsKeepToTheirLanes) {
    // Starts all lanes at zero, which the checks of the unused lanes below rely on.
    ConvexHullWide hulls{};
    hulls.WriteSlot(0, MakeCubeHull(1));
    hulls.WriteSlot(1, MakeCubeHull(2, {10, 10, 10}));
    // Two lanes are in use. Lane 0 must give the cube about the origin and lane 1 the one from 10
    // - 2 = 8 to 12, though they share one bundle.
    const ShapeBoundsWide bounds = hulls.GetBounds(Broadcast(quaternion{}), 2);
    ExpectNear(ReadSlot(bounds.Min, 0), {-1, -1, -1});
    ExpectNear(ReadSlot(bounds.Min, 1), {8, 8, 8});
    // Lane 2 was never written and must stay at zero, untouched by its neighbours.
    ExpectNear(ReadSlot(bounds.Max, 2), {});
    EXPECT_FLOAT_EQ(bounds.MaximumRadius[0], std::sqrt(3.0f));
    // Lanes masked with -1 are left out and give 0. The others give 1 and 8, the size of each
    // coordinate of their hull's first corner.
    const float4 scale = hulls.EstimateEpsilonScale(int4{0, 0, -1, -1});
    EXPECT_FLOAT_EQ(scale[0], 1);
    EXPECT_FLOAT_EQ(scale[1], 8);
    EXPECT_EQ(scale[2], 0);
}

TEST_F(ShapesTest, FacesOfAHullListTheirVertices) {
    ConvexHull hull;
    // Each pair is a bundle and a lane. The faces lie one after another in a single list.
    hull.FaceVertexIndices = InPool<HullVertexIndex>({{0, 0}, {0, 1}, {0, 2}, {1, 0}, {1, 1}, {1, 2}, {2, 3}});
    hull.FaceToVertexIndicesStart = InPool({0, 3});
    EXPECT_EQ(hull.GetVertexIndicesForFace(0).Length(), 3);
    // Face 0 runs from its start to the next one, 3. The last face has no next start and runs to
    // the end of the list: 7 - 3 = 4 vertices.
    EXPECT_EQ(hull.GetVertexIndicesForFace(1).Length(), 4);
    // Positions count from the face's own start, so 3 here is entry 6 of the list.
    EXPECT_EQ(hull.GetVertexIndicesForFace(1)[3].ToString(), "(2, 3)");
}

struct CompoundTest : ShapesTest {
    CompoundTest() {
        // The sphere has to be in the registry before BigCompound is built, as the children refer
        // to it by index and their bounds are needed for its tree.
        const TypedIndex sphere = shapes.Add(Sphere{1});
        // Both children are the same sphere at different places, so a hit can be told apart by its
        // child index but not by its shape.
        const Buffer<CompoundChild> children =
            InPool<CompoundChild>({{sphere, RigidPose({-2, 0, 0})}, {sphere, RigidPose({2, 0, 0})}});
        compound.Children = children;
        bigCompound = BigCompound(children, shapes, pool);
        indices[0] = shapes.Add(compound);
        indices[1] = shapes.Add(bigCompound);
    }

    Compound compound;
    BigCompound bigCompound;
    TypedIndex indices[2];
};

TEST_F(CompoundTest, BoundsHoldAllChildren) {
    for (TypedIndex index : indices) {
        const BoundingBox bounds = shapes.UpdateBounds(RigidPose({10, 0, 0}, quarterTurnAboutZ), index);
        // The turn puts the centres at y = -2 and 2, the position adds 10 to x, and the radius of
        // 1 widens all sides.
        ExpectNear(bounds.Min, {9, -3, -1});
        ExpectNear(bounds.Max, {11, 3, 1});
    }
}

TEST_F(CompoundTest, RaysTellWhichChildTheyHit) {
    for (TypedIndex index : indices) {
        // Since each hit shortens the ray, the last one reported is the nearest, whatever order
        // the children are visited in. Child 0 begins at x = -3, which is 7 from -10.
        const std::vector<Hit> hits = RayTest(index, {}, {-10, 0, 0}, {1, 0, 0}, 1000, true);
        ASSERT_EQ(hits.back().ChildIndex, 0);
        EXPECT_FLOAT_EQ(hits.back().T, 7);

        // Turned and moved, child 1 stands at y = 7 and child 0 at y = 3. From y = 20 their tops
        // are 12 and 16 away, so a limit of 13 leaves child 1 alone.
        const std::vector<Hit> turned =
            RayTest(index, RigidPose({0, 5, 0}, quarterTurnAboutZ), {0, 20, 0}, {0, -1, 0}, 13);
        ASSERT_EQ(turned.size(), 1u);
        EXPECT_EQ(turned[0].ChildIndex, 1);
        EXPECT_NEAR(turned[0].T, 12, 1e-4f);
        ExpectNear(turned[0].Normal, {0, 1, 0}, 1e-4f);
    }
}

TEST_F(CompoundTest, OverlapsCountWhereBoxesTouchAtRestOrOnTheirWay) {
    const auto find = [&](const auto& shape, const BoundingBox& box, float3 sweep, float maximumT) {
        QuickList<int> atRest, moving;
        shape.FindLocalOverlaps(box, pool, shapes, atRest);
        shape.FindLocalOverlaps(box, sweep, maximumT, pool, shapes, moving);
        // Copied out first, because the lists give their memory back to the pool below.
        std::pair result{std::vector<int>(atRest.begin(), atRest.end()),
                         std::vector<int>(moving.begin(), moving.end())};
        atRest.Dispose(pool);
        moving.Dispose(pool);
        return result;
    };
    const auto check = [&](const auto& shape) {
        // Child 1 spans x from 1 to 3, so this box shares just the plane x = 3 with it, and that
        // counts as an overlap.
        const BoundingBox touching({3, -1, -1}, {4, 1, 1});
        EXPECT_THAT(find(shape, touching, {}, 1).first, ElementsAre(1));
        EXPECT_THAT(find(shape, touching, {}, 1).second, ElementsAre(1));
        EXPECT_THAT(find(shape, touching, {0, 1, 0}, 1).second, ElementsAre(1));
        // Child 0 ends at x = -1, so the box's side at 3 has to travel 4 to reach it: 3.9 falls
        // short and 4.1 gets there.
        EXPECT_THAT(find(shape, touching, {-1, 0, 0}, 3.9f).second, ElementsAre(1));
        EXPECT_THAT(find(shape, touching, {-1, 0, 0}, 4.1f).second, testing::UnorderedElementsAre(0, 1));
        // It starts 2 beyond child 1 and moves away, so no length of sweep finds anything.
        EXPECT_THAT(find(shape, BoundingBox({5, 0, 0}, {6, 1, 1}), {1, 0, 0}, 100).second, ElementsAre());
    };
    check(compound);
    check(bigCompound);
}

// Two level triangles of the same outline, one 3 below the other, so that the length of a downward
// ray decides whether it meets one or both.
struct MeshTest : ShapesTest {
    Buffer<Triangle> triangles =
        InPool<Triangle>({{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {{0, -3, 0}, {1, -3, 0}, {0, -3, 1}}});

    TypedIndex Add(float3 scale) { return shapes.Add(Mesh(triangles, scale, pool)); }
};

TEST_F(MeshTest, RaysHitTheScaledTriangles) {
    const TypedIndex wide = Add({2, 1, 1});
    // At x = 1.5 the unscaled triangle would be missed; halved to 0.75 by the scale, it lies
    // inside.
    for (float x : {0.5f, 1.5f}) {
        const std::vector<Hit> hits = RayTest(wide, {}, {x, 1, 0.2f}, {0, -1, 0}, 4);
        ASSERT_EQ(hits.size(), 2u);
        // The tree may report either triangle first, so the upper one is picked by its index.
        const Hit& near = hits[hits[0].ChildIndex == 0 ? 0 : 1];
        EXPECT_FLOAT_EQ(near.T, 1);
        ExpectNear(near.Normal, {0, 1, 0});
    }
    EXPECT_TRUE(RayTest(wide, {}, {2.5f, 1, 0.2f}, {0, -1, 0}).empty());
    // The lower triangle is 4 away, just beyond this limit.
    EXPECT_EQ(RayTest(wide, {}, {0.5f, 1, 0.2f}, {0, -1, 0}, 3.9f).size(), 1u);

    // The turn stands the triangles upright at x = 0 and x = 3. From x = -1 they are 1 and 4 away,
    // so a limit of 3 leaves the first, whose upward normal now points to -X.
    const std::vector<Hit> turned = RayTest(wide, RigidPose({0, 0, 5}, quarterTurnAboutZ), {-1, 1, 5.2f}, {1, 0, 0}, 3);
    ASSERT_EQ(turned.size(), 1u);
    ExpectNear(turned[0].Normal, {-1, 0, 0});
}

TEST_F(MeshTest, BoundsFollowScaleAndOrientation) {
    const BoundingBox bounds = shapes.UpdateBounds(RigidPose({}, quarterTurnAboutZ), Add({2, 1, 4}));
    // Scaled, the mesh spans x from 0 to 2, y from -3 to 0 and z from 0 to 4. The turn makes x of
    // -y, so 0 to 3, and y of x, so 0 to 2.
    ExpectNear(bounds.Min, {0, 0, 0});
    ExpectNear(bounds.Max, {3, 2, 4});
}

TEST_F(MeshTest, ChildrenStandAboutTheirCentres) {
    const Mesh::PosedTriangle child = Mesh(triangles, {1, 1, 1}, pool).GetPosedLocalChild(0);
    // A child's pose is the mean of its corners, here a third along X and Z, and the corners are
    // stored relative to it. Adding the position back to B must give the mesh's own corner.
    ExpectNear(child.Pose.Position, {0.33333334f, 0, 0.33333334f});
    ExpectNear(child.Shape.B + child.Pose.Position, {1, 0, 0});
}

TEST_F(MeshTest, OverlapsAreSoughtInTheScaledFrame) {
    for (float side : {1.0f, -1.0f}) {
        // A negative scale mirrors the box on its way into the mesh's frame: x from -1.95 to -1.85
        // divided by -2 becomes 0.975 to 0.925, so the least and greatest have to be found anew.
        const Mesh mesh(triangles, {2 * side, 1, 1}, pool);
        QuickList<int> overlaps;
        const float x = 1.9f * side;
        mesh.FindLocalOverlaps(BoundingBox({x - 0.05f, -1, 0}, {x + 0.05f, 1, 1}), pool, overlaps);
        EXPECT_THAT(std::vector<int>(overlaps.begin(), overlaps.end()), ElementsAre(0));
        overlaps.Clear();
        // The box begins between the triangles and sweeps down from y = -2 to -4, past the lower
        // one at -3. The upper one at 0 is never touched.
        mesh.FindLocalOverlaps(BoundingBox({x - 0.05f, -2, 0}, {x + 0.05f, -1, 1}), {0, -1, 0}, 2, pool, overlaps);
        EXPECT_THAT(std::vector<int>(overlaps.begin(), overlaps.end()), ElementsAre(1));
        overlaps.Dispose(pool);
    }
}

TEST_F(MeshTest, TrianglesMustBeFinite) {
    // One bad coordinate in any triangle must be enough to refuse the whole mesh.
    triangles[1].B.y = std::numeric_limits<float>::quiet_NaN();
    EXPECT_THROW(Add({1, 1, 1}), std::invalid_argument);
}

// Rays that go exactly for the corners and edges of a hilly mesh, and for those of a flat one.
TEST_F(ShapesTest, NoRaySlipsBetweenTheTrianglesOfAMesh) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> share(0, 1);
    for (const float height : {0.0f, 1.5f}) {
        constexpr int squares = 12;
        float3 corners[squares + 1][squares + 1];
        for (int z = 0; z <= squares; ++z) {
            for (int x = 0; x <= squares; ++x) {
                // Columns are 1.37 apart and shift by less than 0.5, so neighbours keep their
                // order and no triangle folds over. A height of 0 makes the flat mesh.
                corners[z][x] = {float(x) * 1.37f + share(random) * 0.5f, share(random) * height, float(z) * 1.37f};
            }
        }
        Buffer<Triangle> triangles = pool.Take<Triangle>(squares * squares * 2);
        for (int i = 0; i < squares * squares; ++i) {
            // Neighbouring triangles take their shared corners from the same array, so their edges
            // agree to the last bit and any gap is the ray test's own.
            const auto corner = [&](int x, int z) { return corners[i / squares + z][i % squares + x]; };
            triangles[2 * i] = {corner(0, 0), corner(1, 0), corner(0, 1)};
            triangles[2 * i + 1] = {corner(1, 0), corner(1, 1), corner(0, 1)};
        }
        const TypedIndex mesh = shapes.Add(Mesh(triangles, {1, 1, 1}, pool));
        for (int i = 0; i < 5000; ++i) {
            // Gives 1 to 11, so the start is never on the border and the neighbour at plus one
            // stays within the array.
            const unsigned x = 1 + random() % (squares - 1), z = 1 + random() % (squares - 1);
            const float3 from = corners[z][x], to = i % 2 == 0 ? corners[z][x + 1] : corners[z + 1][x];
            // Every third ray aims at the corner itself, the others at a random point along the
            // edge.
            const float3 target = from + (to - from) * (i % 3 == 0 ? 0 : share(random));
            const float3 direction{share(random) - 0.5f, -1, share(random) - 0.5f};
            // The ray starts 5 to 10 lengths of `direction` before the target and at least 5 above
            // it, so it begins over the hills and reaches the target well within its limit.
            ASSERT_FALSE(RayTest(mesh, RigidPose(), target - direction * (5 + 5 * share(random)), direction).empty())
                << "to " << target.x << ", " << target.z;
        }
    }
}

}  // namespace
