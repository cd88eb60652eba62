// The kinds of settings.
#pragma once

#include <algorithm>
#include <vector>

#include "core/settings/SettingsData.h"
#include "core/settings/SettingsOption.h"

namespace Pendra::Puttwave::Settings::Options {

// A setting of two values, kept as the text True or False; reading ignores the case.
class ToggleOption : public SettingsOptionOf<bool> {
public:
    using SettingsOptionOf::SettingsOptionOf;
    void SwitchSettings() override { SetCurrentValue(!CurrentValue()); }

protected:
    std::string SerializeValue(const bool& value) const override { return value ? "True" : "False"; }
    std::optional<bool> DeserializeValue(const std::string& text) const override;
};

// These two mute their channels as soon as they are made.
class SoundOption final : public ToggleOption {
public:
    // Loads, stores and applies its value at once, so a later InitializeSettings does nothing. If
    // there is no AudioSystem at that moment, the value is stored but no channel is told.
    SoundOption(std::string name, bool isActive, bool defaultValue);
    void ApplySettings() override;
};
class MusicOption final : public ToggleOption {
public:
    MusicOption(std::string name, bool isActive, bool defaultValue);
    void ApplySettings() override;
};

// Always has its default and is never stored.
class EmptyOption final : public SettingsOptionOf<std::string> {
public:
    using SettingsOptionOf::SettingsOptionOf;
    // The base class writes to the device only in ApplySettings, so this empty body keeps
    // SetCurrentValue from storing anything.
    void ApplySettings() override {}
    void SwitchSettings() override {}

protected:
    std::string LoadSettings() const override { return DefaultValue(); }
    std::string SerializeValue(const std::string& value) const override { return value; }
    std::optional<std::string> DeserializeValue(const std::string& text) const override { return text; }
};

// Accepts a text that is one whole decimal int and gives nullopt for anything else, an empty text
// included. Whether a preset has that index is not checked here.
std::optional<int> ParseIndex(const std::string& text);

// The index of one of several presets; one outside them is taken as the nearest.
template <class Preset>
class PresetOption : public SettingsOptionOf<int> {
public:
    using Presets = std::vector<Ref<Preset>>;

    // The base is built before the member, so the clamp still reads the parameter before it is
    // moved from.
    PresetOption(std::string name, bool isActive, int defaultValue, Presets presets)
        : SettingsOptionOf(std::move(name), isActive, Clamp(defaultValue, presets)), presets(std::move(presets)) {}

    int PresetsCount() const { return static_cast<int>(presets.size()); }
    // Throws std::out_of_range for an index without a preset, which with an empty list means every
    // index.
    const Ref<Preset>& GetPreset(int index) const { return presets.at(static_cast<std::size_t>(index)); }
    // Not const, because CurrentValue may have to load the setting on its first use.
    const Ref<Preset>& GetPreset() { return GetPreset(CurrentValue()); }
    std::string CurrentPresetName() { return GetPreset()->presetName; }

    // Three presets go 0, 1, 2, 0. With none, the 1 asked for here is clamped back to 0.
    void SwitchSettings() override { SetCurrentValue(CurrentValue() + 1 == PresetsCount() ? 0 : CurrentValue() + 1); }
    // Loaded, reset and switched values all pass through here, so a stored 7 with two presets
    // becomes 1 and is stored again as 1.
    void SetCurrentValue(int value) override { SettingsOptionOf::SetCurrentValue(Clamp(value, presets)); }

protected:
    std::string SerializeValue(const int& value) const override { return std::to_string(value); }
    std::optional<int> DeserializeValue(const std::string& text) const override { return ParseIndex(text); }

private:
    static int Clamp(int value, const Presets& presets) {
        // The lower bound is applied last: an empty list makes the upper bound -1, and the result
        // is then raised to 0.
        return std::max(0, std::min(value, static_cast<int>(presets.size()) - 1));
    }

    Presets presets;
};
class GraphicsOption final : public PresetOption<GraphicsPreset> {
public:
    using PresetOption::PresetOption;
    void ApplySettings() override;  // sets the quality of the picture
};

class PerformanceOption final : public PresetOption<PerformancePreset> {
public:
    static constexpr int defaultFrameRate = -1;  // the device's own
    static constexpr int inMatchTargetFrameRate = 60;

    using PresetOption::PresetOption;
    void ApplySettings() override;

    PerformanceOptionType SelectedOption() const { return selectedOption; }
    // Only a match is worth the highest frame rate.
    void ApplyPerformanceSettingsForMatchStart() const;
    void ApplyPerformanceSettingsForMatchEnd() const;

private:
    // Copied from the preset whenever the option is applied, so the const match methods need not
    // call the non-const CurrentValue. It stays Normal while there are no presets.
    PerformanceOptionType selectedOption = PerformanceOptionType::Normal;
};

// A page that opens in the device's browser.
class LinkOption {
public:
    LinkOption(std::string name, std::string link) : name(std::move(name)), link(std::move(link)) {}

    // Name and Link refer into this object, so a reference taken from a temporary LinkOption ends
    // with it.
    const std::string& Name() const { return name; }
    const std::string& Link() const { return link; }
    void OpenLink() const;

private:
    std::string name, link;
};

}  // namespace Pendra::Puttwave::Settings::Options
