// The events that the game reports, each kind a data asset that knows its name and its labels.
#pragma once

#include <string>
#include <string_view>

#include "core/services/AdvertisementController.h"
#include "core/services/AnalyticsServices.h"
#include "engine/DataAsset.h"

namespace Pendra::Puttwave::GameAnalytics {

// Base of the events. A subclass sets its default name in the constructor, holds its labels as
// settings, and hands finished parameters to Send.
class AnalyticsEventData : public Engine::DataAsset {
public:
    // Events that need more than their settings do nothing here; they have a function with parameters.
    virtual void TriggerEvent() {}
    // The asset's own name, which the events log prints; the services get the IDs below instead.
    const std::string& ToString() const { return Name(); }

    // Subclasses build their lists on this one, so both IDs can be set for each kind of event.
    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"analyticsEventID", &AnalyticsEventData::analyticsEventID},
                                   Field{"attributionEventID", &AnalyticsEventData::attributionEventID});
    }

protected:
    // Only the analytics name gets a default. The attribution ID stays empty until the asset's
    // data sets it.
    explicit AnalyticsEventData(std::string name) : analyticsEventID(std::move(name)) {}

    // How one event is sent. By default attribution comes first, then analytics, a missing
    // attribution ID stops nothing, and the event is logged.
    struct Delivery {
        bool analyticsFirst = false;  // else the attribution service
        bool needsAttributionID = false;
        bool isRecorded = true;
    };
    void Send(const AnalyticsParameters& parameters, Delivery delivery);
    // An overload in place of a default argument: {} could not use Delivery's initial values
    // there, because the outer class is not yet complete. Inside a function body it is.
    void Send(const AnalyticsParameters& parameters) { Send(parameters, {}); }

    // Put before the analytics and the attribution name alike; a subclass that overrides it
    // changes both.
    virtual std::string GroupPrefix() const { return ""; }  // of both names

    std::string analyticsEventID;    // the event's name at the analytics service
    std::string attributionEventID;  // and at the attribution service

private:
    void SendToAnalytics(const AnalyticsParameters& parameters) const;
    void SendToAttribution(const AnalyticsParameters& parameters) const;
};

// Reports how an advertisement ended, with the result as text such as "Skipped". These events are
// kept out of the events log.
class AnalyticsAdsEventData : public AnalyticsEventData {
public:
    AnalyticsAdsEventData() : AnalyticsEventData("Ad") {}
    using AnalyticsEventData::TriggerEvent;
    // Would hide the inherited TriggerEvent() if the using line above did not bring it back. The
    // other classes with such a line need it for the same reason.
    void TriggerEvent(GameAdvertisements::AdvertisementResult adResult);

    static constexpr auto Fields() {
        return FieldsOf<AnalyticsEventData>(Field{"resultLabel", &AnalyticsAdsEventData::resultLabel});
    }

private:
    std::string resultLabel = "Result";
};

// Reports fame as a whole number: 50 reaches analytics as the int 50 and attribution as "50".
class AnalyticsFameRoadEventData : public AnalyticsEventData {
public:
    AnalyticsFameRoadEventData() : AnalyticsEventData("FameRoad-Reward") {}
    using AnalyticsEventData::TriggerEvent;
    void TriggerEvent(int fameAmount);

    static constexpr auto Fields() {
        return FieldsOf<AnalyticsEventData>(Field{"fameLabel", &AnalyticsFameRoadEventData::fameLabel});
    }

private:
    std::string fameLabel = "Fame";
};

// The labels that all steps of the loader share.
class AnalyticsLoaderEventConfigurationData : public Engine::DataAsset {
public:
    static constexpr auto Fields() {
        using Self = AnalyticsLoaderEventConfigurationData;
        return FieldsOf<DataAsset>(Field{"timeLabel", &Self::timeLabel}, Field{"stepIndexLabel", &Self::stepIndexLabel},
                                   Field{"totalTimeLabel", &Self::totalTimeLabel});
    }

    // Public, since the loader events read these labels directly when they build their parameters.
    std::string timeLabel = "loader_time";
    std::string stepIndexLabel = "step_index";
    std::string totalTimeLabel = "total_time";
};

// One step of the loader. With the default labels, step 3 and a duration of 1.5 send loader_time,
// step_index 3 and step_duration 1.5, the last as "1.50" to attribution. Without an attribution ID
// only analytics hears of it.
class AnalyticsLoaderEventData : public AnalyticsEventData {
public:
    AnalyticsLoaderEventData() : AnalyticsEventData("loader") {}
    void TriggerEvent() override;  // with the duration of the last call that had one
    // Stores the duration before it sends, so the call changes the asset and not just the one
    // event.
    void TriggerEvent(float stepDurationInSeconds);

    static constexpr auto Fields() {
        using Self = AnalyticsLoaderEventData;
        return FieldsOf<AnalyticsEventData>(
            Field{"configurationData", &Self::configurationData}, Field{"stepIndexID", &Self::stepIndexID},
            Field{"sendTotalTime", &Self::sendTotalTime}, Field{"stepDurationLabel", &Self::stepDurationLabel},
            Field{"stepDurationInSeconds", &Self::stepDurationInSeconds});
    }

private:
    // Must be set before the first TriggerEvent, which reads the labels through it.
    Ref<AnalyticsLoaderEventConfigurationData> configurationData;
    int stepIndexID = 0;
    // Adds the total time label and its value to the event.
    bool sendTotalTime = false;
    std::string stepDurationLabel = "step_duration";  // empty sends no duration
    // Also a setting, so TriggerEvent() has a value to send before a duration was ever passed.
    float stepDurationInSeconds = 0;
};

// Reports one of two answers under its own label. The Trigger functions store the answer and its
// kind, then share TriggerEvent.
class AnalyticsPrivacyPolicyEventData : public AnalyticsEventData {
public:
    AnalyticsPrivacyPolicyEventData() : AnalyticsEventData("privacy_policy") {}
    void TriggerClickEvent(bool clickedPrivacyPolicy);
    void TriggerAgreementEvent(bool clickedPrivacyPolicyBeforeAgree);
    // Before either was called, this sends the agreement label with 0.
    void TriggerEvent() override;  // the last of these once more

    static constexpr auto Fields() {
        using Self = AnalyticsPrivacyPolicyEventData;
        return FieldsOf<AnalyticsEventData>(Field{"agreementLabel", &Self::agreementLabel},
                                            Field{"clickLabel", &Self::clickLabel});
    }

private:
    std::string agreementLabel = "privacy_agreement", clickLabel = "privacy_click";
    // Kept as int because AnalyticsValue has no bool: true is sent as 1, false as 0. Neither these
    // nor isClick are in Fields, so they are state and not settings.
    int agreement = 0, click = 0;
    bool isClick = false;
};

// Reports a purchase. An offer at 4.99 bought twice sends Price "4.99" and Purchased-Amount "2",
// both as text.
class AnalyticsShopEventData : public AnalyticsEventData {
public:
    AnalyticsShopEventData() : AnalyticsEventData("Shop") {}
    using AnalyticsEventData::TriggerEvent;
    void TriggerEvent(const std::string& offerID, double offerPrice, const std::string& currencyType,
                      int purchasedAmount);

    static constexpr auto Fields() {
        using Self = AnalyticsShopEventData;
        return FieldsOf<AnalyticsEventData>(Field{"idLabel", &Self::idLabel}, Field{"priceLabel", &Self::priceLabel},
                                            Field{"currencyTypeLabel", &Self::currencyTypeLabel},
                                            Field{"purchasedAmountLabel", &Self::purchasedAmountLabel});
    }

private:
    std::string idLabel = "OfferID", priceLabel = "Price", currencyTypeLabel = "Currency-Type",
                purchasedAmountLabel = "Purchased-Amount";
};

class AnalyticsShotEventData : public AnalyticsEventData {
public:
    // Nine values of one type, named here so that a caller cannot easily swap two of them.
    struct Shot {
        // Accuracy, power and curl are texts too, so the caller decides how they are written; both
        // services get them unchanged.
        std::string holeName, spawnPoint, golfer, ball, club, diet, accuracy, power, curl;
    };

    AnalyticsShotEventData() : AnalyticsEventData("Shot") {}
    using AnalyticsEventData::TriggerEvent;
    void TriggerEvent(const Shot& shot);

    static constexpr auto Fields() {
        using Self = AnalyticsShotEventData;
        return FieldsOf<AnalyticsEventData>(
            Field{"holeLabel", &Self::holeLabel}, Field{"spawnPointLabel", &Self::spawnPointLabel},
            Field{"golferLabel", &Self::golferLabel}, Field{"ballLabel", &Self::ballLabel},
            Field{"clubLabel", &Self::clubLabel}, Field{"dietLabel", &Self::dietLabel},
            Field{"accuracyLabel", &Self::accuracyLabel}, Field{"powerLabel", &Self::powerLabel},
            Field{"curlLabel", &Self::curlLabel});
    }

private:
    // Each label belongs to the Shot value of the same name; TriggerEvent pairs them one by one.
    std::string holeLabel = "Hole", spawnPointLabel = "SpawnPoint", golferLabel = "Golfer", ballLabel = "Ball",
                clubLabel = "Club", dietLabel = "Diet", accuracyLabel = "Accuracy", powerLabel = "Power",
                curlLabel = "Curl";
};

// Its name stands before those of the events in it.
class AnalyticsEventGroupData : public Engine::DataAsset {
public:
    const std::string& ToString() const { return Name(); }

    // Adds no settings, since the asset's name is all that a group gives to its events.
    static constexpr auto Fields() { return FieldsOf<DataAsset>(); }
};

// An event without parameters, told apart by its name and its group alone.
class AnalyticsSimpleEventData : public AnalyticsEventData {
public:
    AnalyticsSimpleEventData() : AnalyticsEventData("first_interaction") {}
    // The empty list picks the Send with one parameter, and with it the default delivery.
    void TriggerEvent() override { Send({}); }

    static constexpr auto Fields() {
        return FieldsOf<AnalyticsEventData>(Field{"group", &AnalyticsSimpleEventData::group});
    }

private:
    // A group named Intro turns first_interaction into Intro_first_interaction. Without a group
    // the name stays as it is.
    std::string GroupPrefix() const override { return group ? group->Name() + "_" : ""; }

    Ref<AnalyticsEventGroupData> group;
};

// What all steps of one tutorial share.
class AnalyticsTutorialEventConfigurationData : public Engine::DataAsset {
public:
    static constexpr auto Fields() {
        using Self = AnalyticsTutorialEventConfigurationData;
        return FieldsOf<DataAsset>(Field{"tutorialLabel", &Self::tutorialLabel},
                                   Field{"stepIndexLabel", &Self::stepIndexLabel},
                                   Field{"tutorialID", &Self::tutorialID});
    }

    // Public for the same reason as the loader's labels: the tutorial events read them directly.
    std::string tutorialLabel = "tutorial_id";
    std::string stepIndexLabel = "step_index";
    // A value and not a label: it is what the steps send under tutorialLabel.
    std::string tutorialID = "Onboarding";
};

// One step of a tutorial. By default it sends just tutorial_id "Onboarding"; with includeStepIndex
// the step's number follows.
class AnalyticsTutorialEventData : public AnalyticsEventData {
public:
    AnalyticsTutorialEventData() : AnalyticsEventData("tutorial_step") {}
    void TriggerEvent() override;

    static constexpr auto Fields() {
        using Self = AnalyticsTutorialEventData;
        return FieldsOf<AnalyticsEventData>(Field{"configurationData", &Self::configurationData},
                                            Field{"stepIndexID", &Self::stepIndexID},
                                            Field{"includeStepIndex", &Self::includeStepIndex});
    }

private:
    // Must be set before TriggerEvent, which takes the tutorial's ID and the labels from it.
    Ref<AnalyticsTutorialEventConfigurationData> configurationData;
    int stepIndexID = 0;
    // While false, stepIndexID is not sent, even if it is set.
    bool includeStepIndex = false;
};

// Reports an item's new level: item "Driver" at level 3 sends ItemID "Driver" and Item-Level 3, to
// attribution as "3".
class AnalyticsUpgradeEventData : public AnalyticsEventData {
public:
    AnalyticsUpgradeEventData() : AnalyticsEventData("Upgrade") {}
    using AnalyticsEventData::TriggerEvent;
    void TriggerEvent(const std::string& itemID, int itemLevel);

    static constexpr auto Fields() {
        using Self = AnalyticsUpgradeEventData;
        return FieldsOf<AnalyticsEventData>(Field{"idLabel", &Self::idLabel}, Field{"levelLabel", &Self::levelLabel});
    }

private:
    std::string idLabel = "ItemID", levelLabel = "Item-Level";
};

}  // namespace Pendra::Puttwave::GameAnalytics
