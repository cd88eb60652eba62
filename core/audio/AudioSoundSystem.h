// Plays the short sounds of the game on a ring of channels: each sound takes the next, also when that still plays.
#pragma once

#include <vector>

#include "core/audio/AudioSound.h"
#include "core/audio/AudioSourceChannel.h"
#include "core/audio/AudioVolume.h"

namespace Pendra::Audio {

class AudioSoundSystem : public AudioVolume {
public:
    AudioSoundSystem() : AudioVolume("Sound Volume") {}

    // Where the player listens, at a place, or from a target that may move. Muted, the system forgets what it is asked.
    void Play(AudioSound& sound);
    void Play(AudioSound& sound, float3 position);
    void Play(AudioSound& sound, Engine::Transform& target);

    // On the current channel, which stays where it is and remains the current one until the next is selected. Muting
    // does not keep it from playing.
    void PlayAudioClip(Ref<Engine::AudioClip> clip);
    void SelectNextAudioSource() { sourceToUseIndex = (sourceToUseIndex + 1) % audioSourceChannels.size(); }

    // Of all sounds.
    float PitchMultiplier() const { return pitchMultiplier; }
    void SetPitchMultiplier(float value) { pitchMultiplier = value; }

    void OnLateUpdate();  // called by the audio system

    static constexpr auto Fields() {
        return FieldsOf<Component>(
            Field{"volume", &AudioSoundSystem::volume}, Field{"volumeKey", &AudioSoundSystem::volumeKey},
            Field{"group", &AudioSoundSystem::group}, Field{"soundParent", &AudioSoundSystem::parent},
            Field{"minRange", &AudioSoundSystem::minRange}, Field{"maxRange", &AudioSoundSystem::maxRange},
            Field{"channels", &AudioSoundSystem::channels}.Between(1, 256));
    }

private:
    void Awake() override;

    AudioSourceChannel& CurrentChannel() const { return *audioSourceChannels[sourceToUseIndex]; }
    void PlayGameSound(AudioSound& sound);

    float minRange = 3, maxRange = 24;
    int channels = 32;

    std::vector<Ref<AudioSourceChannel>> audioSourceChannels;
    std::size_t sourceToUseIndex = 0;
    float pitchMultiplier = 1;
};

}  // namespace Pendra::Audio
