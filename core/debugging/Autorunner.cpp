/*
 * Runs the wired actions in list order, within one frame, after an optional wait of one frame.
 */
#include "core/debugging/Autorunner.h"

namespace Pendra::Puttwave::Utilities {

Engine::Routine Autorunner::RunEvent() {
    if (delayOneFrame) {
        co_await NextFrame();
    }
    for (const auto& action : runEvent) {
        action.Run();
    }
}

}  // namespace Pendra::Puttwave::Utilities
