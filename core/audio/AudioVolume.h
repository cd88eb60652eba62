// What the sound system and the music system have in common: a volume that the player sets and the device remembers.
#pragma once

#include <string>

#include "engine/Component.h"

namespace Pendra::Engine {
class AudioMixerGroup;
}

namespace Pendra::Audio {

class AudioVolume : public Engine::Component {
public:
    // From 0 to 1. Takes effect at once and is found again at the next start.
    float Volume() const { return volume; }
    void SetVolume(float value);

    bool IsMuted() const { return volume <= 0.01f; }
    // Unmuted, it is as loud as can be, whatever it was before.
    void SetIsMuted(bool muted);

protected:
    explicit AudioVolume(std::string key) : volumeKey(std::move(key)) {}

    void Awake() override;  // takes the volume that was stored

    float volume = 1;
    std::string volumeKey;  // names the stored volume and that of the mixer
    Ref<Engine::AudioMixerGroup> group;
};

// What the mixer makes of a volume from 0 to 1.
float FloatToDB(float value);

}  // namespace Pendra::Audio
