/*
 * A fixed ring of channels is made in Awake, and sounds take them in turn. Each Play places the
 * current channel, and PlayGameSound then sets up its source, starts it and moves on to the next.
 * With 32 channels, the 33rd sound takes over the first again, whether or not that has finished.
 * Every late update brings the channels to their targets.
 */
#include "core/audio/AudioSoundSystem.h"

#include "engine/Transform.h"
#include "engine/sound/AudioListener.h"

namespace Pendra::Audio {

void AudioSoundSystem::Awake() {
    AudioVolume::Awake();
    for (int i = 0; i < channels; ++i) {
        auto& channel = AudioSourceChannel::Create("AS - channel " + std::to_string(i), Transform());
        Engine::AudioSource& source = channel.Source();
        source.SpatialBlend = 1;
        source.Spread = 180;
        source.MinDistance = minRange;
        source.MaxDistance = maxRange;
        source.Output = group;
        audioSourceChannels.push_back(&channel);
    }
}

void AudioSoundSystem::Play(AudioSound& sound) {
    if (!IsMuted()) {
        const auto* listener = Engine::AudioListener::Current();
        // Comes before PlayGameSound, which moves on to the next channel; afterwards this would
        // place the wrong one.
        CurrentChannel().Follow(listener ? &listener->Transform() : nullptr);
        PlayGameSound(sound);
    }
}

void AudioSoundSystem::Play(AudioSound& sound, float3 position) {
    if (!IsMuted()) {
        // Lets go of the target of an earlier sound, which would otherwise pull the channel away
        // from the position at the next late update.
        CurrentChannel().Follow(nullptr);
        CurrentChannel().Transform().SetPosition(position);
        PlayGameSound(sound);
    }
}

void AudioSoundSystem::Play(AudioSound& sound, Engine::Transform& target) {
    if (!IsMuted()) {
        CurrentChannel().Follow(&target);
        PlayGameSound(sound);
    }
}

void AudioSoundSystem::PlayGameSound(AudioSound& sound) {
    Engine::AudioSource& source = CurrentChannel().Source();
    source.Volume = sound.Volume();
    source.Pitch = sound.Pitch() * pitchMultiplier;
    source.MinDistance = sound.CustomRange() ? sound.RangeMin() : minRange;
    source.MaxDistance = sound.CustomRange() ? sound.RangeMax() : maxRange;
    const Ref<Engine::AudioClip> clip = sound.Clip();
    source.SetClip(clip);
    if (clip) {
        source.Play();
    }
    // Done even without a clip, so an empty sound uses up its turn too.
    SelectNextAudioSource();
}

void AudioSoundSystem::PlayAudioClip(Ref<Engine::AudioClip> clip) {
    Engine::AudioSource& source = CurrentChannel().Source();
    source.Volume = 1;
    source.Pitch = pitchMultiplier;
    source.MinDistance = minRange;
    source.MaxDistance = maxRange;
    source.SetClip(clip);
    source.Play();
}

void AudioSoundSystem::OnLateUpdate() {
    for (const auto& channel : audioSourceChannels) {
        channel->FollowTarget();
    }
}

}  // namespace Pendra::Audio
