// The ball that players see. Whoever moves it sets its position; it rolls by itself and draws its trail.
#pragma once

#include "engine/Component.h"
#include "engine/rendering/Renderer.h"
#include "math/Vectors.h"

namespace Pendra::Engine {
class TrailRenderer;
}

namespace Pendra::Puttwave {

class GolfBall : public Engine::Component {
public:
    float3 Position() const;
    void SetPosition(float3 position);

    bool IsVisible() const { return ballRenderer->Enabled(); }
    void SetIsVisible(bool visible) { ballRenderer->SetEnabled(visible); }

    void ClearTrail();
    void SetNewBallMaterial(Ref<const Engine::Material> material) { ballRenderer->SetSharedMaterial(material); }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"trailRenderer", &GolfBall::trailRenderer},
                                   Field{"ballRenderer", &GolfBall::ballRenderer}.Required(),
                                   Field{"rotationSpeed", &GolfBall::rotationSpeed});
    }

private:
    void Awake() override;
    void Update() override;

    Ref<Engine::TrailRenderer> trailRenderer;
    Ref<Engine::Renderer> ballRenderer;
    float rotationSpeed = 50;  // degrees a metre
    float3 lastPosition{};
};

}  // namespace Pendra::Puttwave
