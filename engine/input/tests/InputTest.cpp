/*
 * Feeds made-up events to an Input and checks the state of keys, buttons and touches that results.
 * BeginFrame sets the time in seconds and the size of the view, and starts a new frame; the events
 * fed after it count for that frame until the next call.
 */
#include "engine/input/Input.h"

#include <gtest/gtest.h>

namespace Pendra::Engine {

using Kind = InputEvent::Kind;

TEST(Input, AKeyPressedAndReleasedWithinOneFrameIsNotMissed) {
    Input input;
    input.BeginFrame(0, {100, 200});
    input.Feed({.kind = Kind::KeyPressed, .key = Key::Space});
    input.Feed({.kind = Kind::KeyReleased, .key = Key::Space});
    // Both edges stay visible although the key is already up again; code that looked only at
    // IsPressed would miss the stroke.
    EXPECT_TRUE(input[Key::Space].WasPressedThisFrame);
    EXPECT_TRUE(input[Key::Space].WasReleasedThisFrame);
    EXPECT_FALSE(input[Key::Space].IsPressed);
    EXPECT_EQ(input.Events().size(), 2u);

    // A new frame drops the edges and the list of events.
    input.BeginFrame(0.1, {100, 200});
    EXPECT_FALSE(input[Key::Space].WasPressedThisFrame);
    EXPECT_TRUE(input.Events().empty());
}

TEST(Input, AFingerKeepsItsPlaceWhileAnotherIsLifted) {
    Input input;
    input.BeginFrame(0, {100, 200});
    input.Feed({.kind = Kind::TouchBegan, .finger = 7, .position = {10, 10}});
    input.Feed({.kind = Kind::TouchBegan, .finger = 8, .position = {50, 50}});
    input.BeginFrame(1, {100, 200});
    input.Feed({.kind = Kind::TouchEnded, .finger = 7, .position = {10, 10}});
    input.Feed({.kind = Kind::TouchMoved, .finger = 8, .position = {60, 40}});

    // The lifted finger keeps its place for the frame in which it ends, so finger 8 is still found
    // at index 1.
    EXPECT_TRUE(input.Touches()[0].Press.WasReleasedThisFrame);
    EXPECT_EQ(input.Touches()[1].Position, (float2{60, 40}));
    // From (50, 50) to (60, 40); the start position stays where the touch began.
    EXPECT_EQ(input.Touches()[1].Delta, (float2{10, -10}));
    EXPECT_EQ(input.Touches()[1].StartPosition, (float2{50, 50}));
    EXPECT_EQ(&input.PrimaryTouch(), &input.Touches()[0]);
}

TEST(Input, OnlyAShortTouchThatStaysIsATap) {
    struct {
        double seconds;
        float2 end;
        bool isTap;
    } const cases[] = {{0.15, {10, 12}, true}, {0.25, {10, 12}, false}, {0.15, {40, 12}, false}};
    for (const auto& [seconds, end, isTap] : cases) {
        Input input;
        input.BeginFrame(1, {100, 200});
        input.Feed({.kind = Kind::TouchBegan, .finger = 1, .position = {10, 10}});
        input.BeginFrame(1 + seconds, {100, 200});
        input.Feed({.kind = Kind::TouchEnded, .finger = 1, .position = end});
        EXPECT_EQ(input.PrimaryTouch().WasTapped, isTap) << seconds << " s to " << end.x;
    }
}

TEST(Input, LosingTheFocusReleasesWhatWasHeld) {
    Input input;
    input.BeginFrame(0, {100, 200});
    input.Feed({.kind = Kind::KeyPressed, .key = Key::A});
    input.Feed({.kind = Kind::MousePressed, .button = MouseButton::Right, .position = {5, 5}});
    input.Feed({.kind = Kind::TouchBegan, .finger = 1, .position = {10, 10}});
    input.ReleaseAll();
    EXPECT_FALSE(input[Key::A].IsPressed);
    EXPECT_FALSE(input.Mouse()[MouseButton::Right].IsPressed);
    EXPECT_FALSE(input.PrimaryTouch().Press.IsPressed);
    // The touch was short and never moved, yet being released this way doesn't make it a tap.
    EXPECT_FALSE(input.PrimaryTouch().WasTapped);
}

}  // namespace Pendra::Engine
