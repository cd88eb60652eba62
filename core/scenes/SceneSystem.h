// Knows the game's scenes and switches between the contexts in which they are shown.
#pragma once

#include <map>

#include "core/scenes/SceneLoader.h"
#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::Scenes {

class SceneSystem : public Utilities::SingletonMonoBehaviour<SceneSystem> {
public:
    // The catalogue. Whoever replaces entries calls UpdateSceneNamesToDatas, which throws if two have one name.
    std::vector<Ref<GameSceneData>>& SceneDatas() { return sceneDatas; }
    void UpdateSceneNamesToDatas();
    // The entries of the loaded scenes, in the order in which these were loaded.
    std::vector<Ref<GameSceneData>> GetLoadedScenes() const;

    // Switch to a context, over several frames or nearly at once (then only scenes that ship with the game are loaded).
    // While a switch is under way, another is ignored and its callbacks are never called. When a scene can't be loaded,
    // onError hears why in place of onLoadEnd.
    void LoadAsync(GameSceneContextData& context, std::function<void()> onLoadEnd = {},
                   std::unique_ptr<SceneLoaderTask> task = nullptr, Assets::ErrorCallback onError = {});
    void Load(GameSceneContextData& context, std::function<void()> onLoadEnd = {}, Assets::ErrorCallback onError = {});

    bool IsLoading() const { return currentSceneContext != nullptr; }
    // Null while nothing is loaded over several frames.
    const SceneLoader* RunnigSceneLoader() const { return runningSceneLoader.get(); }

    Event<GameSceneContextData&> OnLoadStart, OnLoadComplete;

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(Field{"sceneDatas", &SceneSystem::sceneDatas});
    }

private:
    void OnAwake() override { UpdateSceneNamesToDatas(); }
    void Update() override;

    void Begin(GameSceneContextData& context, std::function<void()> onLoadEnd, Assets::ErrorCallback onError);
    void Complete();
    void Fail(const std::string& error);
    Engine::Routine LoadAtOnce(Ref<GameSceneContextData> context);

    std::vector<Ref<GameSceneData>> sceneDatas;
    std::map<std::string, Ref<GameSceneData>, std::less<>> sceneNameToDatas;

    Ref<GameSceneContextData> currentSceneContext;  // being loaded, or null
    std::function<void()> onLoadEnd;
    Assets::ErrorCallback onLoadError;
    std::shared_ptr<SceneLoader> runningSceneLoader;
};

}  // namespace Pendra::Scenes
