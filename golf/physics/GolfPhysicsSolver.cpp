/*
 * Plays one shot at a time in a world of its own: finds the spawn point, checks the target,
 * launches, steps until the ball stops and reads the outcome from the ball's flags. Shots that are
 * refused or don't come to rest in time return early with nothing but a type. The target queries
 * use the same world, ball included.
 */
#include "golf/physics/GolfPhysicsSolver.h"

#include <chrono>
#include <utility>

#include "base/DateTime.h"

namespace Pendra::Physics {

GolfPhysicsSolver::GolfPhysicsSolver(std::shared_ptr<const PhysicsLevel> physicsLevel, int maxSimulationSteps)
    : world({.physicsLevel = std::move(physicsLevel)}), maxSimulationSteps(maxSimulationSteps) {
    // Outcomes carry the ball's recorded states, so recording has to be on before the first shot.
    world.GolfBallPhysics().SetShouldRecordHistory(true);
}

using Clock = std::chrono::steady_clock;
using Ticks = std::chrono::duration<float, std::ratio<1, TimeSpan::TicksPerSecond>>;

SolverShotOutcome GolfPhysicsSolver::CalculateShotOutcome(const SolverShotInput& shotInput) {
    const PhysicsSpawnPoint* const spawnPoint = GetSpawnPoints().GetPoint(shotInput.shotPositionHash);
    if (!spawnPoint) {
        return {.shotOutcomeType = SolverShotOutcomeType::INVALID_SHOT_POSITION_HASH};
    }
    // Where the last shot left the ball, it might lie on this one's target.
    world.GolfBallPhysics().SetPosition(spawnPoint->position);
    // Range isn't tested here; IsTargetValid asks for both.
    if (!IsTargetOnTerrain(shotInput.targetPosition)) {
        return {.shotOutcomeType = SolverShotOutcomeType::INVALID_TARGET_POSITION};
    }
    // The clock starts after the checks, so a benchmark covers the launch and the steps alone.
    const auto start = Clock::now();
    world.ShotBall(shotInput.ToGolfBallShotInput(*spawnPoint));
    const std::optional<int> steps = PlayUntilStopped();
    if (!steps) {
        return {.shotOutcomeType = SolverShotOutcomeType::EXCEEDED_MAX_SIMULATION_STEPS};
    }

    const GolfBallPhysics& ball = world.GolfBallPhysics();
    const SolverShotOutcomeType type = OutcomeOfStoppedBall();
    // The distance is 0 for any ball that isn't on the terrain, in water as well as in the hole,
    // so it means something only together with the type. For the time, a ball that stops after 120
    // earlier steps gets 120 / 60 = 2 seconds.
    return {
        .position = ball.Position(),
        .distanceToHole = type == SolverShotOutcomeType::BALL_ON_TERRAIN ? CalculateDistanceToHole(ball.Position()) : 0,
        .ticksNeededForCalculation = benchmark ? Ticks(Clock::now() - start).count() : 0,
        .golfBallStateHistory = ball.GolfBallStateHistory(),
        .shotOutcomeType = type,
        .shotTimeInSeconds = world.Configuration().timestep * static_cast<float>(*steps)};
}

// A ball that stops in the very first update gives 0, which is still a result. Callers have to
// test the optional and not the number.
std::optional<int> GolfPhysicsSolver::PlayUntilStopped() {
    for (int step = 0; step < maxSimulationSteps; ++step) {
        world.Update();
        if (world.GolfBallPhysics().IsStopped()) {
            return step;
        }
    }
    return std::nullopt;
}

// The first match wins, so a ball that is in the hole counts as holed whatever else it has
// touched.
SolverShotOutcomeType GolfPhysicsSolver::OutcomeOfStoppedBall() const {
    const GolfBallPhysics& ball = world.GolfBallPhysics();
    if (ball.IsInHole()) {
        return SolverShotOutcomeType::BALL_IN_HOLE;
    }
    if (ball.HasTouchedWater()) {
        return SolverShotOutcomeType::BALL_IN_WATER;
    }
    if (ball.IsOutOfBounds() || ball.HasTouchedKillZone()) {
        return SolverShotOutcomeType::BALL_OUT_OF_BOUNDS;
    }
    return SolverShotOutcomeType::BALL_ON_TERRAIN;
}

float GolfPhysicsSolver::CalculateDistanceToHole(float3 position) const {
    // Measured to the entrance where players aim, not to the centre of the sphere that takes the
    // ball.
    return Distance(world.GolfHolePhysics().EntrancePosition(), position);
}

bool GolfPhysicsSolver::IsTargetInRange(std::string_view shotPositionHash, float3 targetPosition,
                                        float shotDistanceRatio) const {
    return world.IsPositionInShotRange(shotPositionHash, targetPosition, shotDistanceRatio);
}

bool GolfPhysicsSolver::IsTargetValid(std::string_view shotPositionHash, float3 targetPosition,
                                      float shotDistanceRatio) const {
    return IsTargetOnTerrain(targetPosition) && IsTargetInRange(shotPositionHash, targetPosition, shotDistanceRatio);
}

bool GolfPhysicsSolver::IsClubTypeCorrectForSpawnPoint(std::string_view spawnPointHash,
                                                       std::uint8_t clubTypeByte) const {
    // The point is looked up first because an unknown hash gives the club type 0, which would
    // otherwise match a club byte of 0.
    return GetSpawnPoints().GetPoint(spawnPointHash) && GetClubTypeForSpawnPoint(spawnPointHash) == clubTypeByte;
}

std::uint8_t GolfPhysicsSolver::GetClubTypeForSpawnPoint(std::string_view spawnPointHash) const {
    const PhysicsSpawnPoint* const spawnPoint = GetSpawnPoints().GetPoint(spawnPointHash);
    return spawnPoint
               ? world.PhysicsLevel().physicsMaterials[static_cast<std::size_t>(spawnPoint->materialIndex)].clubTypeByte
               : 0;
}

}  // namespace Pendra::Physics
