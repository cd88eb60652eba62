/*
 * Works through a switch of scenes as a small state machine that is advanced once a frame. Run
 * sorts the scenes into two lists, and Update then leads through the steps, with one operation at
 * a time in currentOperation. A list's first scene stays there until its operation is done, so an
 * empty list means that no operation is pending. Either ending resets the step, hides the loading
 * screen and raises one event.
 */
#include "core/scenes/SceneLoader.h"

#include <algorithm>

namespace Pendra::Scenes {

// A task that has not started must not count as waited for, or LoadNext would never get to start
// it.
bool SceneLoader::IsRunning() const {
    const bool waitsForTask =
        taskToDoBeforeLoaderHide && taskToDoBeforeLoaderHide->HasStarted() && !taskToDoBeforeLoaderHide->IsCompleted();
    return step != Step::None && !waitsForTask;
}

void SceneLoader::Run(const std::vector<Ref<GameSceneData>>& loadedScenes) {
    // Asks for the step and not IsRunning, which is also false while a task is under way.
    if (step != Step::None) {
        return;
    }
    // A copy, so that adding the main scene leaves the context's own list alone.
    auto needed = gameSceneContextData->DependencyScenes();
    needed.push_back(gameSceneContextData->MainScene());

    scenesForLoading = needed;
    std::erase_if(scenesForLoading, [](const auto& scene) { return scene->IsLoaded(); });
    scenesForUnloading = loadedScenes;
    // With A and X loaded and A, B and M needed, X is unloaded and B and M are loaded, which makes
    // three scenes to process.
    std::erase_if(scenesForUnloading, [&](const auto& scene) {
        return scene == gameSceneContextData->LoaderScene() ||
               std::ranges::any_of(needed, [&](const auto& kept) { return kept->SceneGUID() == scene->SceneGUID(); });
    });
    scenesToProcess = static_cast<int>(scenesForLoading.size() + scenesForUnloading.size());
    processedScenes = 0;
    step = Step::ShowLoader;
}

void SceneLoader::Update() {
    if (!IsRunning()) {
        return;
    }
    switch (step) {
        case Step::None:
            break;
        case Step::ShowLoader:
            ShowLoader();
            break;
        case Step::Unload:
            UnloadNext();
            break;
        case Step::Load:
            LoadNext();
            break;
        case Step::Complete:
            Complete();
            break;
    }
    UpdateProgress();
}

// Called each frame until the loading screen is there. Its error is not looked at: the switch goes
// on without it. The operation is cleared before the next step, since Continue would take it for
// that of the first listed scene.
void SceneLoader::ShowLoader() {
    const auto& loader = gameSceneContextData->LoaderScene();
    if (!currentOperation && loader && !loader->IsLoaded()) {
        currentOperation = loader->LoadAsync();
    }
    if (!currentOperation || currentOperation->IsDone()) {
        currentOperation = nullptr;
        step = Step::Unload;
    }
}

std::string SceneLoader::Continue(std::vector<Ref<GameSceneData>>& scenes, Begin begin) {
    std::string error;
    const auto finishFirst = [&] {
        scenes.erase(scenes.begin());
        ++processedScenes;
    };
    if (currentOperation && currentOperation->IsDone()) {
        error = currentOperation->Error();
        currentOperation = nullptr;
        finishFirst();
    }
    // A null operation, as for a scene already gone, counts as processed at once, and the loop
    // tries the next in the same frame.
    while (!currentOperation && !scenes.empty()) {
        currentOperation = begin(*scenes.front());
        if (!currentOperation) {
            finishFirst();  // there is nothing to do for it any more
        }
    }
    return error;
}

// A scene that can't be unloaded does not keep the player from the next.
void SceneLoader::UnloadNext() {
    Continue(scenesForUnloading, [](GameSceneData& scene) { return scene.UnloadAsync(); });
    if (scenesForUnloading.empty()) {
        step = Step::Load;
    }
}

// The task starts before the test for an empty list, so a switch with nothing to load still waits
// for it. An error comes first and ends the switch.
void SceneLoader::LoadNext() {
    const std::string error = Continue(scenesForLoading, [](GameSceneData& scene) { return scene.LoadAsync(); });
    if (!error.empty()) {
        Fail(error);
    } else if (taskToDoBeforeLoaderHide && !taskToDoBeforeLoaderHide->HasStarted()) {
        taskToDoBeforeLoaderHide->RunTask();
    } else if (scenesForLoading.empty()) {
        gameSceneContextData->MainScene()->SetAsActive();
        step = Step::Complete;
    }
}

// Update still calls UpdateProgress after this, so the loader must outlive its own event.
void SceneLoader::Complete() {
    step = Step::None;
    HideLoader();
    OnLoadComplete.Raise();
}

void SceneLoader::Fail(const std::string& error) {
    step = Step::None;
    currentOperation = nullptr;
    HideLoader();
    OnLoadError.Raise(error);
}

void SceneLoader::HideLoader() {
    if (const auto& loader = gameSceneContextData->LoaderScene()) {
        loader->UnloadAsync();
    }
}

// With three scenes, one processed, the next half loaded and a task not yet started, this gives
// 1.5 / 4 = 0.375.
void SceneLoader::UpdateProgress() {
    const int count = scenesToProcess + (taskToDoBeforeLoaderHide ? 1 : 0);
    if (count == 0) {
        progress = 1;
        return;
    }
    auto done = static_cast<float>(processedScenes);
    if (currentOperation && processedScenes < scenesToProcess) {
        done += currentOperation->Progress();
    }
    if (taskToDoBeforeLoaderHide) {
        done += taskToDoBeforeLoaderHide->HasStarted() ? taskToDoBeforeLoaderHide->Progress() : 0;
    }
    progress = done / static_cast<float>(count);
}

}  // namespace Pendra::Scenes
