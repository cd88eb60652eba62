// A scene owns the objects that stand at its root, and with them all others.
#pragma once

#include <string>
#include <vector>

#include "engine/GameObject.h"

namespace Pendra::Engine {

class Scene final : public Referable {
public:
    explicit Scene(std::string name) : name(std::move(name)) {}
    ~Scene() override;

    const std::string& Name() const { return name; }
    // A copy, so that a loop over them may destroy or move them.
    std::vector<GameObject*> RootObjects() const;

private:
    friend class GameObject;
    friend class Lifecycle;
    friend class SceneManager;
    friend class Transform;

    std::string name;
    std::vector<Transform*> roots;
    bool live = false;  // its objects may be active; false while it loads, and always for templates
};

}  // namespace Pendra::Engine
