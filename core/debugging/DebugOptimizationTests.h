// Takes scenery away, to measure what it costs.
#pragma once

#include "engine/GameObject.h"

namespace Pendra::Debugging {

// Works on the running scene only: a method takes its object out of it, and nothing here puts one
// back.
class DebugOptimizationTests : public Engine::Component {
public:
    void RemoveGrass() { Destroy(grassGameObject); }
    void RemoveFlowers() { Destroy(flowersGameObject); }
    void RemoveRocks() { Destroy(rocksGameObject); }
    void RemoveSpectactors() { Destroy(spectatorGameObject); }
    // The test starts with five trees; the first, third and fifth go, and two stay.
    void RemoveHalfTrees();  // every second, beginning with the first

    static constexpr auto Fields() {
        using This = DebugOptimizationTests;
        return FieldsOf<Component>(
            Field{"grassGameObject", &This::grassGameObject}, Field{"flowersGameObject", &This::flowersGameObject},
            Field{"rocksGameObject", &This::rocksGameObject}, Field{"spectatorGameObject", &This::spectatorGameObject},
            Field{"treesGameObject", &This::treesGameObject});
    }

private:
    // Set through Fields by these names, which the test also passes to SetField, so a rename must
    // change both strings.
    Ref<Engine::GameObject> grassGameObject, flowersGameObject, rocksGameObject, spectatorGameObject, treesGameObject;
};

}  // namespace Pendra::Debugging
