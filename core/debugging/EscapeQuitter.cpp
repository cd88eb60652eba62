/*
 * Polls Escape once a frame and asks the application to quit while the key is down.
 */
#include "core/debugging/EscapeQuitter.h"

#include "engine/Application.h"
#include "engine/input/Input.h"

namespace Pendra::Puttwave::Debugging {

void EscapeQuitter::Update() {
    if (Engine::Input::Devices()[Engine::Key::Escape].IsPressed) {
        Engine::Application::Quit();
    }
}

}  // namespace Pendra::Puttwave::Debugging
