// Does what its scene file says when the scene begins.
#pragma once

#include <vector>

#include "core/scenes/WiredAction.h"
#include "engine/Component.h"
#include "engine/Routine.h"

namespace Pendra::Puttwave::Utilities {

// Starts a routine on waking that runs the wired actions.
class Autorunner : public Engine::Component {
public:
    // Calling this again starts another routine, which runs all the actions once more.
    void Run() { StartRoutine(RunEvent()); }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"runEvent", &Autorunner::runEvent},
                                   Field{"delayOneFrame", &Autorunner::delayOneFrame});
    }

private:
    void Awake() override { Run(); }
    Engine::Routine RunEvent();

    std::vector<Pendra::Utilities::WiredAction> runEvent;
    // Gives the other objects of the scene a frame to wake and set themselves up before the
    // actions run.
    bool delayOneFrame = false;
};

}  // namespace Pendra::Puttwave::Utilities
