/*
 * Checks the launch values worked out for long and short golf shots by feeding hand-made inputs
 * through two helpers that fill in the spawn point and the default configuration. The expected
 * numbers therefore depend on that configuration and have to change with it. Shots aim along +X
 * from the origin, so a sideways effect shows up in Z, positive to the left.
 */
#include "golf/physics/ShotLaunch.h"

#include <gtest/gtest.h>

#include "golf/physics/PhysicsSpawnPoint.h"

namespace Pendra::Physics {
namespace {

// At the origin, so a target position is also the offset to it. Inputs keep a pointer to this,
// which its static lifetime keeps valid.
const PhysicsSpawnPoint start{.position = {0, 0, 0}, .hash = "Tee0"};

// The input is taken by value, so setting the spawn point leaves a caller's constant input
// untouched.
GolfBallShotProperties Long(GolfBallShotInput input) {
    input.spawnPoint = &start;
    return GetLongShotProperties(input, GolfPhysicsConfiguration::Default());
}
GolfBallShotProperties Short(GolfBallShotInput input) {
    input.spawnPoint = &start;
    return GetShortShotProperties(input, GolfPhysicsConfiguration::Default());
}

// The tolerance leaves room for expected values rounded to three decimals.
void ExpectNear(float3 actual, float3 expected) {
    EXPECT_NEAR(actual.x, expected.x, 0.001f);
    EXPECT_NEAR(actual.y, expected.y, 0.001f);
    EXPECT_NEAR(actual.z, expected.z, 0.001f);
}

TEST(ShotLaunch, LongShotsLandAtTheirRange) {
    // Forward and upward speed are equal, so range R and height h give time = sqrt((R - h) / 5)
    // under a fall of 10. For h = 10 that is sqrt(18) = 4.243, and 100 / 4.243 = 23.570. Power 0.5
    // stretches R to 150, -0.5 shortens it to 95. With h above R no time exists, and 1 is expected
    // throughout.
    struct {
        float height, power, speed, time;
    } const cases[]{
        {0, 0, 22.361f, 4.472f},     {10, 0, 23.570f, 4.243f}, {0, 0.5f, 27.386f, 5.477f},
        {0, -0.5f, 21.794f, 4.359f}, {1e18f, 0, 1, 1},  // out of reach
    };
    for (const auto& [height, power, speed, time] : cases) {
        SCOPED_TRACE(testing::Message() << "height " << height << ", power " << power);
        const GolfBallShotProperties launch = Long({.targetPosition = {100, height, 0}, .power = power});
        ExpectNear(launch.velocity, {speed, speed, 0});
        EXPECT_NEAR(launch.time, time, 0.001f);
    }
}

TEST(ShotLaunch, WindMovesTheTargetUnlessThePlayerResists) {
    const GolfBallShotInput blown{.targetPosition = {100, 0, 0}, .wind = {0, 2}};
    const float3 velocity = Long(blown).velocity;
    EXPECT_NEAR(velocity.z / velocity.x, 2 / 258.33322f, 1e-5f);

    GolfBallShotInput resisted = blown;
    resisted.windResistance = 1;
    EXPECT_EQ(Long(resisted).velocity.z, 0);
}

TEST(ShotLaunch, SpinsKeepTheirSignAndAreScaled) {
    // Top and back spin have different factors, so both signs are checked.
    EXPECT_EQ(Long({.targetPosition = {100, 0, 0}, .topBackSpin = 1}).topBackSpin, 0.5f);
    EXPECT_EQ(Long({.targetPosition = {100, 0, 0}, .topBackSpin = -1}).topBackSpin, -0.75f);
    EXPECT_EQ(Long({.targetPosition = {100, 0, 0}, .sideSpin = 0.5f}).sideSpin, 15);
}

// Left of the line at first, back on it in the end.
TEST(ShotLaunch, CurlComesBackByTheTimeOfLanding) {
    const GolfBallShotProperties launch = Long({.targetPosition = {100, 0, 0}, .curl = 1});
    EXPECT_NEAR(launch.velocity.z, launch.velocity.x, 0.001f);
    // Sideways travel under constant acceleration, v * t + a * t^2 / 2, which cancels when a = -2
    // * v / t.
    const float offset = launch.velocity.z * launch.time + launch.curlAcceleration.z * launch.time * launch.time / 2;
    EXPECT_NEAR(offset, 0, 0.001f);
}

TEST(ShotLaunch, AccuracyMissesToTheRight) {
    const float3 far = Long({.targetPosition = {100, 0, 0}, .accuracy = 1}).velocity;
    EXPECT_NEAR(far.z / far.x, -0.1f, 1e-5f);
    const float3 precise = Long({.targetPosition = {100, 0, 0}, .accuracy = 1, .precision = 1}).velocity;
    // Full precision leaves 4 of the 10 units of miss per 100.
    EXPECT_NEAR(precise.z / precise.x, -0.04f, 1e-5f);

    const float3 putt = Short({.targetPosition = {10, 0, 0}, .accuracy = 1, .power = 1}).velocity;
    // A putt is turned by 15 degrees (0.2617994 radians) at unchanged speed.
    ExpectNear(putt, {20 * std::cos(0.2617994f), 0, -20 * std::sin(0.2617994f)});
}

TEST(ShotLaunch, PuttsRollFlatTowardsTheTarget) {
    const GolfBallShotProperties putt = Short({.targetPosition = {10, 3, 0}, .power = 1, .topBackSpin = 1});
    ExpectNear(putt.velocity, {20, 0, 0});
    // 10 units at speed 20; the target's height of 3 adds nothing to the distance.
    EXPECT_EQ(putt.time, 0.5f);
    // Unlike in a long shot, the spin is not scaled.
    EXPECT_EQ(putt.topBackSpin, 1);
    EXPECT_TRUE(putt.isShortShot);
}

TEST(ShotLaunch, RefusesATargetWithoutADirection) {
    // Straight above the start, so height alone gives no direction.
    EXPECT_THROW(Long({.targetPosition = {0, 5, 0}}), std::invalid_argument);
    EXPECT_THROW(Short({.targetPosition = {0, 0, 0}}), std::invalid_argument);
}

}  // namespace
}  // namespace Pendra::Physics
