/*
 * Checks the world underneath the game: which targets it accepts, what rays hit, which levels it
 * refuses and how foliage acts on the ball. TestCourse supplies a world with a ball, and the tests
 * change a copy of TestLevel before building one from it. The contact tests go around the
 * simulation: Contacts feeds hand-made manifolds to the event handler and ends each step with a
 * flush, so the order of events can be read as a string. Checks of the mathematical helpers close
 * the file.
 */
#include "golf/physics/GolfPhysicsWorld.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "golf/physics/PhysicsMath.h"
#include "golf/physics/tests/TestCourse.h"

namespace Pendra::Physics {
namespace {

using testing::HasSubstr;

TEST(GolfPhysicsWorld, TargetsLieOnTheGroundOrOverTheHole) {
    PhysicsLevel level = TestLevel();
    // The hole is placed 10 above the ground, so a target near it cannot pass for one on the
    // ground.
    level.physicsHole.position = {20, 10, 0};
    const TestCourse course(level);
    // On the ground 0.0001 of height is tolerated and 0.01 is not. Over the hole, 1.5 above its
    // position is accepted, while 2.5 above and the position itself are not. To the side, 1 still
    // counts and 1.01 does not.
    const struct {
        float3 target;
        bool isOnTerrain;
    } cases[]{
        {{5, 0.0001f, 0}, true}, {{5, 0.01f, 0}, false},   {{0, 0.1f, 0}, false},  // the last lies on the ball
        {{20, 11.5f, 0}, true},  {{20, 12.5f, 0}, false},  {{20, 10, 0}, false},
        {{21, 11, 0}, true},     {{21.01f, 11, 0}, false},
    };
    for (const auto& [target, isOnTerrain] : cases) {
        EXPECT_EQ(course.world.IsPositionOnTerrain(target), isOnTerrain) << target.x << " " << target.y;
    }
}

TEST(GolfPhysicsWorld, TargetsLieWithinRange) {
    const TestCourse course;
    // The target lies along X from Tee0, so its X is the distance.
    const auto isInRange = [&](float distance, float ratio) {
        return course.world.IsPositionInShotRange("Tee0", {distance, 0.05f, 0}, ratio);
    };
    // A target can be too near as well as too far. The ratio shortens the reach: 258.333 is
    // accepted at 1 but not at 0.5.
    EXPECT_TRUE(isInRange(0.8333f, 1));
    EXPECT_FALSE(isInRange(0.832f, 1));
    EXPECT_TRUE(isInRange(258.333f, 1));
    EXPECT_FALSE(isInRange(258.333f, 0.5f));
    // An unknown spawn point gives false, not an exception.
    EXPECT_FALSE(course.world.IsPositionInShotRange("Tee1", {50, 0, 0}, 1));
}

TEST(GolfPhysicsWorld, KnowsWhatEachStaticIsMadeOf) {
    PhysicsLevel level = TestLevel();
    // A different material for each kind of static, so a mix-up in the order in which they are
    // added shows as a wrong name.
    level.physicsMaterials = {{.name = "Grass"}, {.name = "Stone"}, {.name = "Wood"}, {.name = "Iron"}};
    level.sphereShapes = {{{10, 0, 0}, 1, 1}};
    // A rotation of four zeros is what a box gets when its document has none, so it must act as no
    // rotation. The box is 4 high around y = 0, with its top at 2.
    level.boxShapes = {{{20, 0, 0}, {0, 0, 0, 0}, {2, 4, 6}, 2}};  // without a rotation
    // Radius 1 and length 3: the top lies at 3 / 2 + 1 = 2.5.
    level.capsuleShapes = {{{30, 0, 0}, {}, 1, 3, 3}};
    const TestCourse course(level);
    const struct {
        float x, height;
        const char* material;
    } cases[]{{5, 0, "Grass"}, {10, 1, "Stone"}, {20, 2, "Wood"}, {30, 2.5f, "Iron"}};
    for (const auto& [x, height, material] : cases) {
        // The direction has length 2, so the hit position must come out right for directions that
        // are not normalized.
        const auto hit = course.world.Raycast({{x, 10, 0}, {0, -2, 0}, 10});
        ASSERT_TRUE(hit);
        EXPECT_NEAR(hit->position.y, height, 1e-5f);
        EXPECT_NEAR(hit->normal.y, 1, 1e-5f);
        EXPECT_EQ(course.world.GetMaterialFromHandle(hit->collidable.StaticHandle()).name, material);
    }
    // A handle that belongs to no static of the level falls back to the first material.
    EXPECT_EQ(course.world.GetMaterialFromHandle({77}).name, "Grass");
}

TEST(GolfPhysicsWorld, ManyRaysHitWhatEachWouldHit) {
    PhysicsLevel level =
        TestLevel({.squares = 60, .height = [](float x, float z) { return std::sin(x) * std::cos(z); }});
    // The box rises to 4, just below the start of the rays at 5, so some rays find it close by and
    // others go on to the waves.
    level.boxShapes = {{{20, 0, 0}, {}, {20, 8, 20}, 0}};
    const TestCourse course(level);
    std::vector<GolfRay> rays;
    for (int i = 0; i < 5000; ++i) {
        const float x = static_cast<float>(i % 100) - 50, z = static_cast<float>(i / 100) - 25;
        // A grid of 100 by 50 rays; i / 100 is a whole-number division that gives the row. The
        // lengths run from 0 to 6, so the set holds both hits and rays too short to reach
        // anything.
        rays.push_back({{x, 5, z}, {0.3f, -1, 0.1f}, static_cast<float>(i % 7)});
    }
    TorvekPhysics::IThreadDispatcher* const noThreads = nullptr;
    GolfThreadDispatcher threads(3);
    // Once on the calling thread alone and once with a dispatcher. The cast gives both entries one
    // type, without which the braced list would not compile.
    for (TorvekPhysics::IThreadDispatcher* const dispatcher :
         {noThreads, static_cast<TorvekPhysics::IThreadDispatcher*>(&threads)}) {
        const auto hits = course.world.Raycast(rays, dispatcher);
        for (std::size_t i = 0; i < rays.size(); ++i) {
            const auto alone = course.world.Raycast(rays[i]);
            ASSERT_EQ(hits[i].has_value(), alone.has_value()) << "ray " << i;
            // Checked for a hit before it is dereferenced. Distances may differ by less than 1e-4,
            // since the two ways of casting need not round alike.
            ASSERT_TRUE(!alone || std::abs(alone->distance - hits[i]->distance) < 1e-4f) << "ray " << i;
        }
    }
}

TEST(GolfPhysicsWorld, RefusesLevelsThatCannotBePlayed) {
    // Each case breaks one thing in a fresh level and names the text that the error must contain,
    // so that whoever made the level can find the place. The last adds foliage but no cell size,
    // which is needed once there is foliage.
    const struct {
        const char* fault;
        void (*damage)(PhysicsLevel&);
    } cases[]{
        {"levelSurfaces are empty", [](PhysicsLevel& level) { level.levelSurfaces.clear(); }},
        {"levelSurfaces[0].materialIndex names", [](PhysicsLevel& level) { level.levelSurfaces[0].materialIndex = 1; }},
        {"levelSurfaces[0].indices name", [](PhysicsLevel& level) { level.levelSurfaces[0].indices[5] = -1; }},
        {"boxShapes[0].materialIndex names",
         [](PhysicsLevel& level) {
             level.boxShapes = {{{}, {}, {}, -1}};
         }},
        {"spawnPoints are empty", [](PhysicsLevel& level) { level.spawnPoints.points.clear(); }},
        {"physicsMaterials[1].name \"Grass\" is taken",
         [](PhysicsLevel& level) { level.physicsMaterials.push_back({.name = "Grass"}); }},
        {"spacialCellSize must be positive",
         [](PhysicsLevel& level) {
             level.foliages = {{-1, 1, {{{}, 1}}}};
         }},
    };
    for (const auto& [fault, damage] : cases) {
        PhysicsLevel level = TestLevel();
        damage(level);
        try {
            GolfPhysicsWorld world(ConfigurationFor(level));
            // Records the failure without leaving the test, so the remaining cases still run. An
            // exception of another type is not caught here and fails the test.
            ADD_FAILURE() << "accepted: " << fault;
        } catch (const std::invalid_argument& error) {
            EXPECT_THAT(error.what(), HasSubstr(fault));
        }
    }
}

TEST(GolfPhysicsWorld, FoliageSlowsTheBall) {
    PhysicsLevel level = TestLevel();
    // A ball of leaves with radius 4 at height 25, halfway to the target at 100, where the flight
    // passes through it. It halves the speed and adds no acceleration.
    level.foliages = {{0, 0.5f, {{{50, 25, 0}, 4}}}};
    level.spacialCellSize = 10;
    // Returns where the ball comes to rest, bounces and roll included, not where it first touches
    // the ground.
    const auto landing = [](const PhysicsLevel& played) {
        TestCourse course(played);
        course.world.ShotBall(course.ShotAt({100, 0, 0}));
        course.PlayUntilStopped();
        return course.ball.Position().x;
    };
    EXPECT_LT(landing(level), landing(TestLevel()) - 30);
}

// ---- Contacts

struct Contacts : TestCourse {
    GolfContactEventsHandler& events = world.GolfContactEvents();
    TorvekPhysics::CollidablePair pair{{TorvekPhysics::CollidableMobility::Dynamic, 0},
                                       {TorvekPhysics::CollidableMobility::Static, 0}};
    std::string story;

    Contacts() {
        events.OnCollisionEnter.Add([this](const GolfContact&) { story += 'e'; });
        events.OnCollisionStay.Add([this](const GolfContact&) { story += 's'; });
        events.OnCollisionExit.Add([this](const GolfContact&) { story += 'x'; });
    }
    // A step in which the ball touches with these features.
    void Touch(std::initializer_list<std::int32_t> features) {
        TorvekPhysics::ConvexContactManifold manifold;
        for (const std::int32_t feature : features) {
            // Only the feature id is set, as it is what tells one contact of a pair from another
            // between steps.
            manifold.Contacts[manifold.Count++].FeatureId = feature;
        }
        events.HandleManifold(pair, manifold);
        Flush();
    }
    void Flush() {
        events.Flush();
        story += '|';
    }
};

// Enter comes once per new feature, stay once per pair, and only in a step without a new feature.
// In the third step 2 is old and 3 is new, which gives a single e and no s. An empty manifold ends
// the contact in the same step.
TEST(GolfContactEvents, TellOfNewContactsOnly) {
    Contacts contacts;
    contacts.Touch({1, 2});
    contacts.Touch({1, 2});
    contacts.Touch({2, 3});
    contacts.Touch({});  // near, but apart
    contacts.Touch({2});
    EXPECT_EQ(contacts.story, "ee|s|e|x|e|");
}

// Without a manifold the handler learns of the parting only by its absence: the first silent step
// reports nothing, the second reports the exit, and the third stays quiet.
TEST(GolfContactEvents, APairThatTouchesInOneStepEndsTwoStepsLater) {
    Contacts contacts;
    contacts.Touch({1});
    contacts.Flush();
    contacts.Flush();
    contacts.Flush();
    EXPECT_EQ(contacts.story, "e||x||");

    contacts.Touch({1});
    // Reset forgets the pair without telling of its end, so the two flushes after it add bars but
    // no x.
    contacts.events.Reset();
    contacts.Flush();
    contacts.Flush();
    EXPECT_EQ(contacts.story, "e||x||e|||");
}

// ---- Mathematics

TEST(PhysicsMath, TurnsAndMoves) {
    const float3 turned = PhysicsMath::RotateY({1, 5, 0}, 90);  // clockwise from above: from X to -Z
    EXPECT_NEAR(turned.z, -1, 1e-6f);
    EXPECT_EQ(turned.y, 5);
    EXPECT_NEAR(PhysicsMath::Rotate({1, 0}, 90).y, 1, 1e-6f);
    EXPECT_EQ(PhysicsMath::MoveTowards({0, 0, 0}, {0, 10, 0}, 4), (float3{0, 4, 0}));
    // A step longer than the way left ends on the target and does not overshoot it.
    EXPECT_EQ(PhysicsMath::MoveTowards({0, 0, 0}, {0, 3, 0}, 4), (float3{0, 3, 0}));
    EXPECT_EQ(PhysicsMath::MoveTowards(1, -5, 2), -1);
    // A range without width must not lead to a division by zero: a value at the limit gives 0, one
    // above it gives 1.
    EXPECT_EQ(PhysicsMath::RatioClamp(3, 3, 3), 0);
    EXPECT_EQ(PhysicsMath::RatioClamp(4, 3, 3), 1);
    // Rounding can push the cosine of two nearly equal directions just above 1, where the
    // arccosine has no value; the angle must still be 0.
    EXPECT_EQ(PhysicsMath::AngleFastDeg({0, 1.0000001f, 0}, {0, 1, 0}), 0);
}

}  // namespace
}  // namespace Pendra::Physics
