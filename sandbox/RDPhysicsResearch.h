// Golf physics without a match: shoots the ball at a target and shows where it would go.
#pragma once

#include "engine/Component.h"
#include "golf/data/PhysicsLevelData.h"
#include "golf/physics/GolfPhysics.h"

namespace Pendra::Engine {
class LineRenderer;
}

namespace Pendra::RD::Oskrel {

// Needs a PhysicsSystem in the scene. The space key shoots.
class RDPhysicsResearch : public Engine::Component {
public:
    // Before the component wakes.
    void SetPhysicsLevelData(Ref<const Physics::PhysicsLevelData> value) { physicsLevelData = value; }

    // In the next physics step.
    void ShootBall() { shouldShotBall = true; }

    Physics::GolfPhysics& GolfPhysics() const { return *golfPhysicWorld; }
    const Physics::GolfBallPhysics& BallPhysics() const {
        return golfPhysicWorld->GolfPhysicsWorld().GolfBallPhysics();
    }
    // In the water or out of bounds.
    bool IsBallLost() const {
        return BallPhysics().HasTouchedWater() || BallPhysics().HasTouchedKillZone() || BallPhysics().IsOutOfBounds();
    }
    // Lies where it can be played.
    bool IsBallReady() const { return BallPhysics().IsStopped() && !BallPhysics().IsInHole() && !IsBallLost(); }
    Engine::Transform& Ball() const { return *ballTransform; }
    Engine::Transform& Target() const { return *targetTransform; }

    static constexpr auto Fields() {
        using This = RDPhysicsResearch;
        return FieldsOf<Component>(Field{"ballTransform", &This::ballTransform}.Required(),
                                   Field{"targetTransform", &This::targetTransform}.Required(),
                                   Field{"simulationFrames", &This::simulationFrames}.Between(1, 1e6),
                                   Field{"simulationLineRenderer", &This::simulationLineRenderer},
                                   Field{"physicsLevelData", &This::physicsLevelData});
    }

private:
    void Awake() override;
    void Update() override;
    void FixedUpdate() override;

    void ConfigurePhysicsWorld();
    void UpdatePreditionRenderer();
    Physics::GolfBallShotInput ShotFrom(const Physics::PhysicsSpawnPoint& ballPlace) const;

    Physics::GolfPhysics* golfPhysicWorld = nullptr;  // belongs to the physics system
    Ref<Engine::Transform> ballTransform, targetTransform;
    bool shouldShotBall = false;
    int simulationFrames = 4;  // physics steps from one prediction to the next
    int currentFrame = 0;
    Ref<Engine::LineRenderer> simulationLineRenderer;
    Ref<const Physics::PhysicsLevelData> physicsLevelData;
};

}  // namespace Pendra::RD::Oskrel
