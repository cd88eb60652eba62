// All that the game lets players hear goes through here.
#pragma once

#include "core/audio/AudioMusicSystem.h"
#include "core/audio/AudioSoundSystem.h"
#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::Audio {

// Gives the rest of the game one way to its sound system and its music system, and holds the
// volume above both. Its two systems have to be set before they are asked for or a late update
// runs, since neither is checked for null.
class AudioSystem : public Utilities::SingletonMonoBehaviour<AudioSystem> {
public:
    AudioSoundSystem& Sound() const { return *sound; }
    AudioMusicSystem& Music() const { return *music; }

    // Of everything; found again at the next start.
    float MasterVolume() const { return masterVolume; }
    void SetMasterVolume(float value);

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(
            Field{"sound", &AudioSystem::sound}, Field{"music", &AudioSystem::music},
            Field{"audioMixer", &AudioSystem::audioMixer}, Field{"masterVolume", &AudioSystem::masterVolume},
            Field{"volumeKey", &AudioSystem::volumeKey});
    }

private:
    void OnAwake() override;
    void LateUpdate() override;

    Ref<AudioSoundSystem> sound;
    Ref<AudioMusicSystem> music;
    Ref<Engine::AudioMixer> audioMixer;
    float masterVolume = 1;
    // Names both the stored preference and the mixer's parameter, so another key would no longer
    // find the volume stored under this one.
    std::string volumeKey = "Master Volume";
};

}  // namespace Pendra::Audio
