/*
 * Turns stored texts back into values and makes the chosen settings felt in the game. Each
 * ApplySettings here first lets its base class store the value, then hands it to an audio channel
 * or the picture quality, or keeps it for the next match. A text that cannot be read gives
 * nullopt, and the base loader puts the default in its place.
 */
#include "core/settings/Options.h"

#include <charconv>

#include "core/audio/AudioSystem.h"
#include "engine/input/Device.h"
#include "engine/rendering/Quality.h"

namespace Pendra::Puttwave::Settings::Options {

using Pendra::Audio::AudioSystem;

std::optional<bool> ToggleOption::DeserializeValue(const std::string& text) const {
    if (EqualIgnoringCase(text, "True")) {
        return true;
    }
    return EqualIgnoringCase(text, "False") ? std::optional(false) : std::nullopt;
}

SoundOption::SoundOption(std::string name, bool isActive, bool defaultValue)
    : ToggleOption(std::move(name), isActive, defaultValue) {
    // Called here and not in ToggleOption, during whose constructor the call would reach only
    // ToggleOption::ApplySettings and leave the channel alone.
    InitializeSettings();
}

void SoundOption::ApplySettings() {
    ToggleOption::ApplySettings();
    if (const auto audio = AudioSystem::Instance()) {
        audio->Sound().SetIsMuted(!CurrentValue());
    }
}

MusicOption::MusicOption(std::string name, bool isActive, bool defaultValue)
    : ToggleOption(std::move(name), isActive, defaultValue) {
    InitializeSettings();
}

void MusicOption::ApplySettings() {
    ToggleOption::ApplySettings();
    if (const auto audio = AudioSystem::Instance()) {
        audio->Music().SetIsMuted(!CurrentValue());
    }
}

std::optional<int> ParseIndex(const std::string& text) {
    int index = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), index);
    // Both checks are needed: "7x" parses as 7 but ends early, and a number too large for int
    // reports an error. "-1" passes and is clamped later by PresetOption.
    return error == std::errc() && end == text.data() + text.size() ? std::optional(index) : std::nullopt;
}

void GraphicsOption::ApplySettings() {
    PresetOption::ApplySettings();
    // With no presets the index is still 0, and GetPreset would throw.
    if (PresetsCount() > 0) {
        Engine::Quality::SetLevel(GetPreset()->qualityLevelIndex);
    }
}

void PerformanceOption::ApplySettings() {
    PresetOption::ApplySettings();
    if (PresetsCount() > 0) {
        // Only remembered: a change during a match leaves the frame rate as it is until the next
        // match starts.
        selectedOption = GetPreset()->performanceSetting;
    }
}

void PerformanceOption::ApplyPerformanceSettingsForMatchStart() const {
    const bool isHigh = selectedOption == PerformanceOptionType::High;
    Engine::Quality::SetTargetFrameRate(isHigh ? inMatchTargetFrameRate : defaultFrameRate);
}

void PerformanceOption::ApplyPerformanceSettingsForMatchEnd() const {
    Engine::Quality::SetTargetFrameRate(defaultFrameRate);
}

void LinkOption::OpenLink() const {
    Engine::Device::OpenAddress(link);
}

}  // namespace Pendra::Puttwave::Settings::Options
