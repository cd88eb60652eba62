// The game's scenes, and which of them belong together.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/assets/SceneAssetObject.h"
#include "core/scenes/SceneLoaderTask.h"
#include "core/scenes/SceneOperation.h"
#include "engine/DataAsset.h"

namespace Pendra::Scenes {

class GameSceneData : public Engine::DataAsset {
public:
    using SceneCallback = std::function<void(Engine::Scene& scene)>;

    const std::string& SceneName() const { return sceneName; }
    const std::string& SceneGUID() const { return sceneGUID; }  // two that have the same are one scene
    Assets::SceneAssetObject& SceneAssetObject() { return sceneAsset; }
    int SceneID() const { return sceneID; }
    const std::string& Candy() const { return candy; }
    // Whether the scene ships with the game.
    bool IsInBuild() const { return sceneID >= 0; }

    // The loaded scene, or null.
    Engine::Scene* GetScene() const;
    bool IsLoaded() const { return GetScene() != nullptr; }
    // New objects belong to the active scene.
    void SetAsActive();

    // At once, and only for a scene that ships with the game. Throws if it can't be loaded.
    void Load(Engine::LoadMode mode);
    void Unload();

    // Beside the other scenes. The callback receives the scene; if there is none, onError hears why.
    std::shared_ptr<ISceneOperation> LoadAsync(SceneCallback callback = {}, Assets::ErrorCallback onError = {});
    // Null when the scene is not loaded.
    std::shared_ptr<ISceneOperation> UnloadAsync(std::function<void()> callback = {});

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(
            Field{"sceneName", &GameSceneData::sceneName}, Field{"sceneGUID", &GameSceneData::sceneGUID},
            Field{"scenePath", &GameSceneData::scenePath}, Field{"sceneID", &GameSceneData::sceneID},
            Field{"sceneAsset", &GameSceneData::sceneAsset}, Field{"candy", &GameSceneData::candy});
    }

private:
    std::string sceneName;  // by which the engine finds it
    std::string sceneGUID;
    std::string scenePath;
    std::int32_t sceneID = -1;
    Assets::SceneAssetObject sceneAsset;  // of a scene that does not ship with the game
    std::string candy;                    // shown to developers
};

// What must be loaded together.
class GameSceneContextData : public Engine::DataAsset {
public:
    using SceneList = std::vector<Ref<GameSceneData>>;

    const SceneList& DependencyScenes() const { return dependencyScenes; }  // in the order in which they are loaded
    const Ref<GameSceneData>& LoaderScene() const { return loaderScene; }   // shown meanwhile, or null
    const Ref<GameSceneData>& MainScene() const { return mainScene; }

    // As the functions of the scene system.
    void Load(std::function<void()> onLoadEnd = {}, Assets::ErrorCallback onError = {});
    void LoadAsync(std::function<void()> onLoadEnd = {}, std::unique_ptr<SceneLoaderTask> task = nullptr,
                   Assets::ErrorCallback onError = {});

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"dependencyScenes", &GameSceneContextData::dependencyScenes},
                                   Field{"loaderScene", &GameSceneContextData::loaderScene},
                                   Field{"mainScene", &GameSceneContextData::mainScene});
    }

private:
    SceneList dependencyScenes;
    Ref<GameSceneData> loaderScene;
    Ref<GameSceneData> mainScene;
};

}  // namespace Pendra::Scenes
