/*
 * Checks the game-side physics object, which moves a main ball with Update and foretells shots in
 * a separate prediction world with UpdatePrediction. The predictor is given a shot by SimulateShot
 * and then works in slices until it is done; the Prediction helper runs that loop to its end.
 * Several tests compare whole paths point by point with exact equality, since the prediction must
 * step just as the real ball does. Others check when the predictor may keep an earlier flight and
 * simulate anew only what follows the landing.
 */
#include "golf/physics/GolfPhysics.h"

#include <gtest/gtest.h>

#include "golf/physics/tests/TestCourse.h"

namespace Pendra::Physics {
namespace {

// The shot holds a pointer into the level of this golf object, so golf must outlive it. A shot
// taken to another golf object needs its spawn point replaced.
GolfBallShotInput ShotAt(const GolfPhysics& golf, float3 target) {
    return {.spawnPoint = &golf.PhysicsLevel().spawnPoints.points[0], .targetPosition = target};
}

TEST(GolfPhysics, TellsOfTheMainBallOnly) {
    GolfPhysics golf(ConfigurationFor(TestLevel()));
    // One letter for each event, so that a single comparison checks both their number and their
    // order.
    std::string story;
    golf.OnGolfBallShot().Add([&] { story += 's'; });
    golf.OnGolfBallBounce().Add([&] { story += 'b'; });
    golf.OnGolfBallRoll().Add([&] { story += 'r'; });
    golf.OnGolfBallStop().Add([&] { story += '.'; });

    // Working on a prediction must raise none of the four events, so the story is still empty
    // before the real shot.
    golf.GolfBallShotSimulator().SimulateShot(ShotAt(golf, {50, 0.05f, 0}), 1);
    golf.UpdatePrediction(1);
    EXPECT_EQ(story, "");

    golf.ShotBall(ShotAt(golf, {50, 0.05f, 0}));
    // The limit turns a ball that does not stop into a failed comparison instead of an endless
    // loop.
    for (int i = 0; i < 2000 && !story.ends_with('.'); ++i) {
        golf.Update();
    }
    // A shot, four bounces, the start of the roll and the stop. The number of bounces depends on
    // the test level and on how balls move, so changes there may show up here.
    EXPECT_EQ(story, "sbbbbr.");
    EXPECT_GT(golf.BallPosition().x, 50);
}

TEST(GolfPhysics, WindBlowsWithinItsRangeAndIsAnnounced) {
    GolfPhysics golf(ConfigurationFor(TestLevel()));
    int changes = 0;
    golf.OnWindChange.Add([&] { ++changes; });
    for (int i = 0; i < 100; ++i) {
        golf.RandomizeWind();
        // The allowance of 1e-6 covers rounding in the length of a wind that lies right on a
        // limit.
        EXPECT_GE(Length(golf.Wind()), 0.2f - 1e-6f);
        EXPECT_LE(Length(golf.Wind()), 2 + 1e-6f);
    }
    // Setting the wind to the value it already has is announced too, hence 100 random changes and
    // this one make 101.
    golf.SetWind(golf.Wind());
    EXPECT_EQ(changes, 101);
}

TEST(GolfPhysics, RaysPassThroughAnIgnoredMaterial) {
    PhysicsLevel level = TestLevel();
    level.physicsMaterials.push_back({.name = "Stone"});
    // A sphere of radius 2 around a point on the ground, made of material 1, so its top is at
    // height 2.
    level.sphereShapes = {{{10, 0, 0}, 2, 1}};
    const GolfPhysics golf(ConfigurationFor(level));

    const auto heightOfHit = [&](float x, const PhysicsMaterial* ignored) {
        const auto hit = golf.Raycast({x, 5, 0}, {0, -1, 0}, 10, ignored);
        // Stands for a miss. The ray runs from 5 down to -5, so no hit can have this height.
        return hit ? hit->position.y : -100;
    };
    const PhysicsMaterial unnamed{.name = ""};
    EXPECT_FLOAT_EQ(heightOfHit(10, nullptr), 2);
    EXPECT_FLOAT_EQ(heightOfHit(10, &unnamed), 2);
    // With the sphere's material ignored the ray goes on to the ground at 0. At x = 20 there is
    // just the ground, so ignoring material 0 leaves nothing to hit.
    EXPECT_FLOAT_EQ(heightOfHit(10, &level.physicsMaterials[1]), 0);
    EXPECT_FLOAT_EQ(heightOfHit(20, &level.physicsMaterials[0]), -100);
    EXPECT_NEAR(heightOfHit(0, nullptr), 0.1f, 1e-5f) << "the ball's top";
}

// A golf object together with its predictor, for tests that want a finished prediction. Golf must
// be declared first, because the predictor reference is taken from it during initialization.
struct Prediction {
    GolfPhysics golf;
    GolfBallShotPredictor& predictor = golf.GolfBallShotSimulator();

    explicit Prediction(const PhysicsLevel& level = TestLevel()) : golf(ConfigurationFor(level)) {}

    // The seconds count from the first landing, not from the shot. Simulate does a limited piece
    // of work per call, so it is repeated until the predictor reports that it is done; a second
    // Play may reuse the flight of the first.
    void Play(const GolfBallShotInput& shot, float seconds = 5) {
        predictor.SimulateShot(shot, seconds);
        while (predictor.IsSimulating()) {
            predictor.Simulate(1000);
        }
    }
};

TEST(GolfBallShotPredictor, ForetellsAPerfectShot) {
    Prediction prediction;
    GolfBallShotInput shot = ShotAt(prediction.golf, {60, 0.05f, 20});
    shot.precision = 1;
    shot.topBackSpin = 0.5f;
    shot.curl = -0.2f;
    // 999 seconds is far more than the ball needs, so the prediction ends because the ball stops,
    // not because time runs out.
    prediction.Play(shot, 999);
    // The predicted path begins with the spawn position, before the first step, so the real path
    // must as well. After that each Update adds one point.
    std::vector<float3> path{shot.spawnPoint->position};
    prediction.golf.ShotBall(shot);
    while (!prediction.golf.GolfPhysicsWorld().GolfBallPhysics().IsStopped()) {
        prediction.golf.Update();
        path.push_back(prediction.golf.BallPosition());
    }
    // Exact equality, in number of points too: both worlds must take the same steps with the same
    // rounding and stop in the same one.
    EXPECT_EQ(prediction.predictor.GolfBallPath().Points(), path);
}

TEST(GolfBallShotPredictor, EndsSoLongAfterTheFirstLanding) {
    Prediction prediction;
    int landing = 0;
    // Notes the index of the last path point at the first bounce. A landing of 0 means that none
    // has happened yet; later bounces leave the value alone.
    prediction.golf.GolfPhysicsWorldPrediction().GolfBallPhysics().OnBounce.Add(
        [&] { landing = landing == 0 ? prediction.predictor.GolfBallPath().Count() - 1 : landing; });
    prediction.Play(ShotAt(prediction.golf, {100, 0.05f, 0}), 1);
    // One second was asked for, and the path goes on for 61 points beyond the noted one.
    EXPECT_EQ(prediction.predictor.GolfBallPath().Count() - 1 - landing, 61);
    EXPECT_LT(prediction.predictor.TargetToBounceDistance(), 1);
    EXPECT_GT(prediction.predictor.GolfBallPath().PathLength(), 100);
}

TEST(GolfBallShotPredictor, MayEndWhereTheBallBeginsToRoll) {
    Prediction prediction;
    // With the roll left out, the prediction ends when rolling begins, although the ball is still
    // moving and 999 seconds are allowed.
    prediction.golf.SetSimulateRoll(false);
    prediction.Play(ShotAt(prediction.golf, {100, 0.05f, 0}), 999);
    const GolfBallCollisionState end = prediction.predictor.GolfBallCollisions().back();
    EXPECT_GT(Length(end.velocity), 1);
    // The last index is Count() - 1, so the path ends one point after the frame of the last
    // collision: a collision in frame 200 would mean 202 points.
    EXPECT_EQ(prediction.predictor.GolfBallPath().Count() - 2, end.frame);
}

TEST(GolfBallShotPredictor, KeepsTheFlightOfABallThatRollsWithoutABounce) {
    PhysicsLevel level = TestLevel();
    // The threshold is far above the speed of these shots, so the ball starts to roll at its first
    // touch. That touch must still count as the landing, both for the target distance and for
    // keeping the flight.
    level.physicsMaterials[0].bounceThreshold = 1000;
    Prediction prediction(level);
    GolfBallShotInput shot = ShotAt(prediction.golf, {100, 0.05f, 0});
    prediction.Play(shot, 1);
    // A copy, so that the second Play cannot change what it is compared with.
    const std::vector<float3> path = prediction.predictor.GolfBallPath().Points();
    EXPECT_LT(prediction.predictor.TargetToBounceDistance(), 1);
    shot.topBackSpin = 1;
    prediction.Play(shot, 1);
    EXPECT_EQ(prediction.predictor.GolfBallPath().Points(), path);
}

TEST(GolfPhysics, PredictsInEveryNthFrame) {
    GolfPhysics golf(ConfigurationFor(TestLevel()));
    // The argument of UpdatePrediction is a frame number: 4 is not divisible by 3, so nothing is
    // simulated, while 6 is and gives one slice.
    golf.SetSimulateEveryNthFrame(3);
    golf.GolfBallShotSimulator().SimulateShot(ShotAt(golf, {50, 0.05f, 0}), 1);
    int slices = 0;
    golf.GolfBallShotSimulator().OnPathUpdated.Add([&] { ++slices; });
    golf.UpdatePrediction(4);
    EXPECT_EQ(slices, 0);
    golf.UpdatePrediction(6);
    EXPECT_EQ(slices, 1);
}

TEST(GolfBallShotPredictor, KeepsTheFlightWhenOnlySpinChanges) {
    Prediction prediction;
    GolfBallShotInput shot = ShotAt(prediction.golf, {100, 0.05f, 0});
    prediction.Play(shot);
    const std::vector<float3> path = prediction.predictor.GolfBallPath().Points();

    // Starting the same shot again without simulating shows what is kept: the path up to about the
    // landing, whose last point lies beyond 99 on the way to 100. The 5 seconds match the default
    // of Play, so the finished paths can be compared.
    prediction.predictor.SimulateShot(shot, 5);
    const auto kept = static_cast<std::size_t>(prediction.predictor.GolfBallPath().Count());
    EXPECT_GT(path[kept - 1].x, 99);
    prediction.Play(shot);
    EXPECT_EQ(prediction.predictor.GolfBallPath().Points(), path);

    shot.topBackSpin = -1;
    prediction.Play(shot);
    const std::vector<float3>& spun = prediction.predictor.GolfBallPath().Points();
    // Backspin leaves the kept part untouched and acts after it, where the ball ends more than 5
    // short of the unspun one.
    EXPECT_TRUE(std::equal(path.begin(), path.begin() + static_cast<std::ptrdiff_t>(kept), spun.begin()));
    EXPECT_LT(spun.back().x, path.back().x - 5);

    // A predictor with no earlier flight to keep must arrive at the same path, which shows that
    // the shortcut does not alter the result.
    Prediction fresh;
    shot.spawnPoint = &fresh.golf.PhysicsLevel().spawnPoints.points[0];
    fresh.Play(shot);
    EXPECT_EQ(fresh.predictor.GolfBallPath().Points(), spun);
}

TEST(GolfBallShotPredictor, FliesAgainWhenAnythingElseChanges) {
    Prediction prediction;
    const GolfBallShotInput shot = ShotAt(prediction.golf, {100, 0.05f, 0});
    prediction.Play(shot);
    // Tells whether the shot must be flown again after one member is changed. It works on a copy,
    // so the cases do not add up.
    const auto changed = [&](auto GolfBallShotInput::*member, auto value) {
        GolfBallShotInput other = shot;
        other.*member = value;
        return !prediction.predictor.CanOptimizeSimulation(other);
    };
    EXPECT_FALSE(changed(&GolfBallShotInput::sideSpin, 1.0f));
    EXPECT_TRUE(changed(&GolfBallShotInput::targetPosition, float3{100, 0.05f, 1}));
    EXPECT_TRUE(changed(&GolfBallShotInput::wind, float2{1, 0}));
    EXPECT_TRUE(changed(&GolfBallShotInput::isShortShot, true));
    // Two changes that cancel out, 0.1 - 0.1 = 0. Comparing a sum of the members would take this
    // for the same flight, so they must be compared one by one.
    GolfBallShotInput balanced = shot;
    balanced.curl = 0.1f;
    balanced.power = -0.1f;
    EXPECT_FALSE(prediction.predictor.CanOptimizeSimulation(balanced));
}

}  // namespace
}  // namespace Pendra::Physics
