/*
 * Plays shots on small courses built in code and judges the ball by its events, its position and
 * its state. A test either lets the world shoot at a target or gives the ball a velocity directly,
 * then advances the world step by step or until the ball stops. Handlers have to be added before
 * the shot whose events they record. The last tests cover replayed histories, memory use and the
 * hole.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <malloc.h>

#include "golf/physics/tests/TestCourse.h"

namespace Pendra::Physics {
namespace {

// A ball in the middle of a long shot.
void PutInFlight(TestCourse& course, float3 position, float3 velocity) {
    // The shot comes first, so that the state read back is that of a shot under way; only its
    // frame and position are then replaced.
    course.ball.ShotBall({.velocity = velocity});
    GolfBallPhysicsState state = course.ball.State();
    state.frame = 10;
    state.position = position;
    course.ball.SetState(state);
}

// Of a hole that is one long slope or one piece of ground with pits.
PhysicsLevel LevelWithHeight(std::function<float(float, float)> height, int squares = 20, float size = 400) {
    PhysicsLevel level = TestLevel({.size = size, .squares = squares, .height = std::move(height)});
    // Far below the play: a slope of 15 degrees is already about 11 lower at 40 units out, and
    // balls may roll on from there.
    level.killZoneYPosition = -200;
    return level;
}

// Each event adds a letter, so one comparison checks both order and number: a shot, four bounces,
// one roll and the stop.
TEST(GolfBallPhysics, FliesBouncesRollsAndStops) {
    TestCourse course;
    std::string story;
    course.ball.OnShot.Add([&] { story += 's'; });
    course.ball.OnBounce.Add([&] { story += 'b'; });
    course.ball.OnRoll.Add([&] { story += 'r'; });
    course.ball.OnStop.Add([&] { story += '.'; });

    course.world.ShotBall(course.ShotAt({100, 0.05f, 0}));
    EXPECT_LT(course.PlayUntilStopped(), 1000);
    EXPECT_EQ(story, "sbbbbr.");
    EXPECT_GT(course.ball.Position().x, 110);
    EXPECT_LT(course.ball.Position().x, 120);
    EXPECT_NEAR(course.ball.Position().y, 0.05f, 0.002f);
    EXPECT_FALSE(course.ball.IsOutOfBounds());
}

// An impact with (3, -5, 0) on level ground, gravity's part of the step included.
TEST(GolfBallPhysics, BouncesAsItsMaterialAndItsSpinTell) {
    PhysicsMaterial soft;
    soft.canBounceOn = false;
    const struct {
        const char* name;
        PhysicsMaterial material;
        float topBackSpin, sideSpin;
        float3 velocity;
    } cases[]{
        {"plain", {}, 0, 0, {2.16f, 2.9f, 0}},
        {"back spin", {}, -0.75f, 0, {0.54f, 2.9f, 0}},
        {"side spin", {}, 0, 90, {0, 2.9f, -2.16f}},
        {"sand", soft, 0, 0, {2.16f, 0, 0}},
    };
    // The plain bounce keeps 2.16 of 3 along the ground and returns 2.9 of 5 upwards. The other
    // cases vary this: back spin scales the 2.16, side spin of 90 degrees turns it from X to -Z,
    // and sand removes only the upward part.
    for (const auto& [name, material, topBackSpin, sideSpin, velocity] : cases) {
        SCOPED_TRACE(name);
        PhysicsLevel level = TestLevel();
        level.physicsMaterials = {material};
        TestCourse course(level);
        PutInFlight(course, {50, 0.1f, 0}, {3, -5 + 10 / 60.0f, 0});
        GolfBallPhysicsState state = course.ball.State();
        // The state holds a factor where 1 means no spin: 1 - 0.75 = 0.25, and 2.16 * 0.25 = 0.54.
        state.topBackSpin = 1 + topBackSpin;
        state.sideSpinAngle = sideSpin;
        course.ball.SetState(state);

        course.world.Update();
        ASSERT_EQ(course.ball.BounceCount(), 1);
        const float3 bounced = course.ball.LastCollisionState().velocity;
        EXPECT_NEAR(bounced.x, velocity.x, 1e-5f);
        EXPECT_NEAR(bounced.y, velocity.y, 1e-5f);
        EXPECT_NEAR(bounced.z, velocity.z, 1e-5f);
    }
}

// The ball leaves to the side of its line and the curl brings it back by the time it lands, so it
// must swing out beyond 8 and yet first touch the ground near z = 0.
TEST(GolfBallPhysics, CurlActsUntilTheFirstContact) {
    TestCourse course;
    GolfBallShotInput shot = course.ShotAt({100, 0.05f, 0});
    shot.curl = 0.5f;
    float3 landing{};
    // Later bounces keep the first landing.
    course.ball.OnBounce.Add([&] { landing = course.ball.BounceCount() == 1 ? course.ball.Position() : landing; });
    course.world.ShotBall(shot);
    float farthest = 0;
    while (!course.ball.IsStopped()) {
        course.world.Update();
        farthest = std::max(farthest, course.ball.Position().z);
    }
    EXPECT_GT(farthest, 8);
    EXPECT_NEAR(landing.z, 0, 0.5f);
}

TEST(GolfBallPhysics, AlwaysRollsOnSlopes) {
    for (const float degrees : {4.0f, 8.0f, 15.0f}) {
        const float rise = std::tan(degrees * 0.0174533f);
        TestCourse course(LevelWithHeight([&](float x, float) { return rise * x; }));
        int rolls = 0;
        course.ball.OnRoll.Add([&] { ++rolls; });
        // Sixty targets, 0.1 radians apart on a circle of radius 40, give shots up, down and
        // across the slope.
        for (int i = 0; i < 60; ++i) {
            const float angle = 0.1f * static_cast<float>(i);
            const float x = 40 * std::cos(angle);
            rolls = 0;
            course.world.ShotBall(course.ShotAt({x, rise * x, 40 * std::sin(angle)}));
            // Ends with the step that brings the first roll; a ball that never rolls leaves the
            // count at 0 after 2000 steps.
            for (int step = 0; step < 2000 && rolls == 0; ++step) {
                course.world.Update();
            }
            EXPECT_EQ(rolls, 1) << degrees << " degrees, shot " << i;
        }
    }
}

// Pits 1.2 deep with sides of 45 degrees, where a bounce soon meets the next wall.
TEST(GolfBallPhysics, NeverFallsThroughTheGroundOfDeepBunkers) {
    // The distance along one axis to the nearest pit centre, with centres at 6, 18, 30 and so on,
    // hence from 0 to 6.
    const auto fromPit = [](float place) { return std::abs(place - 6 - std::round((place - 6) / 12) * 12); };
    // The larger distance counts, which makes the pits square: flat at -1.2 up to 2.8 from the
    // centre, -0.6 at 3.4 and level with the ground from 4 on.
    const auto height = [&](float x, float z) { return -std::clamp(4 - std::max(fromPit(x), fromPit(z)), 0.0f, 1.2f); };
    TestCourse course(LevelWithHeight(height, 400, 200));
    for (int i = 1; i <= 500; ++i) {
        // Sines give varied values between -1 and 1 that are the same in every run, so a failing
        // shot can be repeated by its number.
        const auto vary = [&](float rate) { return std::sin(rate * static_cast<float>(i)); };
        GolfBallShotInput shot = course.ShotAt({60 * vary(1.3f), 0, 60 * vary(2.7f)});
        shot.topBackSpin = vary(3.1f);
        shot.sideSpin = vary(0.7f);
        course.world.ShotBall(shot);
        ASSERT_LT(course.PlayUntilStopped(), 8000);
        const float3 end = course.ball.Position();
        ASSERT_GT(end.y, height(end.x, end.z)) << "shot " << i;
    }
}

// A cliff stands beside the ball's way, and side spin turns the ball towards it.
TEST(GolfBallPhysics, DoesNotPassThroughWhatABounceTurnsItTo) {
    constexpr float cliff = -0.17f;
    PhysicsLevel level = TestLevel();
    PhysicsLevelSurface rock;
    rock.vertices = {{-100, -9, cliff}, {100, -9, cliff}, {0, 99, cliff}};
    rock.indices = {0, 1, 2};
    level.levelSurfaces.push_back(rock);
    TestCourse course(level);
    // At a speed of 20 a step of 1/60 covers 0.33, about twice the way to the cliff. What is left
    // of a step after the bounce must therefore be checked for contacts as well.
    PutInFlight(course, {50, 0.1f, 0}, {20, -5, 0});
    GolfBallPhysicsState state = course.ball.State();
    state.sideSpinAngle = 90;
    course.ball.SetState(state);
    for (int i = 0; i < 30; ++i) {
        course.world.Update();
        ASSERT_GT(course.ball.Position().z, cliff) << "step " << i;
    }
    EXPECT_GE(course.ball.BounceCount(), 2);
}

TEST(GolfBallPhysics, StillBouncesAfterBrushingATrunk) {
    PhysicsLevel level = TestLevel();
    level.capsuleShapes = {{{50, 5, 0}, {}, 0.3f, 10, 0}};
    TestCourse course(level);
    // The trunk's radius of 0.3 and the ball's of 0.05 make 0.35, so passing at 0.32 is a slight
    // touch. The ground must still count as a bounce afterwards.
    PutInFlight(course, {45, 5, 0.32f}, {15, 0, 0});
    course.PlayUntilStopped();
    EXPECT_GT(course.ball.BounceCount(), 0);
}

TEST(GolfBallPhysics, RollsAsOnTheGroundAfterBrushingIce) {
    PhysicsLevel level = TestLevel({.squares = 2});
    level.physicsMaterials.push_back({.name = "Ice", .velocityLoss = 0, .isOutOfBounds = true});
    // The box's side lies at z = 31.05 - 1 = 30.05, just where a ball of radius 0.05 rolling along
    // z = 30 touches it. Neither the ice's missing velocity loss nor its being out of bounds may
    // stick to the ball.
    level.boxShapes = {{{24, 0, 31.05f}, {}, {2, 2, 2}, 1}};
    TestCourse course(level);
    course.ball.SetPosition({20, 0.05f, 30});
    course.ball.ShotBall({.velocity = {5, 0, 0}, .isShortShot = true});
    course.PlayUntilStopped();
    EXPECT_NEAR(course.ball.Position().x, 32, 1);
    EXPECT_FALSE(course.ball.IsOutOfBounds());
}

// Strips of ground side by side, as where the fairway meets the green.
TEST(GolfBallPhysics, RollsFromOnePieceOfGroundToTheNext) {
    PhysicsLevel level = TestLevel();
    level.levelSurfaces.clear();
    for (int strip = 0; strip < 40; ++strip) {
        const float x = static_cast<float>(strip) * 0.77f - 1;
        PhysicsLevelSurface& surface = level.levelSurfaces.emplace_back();
        surface.vertices = {{x, 0, -5}, {x + 0.77f, 0, -5}, {x, 0, 5}, {x + 0.77f, 0, 5}};
        surface.indices = {0, 2, 1, 1, 2, 3};
    }
    TestCourse course(level);
    course.ball.SetPosition({2, 0.05f, 0});
    course.ball.ShotBall({.velocity = {7, 0, 0}, .isShortShot = true});
    // The seams are inner edges of separate surfaces. A ball that caught on one would hop or lose
    // speed suddenly, so each step may change the height by hardly anything and take less than 0.1
    // of the speed.
    for (float speed = 7; speed > 1; speed = Length(course.ball.Velocity())) {
        course.world.Update();
        EXPECT_NEAR(course.ball.Position().y, 0.05f, 0.001f);
        ASSERT_GT(Length(course.ball.Velocity()), speed - 0.1f) << course.ball.Position().x;
    }
}

TEST(GolfBallPhysics, StopsInWaterAndBelowTheKillHeight) {
    PhysicsLevel level = TestLevel();
    level.physicsMaterials.push_back({.name = "Water", .isWater = true});
    level.boxShapes = {{{60, 0, 0}, {}, {40, 1, 40}, 1}};
    TestCourse course(level);
    course.world.ShotBall(course.ShotAt({60, 0, 0}));
    course.PlayUntilStopped();
    EXPECT_TRUE(course.ball.HasTouchedWater());
    // The box is 1 high around y = 0, so its top is at 0.5 and the ball's centre rests 0.05 above.
    EXPECT_NEAR(course.ball.Position().y, 0.55f, 0.01f);

    course.world.ShotBall(course.ShotAt({199, 0, 0}));
    EXPECT_LT(course.PlayUntilStopped(), 2000);
    // The new shot must have cleared what the last one left behind.
    EXPECT_FALSE(course.ball.HasTouchedWater());
    EXPECT_TRUE(course.ball.HasTouchedKillZone());
    EXPECT_TRUE(course.ball.IsOutOfBounds());
}

TEST(GolfBallPhysics, ReplaysAHistoryOfAnotherWorld) {
    TestCourse server;
    server.ball.SetShouldRecordHistory(true);
    server.world.ShotBall(server.ShotAt({80, 0, 20}));
    server.PlayUntilStopped();
    const GolfBallStateHistory history = server.ball.GolfBallStateHistory();
    ASSERT_GE(history.StateCount(), 4);

    // This phone saw another wind.
    TestCourse phone;
    GolfBallShotInput shot = phone.ShotAt({80, 0, 20});
    shot.wind = {1, 1};
    // With its own wind the phone would end elsewhere, so an exactly equal position shows that the
    // history led the ball.
    phone.world.ShotBall(shot, &history);
    phone.PlayUntilStopped();
    EXPECT_EQ(phone.ball.Position(), server.ball.Position());

    phone.world.ShotBall(shot);
    for (int i = 0; i < 100; ++i) {
        phone.world.Update();
    }
    // Here the history takes over a flight that was already simulated for 100 steps with the wrong
    // wind.
    phone.ball.SwitchToHistory(history);
    phone.PlayUntilStopped();
    EXPECT_EQ(phone.ball.Position(), server.ball.Position());

    const GolfBallStateHistory nothing;
    // A history without states can't lead the ball, so the shot is simulated as usual.
    phone.world.ShotBall(shot, &nothing);
    EXPECT_FALSE(phone.ball.IsReplayingFromHistory());
}

TEST(GolfBallPhysics, StepsTakeNoMemory) {
    TestCourse course;
    const auto bytesInUse = [] {
        const struct mallinfo2 heap = mallinfo2();
        // Bytes in use from the heap itself plus those in blocks mapped separately.
        return heap.uordblks + heap.hblkhd;
    };
    const auto playShots = [&] {
        for (float z = -50; z <= 50; z += 10) {
            course.world.ShotBall(course.ShotAt({50, 0, z}));
            course.PlayUntilStopped();
        }
    };
    // The first round lets buffers grow to the size they need; the same shots must then leave the
    // total unchanged.
    playShots();
    const std::size_t before = bytesInUse();
    playShots();
    EXPECT_EQ(bytesInUse(), before);
}

// ---- The hole

PhysicsLevel LevelWithHole() {
    PhysicsLevel level = TestLevel();
    level.physicsHole = {.radius = 0.15f, .position = {5, -0.08f, 0}, .entrancePosition = {5, 0, 0}};
    return level;
}

TEST(GolfHolePhysics, TakesAPuttAndTellsBeforeTheBallStops) {
    TestCourse course(LevelWithHole());
    std::string story;
    course.world.GolfHolePhysics().OnGolfBallEnter.Add([&] { story += 'h'; });
    course.ball.OnStop.Add([&] { story += '.'; });
    GolfBallShotInput putt = course.ShotAt({5, 0, 0});
    putt.isShortShot = true;
    putt.power = 0.2f;
    course.world.ShotBall(putt);
    course.PlayUntilStopped();
    // The hole has to report the ball before the stop, so that a listener to OnStop already finds
    // IsInHole true.
    EXPECT_EQ(story, "h.");
    EXPECT_TRUE(course.ball.IsInHole());

    // This putt is aimed 1 beside a hole of radius 0.15, and must also clear the mark of the last
    // one.
    putt.power = 0.5f;
    putt.targetPosition = {5, 0, 1};
    course.world.ShotBall(putt);
    course.PlayUntilStopped();
    EXPECT_FALSE(course.ball.IsInHole());
}

}  // namespace
}  // namespace Pendra::Physics
