// The loaded scenes.
#pragma once

#include <string>
#include <vector>

#include "engine/Scene.h"

namespace Pendra::Engine {

class SceneManager {
public:
    // An empty scene beside the others.
    static Scene& Create(std::string name);
    // At once: its objects are awake when this returns, or destroyed.
    static void Unload(Scene& scene);

    // In the order in which they were loaded; the scene of persistent objects comes last.
    static std::vector<Scene*> LoadedScenes();
    static Scene* Find(const std::string& name);

    // New objects without a parent stand here. There always is one: if need be an empty scene is made.
    static Scene& ActiveScene();
    static void SetActiveScene(Scene& scene);

    // Moves the object with all below it to a scene that stays when others are replaced.
    static void DontDestroyOnLoad(GameObject& object);

private:
    friend class Application;

    static void ContinueLoading();
    static void Reset();
};

}  // namespace Pendra::Engine
