/*
 * Checks the routines that components run across frames: what they can wait for, in which frame
 * they go on and what ends them. Waiter offers small routines that change its count, so a test
 * starts one, plays frames and reads from count how far it has come. Some of them await others,
 * which shows that waits, exceptions and endings pass through nested routines too.
 */
#include "engine/Routine.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "engine/TestScene.h"

namespace Pendra::Engine {
namespace {

using testing::ElementsAre;

class Waiter : public Component {
public:
    // Adds one per frame, so count tells how many frames the routine has lived through.
    Routine Count(int frames) {
        for (int i = 0; i < frames; ++i) {
            co_await NextFrame();
            ++count;
        }
    }
    Routine CountThenWait() {
        co_await Count(2);
        co_await Seconds(1);
        count = 100;
    }
    Routine Fail(int afterFrames) {
        co_await Count(afterFrames);
        throw std::runtime_error("no network");
    }
    Routine Catch() {
        try {
            co_await Fail(1);
        } catch (const std::runtime_error&) {
            count = 100;
        }
    }
    // The handle is taken by value, so the routine keeps its own copy while it is suspended.
    Routine Await(RoutineHandle other) {
        co_await other;
        count = 100;
    }
    Routine CountEndsOfFrames() {
        while (true) {
            co_await EndOfFrame();
            ++count;
        }
    }
    Routine DestroySelfThenCount() {
        co_await NextFrame();
        Destroy(GameObject());
        // Still runs after the object was destroyed: a routine goes on to its next wait, so the
        // component's memory must last until then.
        ++count;
        co_await NextFrame();
        ADD_FAILURE() << "went on after its component had ended";
    }
    // Both the routine and its condition keep a copy of the pointer. The number of its owners
    // therefore tells a test whether the suspended routine has been freed.
    Routine WaitFor(std::shared_ptr<int> held) {
        co_await Until([held] { return *held > 0; });
        ++count;
        co_await RealSeconds(1);
        ++count;
        co_await Seconds(1);
        ++count;
    }

    int count = 0;
};

TEST(Routine, WaitsAcrossFramesAlsoInsideAnother) {
    TestScene scene;
    auto& waiter = scene.Add<Waiter>();
    const RoutineHandle routine = waiter.StartRoutine(waiter.CountThenWait());
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 1);
    scene.PlayFrame();
    // Count(2) is over after two frames. One second is 60 frames more, so 59 leave the routine
    // waiting and the next one ends it.
    scene.PlayFrames(59);
    EXPECT_EQ(waiter.count, 2);
    EXPECT_TRUE(routine.IsRunning());
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 100);
    EXPECT_FALSE(routine.IsRunning());
}

TEST(Routine, StartedInAnUpdateWaitsForTheNextFrame) {
    struct Starter : Waiter {
        void Update() override {
            if (count == 0) {
                StartRoutine(Count(5));
                // Set after the start, so a routine that went on within the same frame would make
                // it 11 too early.
                count = 10;
            }
        }
    };
    TestScene scene;
    auto& starter = scene.Add<Starter>();
    scene.PlayFrame();
    EXPECT_EQ(starter.count, 10);
    scene.PlayFrame();
    EXPECT_EQ(starter.count, 11);
}

TEST(Routine, EndsWithItsComponentAlsoInsideAnotherRoutine) {
    TestScene scene;
    for (const bool destroyObject : {true, false}) {
        auto held = std::make_shared<int>(0);
        auto& waiter = scene.Add<Waiter>();
        // The lambda gets its values as parameters, because those are copied into the routine or
        // refer to the waiter. Captures would be gone with the lambda itself at the end of this
        // statement.
        waiter.StartRoutine(
            [](Waiter& waiter, std::shared_ptr<int> held) -> Routine { co_await waiter.WaitFor(held); }(waiter, held));
        EXPECT_GT(held.use_count(), 1);
        destroyObject ? Destroy(waiter.GameObject()) : Destroy(waiter);
        *held = 1;
        scene.PlayFrame();
        // Fulfilling the condition must wake nobody. With one owner left, both the outer routine
        // and the one inside it have been freed.
        EXPECT_EQ(held.use_count(), 1);
    }
}

TEST(Routine, GoesOnToItsNextWaitAfterItDestroyedItsOwnObject) {
    TestScene scene;
    auto& waiter = scene.Add<Waiter>();
    waiter.StartRoutine(waiter.DestroySelfThenCount());
    // There is nothing to compare: the test fails if the routine reaches the ADD_FAILURE after its
    // last wait.
    scene.PlayFrames(3);
}

TEST(Routine, EndsWhenItsObjectIsSwitchedOffButNotWithItsComponentAlone) {
    TestScene scene;
    auto& waiter = scene.Add<Waiter>();
    waiter.StartRoutine(waiter.Count(10));
    waiter.SetEnabled(false);
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 1);
    waiter.GameObject().SetActive(false);
    // Switching the object on again doesn't revive the routine, so count stays at 1.
    waiter.GameObject().SetActive(true);
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 1);
    waiter.GameObject().SetActive(false);
    // A routine can't be started on an inactive object; the handle that comes back isn't running,
    // and an error is logged.
    EXPECT_FALSE(waiter.StartRoutine(waiter.Count(1)).IsRunning());
    EXPECT_EQ(scene.TakeErrors().size(), 1);
}

TEST(Routine, AnExceptionReachesWhoAwaitsItOrIsLogged) {
    TestScene scene;
    auto& catching = scene.Add<Waiter>();
    auto& failing = scene.Add<Waiter>();
    catching.StartRoutine(catching.Catch());
    failing.StartRoutine(failing.Fail(1));
    failing.StartRoutine(failing.Count(3));
    scene.PlayFrames(3);
    EXPECT_EQ(catching.count, 100);
    // 1 from the routine that fails and 3 from its neighbour, which an exception in another
    // routine of the same component doesn't stop.
    EXPECT_EQ(failing.count, 1 + 3);
    EXPECT_THAT(scene.TakeErrors(), ElementsAre("Waiter on \"Waiter\", a routine: no network"));
}

TEST(Routine, AwaitsOneThatWasStartedAndGoesOnInTheFrameInWhichItEnds) {
    TestScene scene;
    auto& first = scene.Add<Waiter>();
    auto& second = scene.Add<Waiter>();
    first.StartRoutine(first.Await(second.StartRoutine(second.Count(2))));
    scene.PlayFrame();
    EXPECT_EQ(first.count, 0);
    scene.PlayFrame();
    // The awaiting routine goes on in the very frame in which the other ends, not one later.
    EXPECT_EQ(first.count, 100);

    first.count = 0;
    const RoutineHandle stopped = second.StartRoutine(second.Count(100));
    first.StartRoutine(first.Await(stopped));
    // Being stopped counts as an end as well; otherwise whoever awaits the routine would wait for
    // ever.
    second.StopRoutine(stopped);
    scene.PlayFrame();
    EXPECT_EQ(first.count, 100);
}

TEST(Routine, WaitsForTheEndOfEachFrame) {
    struct Looker : Component {
        Ref<Waiter> waiter;
        std::vector<int> seen;
        void LateUpdate() override { seen.push_back(waiter->count); }
    };
    TestScene scene;
    auto& looker = scene.Add<Looker>();
    looker.waiter = &scene.Add<Waiter>();
    looker.waiter->StartRoutine(looker.waiter->CountEndsOfFrames());
    scene.PlayFrames(3);
    // LateUpdate comes before the end of the frame, so the looker sees the count of the frame
    // before.
    EXPECT_THAT(looker.seen, ElementsAre(0, 1, 2));
    EXPECT_EQ(looker.waiter->count, 3);
}

TEST(Routine, WaitsForConditionsForRealTimeAndForGameTime) {
    TestScene scene;
    Clock::SetTimeScale(0);
    auto held = std::make_shared<int>(0);
    auto& waiter = scene.Add<Waiter>();
    waiter.StartRoutine(waiter.WaitFor(held));
    scene.PlayFrames(3);
    EXPECT_EQ(waiter.count, 0);
    *held = 1;
    scene.PlayFrame();
    EXPECT_EQ(waiter.count, 1);
    scene.PlaySeconds(3);
    // RealSeconds has run out although the scale is 0, while the Seconds after it needs game time
    // and waits until the scale is 1 again.
    EXPECT_EQ(waiter.count, 2) << "the game's time stands still";
    Clock::SetTimeScale(1);
    scene.PlaySeconds(1);
    EXPECT_EQ(waiter.count, 3);
}

}  // namespace
}  // namespace Pendra::Engine
