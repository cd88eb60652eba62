// What scene files may ask for about scenes.
#pragma once

#include "core/scenes/WiredAction.h"
#include "engine/Component.h"

namespace Pendra::Puttwave::Utilities {

class SceneUtilities : public Engine::Component, public Pendra::Utilities::IActionTarget {
public:
    // Makes the scene active that holds this component.
    void SetOwnerSceneAsActive();

private:
    bool RunAction(const std::string& action) override;
};

}  // namespace Pendra::Puttwave::Utilities
