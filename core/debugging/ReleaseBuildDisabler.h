// Switches off what only developers should see, before anything else in the scene wakes.
#pragma once

#include <vector>

#include "engine/GameObject.h"

namespace Pendra::Utilities {

class ReleaseBuildDisabler : public Engine::Component {
public:
    static constexpr int ExecutionOrder = -100000;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"gameObjectsToDisable", &ReleaseBuildDisabler::gameObjectsToDisable},
                                   Field{"componentsToDisable", &ReleaseBuildDisabler::componentsToDisable});
    }

private:
    void Awake() override;

    std::vector<Ref<Engine::GameObject>> gameObjectsToDisable;
    std::vector<Ref<Component>> componentsToDisable;
};

}  // namespace Pendra::Utilities
