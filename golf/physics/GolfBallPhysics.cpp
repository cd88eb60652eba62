/*
 * Takes one ball through a shot, step by step. Contacts found by the engine only note a bounce or
 * roll, which the next PhysicsUpdate applies before it looks for ground, damps the motion and
 * decides whether the ball stops. Launch, bounces, rolls and stop can be recorded as a history; a
 * replay puts such recorded states in place of the computed ones at the same events. Place and
 * speeds live in the engine's body, all else in the state.
 */
#include "golf/physics/GolfBallPhysics.h"

#include <cmath>
#include <utility>

#include "golf/physics/GolfPhysicsWorld.h"
#include "golf/physics/PhysicsMath.h"

namespace Pendra::Physics {

using TorvekPhysics::CollidableMobility;

namespace {

TorvekPhysics::BodyReference AddBall(TorvekPhysics::Simulation& simulation, float3 position, float radius) {
    const TorvekPhysics::Sphere sphere{radius};
    const TorvekPhysics::CollidableDescription collidable{
        simulation.Shapes.Add(sphere), 0.001f, TorvekPhysics::ContinuousDetectionSettings::Continuous(0.001f, 0.001f)};
    const TorvekPhysics::BodyActivityDescription activity{0.01f, 32};
    return simulation.Bodies.GetBodyReference(simulation.Bodies.Add(
        TorvekPhysics::BodyDescription::CreateDynamic(position, sphere.ComputeInertia(100), collidable, activity)));
}

bool IsCollisionWithTerrain(const GolfContact& contact) {
    return contact.pair.B.Mobility() == CollidableMobility::Static;
}

// Beyond this a contact is with a wall or a trunk, along which a ball falls on and does not roll.
constexpr float steepestGround = 0.5f;  // height of the unit normal

float3 Level(float3 v) {
    return {v.x, 0, v.z};
}

}  // namespace

void GolfBallRest::Reset(float3 position) {
    *this = {};
    // Without this the first Update would measure the way from the origin.
    lastPosition = position;
}

void GolfBallRest::Update(float speedSquared, float3 position, float stopSpeed) {
    constexpr float stillDistanceSquared = 0.00008f;
    // stopSpeed is held against the squared speed: 0.04 stands for a speed of 0.2. The change must
    // be small as well, so a fall from 1 to 0.01 does not count yet and starts the row of slow
    // steps anew.
    const bool isSlow = speedSquared < stopSpeed && std::abs(speedSquared - lastSpeedSquared) < stopSpeed;
    slowSteps = isSlow ? slowSteps + 1 : 0;
    lastSpeedSquared = speedSquared;
    // The limit is squared too, about 0.009 units in one step.
    stillSteps = LengthSquared(position - lastPosition) < stillDistanceSquared ? stillSteps + 1 : 0;
    lastPosition = position;
}

GolfBallPhysics::GolfBallPhysics(GolfPhysicsWorld& physicsWorld, float3 position, float radius)
    : physicsWorld(physicsWorld),
      body(AddBall(physicsWorld.Simulation(), position, radius)),
      state(GolfBallPhysicsState::Default()) {
    // Damping and stop limits are read from the material, perhaps before any contact has set one.
    state.physicsMaterial = &physicsWorld.DefaultMaterial();
    state.isAwake = true;  // until its first shot the ball settles where it was put
    GolfContactEventsHandler& events = physicsWorld.GolfContactEvents();
    events.RegisterListener({CollidableMobility::Dynamic, body.Handle});
    // The handlers capture this, so the ball must keep its address as long as the events can be
    // raised.
    events.OnCollisionEnter.Add([this](const GolfContact& contact) { HandleCollisionEnter(contact); });
    events.OnCollisionStay.Add([this](const GolfContact& contact) { HandleCollisionStay(contact); });
}

// ---- Launch and stop

void GolfBallPhysics::ShotBall(const GolfBallShotProperties& shotProperties,
                               const Physics::GolfBallStateHistory* stateHistory) {
    isReplayingFromHistory = false;
    currentHistoryIndex = -1;
    // Replay also turns recording off, so the launch below does not clear the history just taken.
    if (stateHistory && stateHistory->StateCount() > 0) {
        Replay(*stateHistory, 0);
    }

    // Taken out before the reset, for the ball still lies on this material.
    const Physics::PhysicsMaterial* const material = state.physicsMaterial;
    state = GolfBallPhysicsState::Default();
    state.physicsMaterial = material;
    state.isStopped = false;
    state.isAwake = true;
    // A short shot rolls from the start and doesn't bounce.
    state.isShortShot = state.isRolling = shotProperties.isShortShot;
    state.isBouncingEnabled = !shotProperties.isShortShot;
    // Becomes a factor for the speed along the ground at the first bounce: 0 gives 1 and changes
    // nothing, 0.2 gives 1.2.
    state.topBackSpin = shotProperties.topBackSpin + 1;
    state.sideSpinAngle = shotProperties.sideSpin;
    state.curlAcceleration = shotProperties.curlAcceleration;

    // Nothing of an earlier shot may reach into this one, or two devices would disagree.
    ForgetContacts();
    rest.Reset(Position());
    body.Pose().Orientation = {};
    body.Velocity() = TorvekPhysics::BodyVelocity(shotProperties.velocity);
    // Goes by isRolling, so it must follow the new state.
    LevelSeamsOf(GroundBelow());

    if (shouldRecordHistory) {
        // The launch becomes entry 0 and the first bounce or roll entry 1, as a replay expects.
        golfBallStateHistory.Clear();
        AddCollisionStateToHistory();
    }
    OnShot.Raise();
}

void GolfBallPhysics::StopBall() {
    // One step may ask for a stop twice, at rest and again for water or the kill zone; OnStop is
    // raised once.
    if (state.isStopped) {
        return;
    }
    state.isStopped = true;
    state.isAwake = false;
    // Comes before the recording below, so that the last entry has no velocity.
    body.Velocity() = {};
    state.collisionState.frame = state.frame;
    state.collisionState.velocity = {};
    ForgetContacts();
    // Adds the level's bounds to what the material has already said, and never takes that back.
    state.isOutOfBounds |= !physicsWorld.PhysicsLevel().bounds.IsInBounds(Position());
    UpdatePhysicsMaterial();
    if (shouldRecordHistory) {
        AddCollisionStateToHistory();
    }
    OnStop.Raise();
}

// The event handler, the engine and the ball each remember contacts. All three are cleared
// together, or an old contact could act on a ball that was launched, stopped or moved.
void GolfBallPhysics::ForgetContacts() {
    physicsWorld.GolfContactEvents().Reset();
    physicsWorld.Simulation().NarrowPhase->ForgetContacts();
    keptContactNormal.reset();
}

// ---- One step

void GolfBallPhysics::PhysicsUpdate(float timestep) {
    if (state.isStopped) {
        return;
    }
    // What the contacts noted comes first, since all below goes by the corrected place and
    // velocity.
    if (state.shouldBounce) {
        ApplyBounce();
    }
    if (state.shouldRoll) {
        ApplyRoll();
    }
    UpdateGrounded();
    RollWhenSettled();
    if (state.isGrounded) {
        ApplyGroundDamping(timestep);
    } else if (state.bounceCount > 0) {
        // The flight before the first bounce is not damped here.
        ApplyFlyDamping(timestep);
    }
    if (!state.hasCurlEnded) {
        SetVelocity(Velocity() + state.curlAcceleration * timestep);
    }
    StopAtRest();
    // A height at or below the limit counts even where no ground is touched.
    state.hasTouchedKillZone |= Position().y <= physicsWorld.PhysicsLevel().killZoneYPosition;
    if (state.hasTouchedWater || state.hasTouchedKillZone) {
        StopBall();
    }
    if (ShouldSearchHole()) {
        UpdateIsOverHole();
        ApplyHoleGravity(timestep);
    }
    // Raised last, so what is recorded in this step bears its number. The step that stops the ball
    // counts too.
    ++state.frame;
}

void GolfBallPhysics::ApplyBounce() {
    state.shouldBounce = false;
    // Counted before the event, so listeners find this bounce included.
    ++state.bounceCount;
    ApplyCollisionState();
    OnBounce.Raise();
}

void GolfBallPhysics::ApplyRoll() {
    state.shouldRoll = false;
    state.isRolling = true;
    ApplyCollisionState();
    OnRoll.Raise();
}

void GolfBallPhysics::ApplyCollisionState() {
    keptContactNormal.reset();
    // The contact was worked out during the engine's step, which may have moved the ball since.
    body.Pose().Position = state.collisionState.position;
    SetVelocity(state.collisionState.velocity);
    if (!isReplayingFromHistory && shouldRecordHistory) {
        AddCollisionStateToHistory();
    } else if (isReplayingFromHistory && currentHistoryIndex < golfBallStateHistory.StateCount() - 1) {
        // With three entries the first two events take entries 1 and 2; after that the ball goes
        // on as computed.
        TakeHistoryState(currentHistoryIndex + 1);
    }
}

// A ball that comes to lie on a slope may keep the same contact all the time, so that no new one tells it to roll.
void GolfBallPhysics::RollWhenSettled() {
    constexpr float hopSpeed = 0.2f;  // a ball that leaves the ground faster is in the air for a few steps
    // Taken and cleared at once, so each step needs a fresh contact.
    const std::optional<float3> normal = std::exchange(keptContactNormal, std::nullopt);
    if (!normal || !state.isGrounded || state.isRolling || ShouldIgnoreCollisions()) {
        return;
    }
    const float speedFromGround = Dot(Velocity(), *normal);
    // Leaving at 0.1 still counts as lying, at 0.3 it is a hop. Faster into the ground than
    // bounceThreshold is left to the bounce.
    if (speedFromGround <= hopSpeed && speedFromGround >= -PhysicsMaterial().bounceThreshold) {
        // Present place and velocity, so that ApplyRoll changes nothing but the mode, unless a
        // replay puts in its own.
        state.collisionState = {state.frame, Velocity(), Position()};
        ApplyRoll();
    }
}

std::optional<GolfRayHit> GolfBallPhysics::GroundBelow() const {
    const GolfPhysicsConfiguration& configuration = physicsWorld.Configuration();
    // Measured from the centre: a radius of 0.02 and a check distance of 0.01 reach 0.03 down.
    const float reach = configuration.ballRadius + configuration.groundCheckDistance;
    return physicsWorld.Raycast({Position(), {0, -1, 0}, reach, true});
}

void GolfBallPhysics::LevelSeamsOf(const std::optional<GolfRayHit>& ground) {
    std::optional<GroundPlane> rolledGround;
    if (ground && state.isRolling) {
        rolledGround = {ground->position, ground->normal};
    }
    // None is passed on as well, or the plane of an earlier step would still hold for a flying
    // ball.
    physicsWorld.GolfContactEvents().SetRolledGround(rolledGround);
}

void GolfBallPhysics::UpdateGrounded() {
    const std::optional<GolfRayHit> ground = GroundBelow();
    state.isGrounded = ground.has_value();
    // By the ground of the step before, so that one steep edge does not yet count as a slope.
    state.isOnSlope = ground && state.slopeAngle > PhysicsMaterial().rollAngleMin;
    state.slopeAngle = ground ? PhysicsMath::AngleFastDeg(ground->normal, {0, 1, 0}) : 0;
    if (ground) {
        // A normal leans downhill: (0.6, 0.8, 0) gives (1, 0, 0). Level ground gives zero, and in
        // the air the last direction stays.
        state.slopeDirection = NormalizeOr(Level(ground->normal), {});
    }
    if (ground && state.isRolling) {  // it may have brushed something else on its way
        state.physicsMaterial = &physicsWorld.GetMaterialFromHandle(ground->collidable.StaticHandle());
        state.isOutOfBounds = state.physicsMaterial->isOutOfBounds;
    }
    LevelSeamsOf(ground);
}

void GolfBallPhysics::ApplyGroundDamping(float timestep) {
    const Physics::PhysicsMaterial& material = PhysicsMaterial();
    const float3 velocity = Velocity();
    float3 target{};
    if (state.isOnSlope) {
        const float share = PhysicsMath::RatioClamp(state.slopeAngle, material.rollAngleMin, material.rollAngleMax);
        // On a slope the velocity is drawn not to zero but to a share of its own speed, pointed
        // downhill.
        target = share * Length(velocity) * state.slopeDirection;
    }
    const float3 slowed = PhysicsMath::MoveTowards(velocity, target, material.velocityLoss * timestep);
    const float loss = material.groundedDamping * timestep;
    // Height is left out, so this doesn't brake a fall or a climb. A groundedDamping of 0.5 and a
    // step of 0.02 take 1 percent.
    SetVelocity({slowed.x - slowed.x * loss, velocity.y, slowed.z - slowed.z * loss});

    float3& spin = body.Velocity().Angular;
    // The factor says what is kept: 1 leaves the spin alone, 0.5 with a step of 0.02 takes 1
    // percent.
    spin += (spin * material.angularVelocityDamping - spin) * timestep;
}

void GolfBallPhysics::ApplyFlyDamping(float timestep) {
    const float3 velocity = Velocity();
    // The material is the one last noted, as nothing is touched in the air.
    SetVelocity(velocity - velocity * PhysicsMaterial().afterTheFirstBounceVelocityDamping * timestep);
}

void GolfBallPhysics::UpdateIsOverHole() {
    const GolfPhysicsConfiguration& configuration = physicsWorld.Configuration();
    const float3 toHole = physicsWorld.GolfHolePhysics().Position() - Position();
    // Only the distance on the ground counts, and the whole ball must be within: 0.2 less a radius
    // of 0.02 leaves 0.18.
    state.isOverHole = Length(Level(toHole)) < configuration.holeGravityRadius - configuration.ballRadius;
}

void GolfBallPhysics::ApplyHoleGravity(float timestep) {
    if (state.isOverHole) {
        const GolfPhysicsConfiguration& configuration = physicsWorld.Configuration();
        const float3 toHole = physicsWorld.GolfHolePhysics().Position() - Position();
        const float3 pulled = Velocity() + NormalizeOr(toHole, {}) * configuration.holeGravity * timestep;
        // A share for each step, whatever its length: 0.1 keeps 90 percent of the level speed. The
        // pull above does scale with the step.
        const float kept = 1 - configuration.holeDamping;
        SetVelocity({pulled.x * kept, pulled.y, pulled.z * kept});
    }
}

void GolfBallPhysics::StopAtRest() {
    // Must run in each step, as it counts steps in a row.
    rest.Update(LengthSquared(Velocity()), Position(), PhysicsMaterial().stopSpeed);
    if (ShouldStop()) {
        if (isReplayingFromHistory) {
            // The replayed ball ends where the recorded one came to rest, whatever it computed
            // itself.
            TakeHistoryState(golfBallStateHistory.StateCount() - 1);
        }
        StopBall();
    }
}

// ---- Contacts, found during the engine's step

void GolfBallPhysics::HandleCollisionEnter(const GolfContact& contact) {
    // The events also tell of other bodies in the world.
    if (state.isStopped || contact.pair.A.BodyHandle() != body.Handle) {
        return;
    }
    state.hasCurlEnded = true;
    if (!IsCollisionWithTerrain(contact)) {
        return;
    }
    const Physics::PhysicsMaterial& material = physicsWorld.GetMaterialFromHandle(contact.pair.B.StaticHandle());
    // Set before CalculateBounce, which reads damping and bounciness from it.
    state.physicsMaterial = &material;
    state.hasTouchedKillZone = material.isKillZone;
    state.hasTouchedWater = material.isWater;
    state.isOutOfBounds = material.isOutOfBounds;
    // Returns only now, so that water and kill zones also stop a rolling ball.
    if (ShouldIgnoreCollisions() || state.isRolling) {
        return;
    }
    // Of several contacts before the next update a bounce beats a roll, and the last bounce
    // counts. Rolling needs a normal higher than 0.5, which is ground less steep than 60 degrees.
    if (const auto bounce = CalculateBounce(contact.velocity)) {
        state.collisionState = *bounce;
        state.shouldBounce = true;
        state.shouldRoll = false;
    } else if (!state.shouldBounce && contact.normal.y > steepestGround) {
        state.collisionState = {state.frame, contact.velocity, Position()};
        state.shouldRoll = true;
    }
}

void GolfBallPhysics::HandleCollisionStay(const GolfContact& contact) {
    if (IsCollisionWithTerrain(contact)) {
        // Waits for RollWhenSettled in the next update; of several the last stays.
        keptContactNormal = contact.normal;
    }
}

// None when the ball meets no surface on its way, or too softly.
std::optional<GolfBallCollisionState> GolfBallPhysics::CalculateBounce(float3 impactVelocity) const {
    if (!state.isBouncingEnabled) {
        return std::nullopt;
    }
    constexpr float raycastDistance = 0.6f;  // in lengths of the velocity, so that a slow ball finds nothing and rolls
    constexpr float3 margin{0.002f, 0.002f, 0.002f};
    // A velocity of 10 looks 6 units ahead; one of 0.02 looks 0.012, which ends inside a ball of
    // radius 0.02.
    const auto surface = physicsWorld.Raycast({Position(), impactVelocity, raycastDistance, true});
    if (!surface) {
        return std::nullopt;
    }
    const Physics::PhysicsMaterial& material = PhysicsMaterial();
    // Splits the impact: (3, -4, 0) on level ground gives (0, -4, 0) into it and (3, 0, 0) along
    // it. With a damping of 0.8, a bounciness of 0.5 and no spin the ball leaves with (2.4, 2, 0).
    const float3 into = surface->normal * Dot(impactVelocity, surface->normal);
    float3 velocity = (impactVelocity - into) * material.bounceDamping;
    // Elsewhere the threshold isn't asked, and the ball keeps only its speed along the surface.
    if (material.canBounceOn) {
        if (Length(into) <= material.bounceThreshold) {
            return std::nullopt;
        }
        // Spin acts once: later bounces neither scale nor turn the velocity.
        if (state.bounceCount == 0) {
            velocity = PhysicsMath::RotateY(velocity * state.topBackSpin, state.sideSpinAngle);
        }
        velocity -= into * material.bounciness;
    }
    // The centre goes one radius off the surface and a little further: above ground at height 1, a
    // radius of 0.02 gives 1.022.
    const float3 position = surface->position + surface->normal * physicsWorld.Configuration().ballRadius + margin;
    return GolfBallCollisionState{state.frame, velocity, position};
}

// ---- History

void GolfBallPhysics::SwitchToHistory(const Physics::GolfBallStateHistory& stateHistory) {
    if (!state.isStopped && stateHistory.StateCount() > 0) {
        // The ball isn't moved yet; its next bounce or roll takes the entry after the one found
        // for this frame.
        Replay(stateHistory, stateHistory.GetStateIndexForFrame(state.frame));
    }
}

void GolfBallPhysics::SetIsReplayingFromHistory(bool value) {
    // Leaving a replay ends the shot where the ball is.
    if (!value && isReplayingFromHistory) {
        StopBall();
    }
    isReplayingFromHistory = value && golfBallStateHistory.StateCount() > 0;
}

void GolfBallPhysics::Replay(const Physics::GolfBallStateHistory& stateHistory, int index) {
    golfBallStateHistory = stateHistory;
    isReplayingFromHistory = true;
    // ShotBall and StopBall look at this flag alone, and would clear or extend the history that is
    // replayed.
    shouldRecordHistory = false;
    currentHistoryIndex = index;
}

void GolfBallPhysics::TakeHistoryState(int index) {
    currentHistoryIndex = index;
    const GolfBallCollisionState& taken = golfBallStateHistory.GetState(index);
    body.Pose().Position = taken.position;
    // The spin is not in the history and stays.
    SetVelocity(taken.velocity);
}

void GolfBallPhysics::AddCollisionStateToHistory() {
    // Reads the body, so callers must set place and velocity first.
    golfBallStateHistory.Add({state.frame, Velocity(), Position()});
}

// ---- State

GolfBallPhysicsState GolfBallPhysics::State() const {
    // The stored state's place and speeds may be old; the body has the true ones.
    GolfBallPhysicsState now = state;
    now.position = Position();
    now.velocity = Velocity();
    now.angularVelocity = body.Velocity().Angular;
    return now;
}

void GolfBallPhysics::SetState(const GolfBallPhysicsState& value) {
    state = value;
    body.Pose().Position = value.position;
    body.Velocity() = TorvekPhysics::BodyVelocity(value.velocity, value.angularVelocity);
    // Contacts and rest counts belong to the former place, so the ball must come to rest anew.
    ForgetContacts();
    rest.Reset(value.position);
}

void GolfBallPhysics::SyncWith(const GolfBallPhysics& other) {
    // Flags, frame and rest counts stay this ball's own.
    state.physicsMaterial = other.state.physicsMaterial;
    body.Pose().Position = other.Position();
    body.Velocity() = other.body.Velocity();
    golfBallStateHistory = other.golfBallStateHistory;
}

void GolfBallPhysics::SetPosition(float3 value) {
    body.Pose().Position = value;
    // No contact tells of the new ground, so a ray has to look for it.
    UpdatePhysicsMaterial();
}

void GolfBallPhysics::UpdatePhysicsMaterial() {
    constexpr float reach = 50;
    // With no ground within 50 units below, the former material stays.
    if (const auto ground = physicsWorld.Raycast({Position(), {0, -1, 0}, reach, true})) {
        state.physicsMaterial = &physicsWorld.GetMaterialFromHandle(ground->collidable.StaticHandle());
    }
}

}  // namespace Pendra::Physics
