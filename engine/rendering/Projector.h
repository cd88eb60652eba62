// Throws its material's picture along its forward direction onto the ground, like a slide projector.
#pragma once

#include "engine/ListedComponent.h"
#include "engine/rendering/MaterialUser.h"
#include "engine/rendering/Painter.h"

namespace Pendra::Engine {

class Projector : public ListedComponent<Projector>, public MaterialUser {
public:
    float OrthographicSize = 1;  // half the picture's height, in metres
    float AspectRatio = 1;       // its width by its height
    float NearClip = 0.1f, FarClip = 100;
    LayerMask Layers = LayerMask::Everything();  // that it falls on

    static void CollectAll(const View& view, std::vector<ProjectedMark>& marks);

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"material", &Projector::material},
                                   Field{"orthographicSize", &Projector::OrthographicSize}.Between(0.001, 1000),
                                   Field{"aspectRatio", &Projector::AspectRatio}.Between(0.001, 1000),
                                   Field{"nearClip", &Projector::NearClip}, Field{"farClip", &Projector::FarClip},
                                   Field{"layers", &Projector::Layers});
    }

private:
    const Engine::Material& DefaultMaterial() const override;  // a white mark
};

}  // namespace Pendra::Engine
