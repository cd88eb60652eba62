/*
 * Components that start a scene's music on Awake and its sound on Start, by way of the audio
 * system.
 */
#include "core/audio/ScenePlayers.h"

#include "core/audio/AudioSystem.h"

namespace Pendra::Puttwave::Audio {

void AmbiencePlayer::Awake() {
    if (playOnAwake) {
        Play();
    }
}

void AmbiencePlayer::Stop() {
    Pendra::Audio::AudioSystem::Instance()->Music().Stop();
}

void SoundPlayer::Start() {
    if (audioSound) {
        audioSound->Play();
    }
}

}  // namespace Pendra::Puttwave::Audio
