/*
 * A volume is clamped, sent to the mixer in decibels if there is a group, and stored; Awake sends
 * the stored one through the same steps.
 */
#include "core/audio/AudioVolume.h"

#include <algorithm>
#include <cmath>

#include "engine/Preferences.h"
#include "engine/Transform.h"
#include "engine/sound/AudioMixer.h"

namespace Pendra::Audio {

float FloatToDB(float value) {
    // Half volume gives about -6 dB. Zero has no logarithm, so it gets a fixed floor.
    return value > 0 ? 20 * std::log10(value) : -80;
}

void AudioVolume::Awake() {
    defaultTarget = &Transform();
    SetVolume(Engine::Preferences::GetNumber(volumeKey, volume));
}

void AudioVolume::SetVolume(float value) {
    volume = std::clamp(value, 0.0f, 1.0f);
    if (group) {
        group->Mixer()->SetFloat(volumeKey, FloatToDB(volume));
    }
    Engine::Preferences::SetNumber(volumeKey, volume);
}

void AudioVolume::SetIsMuted(bool muted) {
    if (muted != IsMuted()) {
        SetVolume(muted ? 0 : 1);
    }
}

}  // namespace Pendra::Audio
