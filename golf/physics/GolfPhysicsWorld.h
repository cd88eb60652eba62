// One hole in motion: the ground, the ball with its rules, the foliage and the hole, over a physics simulation.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "golf/physics/FoliageProcessor.h"
#include "golf/physics/GolfBallPhysics.h"
#include "golf/physics/GolfContact.h"
#include "golf/physics/GolfHolePhysics.h"
#include "golf/physics/GolfPhysicsConfiguration.h"
#include "golf/physics/GolfRay.h"
#include "golf/physics/PhysicsLevel.h"
#include "golf/physics/ShotLaunch.h"
#include "physics/core/Simulation.h"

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

    // Of the first surface.
    const PhysicsMaterial& DefaultMaterial() const;
    const PhysicsMaterial& GetMaterialFromHandle(TorvekPhysics::StaticHandle handle) const;
    // -1 when the level has no material of that name.
    int GetMaterialIndexFromName(std::string_view materialName) const;

    Physics::GolfBallPhysics& GolfBallPhysics() { return golfBallPhysics; }
    const Physics::GolfBallPhysics& GolfBallPhysics() const { return golfBallPhysics; }
    Physics::GolfHolePhysics& GolfHolePhysics() { return golfHolePhysics; }
    const Physics::GolfHolePhysics& GolfHolePhysics() const { return golfHolePhysics; }
    GolfContactEventsHandler& GolfContactEvents() { return golfContactEvents; }
    const Physics::PhysicsLevel& PhysicsLevel() const { return *configuration.physicsLevel; }
    TorvekPhysics::Simulation& Simulation() { return *simulation; }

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
    std::unique_ptr<TorvekPhysics::Simulation> simulation;
    std::vector<const PhysicsMaterial*> handleToMaterial;  // by the value of a static's handle
    Physics::GolfBallPhysics golfBallPhysics;
    Physics::GolfHolePhysics golfHolePhysics;
    FoliageProcessor foliageProcessor;
};

}  // namespace Pendra::Physics
