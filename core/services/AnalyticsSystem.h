// Starts the analytics services and remembers the last events for developers.
#pragma once

#include <string>
#include <vector>

#include "core/services/AnalyticsServices.h"
#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::Puttwave::GameAnalytics {

class AnalyticsEventData;

class AnalyticsSystem : public Pendra::Utilities::SingletonMonoBehaviour<AnalyticsSystem> {
public:
    static constexpr int ExecutionOrder = -1000;

    // To be called before the game starts, on a device that has these services. They must outlive the game.
    static void SetServices(AnalyticsService& analyticsService, AttributionService& attributionService) {
        analytics = &analyticsService;
        attribution = &attributionService;
    }
    static AnalyticsService& Analytics() { return *analytics; }
    static AttributionService& Attribution() { return *attribution; }

    // Events of others than players are kept apart; to be set before Initialize.
    void SetIsProduction(bool value) { isProduction = value; }
    void Initialize();  // once
    static void SetAnalyticsServiceActive(bool active);

    void OnEventTrigger(AnalyticsEventData& event);  // remembers it, once initialized
    std::string DebugPrintEventsLog() const;

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(
            Field{"eventsToTrack", &AnalyticsSystem::eventsToTrack}.Between(0, 10'000),
            Field{"eventBuffering", &AnalyticsSystem::eventBuffering},
            Field{"sendInBackground", &AnalyticsSystem::sendInBackground},
            Field{"launchDeferredDeeplink", &AnalyticsSystem::launchDeferredDeeplink},
            Field{"logLevel", &AnalyticsSystem::logLevel}, Field{"appToken", &AnalyticsSystem::appToken},
            Field{"isProduction", &AnalyticsSystem::isProduction});
    }

private:
    static AnalyticsService noAnalytics;
    static AttributionService noAttribution;
    static AnalyticsService* analytics;
    static AttributionService* attribution;

    int eventsToTrack = 50;
    bool eventBuffering = false, sendInBackground = false, launchDeferredDeeplink = true;
    AttributionLogLevel logLevel = AttributionLogLevel::Info;
    std::string appToken;  // the game's, at the attribution service
    bool isProduction = false;

    std::vector<Ref<AnalyticsEventData>> sentEventsLog;  // the oldest first
    bool isInitialized = false;
};

}  // namespace Pendra::Puttwave::GameAnalytics
