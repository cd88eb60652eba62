// Ends the game when Escape is pressed.
#pragma once

#include "engine/Component.h"

namespace Pendra::Puttwave::Debugging {

class EscapeQuitter : public Engine::Component {
private:
    void Update() override;
};

}  // namespace Pendra::Puttwave::Debugging
