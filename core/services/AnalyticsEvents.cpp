/*
 * Turns game happenings into labelled values and sends them to the analytics and the attribution
 * service. Each TriggerEvent builds its parameters and calls Send, where a Delivery decides the
 * order, whether a missing attribution ID skips that service, and whether the event enters the
 * AnalyticsSystem's log. The analytics service gets typed values, the attribution service gets the
 * same ones as text.
 */
#include "core/services/AnalyticsEvents.h"

#include <charconv>
#include <cstdio>

#include "core/services/AnalyticsSystem.h"
#include "core/time/TimeSystem.h"

namespace Pendra::Puttwave::GameAnalytics {
namespace {

// Whole numbers stay as they are and floats get two decimals: 7 becomes "7", 12.5f becomes
// "12.50".
std::string ToText(const AnalyticsValue& value) {
    if (const auto* number = std::get_if<int>(&value)) {
        return std::to_string(*number);
    }
    if (const auto* number = std::get_if<float>(&value)) {
        // The largest float has 39 digits before the point, so sign, decimals and end mark fit as
        // well.
        char text[64];
        std::snprintf(text, sizeof text, "%.2f", static_cast<double>(*number));
        return text;
    }
    return std::get<std::string>(value);
}

// The shortest digits that mean the price, such as 4.99.
std::string PriceToText(double price) {
    // Without an exponent the largest double takes 309 digits, which fit here.
    char text[400];
    const auto end = std::to_chars(text, text + sizeof text, price, std::chars_format::fixed).ptr;
    return {text, end};
}

float RealtimeSinceStartup() {
    return static_cast<float>(Time::TimeSystem::RealtimeSinceStartup());
}

}  // namespace

// --- Sending

void AnalyticsEventData::Send(const AnalyticsParameters& parameters, Delivery delivery) {
    if (delivery.analyticsFirst) {
        SendToAnalytics(parameters);
    }
    // An event that needs an ID and has none goes to analytics alone; the others are sent here
    // even without one.
    if (!delivery.needsAttributionID || !attributionEventID.empty()) {
        SendToAttribution(parameters);
    }
    if (!delivery.analyticsFirst) {
        SendToAnalytics(parameters);
    }
    // Sending works without an AnalyticsSystem in the game; only the log needs one.
    if (const auto system = AnalyticsSystem::Instance(); system && delivery.isRecorded) {
        system->OnEventTrigger(*this);
    }
}

void AnalyticsEventData::SendToAnalytics(const AnalyticsParameters& parameters) const {
    AnalyticsSystem::Analytics().SendEvent(GroupPrefix() + analyticsEventID, parameters);
}

void AnalyticsEventData::SendToAttribution(const AnalyticsParameters& parameters) const {
    AttributionService::TextParameters texts;
    for (const auto& [label, value] : parameters) {
        texts.emplace_back(label, ToText(value));
    }
    AnalyticsSystem::Attribution().TrackEvent(GroupPrefix() + attributionEventID, texts);
}

// --- The events

void AnalyticsAdsEventData::TriggerEvent(GameAdvertisements::AdvertisementResult adResult) {
    Send({{resultLabel, TextOf(adResult)}}, {.isRecorded = false});
}

void AnalyticsFameRoadEventData::TriggerEvent(int fameAmount) {
    Send({{fameLabel, fameAmount}});
}

void AnalyticsLoaderEventData::TriggerEvent() {
    AnalyticsParameters parameters{{configurationData->timeLabel, RealtimeSinceStartup()},
                                   {configurationData->stepIndexLabel, stepIndexID}};
    if (sendTotalTime) {
        parameters.emplace_back(configurationData->totalTimeLabel, RealtimeSinceStartup());
    }
    if (!stepDurationLabel.empty()) {
        parameters.emplace_back(stepDurationLabel, stepDurationInSeconds);
    }
    Send(parameters, {.analyticsFirst = true, .needsAttributionID = true});
}

void AnalyticsLoaderEventData::TriggerEvent(float durationInSeconds) {
    // Stored, so that a later TriggerEvent without a duration sends this one again.
    stepDurationInSeconds = durationInSeconds;
    TriggerEvent();
}

void AnalyticsPrivacyPolicyEventData::TriggerClickEvent(bool clickedPrivacyPolicy) {
    // Selects which of the two answers TriggerEvent sends, now and when it is called again.
    isClick = true;
    click = clickedPrivacyPolicy;
    TriggerEvent();
}

void AnalyticsPrivacyPolicyEventData::TriggerAgreementEvent(bool clickedPrivacyPolicyBeforeAgree) {
    isClick = false;
    agreement = clickedPrivacyPolicyBeforeAgree;
    TriggerEvent();
}

void AnalyticsPrivacyPolicyEventData::TriggerEvent() {
    // The pair holds copies, and the const reference keeps it alive until Send has returned.
    const auto& [label, value] = isClick ? std::pair(clickLabel, click) : std::pair(agreementLabel, agreement);
    Send({{label, value}}, {.analyticsFirst = true, .needsAttributionID = true});
}

void AnalyticsShopEventData::TriggerEvent(const std::string& offerID, double offerPrice,
                                          const std::string& currencyType, int purchasedAmount) {
    // Price and amount go out as text to both services. As a float, the price would be cut to two
    // decimals for attribution.
    Send({{idLabel, offerID},
          {priceLabel, PriceToText(offerPrice)},
          {currencyTypeLabel, currencyType},
          {purchasedAmountLabel, std::to_string(purchasedAmount)}});
}

void AnalyticsShotEventData::TriggerEvent(const Shot& shot) {
    Send({{holeLabel, shot.holeName},
          {spawnPointLabel, shot.spawnPoint},
          {golferLabel, shot.golfer},
          {ballLabel, shot.ball},
          {clubLabel, shot.club},
          {dietLabel, shot.diet},
          {accuracyLabel, shot.accuracy},
          {powerLabel, shot.power},
          {curlLabel, shot.curl}});
}

void AnalyticsTutorialEventData::TriggerEvent() {
    AnalyticsParameters parameters{{configurationData->tutorialLabel, configurationData->tutorialID}};
    if (includeStepIndex) {
        parameters.emplace_back(configurationData->stepIndexLabel, stepIndexID);
    }
    // Unlike the loader's steps, these reach the attribution service even without an ID there.
    Send(parameters, {.analyticsFirst = true});
}

void AnalyticsUpgradeEventData::TriggerEvent(const std::string& itemID, int itemLevel) {
    Send({{idLabel, itemID}, {levelLabel, itemLevel}});
}

}  // namespace Pendra::Puttwave::GameAnalytics
