/*
 * Plays shots through the solver and through SolveLines, and checks how they end, whether results
 * repeat exactly, and whether inputs and outcomes survive being written and read. A solver is
 * built once from a shared level and then plays many shots in turn, so anything left over from one
 * shot could reach the next; the test that plays the shots in both orders looks for that.
 * ShotsAllAround gives the same sixty shots to that test and to the fingerprint test. The
 * remaining tests use the plain TestLevel.
 */
#include "golf/physics/GolfPhysicsSolver.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "base/Json.h"
#include "golf/physics/SolveLines.h"
#include "golf/physics/tests/TestCourse.h"
#include "physics/collision/tests/Fingerprint.h"

namespace Pendra::Physics {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// Copies the level into an object of its own, so a test may pass a temporary or go on changing its
// local level.
std::shared_ptr<const PhysicsLevel> Shared(const PhysicsLevel& level) {
    return std::make_shared<PhysicsLevel>(level);
}

// Flat on one side, with a lake and a hole, and full of ridges on the other. Made without a mathematics library, whose
// last digits may differ.
PhysicsLevel HillyLevel() {
    // Distance to the nearest whole number, from 0 to 0.5, so the ridges are at most 12 * 0.5 *
    // 0.5 = 3 high, for example at x = 15, z = 25.
    const auto ridges = [](float place) { return std::abs(place - std::round(place)); };
    PhysicsLevel level = TestLevel(
        {.squares = 80, .height = [&](float x, float z) { return x < 0 ? 0 : 12 * ridges(x / 30) * ridges(z / 50); }});
    level.physicsMaterials.push_back({.name = "Water", .isWater = true});
    // The lake is made of material 1, the Water pushed just above. The box is 1 high around y = 0,
    // so its surface lies at 0.5, the height of the water target below.
    level.boxShapes = {{{-60, 0, 60}, {}, {40, 1, 40}, 1}};
    level.physicsHole = {.radius = 0.15f, .position = {-30, -0.1f, 0}, .entrancePosition = {-30, 0, 0}};
    level.bounds.boundsGroups = {{{{-150, 0, -150}, {150, 0, -150}, {150, 0, 150}, {-150, 0, 150}}}};
    return level;
}

TEST(GolfPhysicsSolver, TellsWhereShotsEnd) {
    GolfPhysicsSolver solver(Shared(HillyLevel()));
    // The second target lies 1 inside the edge at x = -150, and the ball still ends outside. The
    // fourth hangs 5 above flat ground, and the fifth names a spawn point that the level lacks.
    const struct {
        SolverShotInput shot;
        SolverShotOutcomeType type;
    } cases[]{
        {{.shotPositionHash = "Tee0", .targetPosition = {-80, 0, 0}}, SolverShotOutcomeType::BALL_ON_TERRAIN},
        {{.shotPositionHash = "Tee0", .targetPosition = {-149, 0, 0}}, SolverShotOutcomeType::BALL_OUT_OF_BOUNDS},
        {{.shotPositionHash = "Tee0", .targetPosition = {-60, 0.5f, 60}}, SolverShotOutcomeType::BALL_IN_WATER},
        {{.shotPositionHash = "Tee0", .targetPosition = {-80, 5, 0}}, SolverShotOutcomeType::INVALID_TARGET_POSITION},
        {{.shotPositionHash = "Tee1", .targetPosition = {-80, 0, 0}},
         SolverShotOutcomeType::INVALID_SHOT_POSITION_HASH},
    };
    for (const auto& [shot, type] : cases) {
        const SolverShotOutcome outcome = solver.CalculateShotOutcome(shot);
        EXPECT_EQ(outcome.shotOutcomeType, type) << outcome.ToString();
        // The distance to the hole is positive only for a ball that came to rest on terrain; the
        // other four outcomes must not report one.
        EXPECT_EQ(outcome.distanceToHole > 0, type == SolverShotOutcomeType::BALL_ON_TERRAIN);
    }
    // Time is measured only after SetBenchmark(true); until then the ticks stay 0, which also
    // keeps outcomes comparable as text.
    EXPECT_EQ(solver.CalculateShotOutcome(cases[0].shot).ticksNeededForCalculation, 0);
    solver.SetBenchmark(true);
    EXPECT_GT(solver.CalculateShotOutcome(cases[0].shot).ticksNeededForCalculation, 0);

    // The second argument limits the simulation steps. With none allowed, even the shot that
    // succeeded above must end with this outcome.
    GolfPhysicsSolver withoutSteps(Shared(HillyLevel()), 0);
    EXPECT_EQ(withoutSteps.CalculateShotOutcome(cases[0].shot).shotOutcomeType,
              SolverShotOutcomeType::EXCEEDED_MAX_SIMULATION_STEPS);
}

// Makes sixty fixed shots without a random generator, so that each run and each build plays the
// same ones.
std::vector<SolverShotInput> ShotsAllAround(const std::shared_ptr<const PhysicsLevel>& level) {
    const GolfPhysicsWorld world({.physicsLevel = level});
    std::vector<SolverShotInput> shots;
    for (int i = 1; i <= 60; ++i) {
        // Gives values from -29/30 to 1. As 61 is prime and divides neither i nor the rates, each
        // rate runs through sixty different values; i = 1 with rate 7 gives (7 - 30) / 30, about
        // -0.77.
        const auto vary = [&](int rate) { return static_cast<float>(i * rate % 61 - 30) / 30; };
        const float3 above{70 * vary(7), 50, 70 * vary(11)};
        // A target must lie on the surface to be valid, so its height comes from a ray. It starts
        // at 50 and reaches down to -50, while the ground lies between 0 and 3, so there is a hit
        // to dereference.
        shots.push_back({.shotPositionHash = "Tee0",
                         .curl = 0.3f * vary(13),
                         .sideSpin = vary(17),
                         .topBackSpin = vary(23),
                         .targetPosition = world.Raycast({above, {0, -1, 0}, 100, true})->position});
    }
    return shots;
}

TEST(GolfPhysicsSolver, SolvesAShotAlikeInAnyOrder) {
    const auto level = Shared(HillyLevel());
    const std::vector<SolverShotInput> shots = ShotsAllAround(level);
    // Two solvers on one level: the second plays the last shot first, so a shot has different
    // predecessors in each. Comparing the JSON texts covers the recorded states as well as the
    // final result.
    GolfPhysicsSolver forwards(level), backwards(level);
    std::vector<std::string> outcomes;
    for (const SolverShotInput& shot : shots) {
        outcomes.push_back(forwards.CalculateShotOutcome(shot).ToJson());
    }
    // The decrement sits in the condition, so the unsigned index runs from size - 1 down to 0 and
    // the loop ends without using a wrapped value.
    for (std::size_t i = shots.size(); i-- > 0;) {
        EXPECT_EQ(backwards.CalculateShotOutcome(shots[i]).ToJson(), outcomes[i]) << "shot " << i;
    }
}

// The number comes from one build, and every other must arrive at it: a phone and the server play the same shot. It
// changes with whatever changes how balls move.
TEST(GolfPhysicsSolver, HasTheSameBitsInEveryBuild) {
    const auto level = Shared(HillyLevel());
    GolfPhysicsSolver solver(level);
    // One fingerprint gathers the collision states of all sixty shots, so the flight and the
    // bounces count, not just the resting places.
    TorvekPhysics::Fingerprint fingerprint;
    for (const SolverShotInput& shot : ShotsAllAround(level)) {
        const SolverShotOutcome outcome = solver.CalculateShotOutcome(shot);
        for (const GolfBallCollisionState& state : outcome.golfBallStateHistory->golfBallCollisionStates) {
            fingerprint.Add(state);
        }
    }
    EXPECT_EQ(fingerprint.Value(), 13792063388768676685u);
}

TEST(GolfPhysicsSolver, KnowsTheClubForAPlace) {
    PhysicsLevel level = TestLevel();
    // Tee0 takes its club from material 0, so setting that byte to 3 makes 3 right and 4 wrong. An
    // unknown spawn point fits no club, not even 0.
    level.physicsMaterials[0].clubTypeByte = 3;
    const GolfPhysicsSolver solver(Shared(level));
    EXPECT_TRUE(solver.IsClubTypeCorrectForSpawnPoint("Tee0", 3));
    EXPECT_FALSE(solver.IsClubTypeCorrectForSpawnPoint("Tee0", 4));
    EXPECT_FALSE(solver.IsClubTypeCorrectForSpawnPoint("Tee1", 0));
}

TEST(SolveLines, AnswersEachShotAndReportsWhatIsNone) {
    GolfPhysicsSolver solver(Shared(TestLevel()));
    // Three lines, the middle one with a number where the hash text belongs. Coordinates left out
    // of a target are read as 0.
    std::istringstream shots(R"({"shotPositionHash": "Tee0", "targetPosition": {"X": 70}}
{"shotPositionHash": 7}
{"shotPositionHash": "Tee0", "targetPosition": {"X": 40}})");
    std::ostringstream outcomes, errors;
    // One bad line makes the whole call return false, yet the lines after it are still answered.
    EXPECT_FALSE(SolveLines(solver, shots, outcomes, errors, false));

    std::istringstream lines(outcomes.str());
    // The bad line leaves no gap in the output: the second answer belongs to the third input. The
    // ball runs on past its target, for 70 to somewhere below 91.
    for (const float target : {70.0f, 40.0f}) {
        std::string line;
        std::getline(lines, line);
        const SolverShotOutcome outcome = SolverShotOutcome::FromJson(line);
        EXPECT_GT(outcome.position.x, target);
        EXPECT_LT(outcome.position.x, 1.3f * target);
        // These answers come without the state history that CalculateShotOutcome itself provides.
        EXPECT_FALSE(outcome.golfBallStateHistory);
    }
    EXPECT_THAT(errors.str(), AllOf(HasSubstr("line 2: "), HasSubstr("shotPositionHash")));
    EXPECT_THAT(errors.str(), Not(HasSubstr("line 3")));
}

TEST(SolverShot, OutcomesReadBackAsTheyWereWritten) {
    GolfPhysicsSolver solver(Shared(TestLevel()));
    const SolverShotOutcome outcome =
        solver.CalculateShotOutcome({.shotPositionHash = "Tee0", .targetPosition = {70, 0, 7}});
    const std::string json = outcome.ToJson();
    // The byte form must restore the whole outcome, while the JSON checks below fix key names,
    // their order and the outcome type written as a number.
    EXPECT_TRUE(Same(SolverShotOutcome::FromByte(outcome.ToByte()), outcome));
    EXPECT_THAT(json, HasSubstr(R"({"frame":0,"velocity":{"X":)"));
    EXPECT_THAT(json, HasSubstr(R"("shotOutcomeType":1,"shotTimeInSeconds":)"));

    // Reading accepts a document with a single member; the number 4 becomes BALL_IN_HOLE.
    EXPECT_EQ(SolverShotOutcome::FromJson(R"({"shotOutcomeType": 4})").shotOutcomeType,
              SolverShotOutcomeType::BALL_IN_HOLE);
}

TEST(SolverShot, InputsAreCheckedOnReading) {
    const SolverShotInput shot{.shotPositionHash = "Tee0", .curl = 0.25f, .targetPosition = {1, 2, 3}, .wind = {4, 5}};
    EXPECT_TRUE(Same(SolverShotInput::FromByte(shot.ToByte()), shot));
    // Three kinds of refusal: a number that is too large, a number where an object belongs, and
    // text that is not JSON. They share one exception type.
    EXPECT_THROW(SolverShotInput::FromJson(R"({"power": 1e9})"), JsonError);
    EXPECT_THROW(SolverShotInput::FromJson(R"({"wind": 3})"), JsonError);
    EXPECT_THROW(SolverShotInput::FromJson("Tee0"), JsonError);
}

}  // namespace
}  // namespace Pendra::Physics
