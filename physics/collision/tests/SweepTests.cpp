/*
 * Sweeps pairs of moving and turning shapes against each other and checks the times T0 and T1 that
 * enclose their first contact. Sweeps holds the registry of tasks and the settings; its Swept
 * wraps a shape with its motion, and its Sweep looks up the task for the two types and runs it.
 * Children of compounds pass through Filter, which notes the pairs it is asked about. Expected
 * times come from geometry worked out by hand, from stepping through the motion in small steps, or
 * from a fingerprint of the results.
 */
#include <gmock/gmock-matchers.h>

#include <random>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Compound.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Mesh.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/tests/Fingerprint.h"
#include "physics/core/DefaultTypes.h"

namespace TorvekPhysics::CollisionDetection {
namespace {

constexpr float pi = 3.1415927f;

struct Filter final : ISweepFilter {
    std::vector<std::pair<int, int>> asked;
    // Children count from 0, so -1 forbids none.
    int forbiddenB = -1;

    bool AllowTest(int childA, int childB) override {
        asked.emplace_back(childA, childB);
        return childB != forbiddenB;
    }
};

class Sweeps : public testing::Test {
protected:
    BufferPool pool;
    Shapes shapes{pool, 4};
    SweepTaskRegistry registry = DefaultTypes::CreateDefaultSweepTaskRegistry();
    Filter filter;
    SweepSettings settings{1, 1e-4f, 1e-4f, 50};

    // The result keeps a pointer to the shape, so the shape must outlive it; that is why the tests
    // name their shapes rather than pass temporaries.
    template <class Shape>
    static SweptShape Swept(const Shape& shape, BodyVelocity velocity = {}, quaternion orientation = {}) {
        return {Shape::TypeId, &shape, orientation, velocity, {}};
    }
    // offsetB is where B starts as seen from A. The pair must have a task, as the result of
    // GetTask is used unchecked; two meshes have none.
    std::optional<SweepHit> Sweep(const SweptShape& a, const SweptShape& b, float3 offsetB) {
        return registry.GetTask(a.Type, b.Type)->Sweep(a, b, offsetB, settings, filter, {shapes, registry, pool});
    }
};

TEST_F(Sweeps, BracketTheTimeAtWhichATurningRodReachesABall) {
    // Seen from the rod the ball's centre goes round at 0.8; it touches where the rod's long side is 0.1 away.
    const Sphere ball{0.1f};
    const Box rod(2, 0.2f, 0.2f);
    settings = {1, 1e-4f, 1e-3f, 25};
    const auto hit = Sweep(Swept(ball), Swept(rod, BodyVelocity({}, {0, 0, pi})), {0, -0.8f, 0});
    ASSERT_TRUE(hit);
    // Contact is where the ball's centre is 0.1 + 0.1 = 0.2 from the rod's axis. A quarter turn
    // takes 0.5, and the rod meets the ball asin(0.2 / 0.8), about 0.253 radians, before that.
    const float expected = 0.5f - std::asin(0.2f / 0.8f) / pi;
    EXPECT_NEAR(expected, 0.41957f, 1e-5f);
    // T0 is still before the contact and T1 no longer is, so the true time has to lie between
    // them.
    EXPECT_LE(hit->T0, expected);
    EXPECT_GE(hit->T1, expected);
    EXPECT_LT(hit->T1 - hit->T0, 1e-3f);
}

TEST_F(Sweeps, TellWhereAndAlongWhichNormalShapesMeetInEitherOrder) {
    const Sphere ball{0.5f};
    const Box box(2, 2, 2);
    const Cylinder cylinder{1, 1};
    const BodyVelocity velocity({10, 0, 0});
    for (const SweptShape& target : {Swept(box), Swept(cylinder)}) {
        for (const bool ballFirst : {true, false}) {
            const SweptShape moving = Swept(ball, velocity);
            const auto hit = ballFirst ? Sweep(moving, target, {5, 0, 0}) : Sweep(target, moving, {-5, 0, 0});
            ASSERT_TRUE(hit);
            // The gap is 5 - 1 - 0.5 = 3.5, closed at a speed of 10.
            EXPECT_LE(hit->T0, 0.35f);
            EXPECT_GE(hit->T1, 0.35f - 1e-5f);
            EXPECT_LT(hit->T1 - hit->T0, 1e-4f);
            // The normal points from B to A, so it turns round with the order of the shapes.
            EXPECT_NEAR(hit->Normal.x, ballFirst ? -1 : 1, 1e-3f);
            // The location is relative to A's start: the near side of the target is 5 - 1 = 4 from
            // the ball, but -1 from the target itself.
            EXPECT_NEAR(hit->Location.x, ballFirst ? 4 : -1, 0.01f);
        }
    }
    // The ball passes at a height of 1.6, more than 1 + 0.5.
    EXPECT_FALSE(Sweep(Swept(ball, velocity), Swept(box), {5, 1.6f, 0}));
    settings.MaximumT = 0.34f;
    EXPECT_FALSE(Sweep(Swept(ball, velocity), Swept(box), {5, 0, 0}));
    EXPECT_FALSE(Sweep(Swept(ball), Swept(box), {5, 0, 0}));
    const auto atOnce = Sweep(Swept(ball), Swept(box), {1, 0, 0});
    ASSERT_TRUE(atOnce);
    // Shapes that overlap from the start hit at time 0, even without any motion.
    EXPECT_EQ(atOnce->T1, 0);
}

TEST_F(Sweeps, FindTheFirstContactOfTumblingShapes) {
    std::mt19937 random(3);
    const auto uniform = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    const auto inBox = [&](float size) {
        return float3{uniform(-size, size), uniform(-size, size), uniform(-size, size)};
    };
    int hits = 0, narrow = 0;
    for (int round = 0; round < 400; ++round) {
        const Box a(uniform(0.2f, 2), uniform(0.2f, 2), uniform(0.2f, 2));
        const Capsule b(uniform(0.05f, 0.5f), uniform(0.1f, 2));
        const float3 offset = Normalize(inBox(1)) * 4.0f;
        // B's velocity takes it back along the offset, so the shapes come close to each other
        // around time 1 and many rounds hit.
        const BodyVelocity velocityA(inBox(1), inBox(4)), velocityB(inBox(1) - offset, inBox(4));
        const SweptShape sweptA = Swept(a, velocityA), sweptB = Swept(b, velocityB);
        const auto hit = Sweep(sweptA, sweptB, offset);

        // At rest, shapes that touch hit at once.
        const auto touchAt = [&](float t) {
            // Both shapes start unturned, so the orientation at time t is one turn about the
            // angular velocity by its length times t.
            const auto turned = [&](const BodyVelocity& velocity) {
                return AxisAngle(NormalizeOr(velocity.Angular, {0, 1, 0}), Length(velocity.Angular) * t);
            };
            return Sweep(Swept(a, {}, turned(velocityA)), Swept(b, {}, turned(velocityB)),
                         offset + (velocityB.Linear - velocityA.Linear) * t)
                .has_value();
        };
        // Walks through the motion with resting shapes until they touch. The true contact then
        // lies at most one step of 0.002 earlier.
        float first = 0;
        while (first <= 1 && !touchAt(first)) first += 0.002f;
        // No sample touched, though a brief graze may slip between two of them, so the sweep's
        // answer is not judged here.
        if (first > 1) continue;
        ++hits;
        ASSERT_TRUE(hit) << round << " at " << first;
        EXPECT_LE(hit->T0, first + 1e-4f) << round;
        // The slack is one step plus a little for rounding.
        EXPECT_GE(hit->T1, first - 0.0021f) << round;
        narrow += hit->T1 - hit->T0 < 0.01f;
    }
    EXPECT_GT(hits, 100);
    EXPECT_GT(narrow, 0.95f * float(hits));  // a grazing turn takes more samples than there are
}

TEST_F(Sweeps, AskTheFilterForEachChildOnTheWay) {
    const TypedIndex ball = shapes.Add(Sphere{0.5f}), box = shapes.Add(Box(1, 1, 1));
    Compound compound;
    compound.Children = pool.Take<CompoundChild>(3);
    compound.Children[0] = {ball, RigidPose({3, 0, 0})};
    compound.Children[1] = {box, RigidPose({1, 0, 0})};
    compound.Children[2] = {ball, RigidPose({0, 9, 0})};
    const BigCompound big(compound.Children, shapes, pool);
    const Sphere bullet{0.1f};
    const SweptShape moving = Swept(bullet, BodyVelocity({10, 0, 0}));
    for (const SweptShape& target : {Swept(compound), Swept(big)}) {
        filter = {};
        const auto first = Sweep(moving, target, {2, 0, 0});
        ASSERT_TRUE(first);
        // The target stands at 2, so its box begins at 2 + 1 - 0.5 = 2.5. Less the bullet's radius
        // that is 2.4, at a speed of 10.
        EXPECT_NEAR(first->T1, 0.24f, 1e-3f);
        // The third child is 9 to the side, out of the bullet's way, so the filter must not be
        // asked about it.
        EXPECT_THAT(filter.asked, testing::UnorderedElementsAre(std::pair(0, 0), std::pair(0, 1)));

        filter.forbiddenB = 1;
        const auto second = Sweep(moving, target, {2, 0, 0});
        ASSERT_TRUE(second);
        // With the box ruled out, the bullet flies on to the ball at 5: 5 - 0.5 - 0.1 = 4.4.
        EXPECT_NEAR(second->T1, 0.44f, 1e-3f);

        // As B's view, the children come first.
        filter = {};
        const auto flipped = Sweep(target, moving, {-2, 0, 0});
        ASSERT_TRUE(flipped);
        EXPECT_NEAR(flipped->T1, 0.24f, 1e-3f);
        EXPECT_THAT(filter.asked, testing::UnorderedElementsAre(std::pair(0, 0), std::pair(1, 0)));
    }

    // The children of two compounds: the boxes, 1 to the right of each centre, meet face to face.
    const auto both = Sweep(Swept(compound, BodyVelocity({10, 0, 0})), Swept(big), {6, 0, 0});
    // The front of A's ball is at 3.5 and the near face of B's box at 6.5, so they meet after 3,
    // sooner than the two boxes, which are 5 apart.
    ASSERT_TRUE(both);
    EXPECT_NEAR(both->T1, 0.3f, 1e-3f);  // ball at 3 against the box at 7
}

TEST_F(Sweeps, FollowChildrenFarRoundATurn) {
    Compound compound;
    compound.Children = pool.Take<CompoundChild>(1);
    compound.Children[0] = {shapes.Add(Sphere{0.1f}), RigidPose({2, 0, 0})};
    const BigCompound big(compound.Children, shapes, pool);
    const Sphere ball{0.1f};
    // The child starts 4 away from the ball and swings round to it by time 1, far from where it
    // began, so its bounds must cover the whole arc.
    const BodyVelocity halfATurn({}, {0, pi, 0});
    for (const SweptShape& target : {Swept(compound, halfATurn), Swept(big, halfATurn)}) {
        const auto hit = Sweep(Swept(ball), target, {2, 0, 0});
        ASSERT_TRUE(hit);
        // They touch when the centres are 0.2 apart. On a circle of radius 2 that is an angle of 2
        // * asin(0.05) before the half turn is done.
        EXPECT_NEAR(hit->T1, 1 - 2 * std::asin(0.05f) / pi, 1e-3f);
    }
}

// A duel's two phones and the server must see the ball touch at the same moment.
TEST_F(Sweeps, GiveTheSameBitsInEachBuild) {
    std::mt19937 random(13);
    const auto next = [&] { return float(std::int32_t(random())) * 0x1p-31f; };
    const auto nextVector = [&] { return float3{next(), next(), next()}; };
    const Sphere sphere{0.3f};
    const Capsule capsule(0.2f, 0.7f);
    const Box box(0.4f, 0.6f, 0.8f);
    const Cylinder cylinder(0.3f, 0.5f);
    Buffer<Triangle> triangles = pool.Take<Triangle>(4);
    for (Triangle& triangle : triangles) triangle = {nextVector(), nextVector(), nextVector()};
    const Triangle triangle = triangles[0];
    const Mesh mesh(triangles, {1, 1, 1}, pool);
    const SweptShape shapesToSweep[]{Swept(sphere),   Swept(capsule),  Swept(box),
                                     Swept(cylinder), Swept(triangle), Swept(mesh)};
    Fingerprint fingerprint;
    int hits = 0;
    for (int round = 0; round < 100; ++round) {
        // Both loops copy, so the motion set for one pair does not carry over to the next.
        for (SweptShape a : shapesToSweep) {
            for (SweptShape b : shapesToSweep) {
                if (a.Type == Mesh::TypeId && b.Type == Mesh::TypeId) continue;
                const float3 offset = nextVector() * 3.0f;
                // A moves by the whole offset in one unit of time, so it arrives where B started
                // and hits are frequent.
                a.Velocity = BodyVelocity(offset, nextVector());
                b.Orientation = AxisAngle(Normalize(nextVector()), 1);
                b.Velocity =
                    BodyVelocity{nextVector(), round % 2 == 0 ? float3{} : nextVector()};  // braces keep the order
                const auto hit = Sweep(a, b, offset);
                hits += hit.has_value();
                // Misses leave no trace in the fingerprint; the count of hits below makes sure
                // that enough went in.
                if (hit) fingerprint.Add(*hit);
            }
        }
    }
    EXPECT_GT(hits, 1000);
    EXPECT_EQ(fingerprint.Value(), 8754086793018091245u);
}

TEST_F(Sweeps, KnowEachPairOfShapesButTwoMeshes) {
    for (int a = 0; a < 9; ++a) {
        for (int b = 0; b < 9; ++b) {
            const SweepTask* const task = registry.GetTask(a, b);
            // One task serves both orders of a pair.
            EXPECT_EQ(task, registry.GetTask(b, a));
            EXPECT_EQ(task == nullptr, a == Mesh::TypeId && b == Mesh::TypeId) << a << " " << b;
        }
    }
    // Each task has an order of its own, which need not be the one it was asked for in.
    EXPECT_EQ(registry.GetTask(Box::TypeId, Cylinder::TypeId)->ShapeTypeIndexA, Cylinder::TypeId);
    // A type past the last one gives null.
    EXPECT_EQ(registry.GetTask(9, 0), nullptr);
}

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection
