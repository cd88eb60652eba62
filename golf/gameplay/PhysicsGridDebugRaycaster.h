// Shows where rays from a grid of places meet the ground.
#pragma once

#include "engine/Component.h"
#include "engine/rendering/LineRenderer.h"

namespace Pendra::Physics::Debug {

class PhysicsGridDebugRaycaster : public Engine::Component {
public:
    // Casts the rays anew and draws them.
    void RaycastGrid();

    static constexpr auto Fields() {
        using This = PhysicsGridDebugRaycaster;
        return FieldsOf<Component>(Field{"xAmount", &This::xAmount}.Between(1, 1000),
                                   Field{"zAmount", &This::zAmount}.Between(1, 1000), Field{"size", &This::size},
                                   Field{"castSize", &This::castSize}, Field{"castUpwards", &This::castUpwards},
                                   Field{"lineRendererPrefab", &This::lineRendererPrefab}.Required(),
                                   Field{"hitColor", &This::hitColor}, Field{"missColor", &This::missColor});
    }

private:
    void Awake() override;

    int xAmount = 4, zAmount = 4;
    float2 size{10, 10};  // of the grid along X and Z
    float castSize = 10;  // of each ray
    bool castUpwards = false;
    Ref<Engine::LineRenderer> lineRendererPrefab;
    Engine::Color hitColor{0, 1, 0}, missColor{1, 0, 0};

    std::vector<Ref<Engine::LineRenderer>> lineRenderers;
};

}  // namespace Pendra::Physics::Debug
