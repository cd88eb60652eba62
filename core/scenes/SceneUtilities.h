// For events that are wired in scene files.
#pragma once

#include "engine/Component.h"

namespace Pendra::Puttwave::Utilities {

class SceneUtilities : public Engine::Component {
public:
    // Makes the scene active that holds this component.
    void SetOwnerSceneAsActive();
};

}  // namespace Pendra::Puttwave::Utilities
