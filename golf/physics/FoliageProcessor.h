// Slows the ball that flies through a level's foliage.
#pragma once

#include "golf/physics/Foliage.h"
#include "golf/physics/SpacialMapProcessor.h"

namespace Pendra::Physics {

struct PhysicsLevel;

class FoliageProcessor {
public:
    // The level must outlive the processor.
    FoliageProcessor(const PhysicsLevel& level, float ballRadius);

    // The ball's velocity after a step at that position. Only the first fragment that it touches acts on it.
    float3 SlowedVelocity(float3 ballPosition, float3 velocity, float timestep) const;

private:
    float ballRadius;
    SpacialMapProcessor<FoliageFragment> map;
};

}  // namespace Pendra::Physics
