// One hole in motion: the ground, the ball with its rules, the foliage and the hole, over a physics simulation.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "golf/physics/FoliageProcessor.h"
#include "golf/physics/GolfBallPhysics.h"
#include "golf/physics/GolfContact.h"
#include "golf/physics/GolfHolePhysics.h"
#include "golf/physics/GolfPhysicsConfiguration.h"
#include "golf/physics/GolfRay.h"
#include "golf/physics/GolfSimulationCallbacks.h"
#include "golf/physics/PhysicsLevel.h"
#include "golf/physics/ShotLaunch.h"

namespace Pendra::Physics {

// Steps and answers on the thread that calls. Two worlds may share a level.
class GolfPhysicsWorld {
public:
    // The level is the configuration's. Throws std::invalid_argument for one that can't be played.
    explicit GolfPhysicsWorld(const GolfPhysicsConfiguration& configuration);
    GolfPhysicsWorld(const GolfPhysicsWorld&) = delete;
    GolfPhysicsWorld& operator=(const GolfPhysicsWorld&) = delete;

    // Moves everything on by one step.
    void Update(float timestep);
    void Update() { Update(configuration.timestep); }

    // Plays the shot from its spawn point: freely, or as a history tells.
    void ShotBall(const GolfBallShotInput& shotInput, const GolfBallStateHistory* stateHistory = nullptr);
    GolfBallShotProperties GetShotProperties(const GolfBallShotInput& shotInput) const;

    // The nearest hit.
    std::optional<GolfRayHit> Raycast(const GolfRay& ray) const;
    // The same without any filter. The sphere is as thin as a ray, whatever its radius.
    std::optional<GolfRayHit> Spherecast(float3 position, float radius, float3 direction, float distance) const;
    // That of each ray, much faster than one by one, and on all threads of a dispatcher. What the rays are to pass
    // through doesn't count here.
    std::vector<std::optional<GolfRayHit>> Raycast(std::span<const GolfRay> rays,
                                                   TorvekPhysics::IThreadDispatcher* threadDispatcher = nullptr) const;

    // Whether a shot may aim there: at the ground, or a little above the hole.
    bool IsPositionOnTerrain(float3 position) const;
    // The ratio is the share of the longest shot that may be played from there.
    bool IsPositionInShotRange(std::string_view shotPositionHash, float3 targetPosition, float shotDistanceRatio) const;
    bool IsPositionInShotRange(const PhysicsSpawnPoint& spawnPoint, float3 targetPosition,
                               float shotDistanceRatio) const;

    const PhysicsMaterial& DefaultMaterial() const { return PhysicsLevel().DefaultMaterial(); }
    const PhysicsMaterial& GetMaterialFromHandle(TorvekPhysics::StaticHandle handle) const;
    // Materials are known by their names. These are -1 for one that the level doesn't have.
    int GetMaterialIndex(const PhysicsMaterial* material) const;
    int GetMaterialIndexFromHandle(TorvekPhysics::StaticHandle handle) const;
    int GetMaterialIndexFromName(std::string_view materialName) const;

    Physics::GolfBallPhysics& GolfBallPhysics() { return golfBallPhysics; }
    const Physics::GolfBallPhysics& GolfBallPhysics() const { return golfBallPhysics; }
    Physics::GolfHolePhysics& GolfHolePhysics() { return golfHolePhysics; }
    const Physics::GolfHolePhysics& GolfHolePhysics() const { return golfHolePhysics; }
    GolfContactEventsHandler& GolfContactEvents() { return golfContactEvents; }
    Physics::GolfNarrowPhaseCallbacks GolfNarrowPhaseCallbacks() const { return golfNarrowPhaseCallbacks; }
    // Whose body it is that a ray or a contact met, by the value of its handle.
    const std::unordered_map<int, Physics::GolfBallPhysics*>& HandleToPhysicsObjects() const {
        return handleToPhysicsObjects;
    }
    const Physics::PhysicsLevel& PhysicsLevel() const { return *configuration.physicsLevel; }
    TorvekPhysics::Simulation& Simulation() { return *simulation; }
    float BallRadius() const { return configuration.ballRadius; }
    float KillHeight() const { return configuration.killHeight; }

    const GolfPhysicsConfiguration& Configuration() const { return configuration; }
    // What is built stays as it is; what is read in each step or query follows. The level stays too.
    void SetConfiguration(const GolfPhysicsConfiguration& value);

private:
    static constexpr float maxHoleRadius = 1;
    static constexpr float maxHoleDistanceAbove = 2;

    // Each is built with the help of those before it.
    GolfPhysicsConfiguration configuration;
    TorvekPhysics::BufferPool bufferPool;
    GolfContactEventsHandler golfContactEvents;
    Physics::GolfNarrowPhaseCallbacks golfNarrowPhaseCallbacks{&golfContactEvents, {60, 1}};
    std::unique_ptr<TorvekPhysics::Simulation> simulation;
    std::vector<const PhysicsMaterial*> handleToMaterial;  // by the value of a static's handle
    Physics::GolfBallPhysics golfBallPhysics;
    std::unordered_map<int, Physics::GolfBallPhysics*> handleToPhysicsObjects{
        {golfBallPhysics.BodyHandle().Value, &golfBallPhysics}};
    Physics::GolfHolePhysics golfHolePhysics;
    FoliageProcessor foliageProcessor;
};

}  // namespace Pendra::Physics
