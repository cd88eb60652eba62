#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/audio/AudioSystem.h"
#include "core/settings/SettingsController.h"
#include "core/singletons/TestSystems.h"
#include "engine/Content.h"
#include "engine/PersistentFolder.h"
#include "engine/input/Device.h"
#include "engine/rendering/Quality.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Puttwave::Settings {
namespace {

using Engine::Preferences;
using Engine::Quality;
using Pendra::Utilities::AddPrepared;
using Pendra::Utilities::AddSystem;
using Pendra::Utilities::SetField;
using testing::ElementsAre;

// Records the requests and raises no event, so that each test decides when and how a request ends.
struct ScriptedAccount : Referable, IAccountLinks {
    void LinkAccountWithGameService(bool force) override { requests.push_back(force ? "link, may ask" : "link"); }
    void UnlinkAccountFromGameService() override { requests.push_back("unlink"); }
    std::vector<std::string> requests;
};
// Begins less ends: 0 means the screens are free, and a second end for one begin would show as -1.
struct CountingScreens : Referable, IScreenBlocker {
    void BeginCallback() override { ++blocks; }
    void EndCallback() override { --blocks; }
    int blocks = 0;
};

struct SettingsTest : testing::Test {
    SettingsTest() {
        // Must come before Start, which already reads and writes the preferences.
        Engine::PersistentFolder::Move(folder.Path());
        for (int i = 0; i < 3; ++i) {
            graphics[i].presetName = std::to_string(i);
            // The level equals the index and the name, so a test can tell the chosen preset from
            // any of the three.
            graphics[i].qualityLevelIndex = i;
            data.graphicsPresets.push_back(&graphics[i]);
        }
        fast.performanceSetting = PerformanceOptionType::High;
        data.performancePresets = {&slow, &fast};
        // The last of three graphics presets, but past the end of the two performance presets,
        // where it is clamped to 1, the fast one.
        data.defaultPresetIndex = 2;
        // The account and the screens are static in the controller, so each test has to replace
        // those of the test before.
        SettingsController::SetAccount(&account);
        SettingsController::SetScreens(&screens);
        Start();
    }
    // Adds new systems, which become the instances in place of any earlier ones, and points the
    // fixture's references at them. Audio comes first because the music and sound options look for
    // AudioSystem while they are made.
    void Start() {
        sound = &AddPrepared<Pendra::Audio::AudioSoundSystem>(scene, [](auto&) {});
        music = &AddPrepared<Pendra::Audio::AudioMusicSystem>(scene, [](auto&) {});
        AddSystem<Pendra::Audio::AudioSystem>(scene, [&](auto& system) {
            SetField(system, "sound", sound);
            SetField(system, "music", music);
        });
        settings =
            &AddSystem<SettingsController>(scene, [&](auto& system) { SetField(system, "settingsData", &data); });
        // The controller's Start runs in this frame; before it the option accessors have nothing
        // to refer to.
        scene.PlayFrame();
    }

    Engine::TestFolder folder;
    Engine::TestScene scene;
    GraphicsPreset graphics[3];
    PerformancePreset slow, fast;
    SettingsData data;
    ScriptedAccount account;
    CountingScreens screens;
    Ref<Pendra::Audio::AudioSoundSystem> sound;
    Ref<Pendra::Audio::AudioMusicSystem> music;
    Ref<SettingsController> settings;
};

TEST_F(SettingsTest, FirstStartStoresTheDefaults) {
    std::vector<std::string> stored;
    for (const auto& option : settings->AllOptions()) {
        stored.push_back(Preferences::GetText(option->Name(), "none"));
    }
    // In the order of Initialize. The language option never writes, hence "none", and the default
    // index 2 is stored as "1" for the two performance presets.
    EXPECT_THAT(stored, ElementsAre("False", "False", "False", "True", "True", "none", "2", "1"));
    EXPECT_FALSE(sound->IsMuted() || music->IsMuted());
    EXPECT_EQ(settings->LanguageOption().CurrentValue(), "English");
}

TEST_F(SettingsTest, WhatWasSwitchedOffStaysOff) {
    settings->MusicOption().SetCurrentValue(false);
    EXPECT_TRUE(music->IsMuted());
    // The volume is kept apart from the mute option, so it has to survive the new start together
    // with it.
    sound->SetVolume(0.4f);
    Start();
    EXPECT_TRUE(music->IsMuted());
    EXPECT_FALSE(settings->MusicOption().CurrentValue());
    EXPECT_FLOAT_EQ(sound->Volume(), 0.4f);

    // The default of music is true, so the reset lifts the mute.
    settings->ResetAllOptions();
    EXPECT_FALSE(music->IsMuted());
}

TEST_F(SettingsTest, PresetsTakeTurns) {
    auto& option = settings->GraphicsOption();
    EXPECT_EQ(Quality::LevelIndex(), 2);
    // From 2, the last of three, the switch goes round to 0, and the next one goes to 1.
    option.SwitchSettings();
    EXPECT_EQ(Quality::LevelIndex(), 0);
    option.SwitchSettings();
    EXPECT_EQ(option.CurrentPresetName(), "1");
}

TEST_F(SettingsTest, WhatMakesNoSenseIsTakenAsTheDefault) {
    Preferences::SetText("settings.graphics", "high");
    // Unlike "high", "7" is a readable index. It is clamped to 1, which is also where the default
    // ends up.
    Preferences::SetText("settings.performance", "7");
    Preferences::SetText("settings.music", "maybe");
    // A number where a text is expected must not keep the option from ending at its default, true.
    Preferences::SetNumber("settings.sound", 3);
    Start();
    EXPECT_EQ(settings->GraphicsOption().CurrentValue(), 2);
    EXPECT_EQ(settings->PerformanceOption().CurrentValue(), 1);
    EXPECT_TRUE(settings->MusicOption().CurrentValue());
    EXPECT_TRUE(settings->SoundOption().CurrentValue());
}

TEST_F(SettingsTest, OnlyAMatchIsPlayedAtTheHighestRate) {
    // The default performance preset is the fast one, so the match gets 60. After preset 0, the
    // slow one, is chosen, the start of a match leaves -1.
    settings->ApplyPerformanceSettingsForMatchStart();
    EXPECT_EQ(Quality::TargetFrameRate(), 60);
    settings->ApplyPerformanceSettingsForMatchEnd();
    EXPECT_EQ(Quality::TargetFrameRate(), -1);
    settings->PerformanceOption().SetCurrentValue(0);
    settings->ApplyPerformanceSettingsForMatchStart();
    EXPECT_EQ(Quality::TargetFrameRate(), -1);
}

TEST_F(SettingsTest, ScreensWaitUntilTheAccountIsLinked) {
    // The option is false already, so nothing is asked and nothing is blocked.
    settings->GooglePlayToggle_OnValueChanged(false);
    EXPECT_EQ(screens.blocks, 0);

    settings->GooglePlayToggle_OnValueChanged(true);
    EXPECT_EQ(screens.blocks, 1);
    // The error removes both handlers, so the success raised after it finds none; otherwise the
    // count would fall to -1.
    account.OnLinkAccountError.Raise();
    account.OnLinkAccountSuccess.Raise();
    EXPECT_EQ(screens.blocks, 0);

    // The controller leaves the option as it was, so the test sets it to true itself; without
    // this, switching to false would be no change and send nothing.
    settings->GooglePlayOption().SetCurrentValue(true);
    settings->GooglePlayToggle_OnValueChanged(false);
    EXPECT_THAT(account.requests, ElementsAre("link, may ask", "unlink"));
    // Destroyed while the unlink request is still open. Its handlers go with it, so the event no
    // longer ends the block and the count stays at 1.
    Destroy(settings);
    account.OnUnlinkAccountSuccess.Raise();
    EXPECT_EQ(screens.blocks, 1) << "The game has reloaded; nobody hears of it";
    // Only success was raised, so an empty error event shows that the destroyed component took
    // that handler along as well.
    EXPECT_TRUE(account.OnUnlinkAccountError.Empty());
}

TEST_F(SettingsTest, GameStartsAgainFromItsFirstScene) {
    folder.Write("content/scenes/Entry.json", R"({"objects": [{"name": "Loader"}]})");
    Engine::Content::SetFolder(folder / "content");
    Scenes::GameSceneData entry;
    SetField(entry, "sceneName", std::string("Entry"));
    SetField(entry, "sceneID", 0);
    // Given only now, since the fixture's Start sets nothing but settingsData and the other tests
    // never reload.
    SetField(*settings, "entrypointSceneData", &entry);

    settings->ReloadWholeGame();
    // The controller lived in the scene that the single load replaced, so the reference to it now
    // reads as null.
    EXPECT_FALSE(settings);
    EXPECT_EQ(Engine::SceneManager::ActiveScene().Name(), "Entry");
    EXPECT_EQ(Engine::SceneManager::LoadedScenes().size(), 1u);
    // The content folder is shared by the whole process, so this test's own folder must not stay
    // set for the next one.
    Engine::Content::SetFolder("");
}

TEST_F(SettingsTest, LinksOpenInTheBrowser) {
    std::vector<std::string> opened;
    Engine::Device::SetAddressOpener([&](const std::string& address) {
        opened.push_back(address);
        return true;
    });
    settings->HelpOption().OpenLink();
    // The opener refers to the local list, so it has to be taken away before the test returns.
    Engine::Device::SetAddressOpener({});
    EXPECT_THAT(opened, ElementsAre(data.helpLink));
}

}  // namespace
}  // namespace Pendra::Puttwave::Settings
