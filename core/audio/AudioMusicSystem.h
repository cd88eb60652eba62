// Plays one track of music at a time, again and again.
#pragma once

#include "core/audio/AudioSound.h"
#include "core/audio/AudioSourceChannel.h"
#include "core/audio/AudioVolume.h"

namespace Pendra::Audio {

class AudioMusicSystem : public AudioVolume {
public:
    AudioMusicSystem() : AudioVolume("Music Volume") {}

    void Play(AudioMusic& music);  // from its beginning, in place of the one that is playing
    void Play();                   // the last track again: from where it was paused, or after a stop from its beginning
    void Pause();
    void Stop();
    bool IsPlaying() const { return audioSourceChannel->Source().IsPlaying(); }
    const Ref<AudioMusic>& CurrentlyPlayingMusic() const { return currentlyPlayingMusic; }

    void MusicLateUpdate();  // called by the audio system

    static constexpr auto Fields() {
        return FieldsOf<Component>(
            Field{"volume", &AudioMusicSystem::volume}, Field{"volumeKey", &AudioMusicSystem::volumeKey},
            Field{"audioMixerGroup", &AudioMusicSystem::group}, Field{"musicParent", &AudioMusicSystem::parent});
    }

private:
    void Awake() override;

    Ref<AudioSourceChannel> audioSourceChannel;
    Ref<AudioMusic> currentlyPlayingMusic;
};

}  // namespace Pendra::Audio
