// Makes a hole's ground from its layout: one object for each kind of ground, seen by players and felt by the ball.
#pragma once

#include <memory>

#include "engine/GameObject.h"
#include "engine/rendering/Mesh.h"
#include "golf/data/ground/HoleGround.h"

namespace Pendra::Bounds {
class BoundsGroup;
}

namespace Pendra::Puttwave {

class HoleTerrain : public Engine::Component {
public:
    static constexpr int ExecutionOrder = -100;  // whatever stands on the ground finds it

    const HoleGround& Ground() const { return *ground; }
    float3 OnGround(float2 place) const { return {place.x, ground->Height(place), place.y}; }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"layout", &HoleTerrain::layout}, Field{"playArea", &HoleTerrain::playArea},
                                   Field{"hole", &HoleTerrain::hole}, Field{"cup", &HoleTerrain::cup},
                                   Field{"standing", &HoleTerrain::standing});
    }

private:
    void Awake() override;
    HoleLayout LayoutWithCup() const;
    std::vector<HoleGround::Polygon> PlayAreaPolygons() const;
    void AddSurfaces();
    void SetObjectsOntoGround();

    HoleLayout layout;
    std::vector<Ref<Bounds::BoundsGroup>> playArea;
    Ref<Engine::Transform> hole;  // here the cup is cut,
    Ref<GroundKind> cup;          // made of this
    // Their children are set onto the ground; the scene tells how far above it.
    std::vector<Ref<Engine::Transform>> standing;

    std::unique_ptr<HoleGround> ground;
    std::vector<std::unique_ptr<Engine::Mesh>> meshes;
};

}  // namespace Pendra::Puttwave
