/*
 * Joins the golf physics to the scene's ball, target and line. Awake creates the world and keeps a
 * pointer to its physics, which the other methods use unchecked. Update handles the key and the
 * prediction once a frame, while FixedUpdate shoots and moves the ball in physics steps. A
 * predicted path comes back through OnPathUpdated.
 */
#include "sandbox/RDPhysicsResearch.h"

#include <limits>

#include "engine/Clock.h"
#include "engine/Transform.h"
#include "engine/input/Input.h"
#include "engine/rendering/LineRenderer.h"
#include "golf/gameplay/PhysicsSystem.h"

namespace Pendra::RD::Oskrel {

// The level data is dereferenced here and so must be set before.
void RDPhysicsResearch::Awake() {
    ConfigurePhysicsWorld();
    golfPhysicWorld = Physics::PhysicsSystem::Instance()->GolfPhysics();
    golfPhysicWorld->GolfBallShotSimulator().OnPathUpdated.Add(this, &RDPhysicsResearch::UpdatePreditionRenderer);
}

void RDPhysicsResearch::ConfigurePhysicsWorld() {
    Physics::PhysicsSystem::Instance()->CreatePhysicsWorld(Physics::GolfPhysicsConfiguration::Default(),
                                                           *physicsLevelData);
}

void RDPhysicsResearch::Update() {
    // Only noted, as a frame may have no physics step. Several presses before the next step make
    // one shot.
    if (Engine::Input::Devices()[Engine::Key::Space].WasPressedThisFrame) {
        ShootBall();
    }
    if (simulationLineRenderer) {
        simulationLineRenderer->SetEnabled(IsBallReady());
        if (IsBallReady()) {
            golfPhysicWorld->UpdatePrediction(Engine::Clock::FrameCount());
        }
    }
}

void RDPhysicsResearch::FixedUpdate() {
    // Before the world's update, so that the ball starts in this very step.
    if (shouldShotBall) {
        const Physics::PhysicsSpawnPoint ballPlace{.position = ballTransform->Position()};
        golfPhysicWorld->ShotBall(ShotFrom(ballPlace));
        shouldShotBall = false;
    }
    golfPhysicWorld->Update();
    ballTransform->SetPosition(golfPhysicWorld->BallPosition());

    ++currentFrame;
    // With 4, the prediction is renewed at steps 4, 8, 12 and so on.
    if (currentFrame % simulationFrames == 0 && simulationLineRenderer) {
        const Physics::PhysicsSpawnPoint ballPlace{.position = ballTransform->Position()};
        golfPhysicWorld->GolfBallShotSimulator().SimulateShot(ShotFrom(ballPlace), std::numeric_limits<float>::max());
    }
}

// The result points to ballPlace, which must live until the shot has been handed over.
Physics::GolfBallShotInput RDPhysicsResearch::ShotFrom(const Physics::PhysicsSpawnPoint& ballPlace) const {
    return {.spawnPoint = &ballPlace, .targetPosition = targetTransform->Position()};
}

void RDPhysicsResearch::UpdatePreditionRenderer() {
    simulationLineRenderer->SetPositions(golfPhysicWorld->GolfBallShotSimulator().GolfBallPath().Points());
    const float length = Distance(ballTransform->Position(), targetTransform->Position());
    // At 100 metres the far end is 0.31 wide.
    simulationLineRenderer->SetWidths(0.06f, 0.06f + 0.0025f * length);  // seen from the ball, hardly thinner far away
}

}  // namespace Pendra::RD::Oskrel
