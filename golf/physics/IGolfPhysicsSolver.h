// Who tells what comes of shots on a hole, and which shots may be played there.
#pragma once

#include <cstdint>
#include <string_view>

#include "golf/physics/PhysicsSpawnPoint.h"
#include "golf/physics/SolverShot.h"

namespace Pendra::Physics {

class IGolfPhysicsSolver {
public:
    virtual ~IGolfPhysicsSolver() = default;

    // Throws std::invalid_argument for a target straight above or below the start.
    virtual SolverShotOutcome CalculateShotOutcome(const SolverShotInput& shotInput) = 0;

    // To where players aim at the hole.
    virtual float CalculateDistanceToHole(float3 position) const = 0;
    virtual bool IsTargetOnTerrain(float3 position) const = 0;
    virtual const PhysicsSpawnPointSet& GetSpawnPoints() const = 0;

    // These are false for the hash of no spawn point. The ratio is the share of the longest shot that may be played.
    virtual bool IsTargetValid(std::string_view shotPositionHash, float3 targetPosition,
                               float shotDistanceRatio) const = 0;
    virtual bool IsTargetInRange(std::string_view shotPositionHash, float3 targetPosition,
                                 float shotDistanceRatio) const = 0;
    virtual bool IsClubTypeCorrectForSpawnPoint(std::string_view spawnPointHash, std::uint8_t clubTypeByte) const = 0;
    // 0, which is no club, for the hash of no spawn point.
    virtual std::uint8_t GetClubTypeForSpawnPoint(std::string_view spawnPointHash) const = 0;
};

}  // namespace Pendra::Physics
