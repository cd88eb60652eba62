// Goes from hole to hole behind the loading screen, with music and sounds that can be switched off.
#pragma once

#include <vector>

#include "core/audio/AudioSound.h"
#include "core/debugging/DebugWidgets.h"
#include "core/scenes/GameSceneData.h"
#include "engine/Component.h"
#include "engine/ui/ButtonWidget.h"

namespace Pendra::RD {

// Start sets everything up once, and GoOn moves one stop further; between moves the tour remembers
// no more than its index.
class SceneTour : public Engine::Component {
public:
    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"systems", &SceneTour::systems}, Field{"stops", &SceneTour::stops},
                                   Field{"nextButton", &SceneTour::nextButton},
                                   Field{"musicSwitch", &SceneTour::musicSwitch},
                                   Field{"soundSwitch", &SceneTour::soundSwitch}, Field{"music", &SceneTour::music},
                                   Field{"arrivalSound", &SceneTour::arrivalSound});
    }

private:
    void Start() override;
    void GoOn();

    Ref<Scenes::GameSceneData> systems;
    // Needs at least one entry: Start takes the front one, and GoOn divides by the size.
    std::vector<Ref<Scenes::GameSceneContextData>> stops;
    Ref<Engine::ButtonWidget> nextButton;
    Ref<Debugging::UIDebugToggle> musicSwitch, soundSwitch;
    Ref<Audio::AudioMusic> music;
    Ref<Audio::AudioSound> arrivalSound;
    // Counts up without wrapping, as the remainder is taken on use: with three stops, 4 stands for
    // the second one.
    std::size_t next = 0;
};

}  // namespace Pendra::RD
