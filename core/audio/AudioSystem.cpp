/*
 * The master volume is restored on awake and passed on to mixer and preferences, and the late
 * update drives the sound system, then the music system.
 */
#include "core/audio/AudioSystem.h"

#include "engine/Preferences.h"

namespace Pendra::Audio {

void AudioSystem::OnAwake() {
    SetMasterVolume(Engine::Preferences::GetNumber(volumeKey, masterVolume));
}

void AudioSystem::SetMasterVolume(float value) {
    masterVolume = value;
    if (audioMixer) {
        audioMixer->SetFloat(volumeKey, FloatToDB(value));
    }
    Engine::Preferences::SetNumber(volumeKey, value);
}

void AudioSystem::LateUpdate() {
    sound->OnLateUpdate();
    music->MusicLateUpdate();
}

}  // namespace Pendra::Audio
