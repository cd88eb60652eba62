/*
 * A channel is a game object of its own with an audio source, which it finds or adds on Awake. It
 * copies its target's position rather than becoming its child, and without a target stays put.
 */
#include "core/audio/AudioSourceChannel.h"

#include "engine/GameObject.h"

namespace Pendra::Audio {

AudioSourceChannel& AudioSourceChannel::Create(std::string name, Engine::Transform& parent) {
    return Engine::GameObject::Create(std::move(name), &parent).AddComponent<AudioSourceChannel>();
}

void AudioSourceChannel::Awake() {
    source = GetComponent<Engine::AudioSource>();
    if (!source) {
        source = &GameObject().AddComponent<Engine::AudioSource>();
    }
    source->PlayOnAwake = false;
    source->Stop();
}

void AudioSourceChannel::Follow(Ref<Engine::Transform> newTarget) {
    target = newTarget;
    // At once, so that the sound doesn't start from the channel's former place and jump at the
    // next late update.
    FollowTarget();
}

void AudioSourceChannel::FollowTarget() {
    if (target) {
        Transform().SetPosition(target->Position());
    }
}

}  // namespace Pendra::Audio
