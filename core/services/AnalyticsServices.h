// The two outside services that hear what players do. These classes stand for a device that has none: what is sent to
// them is dropped.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "base/Enums.h"

namespace Pendra::Puttwave::GameAnalytics {

using AnalyticsValue = std::variant<std::string, int, float>;
using AnalyticsParameters = std::vector<std::pair<std::string, AnalyticsValue>>;  // labels and values

// Counts events by name.
class AnalyticsService {
public:
    virtual ~AnalyticsService() = default;
    virtual void SendEvent(const std::string& /*name*/, const AnalyticsParameters& /*parameters*/) {}
    virtual void SetActive(bool /*active*/) {}
    virtual void SetDeviceStatisticsActive(bool /*active*/) {}
};

enum class AttributionLogLevel : std::uint8_t { Verbose, Debug, Info, Warning, Error };
constexpr auto NamesOf(AttributionLogLevel) {
    return EnumNames(AttributionLogLevel::Verbose, "Verbose", "Debug", "Info", "Warning", "Error");
}

// Finds out which advertisement a player came from.
class AttributionService {
public:
    struct Configuration {
        std::string appToken;
        bool isProduction = false;  // else its sandbox
        AttributionLogLevel logLevel = AttributionLogLevel::Info;
        bool sendInBackground = false, eventBuffering = false, launchDeferredDeeplink = true;
    };
    using TextParameters = std::vector<std::pair<std::string, std::string>>;

    virtual ~AttributionService() = default;
    virtual void Start(const Configuration& /*configuration*/) {}
    virtual void TrackEvent(const std::string& /*eventID*/, const TextParameters& /*parameters*/) {}
};

}  // namespace Pendra::Puttwave::GameAnalytics
