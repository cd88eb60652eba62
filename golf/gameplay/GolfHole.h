// The hole that players see: where shots aim, a flag that turns with the wind, and what flies up when a ball drops in.
#pragma once

#include "engine/Component.h"
#include "engine/rendering/View.h"
#include "golf/data/PhysicsLevelData.h"

namespace Pendra::Engine {
class ParticleSystem;
}

namespace Pendra::Puttwave {

// Stands below the ground, where the ball's physics looks for holed balls.
class GolfHole : public Engine::Component {
public:
    // On the ground.
    Ref<Engine::Transform> TargetTransform() const { return targetTransform; }

    void ShowBallInHoleParticles() { SetParticlesActive(true); }
    void HideBallInHoleParticles() { SetParticlesActive(false); }
    // The wind over the ground, along X and Z.
    void SetFlagInWindDirection(float x, float z);

    // Whether a pointer's ray meets the hole, and where it meets the ground's height there; else the position is zero,
    // unless the ray meets the ground beside the hole.
    bool Raycast(const Engine::Ray& ray, float3& position) const;

    Physics::PhysicsHoleData Export() const;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"ballInHoleParticles", &GolfHole::ballInHoleParticles},
                                   Field{"targetTransform", &GolfHole::targetTransform}.Required(),
                                   Field{"flagTransform", &GolfHole::flagTransform},
                                   Field{"holeSize", &GolfHole::holeSize}.Between(0, 100),
                                   Field{"holeRadius", &GolfHole::holeRadius}.Between(0, 100));
    }

private:
    void OnDisable() override { HideBallInHoleParticles(); }
    void SetParticlesActive(bool active);

    Ref<Engine::ParticleSystem> ballInHoleParticles;
    Ref<Engine::Transform> targetTransform;
    Ref<Engine::Transform> flagTransform;
    float holeSize = 0.4f;  // metres around the target within which a ray hits
    float holeRadius = 1;   // for the physics
};

}  // namespace Pendra::Puttwave
