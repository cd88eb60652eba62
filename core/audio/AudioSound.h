// A sound of the game: its clips and how they are played.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "base/Enums.h"
#include "engine/DataAsset.h"
#include "engine/Routine.h"
#include "engine/sound/AudioClip.h"
#include "math/Vectors.h"

namespace Pendra::Engine {
class Transform;
}

namespace Pendra::Audio {

class AudioSoundSystem;

class AudioSound : public Engine::DataAsset {
public:
    enum class RandomType : std::int32_t { Random, Incremental };
    friend constexpr auto NamesOf(RandomType) { return EnumNames(RandomType::Random, "Random", "Incremental"); }

    // After its delay, if it has one: where the player listens, at a place, or from a target that may move.
    void Play();
    void Play(float3 position);
    void Play(Engine::Transform& target);

    bool HasMultipleClips() const { return clips.size() > 1; }
    // Each call may choose another of them; null if there is none.
    Ref<Engine::AudioClip> Clip();
    // Each call draws anew what is random.
    float Volume() const { return Draw(randomizeVolume, volume, maxVolume); }
    float Pitch() const { return Draw(randomizePitch, pitch, maxPitch); }
    float Delay() const { return Draw(randomizeDelay, delay, maxDelay); }  // seconds

    // Up to the first distance it is as loud as can be, from the second on silent; else those of the sound system hold.
    bool CustomRange() const { return customRange; }
    float RangeMin() const { return rangeMin; }
    float RangeMax() const { return rangeMax; }

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(
            Field{"clips", &AudioSound::clips}, Field{"randomizePitch", &AudioSound::randomizePitch},
            Field{"pitch", &AudioSound::pitch}, Field{"maxPitch", &AudioSound::maxPitch},
            Field{"randomizeVolume", &AudioSound::randomizeVolume}, Field{"volume", &AudioSound::volume},
            Field{"maxVolume", &AudioSound::maxVolume}, Field{"randomizeDelay", &AudioSound::randomizeDelay},
            Field{"delay", &AudioSound::delay}, Field{"maxDelay", &AudioSound::maxDelay},
            Field{"customRange", &AudioSound::customRange}, Field{"rangeMin", &AudioSound::rangeMin},
            Field{"rangeMax", &AudioSound::rangeMax}, Field{"randomType", &AudioSound::randomType},
            Field{"dontRepeat", &AudioSound::dontRepeat});
    }

private:
    using Request = std::function<void(AudioSoundSystem&)>;

    static float Draw(bool isRandom, float least, float most);
    void SelectRandomClip();
    void PlayAfterDelay(Request request);
    static Engine::Routine Wait(float seconds, Request request);

    std::vector<Ref<Engine::AudioClip>> clips;
    bool randomizePitch = false;
    float pitch = 1, maxPitch = 1;
    bool randomizeVolume = false;
    float volume = 1, maxVolume = 1;
    bool randomizeDelay = false;
    float delay = 0, maxDelay = 0;
    bool customRange = false;
    float rangeMin = 3, rangeMax = 24;
    RandomType randomType = RandomType::Incremental;
    bool dontRepeat = true;  // of random clips, the same twice in a row

    int lastIndex = 0;
};

// A track of music.
class AudioMusic : public Engine::DataAsset {
public:
    void Play();  // in place of the one that is playing

    const Ref<Engine::AudioClip>& Clip() const { return clip; }
    float Volume() const { return volume; }

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"clip", &AudioMusic::clip}, Field{"volume", &AudioMusic::volume});
    }

private:
    Ref<Engine::AudioClip> clip;
    float volume = 1;
};

}  // namespace Pendra::Audio
