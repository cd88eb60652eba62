// What a player would hear.
#include <gmock/gmock.h>

#include <optional>

#include "base/JsonRecords.h"
#include "engine/Content.h"
#include "engine/TestScene.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/SoundContent.h"
#include "engine/sound/SoundDevice.h"

namespace Pendra::Engine {

using testing::HasSubstr;

// Plays through a device without speakers, whose samples can be read after each frame. What is
// heard is therefore measured from the mixed output and not from the state of the source.
class SoundTest : public testing::Test {
protected:
    // How loud it is on both sides, and how often the sound swings in a second.
    struct Heard {
        // Left and right are root mean squares and not peaks; the pitch is in hertz.
        float left = 0, right = 0, pitch = 0;
    };

    static SoundDescription Describe(std::string_view json) { return FromJson<SoundDescription>(json); }

    // Measures six frames after letting two pass, so each call also moves the game on by eight
    // frames, about 0.13 seconds. Tests with a clip of one second have to count that in.
    Heard Listen() {
        scene.PlayFrames(2);  // changes are faded in
        double left = 0, right = 0, count = 0;
        int swings = 0;
        float last = 0;
        for (int frame = 0; frame < 6; ++frame) {
            scene.PlayFrame();
            const std::vector<float>& samples = device->LastFrame();
            for (std::size_t i = 0; i < samples.size(); i += 2) {
                left += samples[i] * samples[i];
                right += samples[i + 1] * samples[i + 1];
                const float sum = samples[i] + samples[i + 1];
                // Counts only the way up through zero, once in each period. In about a tenth of a
                // second one swing more or less makes 10 hertz, hence the wide tolerances for
                // pitches.
                swings += last < 0 && sum >= 0;
                last = sum;
                ++count;
            }
        }
        return {static_cast<float>(std::sqrt(left / count)), static_cast<float>(std::sqrt(right / count)),
                static_cast<float>(swings * AudioClip::rate / count)};
    }

    // Optional, so that a test can end the device and open another. It stands before the scene and
    // so outlives it.
    std::optional<SoundDevice> device{SoundOutput::None};
    TestScene scene;
    // isLoop only shapes the samples: a source plays this clip once, for one second, unless its
    // Loops is set. With the usual peak of 0.8 the sine has a mean of 0.57, and shared between two
    // sides at equal power 0.4 on each.
    const AudioClip tone{Describe(R"({"seconds": 1, "parts": [{"tones": [{}], "pitch": 441}], "isLoop": true})")};
    AudioSource& source = scene.Add<AudioSource>();
};

TEST_F(SoundTest, LoopsGoOnAfterTheSoundDeviceWasReplaced) {
    source.SetClip(&tone);
    source.Loops = true;
    source.Play();
    scene.PlayFrame();
    // Voices and buffers of the old device end here, so what is heard afterwards must come from
    // new ones that the source has made.
    device.reset();
    device.emplace(SoundOutput::None);
    EXPECT_NEAR(Listen().left, 0.4f, 0.02f);
}

TEST_F(SoundTest, AFlatSoundIsHeardAlikeEverywhere) {
    source.SetClip(&tone);
    source.Play();
    const Heard near = Listen();
    EXPECT_NEAR(near.left, 0.4f, 0.02f);
    EXPECT_NEAR(near.right, near.left, 0.001f);
    EXPECT_NEAR(near.pitch, 441, 10);
    // Until now there was no listener at all, and the one that comes is far away; a flat sound
    // must care about neither.
    scene.Add<AudioListener>().Transform().SetPosition({1000, 0, 0});
    EXPECT_NEAR(Listen().left, near.left, 0.001f);
}

TEST_F(SoundTest, ASoundInTheSceneComesFromItsPlace) {
    auto& listener = scene.Add<AudioListener>();
    source.SetClip(&tone);
    source.Loops = true;
    source.SpatialBlend = 1;
    source.MinDistance = 2;
    source.MaxDistance = 12;
    source.Play();
    const auto at = [&](float3 place) {
        source.Transform().SetPosition(place);
        return Listen();
    };
    // At 7 the sound is halfway between the distances: (12 - 7) / (12 - 2) = 0.5. At 13 it is
    // beyond the greatest one and must be exactly silent, not just soft.
    const Heard near = at({2, 0, 0}), middle = at({7, 0, 0});
    EXPECT_GT(near.right, 0.3f);
    EXPECT_LT(near.left, 0.01f);
    EXPECT_NEAR(middle.right, near.right / 2, 0.01f) << "half of the way out it is half as loud";
    EXPECT_EQ(at({13, 0, 0}).right, 0);
    listener.Transform().SetEulerAngles({0, 180, 0});
    EXPECT_GT(at({2, 0, 0}).left, 0.3f) << "the listener has turned round";

    // The source is still fully to one side of the listener, but a sound this wide has to reach
    // both ears alike.
    source.Spread = 180;
    const Heard around = at({7, 0, 0});
    EXPECT_NEAR(around.left, around.right, 0.01f);
    EXPECT_GT(around.left, 0.1f);
    listener.SetEnabled(false);
    EXPECT_EQ(Listen().left, 0) << "nobody is there";
}

TEST_F(SoundTest, PitchChangesHeightAndLength) {
    source.SetClip(&tone);
    source.Pitch = 2;
    source.Play();
    EXPECT_NEAR(Listen().pitch, 882, 15);
    scene.PlaySeconds(0.3);
    EXPECT_TRUE(source.IsPlaying());
    scene.PlaySeconds(0.15);
    EXPECT_FALSE(source.IsPlaying()) << "it has ended by itself";
    EXPECT_EQ(Listen().left, 0);
}

TEST_F(SoundTest, PlayGoesOnAfterAPauseAndElseBeginsAnew) {
    source.SetClip(&tone);
    source.Play();
    scene.PlaySeconds(0.5);
    source.Pause();
    EXPECT_FALSE(source.IsPlaying());
    scene.PlaySeconds(1);
    // The first Play() ends the pause, and the second one, as the source is already playing, goes
    // back to the beginning. The second that passed during the pause doesn't count.
    source.Play();
    EXPECT_NEAR(source.Time(), 0.5f, 0.05f);
    source.Play();
    EXPECT_NEAR(source.Time(), 0, 0.05f);
    // Setting a clip stops the source, even if it is the same clip.
    source.SetClip(&tone);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    source.GameObject().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    source.GameObject().SetActive(true);
    EXPECT_TRUE(source.IsPlaying()) << "as it does whenever it is switched on";
}

TEST_F(SoundTest, OneShotsSoundTogether) {
    // All three begin in the same frame and swing in step, so their volumes add up: 3 * 0.25 * 0.4
    // = 0.3.
    for (int i = 0; i < 3; ++i) source.PlayOneShot(tone, 0.25f);
    EXPECT_NEAR(Listen().left, 0.3f, 0.02f);
    scene.PlaySeconds(1);
    EXPECT_EQ(Listen().left, 0);
}

TEST_F(SoundTest, GroupsShareTheirVolumes) {
    RegisterSoundContent();
    auto& mixer = DataAssets::Get<AudioMixer>("GameMixer");
    source.Output = &DataAssets::Get<AudioMixerGroup>("MusicGroup");
    source.SetClip(&tone);
    source.Loops = true;
    source.Play();
    const float full = Listen().left;
    // Volumes are in decibels: -20 is a tenth.
    EXPECT_TRUE(mixer.SetFloat("Music Volume", -20));
    EXPECT_NEAR(Listen().left, full / 10, 0.002f);
    mixer.SetFloat("Master Volume", -80);
    // As a plain factor -80 decibels would be a ten-thousandth; the test wants exactly nothing.
    EXPECT_EQ(Listen().left, 0);
    EXPECT_FALSE(mixer.SetFloat("Voice Volume", 0));
    DataAssets::Clear();
}

TEST_F(SoundTest, ThePlayerWhoLeavesHearsNothingAndMissesNothing) {
    source.SetClip(&tone);
    source.Play();
    scene.PlayFrames(6);
    Application::SetPaused(true);
    scene.PlaySeconds(5);
    Application::SetPaused(false);
    // Only the six frames before the pause count, about a tenth of a second, and none of the five
    // seconds.
    EXPECT_NEAR(source.Time(), 0.1f, 0.03f);
    Application::SetFocus(false);
    EXPECT_EQ(Listen().left, 0);
    // Listening took another eight frames, so the source stands at about 0.23 although nothing was
    // heard.
    EXPECT_GT(source.Time(), 0.2f) << "without the focus the game goes on";
    Application::SetFocus(true);
    EXPECT_GT(Listen().left, 0.3f);
}

// Goes through the clips among the game's own data, so a new clip is tested without a change here.
TEST_F(SoundTest, TheGamesSoundsAreCleanAndLoud) {
    RegisterSoundContent();
    int count = 0;
    for (const std::string& name : Content::Names("data")) {
        if (!name.ends_with("AudioClip")) continue;
        SCOPED_TRACE(name);
        ++count;
        const std::vector<float> samples = DataAssets::Get<AudioClip>(name).Samples();
        double sum = 0, power = 0;
        float peak = 0;
        for (const float sample : samples) {
            sum += sample;
            power += sample * sample;
            peak = std::max(peak, std::abs(sample));
        }
        const auto size = static_cast<double>(samples.size());
        EXPECT_LT(peak, 0.9f) << "room for others";
        EXPECT_GT(std::sqrt(power / size), 0.05);
        // A mean away from zero would shift the whole wave, which takes room from other sounds and
        // clicks when the clip starts or stops.
        EXPECT_LT(std::abs(sum / size), 0.01);
        // Neither the ends nor the seam of a loop click.
        EXPECT_LT(std::abs(samples.front() - samples.back()), 0.01f);
    }
    // Without this the test would pass if no clip were found.
    EXPECT_GE(count, 7);
    DataAssets::Clear();
}

TEST(SoundParts, AMelodyIsPlayedNoteByNote) {
    const auto samples = FromJson<SoundDescription>(
                             R"({"seconds": 2, "parts": [{"tones": [{}], "melody": "A4 . A5:1.5", "beat": 0.5}]})")
                             .Samples(8000);
    const auto swings = [&](double from, double to) {
        int count = 0;
        // Begins one sample later, because each is compared with the one before it.
        for (auto i = static_cast<std::size_t>(from * 8000) + 1; i < to * 8000; ++i) {
            count += samples[i - 1] < 0 && samples[i] >= 0;
        }
        return count / (to - from);
    };
    EXPECT_NEAR(swings(0.1, 0.4), 440, 8);
    EXPECT_EQ(swings(0.55, 0.95), 0);
    EXPECT_NEAR(swings(1.1, 1.7), 880, 8);
    EXPECT_EQ(swings(1.8, 2), 0);
}

TEST(SoundParts, FaultsAreFound) {
    const auto faultOf = [](const std::string& part) {
        return FromJson<SoundDescription>(R"({"seconds": 1, "parts": [)" + part + "]}").Fault();
    };
    // Covers a flat, a sharp, a part of a beat, a rest with a length, and two spaces in a row,
    // which don't make an empty note.
    EXPECT_EQ(faultOf(R"({"melody": "C4 Bb3:0.5  F#5 .:2"})"), "");
    // In turn: no such step, no octave, nothing after the colon, no duration, no number, a middle
    // sign that is neither sharp nor flat, a small letter, a sharp without octave, and a length
    // without a note. A good note stands before each, so the message must name the right one.
    for (const char* note : {"H4", "C", "C4:", "C4:0", "C4:x", "C44", "c4", "C#", ":1"}) {
        EXPECT_THAT(faultOf(R"({"melody": "C4 )" + std::string(note) + R"("})"), HasSubstr(note));
    }
    // Starting just at the end is a fault too, since no time is left to sound.
    EXPECT_NE(faultOf(R"({"start": 1})"), "");
}

}  // namespace Pendra::Engine
