/*
 * Builds the options in a fixed order and carries the Google Play switch to the account. A request
 * goes out only after its two handlers are registered; whichever event comes first removes both
 * and runs its own callback, which lets the screens go again. Initialize must have run before the
 * switch is used, since the switch is compared with the option's value.
 */
#include "core/settings/SettingsController.h"

namespace Pendra::Puttwave::Settings {

template <class Option, class... Arguments>
Option* SettingsController::Add(Arguments&&... arguments) {
    auto option = std::make_unique<Option>(std::forward<Arguments>(arguments)...);
    Option* added = option.get();
    // Only the unique_ptr moves, here and when the vector grows, so the returned pointer stays
    // valid.
    options.push_back(std::move(option));
    return added;
}

void SettingsController::Initialize() {
    // Destroys the options of an earlier call; references taken from them are no longer valid.
    options.clear();
    // Each option clamps this to its own list: 2 stays 2 among three graphics presets but becomes
    // 1 among two performance presets.
    const int preset = settingsData->defaultPresetIndex;
    gameCenterOption = Add<Options::ToggleOption>(gameCenterOptionName, false, false);
    googlePlayOption = Add<Options::ToggleOption>(googlePlayOptionName, true, false);
    facebookOption = Add<Options::ToggleOption>(facebookOptionName, false, false);
    musicOption = Add<Options::MusicOption>(musicOptionName, true, true);
    soundOption = Add<Options::SoundOption>(soundOptionName, true, true);
    languageOption = Add<Options::EmptyOption>(languageOptionName, false, "English");
    graphicsOption = Add<Options::GraphicsOption>(graphicsOptionName, true, preset, settingsData->graphicsPresets);
    performanceOption =
        Add<Options::PerformanceOption>(performanceOptionName, true, preset, settingsData->performancePresets);
    // Music and sound were loaded by their constructors and skip this; the others load and apply
    // their values now.
    InitializeAllOptions();
}

void SettingsController::InitializeAllOptions() {
    for (const auto& option : options) {
        option->InitializeSettings();
    }
}

void SettingsController::ResetAllOptions() {
    for (const auto& option : options) {
        option->ResetSettings();
    }
}

void SettingsController::GooglePlayToggle_OnValueChanged(bool state) {
    // A switch set to the value that the option already has sends no request.
    if (!account || state == googlePlayOption->CurrentValue()) {
        return;
    }
    // Blocks before the request is made, so that an event raised during the request itself finds
    // the block already begun.
    if (screens) {
        screens->BeginCallback();
    }
    const auto end = [] {
        if (screens) {
            screens->EndCallback();
        }
    };
    if (state) {
        LinkWithGooglePlay(end, end);
    } else {
        UnlinkFromGooglePlay(end, end);
    }
}

void SettingsController::LinkWithGooglePlay(Callback onSuccess, Callback onError) {
    HearOnce(account->OnLinkAccountSuccess, account->OnLinkAccountError, std::move(onSuccess), std::move(onError));
    account->LinkAccountWithGameService(true);
}

void SettingsController::UnlinkFromGooglePlay(Callback onSuccess, Callback onError) {
    HearOnce(account->OnUnlinkAccountSuccess, account->OnUnlinkAccountError, std::move(onSuccess), std::move(onError));
    account->UnlinkAccountFromGameService();
}

// The events outlive this component when the game reloads; its handlers go with it.
void SettingsController::HearOnce(Event<>& success, Event<>& error, Callback onSuccess, Callback onError) {
    // Each handler needs both handles, which are known only after both have been added; the shared
    // pair lets them be read later.
    const auto handles = std::make_shared<std::pair<EventHandle, EventHandle>>();
    const auto handler = [&success, &error, handles](Callback callback) {
        return [&success, &error, handles, callback = std::move(callback)] {
            // Both handlers go before the callback runs, so an event that follows cannot run the
            // other callback for the same request.
            success.Remove(handles->first);
            error.Remove(handles->second);
            if (callback) {
                callback();
            }
        };
    };
    handles->first = success.Add(this, handler(std::move(onSuccess)));
    handles->second = error.Add(this, handler(std::move(onError)));
}

}  // namespace Pendra::Puttwave::Settings
