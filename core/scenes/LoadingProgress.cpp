/*
 * Copies the running loader's progress to the image each frame; without a loader the bar keeps its
 * last fill.
 */
#include "core/scenes/LoadingProgress.h"

#include "core/scenes/SceneSystem.h"
#include "engine/ui/ImageWidget.h"

namespace Pendra::Scenes {

void LoadingProgress::Update() {
    const auto system = SceneSystem::Instance();
    if (system && system->RunnigSceneLoader()) {
        GetComponent<Engine::ImageWidget>()->SetFillAmount(system->RunnigSceneLoader()->Progress());
    }
}

}  // namespace Pendra::Scenes
