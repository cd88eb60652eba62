// What the sound system and the music system have in common: a volume that the player sets and the device remembers,
// and a place in the scene.
#pragma once

#include <string>

#include "engine/Component.h"

namespace Pendra::Engine {
class AudioMixerGroup;
class Transform;
}  // namespace Pendra::Engine

namespace Pendra::Audio {

class AudioVolume : public Engine::Component {
public:
    // From 0 to 1. Takes effect at once and is found again at the next start.
    float Volume() const { return volume; }
    void SetVolume(float value);

    bool IsMuted() const { return volume <= 0.01f; }
    // Unmuted, it is as loud as can be, whatever it was before.
    void SetIsMuted(bool muted);

    // For those who have no place of their own for a sound: the system's, until another is set. Null sets the parent
    // that the scene file names.
    const Ref<Engine::Transform>& DefaultTarget() const { return defaultTarget; }
    void SetDefaultTarget(Ref<Engine::Transform> target) { defaultTarget = target ? target : parent; }

protected:
    explicit AudioVolume(std::string key) : volumeKey(std::move(key)) {}

    void Awake() override;  // takes the volume that was stored

    float volume = 1;
    std::string volumeKey;  // names the stored volume and that of the mixer
    Ref<Engine::AudioMixerGroup> group;
    Ref<Engine::Transform> parent;

private:
    Ref<Engine::Transform> defaultTarget;
};

// What the mixer makes of a volume from 0 to 1.
float FloatToDB(float value);

}  // namespace Pendra::Audio
