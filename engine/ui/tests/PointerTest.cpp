// Taps and drags on nested widgets.
#include <gmock/gmock-more-matchers.h>

#include "engine/ui/ButtonWidget.h"
#include "engine/ui/tests/InterfaceScene.h"

namespace Pendra::Engine {

using testing::ElementsAre;
using testing::IsEmpty;

// Checks which widget a finger reaches and when a touch counts as a tap or a drag. The fixture
// nests a "buy" button in a "card" button in a list that can be dragged; clicks collects the names
// of clicked buttons, and DragRecorder notes the drag events and adds up their movement. Tests
// that change the arrangement mostly play a frame before they touch it.
class DragRecorder : public Component, public IDragHandler {
public:
    void OnBeginDrag(PointerEvent&) override { events.emplace_back("begin"); }
    void OnDrag(PointerEvent& event) override {
        events.emplace_back("drag");
        moved += event.Delta;
    }
    void OnEndDrag(PointerEvent&) override { events.emplace_back("end"); }

    std::vector<std::string> events;
    float2 moved{};
};

// A list that can be dragged, with a card in it that is a button and bears a smaller one.
class PointerTest : public testing::Test {
protected:
    // On the screen, the list spans (0, 200) to (1000, 1800), the card (300, 800) to (700, 1200)
    // and the buy button (550, 1050) to (650, 1150).
    static constexpr float2 onCard{400, 900}, onBuy{600, 1100}, onBareList{100, 1700}, outside{1050, 100};

    ButtonWidget& AddButton(RectTransform& rectangle, const std::string& name) {
        auto& button = rectangle.GameObject().AddComponent<ButtonWidget>();
        button.OnClick.Add(&button, [this, name] { clicks.push_back(name); });
        return button;
    }

    // The order matters: the scene is built first, and each rectangle before its component and its
    // children, because the initialisers use them.
    InterfaceScene scene;
    RectTransform& list = scene.AddTouchArea({500, 1000}, {1000, 1600});
    DragRecorder& drags = list.GameObject().AddComponent<DragRecorder>();
    RectTransform& cardPlace = scene.AddTouchArea({500, 800}, {400, 400}, &list);
    ButtonWidget& card = AddButton(cardPlace, "card");
    RectTransform& buyPlace = scene.AddTouchArea({300, 300}, {100, 100}, &cardPlace);
    ButtonWidget& buy = AddButton(buyPlace, "buy");
    std::vector<std::string> clicks;
};

TEST_F(PointerTest, TheInnerButtonWinsOverTheCardItLiesOn) {
    scene.Play();
    scene.Tap(onBuy);
    EXPECT_THAT(clicks, ElementsAre("buy"));
    scene.Tap(onCard);
    EXPECT_THAT(clicks, ElementsAre("buy", "card"));
    scene.Tap(onBareList);
    scene.Tap(outside);
    EXPECT_EQ(clicks.size(), 2u);
    EXPECT_THAT(drags.events, IsEmpty());
}

TEST_F(PointerTest, ADragThatBeginsOnAButtonMovesTheListAndCancelsTheTap) {
    scene.Play();
    scene.Touch(onBuy);
    scene.Move(onBuy + float2{0, 10});
    EXPECT_THAT(drags.events, IsEmpty()) << "a finger is never quite still";
    scene.Move(onBuy + float2{0, 50});
    // The move by 50 sends just "begin". This one adds (5, 30) and the lift, which drags once more
    // before it ends, (-5, -80): together (0, -50).
    scene.Move(onBuy + float2{5, 80});
    scene.Lift(onBuy);
    EXPECT_THAT(drags.events, ElementsAre("begin", "drag", "drag", "end"));
    EXPECT_EQ(drags.moved, (float2{0, -50})) << "from where the drag began to where it ended";
    EXPECT_THAT(clicks, IsEmpty());
}

TEST_F(PointerTest, AListThatIsHiddenInADragHearsNoMoreOfIt) {
    scene.Play();
    scene.Touch(onBareList);
    scene.Move(onBareList + float2{0, -50});
    // From here on not even "end" arrives, because the recorder's object is no longer active.
    list.GameObject().SetActive(false);
    scene.Move(onBareList + float2{0, -80});
    scene.Lift(onBareList);
    EXPECT_THAT(drags.events, ElementsAre("begin"));
}

TEST_F(PointerTest, AButtonLetsGoWhenTheFingerLeavesIt) {
    // Without a drag handler the long way to the card can't become a drag, which would cancel the
    // tap by itself.
    Destroy(drags);
    scene.Play();
    scene.Touch(onBuy);
    scene.Lift(onCard);
    EXPECT_THAT(clicks, IsEmpty());
    scene.Touch(onBuy);
    scene.Move(onCard);
    // Leaving the button doesn't end the touch: coming back before the lift makes it a click
    // again.
    scene.Lift(onBuy);
    EXPECT_THAT(clicks, ElementsAre("buy"));
}

TEST_F(PointerTest, NoTapReachesAButtonThatIsDisabledOrCoveredOrCutOff) {
    buy.SetInteractable(false);
    scene.Play();
    scene.Tap(onBuy);
    EXPECT_THAT(clicks, IsEmpty()) << "nor does it fall through to the card";
    buy.SetInteractable(true);

    // Added to the canvas after the list, the cover lies above it. As the first sibling it lies
    // below, and the same tap reaches the button.
    RectTransform& cover = scene.AddTouchArea(onBuy, {50, 50});
    scene.Play();
    scene.Tap(onBuy);
    EXPECT_THAT(clicks, IsEmpty());
    cover.Transform().SetAsFirstSibling();
    scene.Play();
    scene.Tap(onBuy);
    EXPECT_THAT(clicks, ElementsAre("buy")) << "the order of the siblings decides what lies on top";

    list.GameObject().AddComponent<Mask>();
    // The button's middle is now at 300 + 750 = 1050, so it spans 1000 to 1100 and lies wholly
    // outside the list, which ends at 1000. The tap still falls on the screen.
    buyPlace.SetAnchoredPosition({750, 300});
    scene.Play();
    scene.Tap({1050, 1100});
    EXPECT_EQ(clicks.size(), 1u);
}

TEST_F(PointerTest, BlockingInputEndsWhatIsGoingOn) {
    scene.Play();
    scene.Touch(onCard);
    scene.Move(onCard + float2{60, 0});
    scene.Touch(onBuy, 2);
    // Ends the first finger's drag within this call, before a frame is played, and drops the
    // second finger's press, so that its lift clicks nothing.
    PointerInput::SetBlocked(true);
    EXPECT_THAT(drags.events, ElementsAre("begin", "end"));
    scene.Lift(onBuy, 2);
    scene.Tap(onBuy);
    EXPECT_THAT(clicks, IsEmpty());
    PointerInput::SetBlocked(false);
    scene.Tap(onBuy);
    EXPECT_THAT(clicks, ElementsAre("buy"));
    buy.Click();
    EXPECT_EQ(clicks.size(), 2u) << "code may click too";
}

TEST_F(PointerTest, HitTestsTellLayersApart) {
    cardPlace.GameObject().SetLayer(Layer::UI);
    scene.Play();
    // The card alone is put on the UI layer. Without a list of layers, as below, the bare list
    // counts as well.
    EXPECT_TRUE(PointerInput::IsOver(onCard, {Layer::UI}));
    EXPECT_FALSE(PointerInput::IsOver(onBareList, {Layer::UI}));
    EXPECT_TRUE(PointerInput::IsOver(onBareList));
    EXPECT_FALSE(PointerInput::IsOver(outside));
    Destroy(list.GameObject());
    EXPECT_FALSE(PointerInput::IsOver(onCard)) << "at once, before the next frame";
}

TEST(Pointer, AHandlerMayDestroyWhatIsTouched) {
    InterfaceScene scene;
    RectTransform& area = scene.AddTouchArea({100, 100}, {100, 100});
    area.GameObject().AddComponent<DragRecorder>();
    auto& button = area.GameObject().AddComponent<ButtonWidget>();
    // The button is destroyed from within its own click. The second tap must find nothing there,
    // or the handler would run again with an area that is gone.
    button.OnClick.Add(&button, [&] { Destroy(area.GameObject()); });
    scene.Play();
    scene.Tap({100, 100});
    scene.Tap({100, 100});
    EXPECT_FALSE(PointerInput::IsOver({100, 100}));
}

}  // namespace Pendra::Engine
