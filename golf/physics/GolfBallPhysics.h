// The ball of one world: a sphere in its simulation and the rules that make it fly, bounce, roll and stop like a golf
// ball. The engine pulls it down and keeps it out of the ground; spin, bounces and rolling are decided here.
#pragma once

#include <limits>
#include <optional>

#include "base/Event.h"
#include "golf/physics/GolfBallPhysicsState.h"
#include "golf/physics/GolfBallShot.h"
#include "golf/physics/GolfContact.h"

namespace Pendra::Physics {

class GolfPhysicsWorld;
struct GolfRayHit;

// Whether the ball has come to rest: slow on the ground for some steps, or in one place for more of them.
class GolfBallRest {
public:
    void Reset(float3 position);
    void Update(float speedSquared, float3 position, float stopSpeed);
    bool IsReached(bool isGrounded) const { return (isGrounded && slowSteps > 4) || stillSteps > 32; }

private:
    float lastSpeedSquared = std::numeric_limits<float>::max();
    int slowSteps = 0;
    float3 lastPosition{};
    int stillSteps = 0;
};

class GolfBallPhysics {
public:
    // Raised on the thread that steps the world.
    Event<> OnStop, OnBounce, OnRoll, OnShot;

    GolfBallPhysics(GolfPhysicsWorld& physicsWorld, float3 position, float radius);
    GolfBallPhysics(const GolfBallPhysics&) = delete;
    GolfBallPhysics& operator=(const GolfBallPhysics&) = delete;

    // Launches the ball from where it is. With a history it replays that: each bounce and roll then takes the next
    // state of the history in place of its own result, and the stop the last one.
    void ShotBall(const GolfBallShotProperties& shotProperties, const GolfBallStateHistory* stateHistory = nullptr);
    // A moving ball goes on by the history from the present step.
    void SwitchToHistory(const GolfBallStateHistory& stateHistory);
    void StopBall();

    // The world calls this after the engine's step.
    void PhysicsUpdate(float timestep);

    bool IsStopped() const { return state.isStopped; }
    // The engine moves a ball that is awake. Stopping puts it to sleep.
    bool IsAwake() const { return state.isAwake; }
    bool IsReplayingFromHistory() const { return isReplayingFromHistory; }
    // Ending a replay stops the ball.
    void SetIsReplayingFromHistory(bool value);
    bool ShouldRecordHistory() const { return shouldRecordHistory; }
    void SetShouldRecordHistory(bool value) { shouldRecordHistory = value; }
    const Physics::GolfBallStateHistory& GolfBallStateHistory() const { return golfBallStateHistory; }

    // Keeps and gives back a ball in mid-flight.
    GolfBallPhysicsState State() const;
    void SetState(const GolfBallPhysicsState& value);
    // Takes material, place, motion and history of another ball.
    void SyncWith(const GolfBallPhysics& other);

    float3 Position() const { return body.Pose().Position; }
    void SetPosition(float3 value);
    quaternion Orientation() const { return body.Pose().Orientation; }
    float3 Velocity() const { return body.Velocity().Linear; }
    void SetVelocity(float3 value) { body.Velocity().Linear = value; }

    const Physics::PhysicsMaterial& PhysicsMaterial() const { return *state.physicsMaterial; }
    void SetPhysicsMaterial(const Physics::PhysicsMaterial& value) { state.physicsMaterial = &value; }
    // Takes the material of the ground below. Without any the ball keeps its own.
    void UpdatePhysicsMaterial();

    // Whether the ball is at rest or in the hole, so that its next step ends the shot.
    bool ShouldStop() const { return rest.IsReached(state.isGrounded) || state.isInHole; }
    // Whether the hole may pull at it.
    bool ShouldSearchHole() const { return !state.isStopped && state.isRolling; }
    // Whether it has only just left for a long shot, and may still touch what it lay on.
    bool ShouldIgnoreCollisions() const {
        return !state.isShortShot && state.frame < state.framesCollisionShouldBeIgnoredFor;
    }

    const GolfBallCollisionState& LastCollisionState() const { return state.collisionState; }
    int BounceCount() const { return state.bounceCount; }
    bool IsInHole() const { return state.isInHole; }
    void SetInHole() { state.isInHole = true; }
    bool IsOutOfBounds() const { return state.isOutOfBounds; }
    bool HasTouchedWater() const { return state.hasTouchedWater; }
    bool HasTouchedKillZone() const { return state.hasTouchedKillZone; }

    TorvekPhysics::BodyHandle BodyHandle() const { return body.Handle; }
    TorvekPhysics::BodyReference GolfBallReference() const { return body; }

private:
    void HandleCollisionEnter(const GolfContact& contact);
    void HandleCollisionStay(const GolfContact& contact);
    std::optional<GolfBallCollisionState> CalculateBounce(float3 impactVelocity) const;

    void ApplyBounce();
    void ApplyRoll();
    void ApplyCollisionState();
    void RollWhenSettled();
    std::optional<GolfRayHit> GroundBelow() const;
    // Of the ground that the ball rolls on, until it is asked for another.
    void LevelSeamsOf(const std::optional<GolfRayHit>& ground);
    void UpdateGrounded();
    void ApplyGroundDamping(float timestep);
    void ApplyFlyDamping(float timestep);
    void UpdateIsOverHole();
    void ApplyHoleGravity(float timestep);
    void StopAtRest();
    void ForgetContacts();

    void Replay(const Physics::GolfBallStateHistory& stateHistory, int index);
    void TakeHistoryState(int index);
    void AddCollisionStateToHistory();

    GolfPhysicsWorld& physicsWorld;
    TorvekPhysics::BodyReference body;
    GolfBallPhysicsState state;
    GolfBallRest rest;
    std::optional<float3> keptContactNormal;  // of a contact that outlasted the engine's latest step

    Physics::GolfBallStateHistory golfBallStateHistory;
    bool shouldRecordHistory = false;
    bool isReplayingFromHistory = false;
    int currentHistoryIndex = -1;
};

}  // namespace Pendra::Physics
