// Plays shots on a level from launch to rest without showing them, as a duel server does.
#pragma once

#include <memory>
#include <string_view>

#include "golf/physics/GolfPhysicsWorld.h"
#include "golf/physics/SolverShot.h"

namespace Pendra::Physics {

// Serves any number of shots. What comes of a shot does not depend on the shots before it.
class GolfPhysicsSolver {
public:
    static constexpr int defaultMaxSimulationSteps = 8000;

    // Throws std::invalid_argument when the level can't be played.
    explicit GolfPhysicsSolver(std::shared_ptr<const PhysicsLevel> physicsLevel,
                               int maxSimulationSteps = defaultMaxSimulationSteps);

    // Throws std::invalid_argument for a target straight above or below the start.
    SolverShotOutcome CalculateShotOutcome(const SolverShotInput& shotInput);

    float CalculateDistanceToHole(float3 position) const;
    const PhysicsSpawnPointSet& GetSpawnPoints() const { return world.PhysicsLevel().spawnPoints; }

    bool IsTargetOnTerrain(float3 position) const { return world.IsPositionOnTerrain(position); }
    // These are false for the hash of no spawn point.
    bool IsTargetInRange(std::string_view shotPositionHash, float3 targetPosition, float shotDistanceRatio) const;
    bool IsTargetValid(std::string_view shotPositionHash, float3 targetPosition, float shotDistanceRatio) const;
    bool IsClubTypeCorrectForSpawnPoint(std::string_view spawnPointHash, std::uint8_t clubTypeByte) const;
    // 0, which is no club, for the hash of no spawn point.
    std::uint8_t GetClubTypeForSpawnPoint(std::string_view spawnPointHash) const;

private:
    // The steps that came before the one in which the ball stopped; none when it reached the limit.
    std::optional<int> PlayUntilStopped();
    SolverShotOutcomeType OutcomeOfStoppedBall() const;

    GolfPhysicsWorld world;
    int maxSimulationSteps;
};

}  // namespace Pendra::Physics
