// A kind of ground on a hole, such as fairway or sand: how it looks and what the ball feels on it.
#pragma once

#include "engine/rendering/Color.h"
#include "engine/rendering/Material.h"
#include "golf/data/PhysicsMaterialData.h"

namespace Pendra::Puttwave {

class GroundKind : public Engine::DataAsset {
public:
    Ref<Physics::PhysicsMaterialData> physicsMaterial;
    Ref<Engine::Material> material;

    Engine::Color color, patchColor;  // the ground changes between them in wide patches
    Engine::Color edgeColor;          // along its edge, over so many metres
    float edgeWidth = 0;

    float detail = 1;  // metres between the corners of its edge; within it they lie up to four times as far apart

    static constexpr auto Fields() {
        using This = GroundKind;
        return FieldsOf<DataAsset>(
            Field{"physicsMaterial", &This::physicsMaterial}.Required(), Field{"material", &This::material},
            Field{"color", &This::color}.Required(), Field{"patchColor", &This::patchColor}.Required(),
            Field{"edgeColor", &This::edgeColor}, Field{"edgeWidth", &This::edgeWidth}.Between(0, 100),
            Field{"detail", &This::detail}.Between(0.05, 100));
    }
};

}  // namespace Pendra::Puttwave
