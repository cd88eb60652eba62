/*
 * These tests run the sound, music and master systems together in a test scene, with a mixer whose
 * values can be read back. Sounds are asked for as the game does it, through the assets, and the
 * outcome is read from the sources under each system. Where time or late updates matter, the test
 * lets the scene play on.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/audio/AudioSystem.h"
#include "core/audio/ScenePlayers.h"
#include "core/singletons/TestSystems.h"
#include "engine/PersistentFolder.h"
#include "engine/sound/AudioListener.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Audio {
namespace {

using testing::ElementsAre;
using Utilities::AddPrepared;
using Utilities::SetField;

// Mixer and group are filled in before StartGame, because the systems send their volumes to the
// mixer as soon as they awake.
struct AudioTest : testing::Test {
    AudioTest() {
        Engine::PersistentFolder::Move(folder.Path());
        SetField(mixer, "volumes",
                 std::map<std::string, float>{{"Master Volume", 0}, {"Sound Volume", 0}, {"Music Volume", 0}});
        SetField(group, "mixer", &mixer);
        StartGame();
    }

    // Called a second time, it stands for the next start of the game: new systems awake with what
    // the earlier ones stored, and the fixture's references move to them.
    void StartGame() {
        sound = &AddPrepared<AudioSoundSystem>(scene, [&](auto& system) { SetField(system, "group", &group); });
        music =
            &AddPrepared<AudioMusicSystem>(scene, [&](auto& system) { SetField(system, "audioMixerGroup", &group); });
        Utilities::AddSystem<AudioSystem>(scene, [&](AudioSystem& system) {
            SetField(system, "sound", sound);
            SetField(system, "music", music);
            SetField(system, "audioMixer", &mixer);
        });
    }

    AudioSound SoundOf(const std::vector<Ref<Engine::AudioClip>>& clips) {
        AudioSound made;
        SetField(made, "clips", clips);
        return made;
    }
    // Counts on Awake having created the channels as the system's children in ring order.
    Engine::AudioSource& Channel(int index) {
        return *sound->Transform().Child(index).GetComponent<Engine::AudioSource>();
    }

    Engine::TestFolder folder;
    Engine::TestScene scene;
    Engine::AudioMixer mixer;
    Engine::AudioMixerGroup group;
    Engine::AudioClip clips[3];
    Ref<AudioSoundSystem> sound;
    Ref<AudioMusicSystem> music;
};

TEST_F(AudioTest, SoundsTakeTurnsOnTheChannels) {
    AudioSound bounce = SoundOf({&clips[0]}), last = SoundOf({&clips[1]});
    // Exactly one round of the default 32 channels, so the next sound is due on channel 0 again.
    for (int i = 0; i < 32; ++i) {
        bounce.Play();
    }
    EXPECT_EQ(Channel(31).Clip(), &clips[0]);
    last.Play();
    EXPECT_EQ(Channel(0).Clip(), &clips[1]);
    EXPECT_EQ(Channel(1).Clip(), &clips[0]);
    EXPECT_EQ(Channel(0).Name(), "AS - channel 0");
}

TEST_F(AudioTest, VolumesReachTheMixerAndTheNextStart) {
    struct {
        float volume, stored, decibels;
        bool isMuted;
    } const cases[] = {
        {0.005f, 0.005f, -46.0206f, true}, {0, 0, -80, true}, {1.5f, 1, 0, false}, {0.4f, 0.4f, -7.9588f, false}};
    // 0.005 is still audible to the mixer but already counts as muted, since the limit is 0.01;
    // 1.5 is clamped to 1, which is 0 dB. The last case leaves 0.4 stored for the restart below.
    for (const auto& [volume, stored, decibels, isMuted] : cases) {
        sound->SetVolume(volume);
        EXPECT_FLOAT_EQ(sound->Volume(), stored);
        EXPECT_NEAR(mixer.GetFloat("Sound Volume"), decibels, 0.001);
        EXPECT_EQ(sound->IsMuted(), isMuted);
    }
    // Has to change nothing: a real unmuting would raise the volume from 0.4 to 1.
    sound->SetIsMuted(false);  // as it is already
    music->SetIsMuted(true);
    AudioSystem::Instance()->SetMasterVolume(0.5f);

    StartGame();
    EXPECT_FLOAT_EQ(sound->Volume(), 0.4f);
    EXPECT_TRUE(music->IsMuted());
    EXPECT_FLOAT_EQ(AudioSystem::Instance()->MasterVolume(), 0.5f);
    EXPECT_NEAR(mixer.GetFloat("Master Volume"), -6.0206, 0.001);
    music->SetIsMuted(false);
    EXPECT_EQ(music->Volume(), 1);
}

TEST_F(AudioTest, MutedSystemForgetsWhatItIsAsked) {
    AudioSound bounce = SoundOf({&clips[0]});
    sound->SetIsMuted(true);
    bounce.Play();
    sound->SetIsMuted(false);
    // Gives a sound that had been kept for later the chance to show up.
    scene.PlayFrame();
    EXPECT_EQ(Channel(0).Clip(), nullptr);
}

TEST_F(AudioTest, ClipsFollowOneAnotherOrChance) {
    AudioSound ordered = SoundOf({&clips[0], &clips[1], &clips[2]});
    std::vector<Ref<Engine::AudioClip>> order;
    for (int i = 0; i < 4; ++i) {
        order.push_back(ordered.Clip());
    }
    // Starts with the second clip, because the index is moved on before it is used.
    EXPECT_THAT(order, ElementsAre(&clips[1], &clips[2], &clips[0], &clips[1]));

    AudioSound random = SoundOf({&clips[0], &clips[1]});
    SetField(random, "randomType", AudioSound::RandomType::Random);
    for (int i = 0; i < 20; ++i) {
        // With two clips and no repeats, each call must give the other one, whatever is drawn and
        // whichever argument is evaluated first.
        EXPECT_NE(random.Clip(), random.Clip());
    }
    EXPECT_EQ(SoundOf({}).Clip(), nullptr);
}

TEST_F(AudioTest, SoundsComeFromWhereTheyWereAskedFor) {
    Engine::Transform& ears = scene.Add<Engine::AudioListener>().Transform();
    Engine::Transform& ball = scene.AddObject("Ball").Transform();
    ears.SetPosition({1, 0, 0});
    AudioSound bounce = SoundOf({&clips[0]});
    SetField(bounce, "delay", 0.2f);
    SetField(bounce, "customRange", true);
    SetField(bounce, "rangeMax", 99.0f);
    // All three wait 0.2 seconds, then take channels 0, 1 and 2 in the order in which they were
    // asked for.
    bounce.Play();
    bounce.Play({5, 0, 0});
    bounce.Play(ball);
    EXPECT_EQ(Channel(0).Clip(), nullptr) << "It waits";
    scene.PlaySeconds(0.25);

    ears.SetPosition({2, 0, 0});
    ball.SetPosition({9, 0, 0});
    // The listener and the ball moved after the sounds had begun, so it takes this frame's late
    // update to bring channels 0 and 2 along. Channel 1 has no target and stays at 5.
    scene.PlayFrame();
    EXPECT_EQ(Channel(0).Transform().Position().x, 2);
    EXPECT_EQ(Channel(1).Transform().Position().x, 5);
    EXPECT_EQ(Channel(2).Transform().Position().x, 9);
    EXPECT_EQ(Channel(2).MaxDistance, 99);
}

// The lower bound of the delay is 0 here, and it alone decides whether to wait; the upper bound of
// 0.5 doesn't count.
TEST_F(AudioTest, OnlyAFixedDelayMakesASoundWait) {
    AudioSound bounce = SoundOf({&clips[0]});
    SetField(bounce, "randomizeDelay", true);
    SetField(bounce, "maxDelay", 0.5f);
    bounce.Play();
    EXPECT_EQ(Channel(0).Clip(), &clips[0]);
}

TEST_F(AudioTest, MusicHasOneTrack) {
    AudioMusic menu, hole;
    SetField(menu, "clip", &clips[0]);
    SetField(hole, "clip", &clips[1]);
    SetField(hole, "volume", 0.5f);
    auto& source = *music->Transform().Child(0).GetComponent<Engine::AudioSource>();
    menu.Play();
    // The player starts its track as it awakes, so the menu's track is replaced without a further
    // call.
    AddPrepared<Puttwave::Audio::AmbiencePlayer>(scene, [&](auto& player) { SetField(player, "audioMusic", &hole); });
    EXPECT_EQ(source.Clip(), &clips[1]);
    EXPECT_EQ(source.Volume, 0.5f);
    EXPECT_EQ(music->CurrentlyPlayingMusic(), &hole);
    music->Stop();
    EXPECT_EQ(music->CurrentlyPlayingMusic(), nullptr);
    // Stopping forgot the track but left its clip on the source, and that is what plays again.
    music->Play();
    EXPECT_EQ(source.Clip(), &clips[1]);
}

}  // namespace
}  // namespace Pendra::Audio
