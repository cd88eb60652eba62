// Shows where a shot would go while the player still aims: plays it in a world of its own, a little in each frame.
#pragma once

#include <vector>

#include "base/Event.h"
#include "golf/physics/GolfBallPath.h"
#include "golf/physics/GolfBallPhysicsState.h"
#include "golf/physics/GolfBallShot.h"
#include "golf/physics/PhysicsSpawnPoint.h"

namespace Pendra::Physics {

class GolfBallPhysics;
class GolfPhysics;
class GolfPhysicsWorld;

// The shot is played as if the player hit it perfectly. When only its spin has changed, the flight up to the first
// bounce stays and the prediction goes on from there.
class GolfBallShotPredictor {
public:
    Event<> OnSimulationStart, OnPathUpdated, OnSimulationEnd;

    explicit GolfBallShotPredictor(GolfPhysics& owner);
    GolfBallShotPredictor(const GolfBallShotPredictor&) = delete;
    GolfBallShotPredictor& operator=(const GolfBallShotPredictor&) = delete;

    // Begins anew. The prediction ends that many seconds after the ball first lands, if it doesn't stop before.
    void SimulateShot(GolfBallShotInput shotInput, float maxSimulationTime);
    // Goes on until so many milliseconds have passed, for at least one step.
    void Simulate(double maxFrameTime);
    bool IsSimulating() const { return isSimulating; }

    // Whether the ball would fly as in the last prediction up to its first bounce.
    bool CanOptimizeSimulation(const GolfBallShotInput& shotInput) const;

    // These stay until the next start.
    const Physics::GolfBallPath& GolfBallPath() const { return golfBallPath; }
    const std::vector<GolfBallCollisionState>& GolfBallCollisions() const { return golfBallCollisions; }
    // From the target to where the ball first lands.
    float TargetToBounceDistance() const { return targetToBounceDistance; }

    const Physics::GolfBallStateHistory& GolfBallStateHistory() const;
    bool ShouldRecordHistory() const;
    void SetShouldRecordHistory(bool value);

private:
    void ResumeBeforeFirstBounce(const GolfBallShotProperties& shotProperties);
    void StartFlight(const GolfBallShotInput& shotInput, const GolfBallShotProperties& shotProperties);
    void Step();
    // In a bounce or the start of rolling.
    void HandleLanding(bool shouldGoOn);
    void HandleStop();

    GolfPhysics& owner;
    GolfPhysicsWorld& world;
    GolfBallPhysics& ball;

    Physics::GolfBallPath golfBallPath;
    std::vector<GolfBallCollisionState> golfBallCollisions;
    GolfBallShotInput lastShotInput;
    PhysicsSpawnPoint lastSpawnPoint;  // of that shot; the caller's may be gone
    GolfBallPhysicsState beforeFirstBounceGolfBallState;
    bool shouldUpdateBallState = true;  // until the first bounce
    bool isSimulating = false;
    bool shouldUpdate = false;  // false once the ball's events have ended the prediction
    int currentSimulationStep = 0;
    int bounceFrame = 0;  // the step of the first landing; 0 before it
    float maxSimulationTime = 999;
    float targetToBounceDistance = 0;
};

}  // namespace Pendra::Physics
