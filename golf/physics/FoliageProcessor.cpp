/*
 * Gathers the fragments of all foliage into one spatial map, and slows a ball by the foliage of
 * the first nearby fragment that it touches. Without a touch the velocity comes back unchanged.
 */
#include "golf/physics/FoliageProcessor.h"

#include "golf/physics/PhysicsLevel.h"

namespace Pendra::Physics {

namespace {

std::vector<FoliageFragment> AllFragments(const PhysicsLevel& level) {
    std::vector<FoliageFragment> fragments;
    for (const Foliage& foliage : level.foliages) {
        // The copies still point to the level's own foliage, from which the slowing is read.
        fragments.insert(fragments.end(), foliage.Fragments.begin(), foliage.Fragments.end());
    }
    return fragments;
}

float3 SlowedIn(const Foliage& foliage, float3 velocity, float timestep) {
    // With a multiplier of 0.5 and a step of 0.01 the ball loses 0.5 * 0.1, or 5 percent.
    const float3 kept = velocity + (velocity * foliage.SpeedMultiplier - velocity) * std::sqrt(timestep);
    const float speed = Length(kept);
    // The acceleration changes the speed alone, never below zero, so braking can't turn the ball
    // back.
    return speed > 0 ? kept / speed * std::max(speed + foliage.Acceleration * timestep, 0.0f) : float3{};
}

}  // namespace

FoliageProcessor::FoliageProcessor(const PhysicsLevel& level, float ballRadius)
    : ballRadius(ballRadius), map(AllFragments(level), level.spacialCellSize, ballRadius) {}

float3 FoliageProcessor::SlowedVelocity(float3 ballPosition, float3 velocity, float timestep) const {
    for (const FoliageFragment& fragment : map.ItemsNear(ballPosition)) {
        if (Distance(ballPosition, fragment.Position) <= fragment.Radius + ballRadius) {
            return SlowedIn(*fragment.Foliage, velocity, timestep);
        }
    }
    return velocity;
}

}  // namespace Pendra::Physics
