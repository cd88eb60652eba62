// Throws its material's picture along its forward direction onto the ground, like a slide projector.
#pragma once

#include "engine/rendering/ListedComponent.h"
#include "engine/rendering/Painter.h"

namespace Pendra::Engine {

class Projector : public ListedComponent<Projector> {
public:
    float OrthographicSize = 1;  // half the picture's height, in metres
    float AspectRatio = 1;       // its width by its height
    float NearClip = 0.1f, FarClip = 100;
    LayerMask Layers = LayerMask::Everything();  // that it falls on

    // None is the shader Mark in white. The material's owner must outlive the projector or destroy it.
    void SetSharedMaterial(Ref<const Engine::Material> value) {
        material = value;
        ownMaterial.reset();
    }
    // A copy of its own, made at the first call.
    Engine::Material& Material();

    static void CollectAll(const View& view, std::vector<ProjectedMark>& marks);

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"material", &Projector::material},
                                   Field{"orthographicSize", &Projector::OrthographicSize}.Between(0.001, 1000),
                                   Field{"aspectRatio", &Projector::AspectRatio}.Between(0.001, 1000),
                                   Field{"nearClip", &Projector::NearClip}, Field{"farClip", &Projector::FarClip},
                                   Field{"layers", &Projector::Layers});
    }

private:
    const Engine::Material& DrawnMaterial() const;

    Ref<const Engine::Material> material;
    std::unique_ptr<Engine::Material> ownMaterial;
};

}  // namespace Pendra::Engine
