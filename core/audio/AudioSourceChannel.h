// One of the places from which the game's sounds come.
#pragma once

#include "engine/sound/AudioSource.h"

namespace Pendra::Audio {

class AudioSourceChannel : public Engine::Component {
public:
    // A new channel under the parent.
    static AudioSourceChannel& Create(std::string name, Engine::Transform& parent);

    Engine::AudioSource& Source() const { return *source; }

    // From now on it stays where the target is; null leaves it in its place.
    void Follow(Ref<Engine::Transform> newTarget);
    void FollowTarget();  // once in each frame

private:
    void Awake() override;

    Ref<Engine::AudioSource> source;
    Ref<Engine::Transform> target;
};

}  // namespace Pendra::Audio
