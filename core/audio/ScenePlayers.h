// Let a scene have its own music and sounds.
#pragma once

#include "core/audio/AudioSound.h"
#include "engine/Component.h"

namespace Pendra::Puttwave::Audio {

// Plays a track of music on the game's music channel, in place of any other.
class AmbiencePlayer : public Engine::Component {
public:
    void Play() { audioMusic->Play(); }
    void Stop();

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"audioMusic", &AmbiencePlayer::audioMusic},
                                   Field{"playOnAwake", &AmbiencePlayer::playOnAwake});
    }

private:
    void Awake() override;

    Ref<Pendra::Audio::AudioMusic> audioMusic;
    bool playOnAwake = true;
};

// Plays a sound once, when it starts.
class SoundPlayer : public Engine::Component {
public:
    static constexpr auto Fields() { return FieldsOf<Component>(Field{"audioSound", &SoundPlayer::audioSound}); }

private:
    void Start() override;

    Ref<Pendra::Audio::AudioSound> audioSound;
};

}  // namespace Pendra::Puttwave::Audio
