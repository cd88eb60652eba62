/*
 * Turns an action name from a scene file into a call that makes the component's own scene active;
 * other names return false.
 */
#include "core/scenes/SceneUtilities.h"

#include "engine/SceneManager.h"

namespace Pendra::Puttwave::Utilities {

void SceneUtilities::SetOwnerSceneAsActive() {
    Engine::SceneManager::SetActiveScene(GameObject().Scene());
}

bool SceneUtilities::RunAction(const std::string& action) {
    const bool isKnown = action == "SetOwnerSceneAsActive";
    if (isKnown) {
        SetOwnerSceneAsActive();
    }
    return isKnown;
}

}  // namespace Pendra::Puttwave::Utilities
