#include "core/scenes/WiredAction.h"

#include "engine/Log.h"

namespace Pendra::Utilities {

void WiredAction::Run() const {
    if (!target || !target->RunAction(action)) {
        Engine::LogError("Nobody could do \"" + action + "\", as a scene file asks");
    }
}

}  // namespace Pendra::Utilities
