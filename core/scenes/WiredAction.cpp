/*
 * Hands the action's name to its target and logs an error if the target is gone or refuses it.
 */
#include "core/scenes/WiredAction.h"

#include "base/Text.h"
#include "engine/Log.h"

namespace Pendra::Utilities {

void WiredAction::Run() const {
    if (!target || !target->RunAction(action)) {
        Engine::LogError("Nobody could do " + Quoted(action) + ", as a scene file asks");
    }
}

}  // namespace Pendra::Utilities
