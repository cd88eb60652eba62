#include "core/scenes/SceneUtilities.h"

#include "engine/SceneManager.h"

namespace Pendra::Puttwave::Utilities {

void SceneUtilities::SetOwnerSceneAsActive() {
    Engine::SceneManager::SetActiveScene(GameObject().Scene());
}

}  // namespace Pendra::Puttwave::Utilities
