/*
 * Starts the attribution service with the component's settings, switches analytics on or off, and
 * keeps a short log of the events sent. Events reach the log through OnEventTrigger, which
 * AnalyticsEventData calls after sending.
 */
#include "core/services/AnalyticsSystem.h"

#include "core/services/AnalyticsEvents.h"

namespace Pendra::Puttwave::GameAnalytics {

AnalyticsService AnalyticsSystem::noAnalytics;
AttributionService AnalyticsSystem::noAttribution;
AnalyticsService* AnalyticsSystem::analytics = &noAnalytics;
AttributionService* AnalyticsSystem::attribution = &noAttribution;

void AnalyticsSystem::Initialize() {
    if (isInitialized) {
        return;
    }
    attribution->Start({.appToken = appToken,
                        .isProduction = isProduction,
                        .logLevel = logLevel,
                        .sendInBackground = sendInBackground,
                        .eventBuffering = eventBuffering,
                        .launchDeferredDeeplink = launchDeferredDeeplink});
    // Outside production, analytics is turned off while attribution still runs, in its sandbox.
    if (!isProduction) {
        SetAnalyticsServiceActive(false);
    }
    isInitialized = true;
}

void AnalyticsSystem::SetAnalyticsServiceActive(bool active) {
    analytics->SetActive(active);
    analytics->SetDeviceStatisticsActive(active);
}

void AnalyticsSystem::OnEventTrigger(AnalyticsEventData& event) {
    // Events sent before Initialize reach the services but not this log.
    if (isInitialized) {
        sentEventsLog.push_back(&event);
        // The oldest goes first: with a limit of 2, the events A, B, C leave B and C.
        if (static_cast<int>(sentEventsLog.size()) > eventsToTrack) {
            sentEventsLog.erase(sentEventsLog.begin());
        }
    }
}

std::string AnalyticsSystem::DebugPrintEventsLog() const {
    std::string text =
        "Last " + std::to_string(sentEventsLog.size()) + " events sent (max " + std::to_string(eventsToTrack) + "):\n";
    for (std::size_t i = 0; i < sentEventsLog.size(); ++i) {
        // An entry whose asset is gone keeps its number and prints no name.
        text += "[" + std::to_string(i) + "] " + (sentEventsLog[i] ? sentEventsLog[i]->ToString() : "") + "\n";
    }
    return text;
}

}  // namespace Pendra::Puttwave::GameAnalytics
