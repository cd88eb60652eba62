/*
 * A sound asks the audio system to play it, at once or after a wait, and the sound system then
 * draws volume, pitch and clip from it. The three ways to play differ just in the request they
 * wrap up.
 */
#include "core/audio/AudioSound.h"

#include "core/audio/AudioSystem.h"
#include "engine/Random.h"
#include "engine/Transform.h"

namespace Pendra::Audio {

float AudioSound::Draw(bool isRandom, float least, float most) {
    return isRandom ? Engine::Random::Between(least, most) : least;
}

Ref<Engine::AudioClip> AudioSound::Clip() {
    if (clips.empty()) {
        return nullptr;
    }
    if (HasMultipleClips()) {
        SelectRandomClip();
        return clips[static_cast<std::size_t>(lastIndex)];
    }
    return clips.front();
}

void AudioSound::SelectRandomClip() {
    const int count = static_cast<int>(clips.size());
    // The next clip in turn, back to the first after the last. As lastIndex begins at 0, three
    // clips come as 1, 2, 0, 1.
    int index = (lastIndex + 1) % count;
    if (randomType == RandomType::Random) {
        const int drawn = Engine::Random::Below(count);
        // A repeated draw gives way to the next clip in turn: with three clips, drawing 2 after 2
        // yields 0.
        index = dontRepeat && drawn == lastIndex ? index : drawn;
    }
    lastIndex = index;
}

void AudioSound::Play() {
    PlayAfterDelay([sound = Ref(this)](AudioSoundSystem& system) { system.Play(*sound); });
}

void AudioSound::Play(float3 position) {
    PlayAfterDelay([sound = Ref(this), position](AudioSoundSystem& system) { system.Play(*sound, position); });
}

void AudioSound::Play(Engine::Transform& target) {
    PlayAfterDelay([sound = Ref(this), followed = Ref(&target)](AudioSoundSystem& system) {
        if (followed) {  // else it went away during the delay
            system.Play(*sound, *followed);
        }
    });
}

void AudioSound::PlayAfterDelay(Request request) {
    const auto system = AudioSystem::Instance();
    if (delay > 0) {
        system->StartRoutine(Wait(Delay(), std::move(request)));
    } else {
        request(system->Sound());
    }
}

// Both parameters are taken by value, so the coroutine owns them after its caller has returned.
Engine::Routine AudioSound::Wait(float seconds, Request request) {
    co_await Engine::Seconds(seconds);
    request(AudioSystem::Instance()->Sound());
}

void AudioMusic::Play() {
    AudioSystem::Instance()->Music().Play(*this);
}

}  // namespace Pendra::Audio
