/*
 * Checks how foliage slows a ball, which fragments it touches and what cell sizes are accepted.
 * Each test builds a small level with LevelWith and asks a FoliageProcessor for the velocity after
 * one step.
 */
#include "golf/physics/FoliageProcessor.h"

#include <gtest/gtest.h>

#include "golf/physics/PhysicsLevel.h"

namespace Pendra::Physics {
namespace {

constexpr float BallRadius = 0.5f;
constexpr float Step = 1.0f / 60;

PhysicsLevel LevelWith(std::vector<Foliage> foliages, float cellSize = 10) {
    PhysicsLevel level;
    level.foliages = std::move(foliages);
    level.spacialCellSize = cellSize;
    return level;
}

// The ball at x = 2 just touches, as 1.5 + 0.5 = 2. An acceleration of -6 takes 6 / 60 = 0.1 from
// the speed, so 10 becomes 9.9, while 0.05 ends at 0 instead of turning round.
TEST(FoliageProcessor, SlowsABallThatTouchesAFragment) {
    const struct {
        float acceleration, speedMultiplier, speed, expected;
    } cases[] = {
        {0, 1, 10, 10}, {0, 0.5f, 10, 9.3545f}, {-6, 1, 10, 9.9f}, {-6, 1, 0.05f, 0}, {6, 1, 0, 0},
    };
    for (const auto& [acceleration, speedMultiplier, speed, expected] : cases) {
        const PhysicsLevel level = LevelWith({{acceleration, speedMultiplier, {{{0, 0, 0}, 1.5f}}}});
        const float3 after = FoliageProcessor(level, BallRadius).SlowedVelocity({2, 0, 0}, {0, speed, 0}, Step);
        EXPECT_NEAR(after.y, expected, 1e-4f);
        EXPECT_EQ(after.x, 0);
    }
}

// Compares the processor with a plain search through all fragments. Reaches go up to 2.7 + 0.5 =
// 3.2, more than a cell of 2.5, so fragments must be found from neighbouring cells too.
TEST(FoliageProcessor, FindsEveryFragmentWithinReachAndNoOther) {
    std::vector<FoliageFragment> fragments;
    for (int i = 0; i < 40; ++i) {
        const auto along = static_cast<float>(i);
        fragments.push_back({{along * 1.7f, std::sin(along) * 3, std::cos(along * 2) * 9}, 0.3f + (i % 5) * 0.6f});
    }
    const PhysicsLevel level = LevelWith({{0, 0, fragments}}, 2.5f);
    const FoliageProcessor processor(level, BallRadius);
    int touches = 0;
    for (float x = -4; x < 72; x += 0.7f) {
        for (float z = -13; z < 13; z += 0.7f) {
            const float3 ball{x, 0.5f, z};
            const bool touched = std::ranges::any_of(fragments, [&](const FoliageFragment& fragment) {
                return Distance(ball, fragment.Position) <= fragment.Radius + BallRadius;
            });
            EXPECT_EQ(processor.SlowedVelocity(ball, {1, 0, 0}, Step).x < 1, touched) << x << " " << z;
            touches += touched;
        }
    }
    // Guards against a pass in which hardly any ball touched anything.
    EXPECT_GT(touches, 100);
}

// At x = 0.5 both fragments are in reach, and the first, which changes nothing, wins. At x = 2
// only the second is.
TEST(FoliageProcessor, LetsOnlyTheFirstFragmentAct) {
    const PhysicsLevel level = LevelWith({{0, 1, {{{0, 0, 0}, 1}}}, {0, 0, {{{1, 0, 0}, 1}}}});
    const FoliageProcessor processor(level, BallRadius);
    EXPECT_EQ(processor.SlowedVelocity({0.5f, 0, 0}, {1, 0, 0}, Step).x, 1);
    EXPECT_LT(processor.SlowedVelocity({2, 0, 0}, {1, 0, 0}, Step).x, 1);
}

TEST(FoliageProcessor, NeedsCellsOfSomeSizeOnlyWhereFoliageGrows) {
    const PhysicsLevel bare = LevelWith({}, 0);
    EXPECT_EQ(FoliageProcessor(bare, BallRadius).SlowedVelocity({}, {1, 0, 0}, Step), (float3{1, 0, 0}));
    // The fragment reaches 1.5 to each side, so cells of 1e-9 would number 3e9 along each axis.
    for (const float cellSize : {0.0f, -1.0f, 1e-9f}) {
        const PhysicsLevel level = LevelWith({{0, 1, {{{0, 0, 0}, 1}}}}, cellSize);
        EXPECT_THROW(FoliageProcessor(level, BallRadius), std::invalid_argument);
    }
}

}  // namespace
}  // namespace Pendra::Physics
