// Plays shots on a level from launch to rest without showing them, as a duel server does.
#pragma once

#include <memory>

#include "golf/physics/GolfPhysicsWorld.h"
#include "golf/physics/IGolfPhysicsSolver.h"

namespace Pendra::Physics {

// Serves any number of shots. What comes of a shot does not depend on the shots before it.
class GolfPhysicsSolver final : public IGolfPhysicsSolver {
public:
    static constexpr int defaultMaxSimulationSteps = 8000;

    // Throws std::invalid_argument when the level can't be played.
    explicit GolfPhysicsSolver(std::shared_ptr<const PhysicsLevel> physicsLevel,
                               int maxSimulationSteps = defaultMaxSimulationSteps);

    // Makes outcomes tell how long they took to calculate.
    void SetBenchmark(bool value) { benchmark = value; }

    SolverShotOutcome CalculateShotOutcome(const SolverShotInput& shotInput) override;
    float CalculateDistanceToHole(float3 position) const override;
    bool IsTargetOnTerrain(float3 position) const override { return world.IsPositionOnTerrain(position); }
    const PhysicsSpawnPointSet& GetSpawnPoints() const override { return world.PhysicsLevel().spawnPoints; }
    bool IsTargetValid(std::string_view shotPositionHash, float3 targetPosition,
                       float shotDistanceRatio) const override;
    bool IsTargetInRange(std::string_view shotPositionHash, float3 targetPosition,
                         float shotDistanceRatio) const override;
    bool IsClubTypeCorrectForSpawnPoint(std::string_view spawnPointHash, std::uint8_t clubTypeByte) const override;
    std::uint8_t GetClubTypeForSpawnPoint(std::string_view spawnPointHash) const override;

private:
    // The steps that came before the one in which the ball stopped; none when it reached the limit.
    std::optional<int> PlayUntilStopped();
    SolverShotOutcomeType OutcomeOfStoppedBall() const;

    GolfPhysicsWorld world;
    int maxSimulationSteps;
    bool benchmark = false;
};

}  // namespace Pendra::Physics
