// The game's single door to the service that shows advertisements.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/Enums.h"
#include "base/Event.h"
#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::GameAdvertisements {

enum class AdvertisementType : std::int32_t { Static, Video, Rewarded };

enum class AdvertisementResult : std::int32_t { Failed, Skipped, Finished };
constexpr auto NamesOf(AdvertisementResult) {
    return EnumNames(AdvertisementResult::Failed, "Failed", "Skipped", "Finished");
}

// What an advertisement service tells.
class IAdvertisementListener {
public:
    virtual ~IAdvertisementListener() = default;
    virtual void OnAdvertisementReady(const std::string& /*placement*/) {}
    virtual void OnAdvertisementStarted(const std::string& /*placement*/) {}
    virtual void OnAdvertisementError(const std::string& /*message*/) {}
    virtual void OnAdvertisementEnded(const std::string& placement, AdvertisementResult result) = 0;
};

// A device's own service. This one stands for a device that has none.
class AdvertisementService {
public:
    virtual ~AdvertisementService() = default;
    virtual void AddListener(Ref<IAdvertisementListener> /*listener*/) {}
    virtual bool IsInitialized() const { return false; }
    virtual void Initialize(const std::string& /*gameID*/, bool /*testMode*/) {}
    // An empty placement is the default one.
    virtual bool IsReady(const std::string& /*placement*/) const { return false; }
    virtual void Show(const std::string& /*placement*/) {}
};

class AdvertisementController : public Utilities::SingletonMonoBehaviour<AdvertisementController>,
                                public IAdvertisementListener {
public:
    // To be called before the game starts, on a device that has a service. It must outlive the game.
    static void SetService(AdvertisementService& deviceService) { service = &deviceService; }

    void Initialize();  // also when the component starts
    bool IsInitialized() const { return isInitialized; }

    // The callback hears once how it ended; Failed also means that there was nothing to show.
    void ShowAdvertisement(AdvertisementType type, std::function<void(AdvertisementResult)> callback);
    // Of the advertisement that is being shown.
    Event<AdvertisementResult> OnAdvertisementFinished;

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(Field{"testMode", &AdvertisementController::testMode},
                                                Field{"gameID", &AdvertisementController::gameID});
    }

private:
    void Start() override { Initialize(); }
    void OnAdvertisementEnded(const std::string& placement, AdvertisementResult result) override;

    static AdvertisementService none;
    static AdvertisementService* service;

    bool testMode = false;
    std::string gameID = "8152648";  // the game's name at the service
    bool isInitialized = false;
};

}  // namespace Pendra::GameAdvertisements
