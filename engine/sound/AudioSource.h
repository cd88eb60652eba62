// Plays clips from where its object is, or for everybody alike.
#pragma once

#include <memory>
#include <vector>

#include "engine/ListedComponent.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioMixer.h"

namespace Pendra::Engine {

class SoundVoice;

// Settings take effect in the next frame at the latest, also on what is playing.
class AudioSource final : public ListedComponent<AudioSource> {
public:
    AudioSource();
    ~AudioSource() override;

    float Volume = 1;
    float Pitch = 1;         // 2 plays twice as fast and an octave higher
    float SpatialBlend = 0;  // 0 is heard alike everywhere, 1 from its place
    // Up to the first distance it is as loud as can be; from there it fades evenly until it is silent at the second.
    float MinDistance = 1, MaxDistance = 500;
    float Spread = 0;  // in degrees; 0 comes from one point, 180 from all sides
    bool Loops = false;
    bool PlayOnAwake = true;  // whenever it is switched on
    Ref<AudioMixerGroup> Output;

    Ref<const AudioClip> Clip() const { return clip; }
    // Ends what is playing.
    void SetClip(Ref<const AudioClip> value);

    // From the beginning, or from where it was paused.
    void Play();
    void Pause();
    void Stop();
    bool IsPlaying() const;
    // Seconds from the clip's beginning.
    float Time() const;
    void SetTime(float seconds);

    // Beside whatever else it plays, once.
    void PlayOneShot(const AudioClip& sound, float volume = 1);

    // Sends everything that plays where it is now; the sound device does it in every frame.
    void Refresh();

    static constexpr auto Fields() {
        return FieldsOf<Component>(
            Field{"clip", &AudioSource::clip}, Field{"volume", &AudioSource::Volume}.Between(0, 1),
            Field{"pitch", &AudioSource::Pitch}.Between(0.01, 100),
            Field{"spatialBlend", &AudioSource::SpatialBlend}.Between(0, 1),
            Field{"minDistance", &AudioSource::MinDistance}.Between(0, 1e6),
            Field{"maxDistance", &AudioSource::MaxDistance}.Between(0, 1e6),
            Field{"spread", &AudioSource::Spread}.Between(0, 180), Field{"loops", &AudioSource::Loops},
            Field{"playOnAwake", &AudioSource::PlayOnAwake}, Field{"output", &AudioSource::Output});
    }

private:
    struct OneShot {
        std::unique_ptr<SoundVoice> voice;
        float volume;
    };

    void OnEnable() override;
    void OnDisable() override;

    Ref<const AudioClip> clip;
    std::unique_ptr<SoundVoice> voice;  // none while it is stopped
    bool isPaused = false;
    std::vector<OneShot> oneShots;
};

}  // namespace Pendra::Engine
