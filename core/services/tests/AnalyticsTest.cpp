/*
 * Triggers analytics events and compares the text lines that two scripted services write for them.
 * Both services append to one list, so a test checks the order between the services as well as
 * what each of them received. The fixture hands its services to AnalyticsSystem before a test and
 * takes them back afterwards, because the system keeps only their addresses.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/services/AnalyticsEvents.h"
#include "core/services/AnalyticsSystem.h"
#include "core/singletons/TestSystems.h"

namespace Pendra::Puttwave::GameAnalytics {
namespace {

using Pendra::Utilities::AddSystem;
using Pendra::Utilities::SetField;
using testing::ElementsAre;
using testing::HasSubstr;

// Both services write what they hear as one line: "analytics Shot Hole=Island", with i and f behind numbers.
struct Analytics : testing::Test {
    struct Counter : AnalyticsService {
        void SendEvent(const std::string& name, const AnalyticsParameters& parameters) override {
            std::string line = "analytics " + name;
            for (const auto& [label, value] : parameters) {
                line += " " + label + "=";
                // The type of the value shows in the line, so a number sent as text differs from a
                // real one: the text "4.99" stays bare, while the int 120 becomes "120i".
                if (const auto* text = std::get_if<std::string>(&value)) {
                    line += *text;
                } else if (const auto* number = std::get_if<int>(&value)) {
                    line += std::to_string(*number) + "i";
                } else {
                    // The cast cuts the fraction off, so 2.5 is written as "2f".
                    line += std::to_string(static_cast<int>(std::get<float>(value))) + "f";
                }
            }
            lines->push_back(line);
        }
        void SetActive(bool active) override { lines->push_back(active ? "on" : "off"); }
        std::vector<std::string>* lines;
    };
    struct Finder : AttributionService {
        void Start(const Configuration& configuration) override {
            lines->push_back(configuration.isProduction ? "production" : "sandbox");
        }
        void TrackEvent(const std::string& eventID, const TextParameters& parameters) override {
            std::string line = "attribution " + eventID;
            for (const auto& [label, value] : parameters) {
                line += " " + label + "=" + value;
            }
            lines->push_back(line);
        }
        std::vector<std::string>* lines;
    };

    Analytics() {
        counter.lines = finder.lines = &lines;
        AnalyticsSystem::SetServices(counter, finder);
    }
    ~Analytics() override {
        // Static, because AnalyticsSystem goes on pointing to them after the fixture is gone.
        static AnalyticsService noAnalytics;
        static AttributionService noAttribution;
        AnalyticsSystem::SetServices(noAnalytics, noAttribution);
    }

    std::vector<std::string> lines;
    Counter counter;
    Finder finder;
    Engine::TestScene scene;
    AnalyticsSystem& system = AddSystem<AnalyticsSystem>(scene);
};

TEST_F(Analytics, SendEachEventToBothServicesInItsOrder) {
    AnalyticsShopEventData shop;
    shop.TriggerEvent("Balls", 4.99, "Cash", 3);
    AnalyticsFameRoadEventData fame;
    fame.TriggerEvent(120);
    AnalyticsLoaderEventConfigurationData loaderLabels;
    AnalyticsLoaderEventData loader;
    // The loader event takes its labels, such as step_index, from this second object.
    SetField(loader, "configurationData", &loaderLabels);
    SetField(loader, "stepIndexID", 4);
    // No attribution ID is set yet, and the expected lines show this event at the analytics
    // service alone.
    loader.TriggerEvent(2.5f);
    SetField(loader, "attributionEventID", "xyz");
    SetField(loader, "sendTotalTime", true);
    // Called without a duration, it sends the 2.5 of the call before. Now both services hear it,
    // analytics first, unlike the shop and fame events. The attribution line has the number as
    // text with two decimals, "2.50", and total_time appears because of the flag.
    loader.TriggerEvent();
    AnalyticsPrivacyPolicyEventData privacy;
    // The answers arrive as the ints 1 and 0, and only at the analytics service.
    privacy.TriggerClickEvent(true);
    privacy.TriggerAgreementEvent(false);
    EXPECT_THAT(lines, ElementsAre("attribution  OfferID=Balls Price=4.99 Currency-Type=Cash Purchased-Amount=3",
                                   "analytics Shop OfferID=Balls Price=4.99 Currency-Type=Cash Purchased-Amount=3",
                                   "attribution  Fame=120", "analytics FameRoad-Reward Fame=120i",
                                   "analytics loader loader_time=0f step_index=4i step_duration=2f",
                                   "analytics loader loader_time=0f step_index=4i total_time=0f step_duration=2f",
                                   "attribution xyz loader_time=0.00 step_index=4 total_time=0.00 step_duration=2.50",
                                   "analytics privacy_policy privacy_click=1i",
                                   "analytics privacy_policy privacy_agreement=0i"));
}

TEST_F(Analytics, PutTheGroupBeforeTheName) {
    AnalyticsEventGroupData menu;
    menu.SetName("Menu");
    AnalyticsSimpleEventData press;
    press.TriggerEvent();
    // From here on the group's name and an underscore precede both the attribution ID and the
    // event's name: "abc" becomes "Menu_abc".
    SetField(press, "group", &menu);
    SetField(press, "attributionEventID", "abc");
    press.TriggerEvent();
    EXPECT_THAT(lines, ElementsAre("attribution ", "analytics first_interaction", "attribution Menu_abc",
                                   "analytics Menu_first_interaction"));
}

TEST_F(Analytics, RememberTheLastEventsOnceStarted) {
    AnalyticsUpgradeEventData upgrade;
    upgrade.SetName("Upgrade club");
    // Sent before Initialize, so it reaches the services but must not count in the log, which
    // still reports 0 events below.
    upgrade.TriggerEvent("Driver", 2);
    AnalyticsAdsEventData advertisement;
    SetField(system, "eventsToTrack", 2);
    // Drops the lines of that early event, so that only those of the start are compared.
    lines.clear();
    system.Initialize();
    // The second call must add no lines: the services are started and switched once.
    system.Initialize();
    EXPECT_THAT(lines, ElementsAre("sandbox", "off"));
    EXPECT_THAT(system.DebugPrintEventsLog(), "Last 0 events sent (max 2):\n");
    // Six events are sent, but the log holds two upgrades. If the advertisements were remembered
    // as well, the last two would be one of each kind. The third upgrade pushes out the first, as
    // the limit is 2.
    for (int i = 0; i < 3; ++i) {
        upgrade.TriggerEvent("Driver", 2);
        advertisement.TriggerEvent(GameAdvertisements::AdvertisementResult::Skipped);
    }
    EXPECT_THAT(system.DebugPrintEventsLog(), "Last 2 events sent (max 2):\n[0] Upgrade club\n[1] Upgrade club\n");
    // The advertisement still reached the analytics service, although the log leaves it out.
    EXPECT_EQ(lines.back(), "analytics Ad Result=Skipped");
}

}  // namespace
}  // namespace Pendra::Puttwave::GameAnalytics
