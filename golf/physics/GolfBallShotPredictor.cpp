/*
 * Plays a shot ahead in the prediction world and collects its path and landings. SimulateShot sets
 * the ball up, then repeated calls to Simulate step the world until the ball's events or the time
 * limit end the run. The events come while Step updates the world; they leave flags that Step
 * reads afterwards. The state saved before the first landing lets a later shot that differs only
 * in spin skip the flight.
 */
#include "golf/physics/GolfBallShotPredictor.h"

#include <chrono>

#include "golf/physics/GolfPhysics.h"

namespace Pendra::Physics {

GolfBallShotPredictor::GolfBallShotPredictor(GolfPhysics& owner)
    : owner(owner), world(owner.GolfPhysicsWorldPrediction()), ball(world.GolfBallPhysics()) {
    // The parameter hides the member and isn't captured, hence this->owner.
    ball.OnBounce.Add([this] { HandleLanding(ball.BounceCount() < this->owner.MaxBouncesToSimulate()); });
    ball.OnRoll.Add([this] { HandleLanding(this->owner.SimulateRoll()); });
    ball.OnStop.Add([this] { HandleStop(); });
}

void GolfBallShotPredictor::SimulateShot(GolfBallShotInput shotInput, float simulationTime) {
    shotInput.accuracy = 0;
    shotInput.precision = 1;
    const GolfBallShotProperties shotProperties = world.GetShotProperties(shotInput);

    maxSimulationTime = simulationTime;
    golfBallCollisions.clear();
    ball.SyncWith(owner.GolfPhysicsWorld().GolfBallPhysics());
    // Compares with the previous shot, so it must come before lastShotInput is overwritten below.
    if (CanOptimizeSimulation(shotInput)) {
        ResumeBeforeFirstBounce(shotProperties);
    } else {
        StartFlight(shotInput, shotProperties);
    }
    lastSpawnPoint = *shotInput.spawnPoint;
    lastShotInput = shotInput;
    lastShotInput.spawnPoint = &lastSpawnPoint;
    shouldUpdate = true;
    isSimulating = true;
    OnSimulationStart.Raise();
}

bool GolfBallShotPredictor::CanOptimizeSimulation(const GolfBallShotInput& shotInput) const {
    const GolfBallShotInput& last = lastShotInput;
    // The spin values are left out because they act only from the first bounce on. The spawn point
    // is null until a first shot was simulated.
    return last.spawnPoint && shotInput.spawnPoint->position == last.spawnPoint->position &&
           shotInput.isShortShot == last.isShortShot && shotInput.targetPosition == last.targetPosition &&
           shotInput.wind == last.wind && shotInput.windResistance == last.windResistance &&
           shotInput.power == last.power && shotInput.curl == last.curl && beforeFirstBounceGolfBallState.isValid;
}

void GolfBallShotPredictor::ResumeBeforeFirstBounce(const GolfBallShotProperties& shotProperties) {
    shouldUpdateBallState = false;
    // The shot carries an offset, the ball's state the factor itself: -0.3 becomes 0.7.
    beforeFirstBounceGolfBallState.topBackSpin = shotProperties.topBackSpin + 1;
    beforeFirstBounceGolfBallState.sideSpinAngle = shotProperties.sideSpin;
    ball.SetState(beforeFirstBounceGolfBallState);
    // A bounceFrame above 0 starts the time limit here and makes HandleLanding keep
    // targetToBounceDistance, which still holds for the same flight.
    bounceFrame = currentSimulationStep = beforeFirstBounceGolfBallState.frame;
    // The path has the start point and one more for each step, so 41 points belong to step 40.
    golfBallPath.ClearAfter(currentSimulationStep + 1);
}

void GolfBallShotPredictor::StartFlight(const GolfBallShotInput& shotInput,
                                        const GolfBallShotProperties& shotProperties) {
    shouldUpdateBallState = true;
    bounceFrame = currentSimulationStep = 0;
    ball.SetPosition(shotInput.spawnPoint->position);
    golfBallPath.Clear();
    golfBallPath.AddPoint(ball.Position());
    ball.ShotBall(shotProperties);
    // Saved before any step, so that a landing in the very first one still leaves a state to
    // resume from.
    beforeFirstBounceGolfBallState = ball.State();
}

void GolfBallShotPredictor::Simulate(double maxFrameTime) {
    if (!isSimulating) {
        return;
    }
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double, std::milli>(maxFrameTime);
    if (maxFrameTime > 0) {
        // The clock is read after each step, so a call can overrun its time by part of a step.
        do {
            Step();
        } while (isSimulating && Clock::now() < end);
    }
    golfBallPath.RecalculatePathLength();
    OnPathUpdated.Raise();
    if (!isSimulating) {
        OnSimulationEnd.Raise();
    }
}

void GolfBallShotPredictor::Step() {
    const float timestep = owner.SimulationTimestep();
    world.Update(timestep);
    golfBallPath.AddPoint(ball.Position());
    ++currentSimulationStep;
    // With steps of 0.02 s, a landing at step 100 and a limit of 1.5 s, step 176 is 1.52 s after
    // it and too late.
    const bool isTimeUp =
        bounceFrame > 0 && timestep * static_cast<float>(currentSimulationStep - bounceFrame) > maxSimulationTime;
    isSimulating = shouldUpdate && !isTimeUp;
    // A landing in this step has already cleared shouldUpdateBallState, so the state kept is that
    // of the step before.
    if (isSimulating && shouldUpdateBallState) {
        beforeFirstBounceGolfBallState = ball.State();
    }
}

void GolfBallShotPredictor::HandleLanding(bool shouldGoOn) {
    shouldUpdateBallState = false;
    if (bounceFrame == 0) {
        bounceFrame = currentSimulationStep;
        targetToBounceDistance = Distance(lastShotInput.targetPosition, ball.Position());
    }
    // Once false it stays false: a roll can't revive a prediction that a bounce has ended.
    shouldUpdate &= shouldGoOn;
    golfBallCollisions.push_back(ball.LastCollisionState());
}

void GolfBallShotPredictor::HandleStop() {
    shouldUpdate = false;
    golfBallCollisions.push_back(ball.LastCollisionState());
}

const Physics::GolfBallStateHistory& GolfBallShotPredictor::GolfBallStateHistory() const {
    return ball.GolfBallStateHistory();
}
bool GolfBallShotPredictor::ShouldRecordHistory() const {
    return ball.ShouldRecordHistory();
}
void GolfBallShotPredictor::SetShouldRecordHistory(bool value) {
    ball.SetShouldRecordHistory(value);
}

}  // namespace Pendra::Physics
