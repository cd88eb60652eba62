/*
 * Checks that the event handler reacts to its one event name and that the animator swings a widget
 * out, back and, once disabled, home.
 */
#include <gtest/gtest.h>

#include "core/animation/AnimationEventHandler.h"
#include "core/animation/UISimpleAnimator.h"
#include "core/singletons/TestSystems.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"

namespace Pendra::Utilities {
namespace {

TEST(AnimationEventHandler, HearsOnlyItsEvent) {
    Engine::TestScene scene;
    auto& handler = scene.Add<AnimationEventHandler>();
    int calls = 0;
    // OnClipEvent is private in the handler, so the test calls it through the interface.
    Engine::ClipEventListener& listener = handler;
    // No callback is set yet; the event must pass without calling the empty function.
    listener.OnClipEvent("InvokeAnimationEvent");
    handler.OnAnimationEvent = [&] { ++calls; };
    listener.OnClipEvent("Step");
    listener.OnClipEvent("InvokeAnimationEvent");
    EXPECT_EQ(calls, 1);
}

TEST(UISimpleAnimator, SwingsThereAndBack) {
    Engine::TestScene scene;
    auto& canvas = scene.Add<Engine::Canvas>();
    auto& arrow = Engine::RectTransform::Of(scene.AddObject("Arrow", &canvas.Transform()));
    arrow.SetAnchoredPosition({10, 20});
    auto& animator = scene.Add<UISimpleAnimator>(arrow.GameObject());
    SetField(animator, "endPositionOffset", float2{0, 8});

    float highest = 0;
    for (int i = 0; i < 180; ++i) {  // a little less than the time there and back
        scene.PlayFrame();
        EXPECT_EQ(arrow.AnchoredPosition().x, 10);
        highest = std::max(highest, arrow.AnchoredPosition().y);
    }
    // The start of 20 plus the whole offset of 8.
    EXPECT_NEAR(highest, 28, 0.01);
    // 180 frames count as 3 seconds, so the widget is nearly back: 8 * sin(3) is about 1.13, which
    // gives 21.13.
    EXPECT_NEAR(arrow.AnchoredPosition().y, 20 + 8 * std::sin(3.0), 0.01);
    animator.SetEnabled(false);
    EXPECT_EQ(arrow.AnchoredPosition(), (float2{10, 20}));
}

}  // namespace
}  // namespace Pendra::Utilities
