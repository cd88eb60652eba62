// What developers see and players don't. Build it as release, too.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "core/debugging/Build.h"
#include "core/debugging/CollectionText.h"
#include "core/debugging/DevelopmentPopup.h"
#include "core/debugging/GameConsole.h"
#include "core/debugging/ReleaseBuildDisabler.h"
#include "core/singletons/TestSystems.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InterfaceContent.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Utilities {
namespace {

using testing::ElementsAre;

TEST(GameConsole, TellsTheFrameTheTimeAndTheCauser) {
    Engine::TestScene scene;
    // The time is given in UTC and turned into local time, yet 09:05:00.1234567 is expected below,
    // so the log has to write UTC whatever the zone of the machine.
    Engine::Clock::SetNow(DateTime({.hour = 9, .minute = 5, .fraction = 1234567}, DateTimeKind::Utc).ToLocal());
    const auto& ball = scene.AddObject("Ball").Transform();
    std::vector<std::string> lines;
    const auto reader =
        Engine::SetLogReader([&](Engine::LogLevel, std::string_view line) { lines.emplace_back(line); });
    int composed = 0;
    // Counts its calls, because a build without logs must not even compose the message.
    const auto compose = [&] {
        ++composed;
        return std::string("done");
    };

    GameConsole::Log(ball, "rolls");
    GameConsole::LogWarning<DevelopmentPopup>("careful");
    GameConsole::LogError(ball, compose);
    // The flag leaves out time and causer: the line is expected as [0]done.
    GameConsole::Log<DevelopmentPopup>(compose, true);
    // The reader set above writes to a local vector, so it has to go before the test ends.
    Engine::SetLogReader(reader);

#ifdef ENABLE_LOGS
    const auto prefix = [](const std::string& causer) {
        return "[0][<color=olive>" + std::string("09:05:00.1234567</color>][<color=green>") + causer + "</color>] ";
    };
    EXPECT_THAT(lines,
                ElementsAre(prefix("Ball") + "rolls", prefix("DevelopmentPopup") + "<color=#d66a00ff>careful</color>",
                            prefix("Ball") + "<color=red>done</color>", "[0]done"));
#else
    EXPECT_THAT(lines, ElementsAre());
    EXPECT_EQ(composed, 0);
#endif
}

TEST(CollectionText, WritesListsForDevelopers) {
    // Each element follows a line break of its own after the one that ends the heading, so an
    // empty set gives the heading and a single break.
    EXPECT_EQ(ArrayToString(std::vector<int>{4, 5}), "Array of int with 2 elements:\n\n4\n5");
    EXPECT_EQ(CollectionToString(std::set<std::string>{}), "Collection of string with 0 elements:\n");
}

TEST(ReleaseBuildDisabler, SwitchesOffBeforeAnythingWakes) {
    Engine::TestScene scene;
    Engine::GameObject& menu = scene.AddObject("Debug menu");
    auto& canvas = scene.Add<Engine::Canvas>();
    // No frame is played before the checks, so the disabler must act while it is being added; its
    // lists therefore have to be filled in this callback.
    AddPrepared<ReleaseBuildDisabler>(scene, [&](ReleaseBuildDisabler& disabler) {
        SetField(disabler, "gameObjectsToDisable", std::vector{Ref(&menu)});
        SetField(disabler, "componentsToDisable", std::vector<Ref<Engine::Component>>{&canvas});
    });
    EXPECT_EQ(menu.ActiveSelf(), !isReleaseBuild);
    EXPECT_EQ(canvas.Enabled(), !isReleaseBuild);
}

// A popup with its widgets under one panel. Members are initialized in the order they are
// declared: Add needs scene and panel, and the callback of popup needs title and the buttons, so
// popup stays last.
struct Notice : testing::Test {
    template <class Widget>
    Widget& Add(std::string name) {
        return scene.AddObject(std::move(name), &panel.Transform()).template AddComponent<Widget>();
    }

    Engine::TestScene scene;
    Engine::GameObject& panel = scene.AddObject("Panel");
    Engine::TextWidget& title = Add<Engine::TextWidget>("Title");
    Engine::ButtonWidget& first = Add<Engine::ButtonWidget>("First");
    Engine::ButtonWidget& second = Add<Engine::ButtonWidget>("Second");
    DevelopmentPopup& popup = AddSystem<DevelopmentPopup>(scene, [&](DevelopmentPopup& popup) {
        SetField(popup, "popupObject", &panel);
        SetField(popup, "popupTitle", &title);
        for (const auto* text : {"popupDescription", "button1Text", "button2Text"}) {
            SetField(popup, text, &Add<Engine::TextWidget>(text));
        }
        SetField(popup, "button1", &first);
        SetField(popup, "button2", &second);
    });
};

TEST_F(Notice, ActsOnTheButtonThatIsPressedOnlyForDevelopers) {
    panel.SetActive(false);
    int retries = 0;
    // Shown with one button only, so the second is expected to be switched off.
    DevelopmentPopup::Show("Login", "It failed", "Retry", [&] { ++retries; });
    EXPECT_EQ(panel.ActiveSelf(), !isReleaseBuild);
    // In a release build Show leaves the panel off, so there is nothing to press.
    if (isReleaseBuild) {
        return;
    }
    EXPECT_EQ(title.Text(), "Login");
    EXPECT_FALSE(second.GameObject().ActiveSelf());
    first.Click();
    EXPECT_EQ(retries, 1);
    EXPECT_FALSE(panel.ActiveSelf());

    // The first button has no action here, and the final false keeps the panel open after a press,
    // until Hide is called.
    DevelopmentPopup::Show("Login", "It failed", "Retry", {}, "Quit", [&] { retries = 10; }, false);
    second.Click();
    EXPECT_EQ(retries, 10);
    EXPECT_TRUE(panel.ActiveSelf());
    DevelopmentPopup::Hide();
    EXPECT_FALSE(panel.ActiveSelf());
}

}  // namespace
}  // namespace Pendra::Utilities
