// What the settings offer.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Enums.h"
#include "engine/DataAsset.h"

namespace Pendra::Puttwave::Settings {

// One choice of picture quality: the name it goes by and the engine's quality level it selects.
class GraphicsPreset : public Engine::DataAsset {
public:
    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"presetName", &GraphicsPreset::presetName},
                                   Field{"qualityLevelIndex", &GraphicsPreset::qualityLevelIndex});
    }

    std::string presetName;
    // Not the preset's place in the list. The device stores that place, so reordering the list
    // changes what an already stored index selects.
    int qualityLevelIndex = 0;
};

enum class PerformanceOptionType : std::int32_t { Normal, High };
// The parameter only picks the overload by its type. The names follow the order of the values from
// Normal on, so a new value needs its name in the same place.
constexpr auto NamesOf(PerformanceOptionType) {
    return EnumNames(PerformanceOptionType::Normal, "Normal", "High");
}

class PerformancePreset : public Engine::DataAsset {
public:
    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"presetName", &PerformancePreset::presetName},
                                   Field{"performanceSetting", &PerformancePreset::performanceSetting});
    }

    std::string presetName;
    // High raises the target frame rate during a match only; with Normal a match runs at the
    // default rate.
    PerformanceOptionType performanceSetting = PerformanceOptionType::Normal;
};

// Read by the controller when it builds the options. Each option gets its own copy of the list of
// references, so a preset added here later is not seen until Initialize runs again.
class SettingsData : public Engine::DataAsset {
public:
    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"defaultPresetIndex", &SettingsData::defaultPresetIndex},
                                   Field{"graphicsPresets", &SettingsData::graphicsPresets},
                                   Field{"performancePresets", &SettingsData::performancePresets},
                                   Field{"privacyPolicyLink", &SettingsData::privacyPolicyLink},
                                   Field{"termsOfServiceLink", &SettingsData::termsOfServiceLink},
                                   Field{"contactLink", &SettingsData::contactLink},
                                   Field{"helpLink", &SettingsData::helpLink});
    }

    // May lie beyond the end of either list, as each option clamps it.
    int defaultPresetIndex = 0;  // of both kinds
    std::vector<Ref<GraphicsPreset>> graphicsPresets;
    std::vector<Ref<PerformancePreset>> performancePresets;
    // These links stand unless the data sets others under the names given in Fields.
    std::string privacyPolicyLink = "https://puttwave.example/putt-wave-privacy-policy/";
    std::string termsOfServiceLink = "https://puttwave.example/terms-of-service/";
    std::string contactLink = "https://puttwave.example/contact/";
    std::string helpLink = "https://puttwave.example/help/";
};

}  // namespace Pendra::Puttwave::Settings
