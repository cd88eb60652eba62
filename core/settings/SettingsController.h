// The player's settings of this device.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/scenes/GameSceneData.h"
#include "core/settings/Options.h"
#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::Puttwave::Settings {

// What the settings ask of the account; the account store sets itself up with SetAccount. Without it nothing is linked.
class IAccountLinks {
public:
    virtual ~IAccountLinks() = default;
    // Returns nothing; the outcome arrives through the events below. LinkWithGooglePlay passes
    // true.
    virtual void LinkAccountWithGameService(bool forceSignInInteractivity) = 0;
    virtual void UnlinkAccountFromGameService() = 0;
    // Raised when one of the above has ended.
    Event<> OnLinkAccountSuccess, OnLinkAccountError, OnUnlinkAccountSuccess, OnUnlinkAccountError;
};

// What they ask of the screens: to take no touches while a request runs.
class IScreenBlocker {
public:
    virtual ~IScreenBlocker() = default;
    // Each BeginCallback is answered by one EndCallback when the request succeeds or fails.
    virtual void BeginCallback() = 0;
    virtual void EndCallback() = 0;
};

// Owns the options and gives typed access to them. The settings screen can walk through AllOptions
// or ask for one by its accessor; both lead to the same objects.
class SettingsController : public Pendra::Utilities::SingletonMonoBehaviour<SettingsController> {
public:
    using Callback = std::function<void()>;

    // By which the device keeps the options.
    static constexpr const char* gameCenterOptionName = "settings.gameCenter";
    // Renaming a key leaves the value under the old name unread, so the option starts again from
    // its default.
    static constexpr const char* googlePlayOptionName = "settings.googlePlay";
    static constexpr const char* facebookOptionName = "settings.facebook";
    static constexpr const char* musicOptionName = "settings.music";
    static constexpr const char* soundOptionName = "settings.sound";
    static constexpr const char* languageOptionName = "settings.language";
    static constexpr const char* graphicsOptionName = "settings.graphics";
    static constexpr const char* performanceOptionName = "settings.performance";

    // Static, so the account and the screens can be set before any controller exists and stay set
    // when one is replaced. Either may be absent, and the switch checks for that.
    static void SetAccount(Ref<IAccountLinks> links) { account = links; }
    static void SetScreens(Ref<IScreenBlocker> blocker) { screens = blocker; }

    void Initialize();  // when the component starts
    // Loads each option at most once; a second call changes nothing.
    void InitializeAllOptions();
    // Goes through SetCurrentValue, so the defaults are also applied, and stored where the option
    // stores anything. Options that the player may not change are reset too.
    void ResetAllOptions();
    // In the order in which Initialize adds them, with the inactive ones among them; a screen has
    // to check IsActive itself.
    const std::vector<std::unique_ptr<SettingsOption>>& AllOptions() const { return options; }

    // These accessors follow pointers that are null until Initialize has run, so they must not be
    // called before the component has started.
    Options::ToggleOption& GameCenterOption() const { return *gameCenterOption; }
    Options::ToggleOption& GooglePlayOption() const { return *googlePlayOption; }
    Options::ToggleOption& FacebookOption() const { return *facebookOption; }
    Options::MusicOption& MusicOption() const { return *musicOption; }
    Options::SoundOption& SoundOption() const { return *soundOption; }
    Options::EmptyOption& LanguageOption() const { return *languageOption; }
    Options::GraphicsOption& GraphicsOption() const { return *graphicsOption; }
    Options::PerformanceOption& PerformanceOption() const { return *performanceOption; }

    // The link options are made anew on each call from settingsData, which must be set. They are
    // not in AllOptions, as they hold no value to store or reset.
    Options::LinkOption PolicyOption() const { return {"Privacy Policy", settingsData->privacyPolicyLink}; }
    Options::LinkOption ServiceOption() const { return {"Terms Of Service", settingsData->termsOfServiceLink}; }
    Options::LinkOption ContactOption() const { return {"Contact", settingsData->contactLink}; }
    Options::LinkOption HelpOption() const { return {"Help", settingsData->helpLink}; }

    // Acts on the performance choice as last applied. The end of a match has to be reported as
    // well, or the match's frame rate stays in force.
    void ApplyPerformanceSettingsForMatchStart() { performanceOption->ApplyPerformanceSettingsForMatchStart(); }
    void ApplyPerformanceSettingsForMatchEnd() { performanceOption->ApplyPerformanceSettingsForMatchEnd(); }

    // The switch of the settings screen. The option itself changes when the account tells that it is linked.
    void GooglePlayToggle_OnValueChanged(bool state);
    void GameCenterToggle_OnValueChanged(bool /*state*/) {}
    void FacebookToggle_OnValueChanged(bool /*state*/) {}
    // Needs an account to have been set, which the switch checks before it calls. Either callback
    // may be empty; the one that matches the outcome runs once.
    void LinkWithGooglePlay(Callback onSuccess, Callback onError);
    void UnlinkFromGooglePlay(Callback onSuccess, Callback onError);

    // Starts the game again from its first scene.
    void ReloadWholeGame() { entrypointSceneData->Load(Engine::LoadMode::Single); }

    // Adds this class's two references to the fields of the base, so automaticallyAssignAsInstance
    // can be set on a controller as well.
    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(Field{"settingsData", &SettingsController::settingsData},
                                                Field{"entrypointSceneData", &SettingsController::entrypointSceneData});
    }

private:
    // The base keeps Awake for itself and sets the instance there, so the instance is known before
    // the options are made.
    void Start() override { Initialize(); }

    template <class Option, class... Arguments>
    Option* Add(Arguments&&... arguments);
    // Takes the two events by reference and keeps those references in the handlers, so the events
    // must live as long as the handlers do.
    void HearOnce(Event<>& success, Event<>& error, Callback onSuccess, Callback onError);

    static inline Ref<IAccountLinks> account;
    static inline Ref<IScreenBlocker> screens;

    Ref<SettingsData> settingsData;
    Ref<Pendra::Scenes::GameSceneData> entrypointSceneData;

    // The only owner of the options; the typed pointers below refer into it and are set again
    // whenever Initialize refills it.
    std::vector<std::unique_ptr<SettingsOption>> options;
    Options::ToggleOption *gameCenterOption = nullptr, *googlePlayOption = nullptr, *facebookOption = nullptr;
    Options::MusicOption* musicOption = nullptr;
    Options::SoundOption* soundOption = nullptr;
    Options::EmptyOption* languageOption = nullptr;
    Options::GraphicsOption* graphicsOption = nullptr;
    Options::PerformanceOption* performanceOption = nullptr;
};

}  // namespace Pendra::Puttwave::Settings
