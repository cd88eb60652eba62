// One setting that the player may change. The device keeps it under its name, and it takes effect whenever it is set.
#pragma once

#include <optional>
#include <string>

#include "engine/Preferences.h"

namespace Pendra::Puttwave::Settings {

class SettingsOption {
public:
    SettingsOption(std::string name, bool isActive) : name(std::move(name)), isActive(isActive) {}
    virtual ~SettingsOption() = default;
    SettingsOption(const SettingsOption&) = delete;

    const std::string& Name() const { return name; }
    bool IsActive() const { return isActive; }  // whether the player may change it

    virtual void InitializeSettings() = 0;  // takes the value that the device kept, once
    virtual void ApplySettings() = 0;       // stores the value and lets it take effect
    virtual void ResetSettings() = 0;
    virtual void SwitchSettings() = 0;  // goes on to the next value

private:
    std::string name;
    bool isActive;
};

template <class T>
class SettingsOptionOf : public SettingsOption {
public:
    SettingsOptionOf(std::string name, bool isActive, T defaultValue)
        : SettingsOption(std::move(name), isActive), defaultValue(std::move(defaultValue)) {}

    void InitializeSettings() override {
        if (!initialized) {
            initialized = true;
            SetCurrentValue(LoadSettings());
        }
    }
    void ApplySettings() override { Engine::Preferences::SetText(Name(), SerializeValue(CurrentValue())); }
    void ResetSettings() override { SetCurrentValue(DefaultValue()); }

    virtual const T& DefaultValue() const { return defaultValue; }
    virtual const T& CurrentValue() {
        InitializeSettings();
        return currentValue;
    }
    virtual void SetCurrentValue(T value) {
        initialized = true;
        currentValue = std::move(value);
        ApplySettings();
    }

protected:
    // The default also stands for a text that makes no sense.
    virtual T LoadSettings() const {
        return DeserializeValue(Engine::Preferences::GetText(Name())).value_or(DefaultValue());
    }
    virtual std::string SerializeValue(const T& value) const = 0;
    virtual std::optional<T> DeserializeValue(const std::string& text) const = 0;

private:
    T defaultValue;
    T currentValue{};
    bool initialized = false;
};

}  // namespace Pendra::Puttwave::Settings
