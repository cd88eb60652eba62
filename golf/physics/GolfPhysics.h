// The golf physics as the game uses it: a main world in which shots are played and a second one that predicts them
// while the player aims.
#pragma once

#include <algorithm>
#include <optional>
#include <random>

#include "base/Event.h"
#include "golf/physics/GolfBallShotPredictor.h"
#include "golf/physics/GolfPhysicsWorld.h"

namespace Pendra::Physics {

// Lives as long as its hole is played. Everything runs on the thread that calls.
class GolfPhysics {
public:
    // Throws std::invalid_argument when the configuration's level can't be played.
    explicit GolfPhysics(const GolfPhysicsConfiguration& configuration);

    // Raised in Update, where the main world steps.
    Event<>& OnGolfBallInHole() { return golfPhysicsWorld.GolfHolePhysics().OnGolfBallEnter; }
    Event<>& OnGolfBallBounce() { return golfPhysicsWorld.GolfBallPhysics().OnBounce; }
    Event<>& OnGolfBallRoll() { return golfPhysicsWorld.GolfBallPhysics().OnRoll; }
    Event<>& OnGolfBallStop() { return golfPhysicsWorld.GolfBallPhysics().OnStop; }
    Event<>& OnGolfBallShot() { return golfPhysicsWorld.GolfBallPhysics().OnShot; }
    Event<> OnWindChange;

    // Called once in each fixed step of the game while a shot is being played.
    void Update();
    // Called once a frame while the player aims: goes on with the prediction for a while.
    void UpdatePrediction(std::int64_t currentFrame);

    // With a history that holds states, the ball replays it.
    void ShotBall(const GolfBallShotInput& shotInput, const GolfBallStateHistory* stateHistory = nullptr) {
        golfPhysicsWorld.ShotBall(shotInput, stateHistory);
    }

    // What the ray hits first, the ball included. A material that the level doesn't have ignores nothing.
    std::optional<GolfRayHit> Raycast(float3 position, float3 direction, float distance,
                                      const PhysicsMaterial* materialToIgnore = nullptr) const;
    // The sphere is as thin as a ray, whatever its radius.
    std::optional<GolfRayHit> SphereCast(float3 position, float radius, float3 direction, float distance) const {
        return golfPhysicsWorld.Spherecast(position, radius, direction, distance);
    }

    float3 BallPosition() const { return golfPhysicsWorld.GolfBallPhysics().Position(); }
    void SetBallPosition(float3 value) { golfPhysicsWorld.GolfBallPhysics().SetPosition(value); }
    const PhysicsMaterial& BallMaterial() const { return golfPhysicsWorld.GolfBallPhysics().PhysicsMaterial(); }
    void SetBallMaterial(const PhysicsMaterial& value) { golfPhysicsWorld.GolfBallPhysics().SetPhysicsMaterial(value); }
    const PhysicsMaterial& DefaultMaterial() const { return golfPhysicsWorld.DefaultMaterial(); }
    // Where players aim.
    float3 HolePosition() const { return golfPhysicsWorld.GolfHolePhysics().EntrancePosition(); }

    // Over the ground, along X and Z.
    float2 Wind() const { return wind; }
    void SetWind(float2 value);
    void RandomizeWind();

    const GolfPhysicsConfiguration& Configuration() const { return golfPhysicsWorld.Configuration(); }
    // Level, ground and ball stay as they were built.
    void SetConfiguration(const GolfPhysicsConfiguration& value);

    // Of a predicted step, in seconds: that of a real one, or the ball would go another way.
    float SimulationTimestep() const { return Configuration().timestep; }
    // For those who play a shot to its end; nothing here counts steps.
    int MaxSimulationSteps() const { return maxSimulationSteps; }
    // Predictions go on in frames whose number is a multiple of this; at least 1.
    int SimulateEveryNthFrame() const { return simulateEveryNthFrame; }
    void SetSimulateEveryNthFrame(int value) { simulateEveryNthFrame = std::max(value, 1); }
    // Whether a prediction goes on when the ball begins to roll.
    bool SimulateRoll() const { return simulateRoll; }
    void SetSimulateRoll(bool value) { simulateRoll = value; }
    // After so many a prediction ends; at least 1.
    int MaxBouncesToSimulate() const { return maxBouncesToSimulate; }
    void SetMaxBouncesToSimulate(int value) { maxBouncesToSimulate = std::max(value, 1); }

    const Physics::PhysicsLevel& PhysicsLevel() const { return golfPhysicsWorld.PhysicsLevel(); }
    GolfBallShotPredictor& GolfBallShotSimulator() { return golfBallShotSimulator; }
    Physics::GolfPhysicsWorld& GolfPhysicsWorld() { return golfPhysicsWorld; }
    Physics::GolfPhysicsWorld& GolfPhysicsWorldPrediction() { return golfPhysicsWorldPrediction; }

private:
    static constexpr double maxMillisecondsPerFrame = 30;
    static constexpr int maxSimulationSteps = 2000;

    Physics::GolfPhysicsWorld golfPhysicsWorld;
    Physics::GolfPhysicsWorld golfPhysicsWorldPrediction;
    GolfBallShotPredictor golfBallShotSimulator{*this};
    float2 wind{};
    std::mt19937 windRandomizer;
    int simulateEveryNthFrame = 1;
    bool simulateRoll = true;
    int maxBouncesToSimulate = 100;
};

}  // namespace Pendra::Physics
