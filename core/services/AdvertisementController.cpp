/*
 * Shows one advertisement at a time through a replaceable service and passes its end to the
 * caller's callback. Initialize must have run first; until then, or when the service has nothing
 * ready, the callback hears Failed at once.
 */
#include "core/services/AdvertisementController.h"

#include <optional>

namespace Pendra::GameAdvertisements {
namespace {

// A number outside the enum gives nullopt, which ShowAdvertisement answers with Failed.
std::optional<std::string> PlacementOf(AdvertisementType type) {
    switch (type) {
        case AdvertisementType::Static:
            return "";
        case AdvertisementType::Video:
            return "video";
        case AdvertisementType::Rewarded:
            return "rewardedVideo";
    }
    return std::nullopt;
}

}  // namespace

AdvertisementService AdvertisementController::none;
AdvertisementService* AdvertisementController::service = &none;

void AdvertisementController::Initialize() {
    if (isInitialized) {
        return;
    }
    // Listening begins before the service is initialized, so that nothing it tells during that
    // call is missed.
    service->AddListener(this);
    if (!service->IsInitialized()) {
        service->Initialize(gameID, testMode);
    }
    isInitialized = true;
}

void AdvertisementController::ShowAdvertisement(AdvertisementType type,
                                                std::function<void(AdvertisementResult)> callback) {
    const auto placement = PlacementOf(type);
    if (!isInitialized || !placement || !service->IsReady(*placement)) {
        if (callback) {
            callback(AdvertisementResult::Failed);
        }
        return;
    }
    // Drops a callback left from an advertisement whose end was never told; otherwise it would
    // hear this one's result.
    OnAdvertisementFinished.Clear();
    if (callback) {
        OnAdvertisementFinished.Add(std::move(callback));
    }
    service->Show(*placement);  // which may end at once
}

// A service that tells of the end twice must not earn the player two rewards.
void AdvertisementController::OnAdvertisementEnded(const std::string& /*placement*/, AdvertisementResult result) {
    OnAdvertisementFinished.RaiseOnce(result);
}

}  // namespace Pendra::GameAdvertisements
