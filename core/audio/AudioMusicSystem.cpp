/*
 * Music sounds from one looping source, which Awake creates on a channel under this system.
 * Playing a track moves that channel to the current listener, gives the source the track's volume
 * and clip, and starts it; from then on the late update keeps the channel with the listener. Awake
 * must have run before any other method here, as they all use the channel.
 */
#include "core/audio/AudioMusicSystem.h"

#include "engine/Transform.h"
#include "engine/sound/AudioListener.h"

namespace Pendra::Audio {

void AudioMusicSystem::Awake() {
    AudioVolume::Awake();
    audioSourceChannel = &AudioSourceChannel::Create("Music - channel ", Transform());
    Engine::AudioSource& source = audioSourceChannel->Source();
    source.Loops = true;
    source.Spread = 180;
    source.MinDistance = 10;
    source.MaxDistance = 50;
    source.Output = group;
}

void AudioMusicSystem::Play(AudioMusic& music) {
    currentlyPlayingMusic = &music;
    const auto* listener = Engine::AudioListener::Current();
    audioSourceChannel->Follow(listener ? &listener->Transform() : nullptr);
    Engine::AudioSource& source = audioSourceChannel->Source();
    source.Volume = music.Volume();
    source.SetClip(music.Clip());
    Play();
}

void AudioMusicSystem::Play() {
    if (audioSourceChannel->Source().Clip()) {
        audioSourceChannel->Source().Play();
    }
}

void AudioMusicSystem::Pause() {
    audioSourceChannel->Source().Pause();
}

void AudioMusicSystem::Stop() {
    audioSourceChannel->Source().Stop();
    // The source keeps its clip, so Play() can still start the track again, though no track is
    // recorded as current.
    currentlyPlayingMusic = nullptr;
}

void AudioMusicSystem::MusicLateUpdate() {
    audioSourceChannel->FollowTarget();
}

}  // namespace Pendra::Audio
