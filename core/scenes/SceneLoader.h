// Switches from the loaded scenes to those of a context, step by step: show the loading screen, unload what is not
// needed, load what is missing, hide the loading screen.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/scenes/GameSceneData.h"

namespace Pendra::Scenes {

class SceneLoader {
public:
    explicit SceneLoader(GameSceneContextData& context, std::unique_ptr<SceneLoaderTask> task = nullptr)
        : gameSceneContextData(&context), taskToDoBeforeLoaderHide(std::move(task)) {}

    const Ref<Scenes::GameSceneContextData>& GameSceneContextData() const { return gameSceneContextData; }
    float Progress() const { return progress; }  // from 0 to 1, for the loading bar
    // False before Run, at the end, and while the task is under way.
    bool IsRunning() const;

    // Finds out what there is to do. `loadedScenes` are those of the catalogue.
    void Run(const std::vector<Ref<GameSceneData>>& loadedScenes);
    // Takes one step, once in each frame.
    void Update();

    Event<> OnLoadComplete;                 // the context is ready and its main scene active
    Event<const std::string&> OnLoadError;  // instead, when a scene can't be loaded

private:
    enum class Step : unsigned char { None, ShowLoader, Unload, Load, Complete };

    void ShowLoader();
    void UnloadNext();
    void LoadNext();
    void Complete();
    void Fail(const std::string& error);
    void HideLoader();
    void UpdateProgress();

    // When the operation for the first of the scenes is done, begins the one for the next. Returns why the finished one
    // failed, if it did.
    using Begin = std::shared_ptr<ISceneOperation> (*)(GameSceneData& scene);
    std::string Continue(std::vector<Ref<GameSceneData>>& scenes, Begin begin);

    Ref<Scenes::GameSceneContextData> gameSceneContextData;
    std::vector<Ref<GameSceneData>> scenesForUnloading, scenesForLoading;
    int scenesToProcess = 0, processedScenes = 0;
    float progress = 0;
    std::shared_ptr<ISceneOperation> currentOperation;
    Step step = Step::None;
    std::unique_ptr<SceneLoaderTask> taskToDoBeforeLoaderHide;
};

}  // namespace Pendra::Scenes
