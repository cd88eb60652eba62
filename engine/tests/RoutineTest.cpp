#include "engine/Routine.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/TestScene.h"

namespace Pendra::Engine {
namespace {

class Waiter : public Component {
public:
    Routine Count(int frames) {
        for (int i = 0; i < frames; ++i) {
            co_await NextFrame();
            ++count;
        }
    }
    Routine Nested() {
        co_await Count(2);
        co_await Seconds(1);
        count = 100;
    }

    int count = 0;
};

TEST(Routine, WaitsAcrossFramesAlsoInsideAnother) {
    TestScene scene;
    auto& waiter = scene.Add<Waiter>();
    waiter.StartRoutine(waiter.Nested());
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 1);
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 2);
    scene.PlayFrames(59);
    EXPECT_EQ(waiter.count, 2);
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 100);
}

}  // namespace
}  // namespace Pendra::Engine
