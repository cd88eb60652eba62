#include <gtest/gtest.h>

#include "golf/physics/tests/TestCourse.h"

namespace Pendra::Physics {
namespace {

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

}  // namespace
}  // namespace Pendra::Physics
