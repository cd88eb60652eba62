// For tests that look at pictures: a game with a camera that draws into a small target.
#pragma once

#include "engine/TestScene.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Light.h"
#include "engine/rendering/MeshBuilder.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/Rendering.h"

namespace Pendra::Engine {

class Studio : public TestScene {
public:
    static constexpr std::uint32_t side = 32;

    // The camera stands at zero and looks along z; it sees as far to each side as ahead.
    Studio() {
        camera = &Add<Camera>();
        camera->TargetTexture = &target;
        camera->FieldOfView = 90;
        camera->ClearFlags = ClearFlags::Color;
        camera->Background = {0, 0, 0, 1};
    }

    // A square that faces the camera, in a colour that no light changes.
    MeshRenderer& AddCard(float3 middle, float size, Color color, std::string_view shader = "Unlit") {
        MeshRenderer& card = AddMesh(quad);
        card.Transform().SetPosition(middle);
        card.Transform().SetEulerAngles({-90, 0, 0});
        card.Transform().SetLocalScale({size, 1, size});
        materials.push_back(std::make_unique<Material>(shader));
        materials.back()->SetColor(color);
        card.SetSharedMaterial(materials.back().get());
        return card;
    }
    MeshRenderer& AddMesh(Mesh& mesh) {
        MeshRenderer& renderer = Add<MeshRenderer>();
        renderer.SetMesh(&mesh);
        return renderer;
    }

    Image Take() {
        camera->Render();
        return target.Read();
    }

    Rendering rendering{{.title = "Test", .size = {side, side}, .multisampled = false}};
    RenderTexture target{{side, side}};
    Ref<Camera> camera;

private:
    static inline Mesh quad = [] {
        Mesh mesh;
        MeshBuilder().AddPlane({1, 1}).BuildInto(mesh);
        return mesh;
    }();
    std::vector<std::unique_ptr<Material>> materials;
};

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

}  // namespace Pendra::Engine
