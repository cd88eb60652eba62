// How a ball must leave to do what the player meant.
#pragma once

#include "golf/physics/GolfBallShot.h"
#include "golf/physics/GolfPhysicsConfiguration.h"

namespace Pendra::Physics {

// A putt: flat along the ground towards the target. Throws std::invalid_argument, like the long shot, when the target
// lies straight above, below or at the start, since it has no direction then.
GolfBallShotProperties GetShortShotProperties(const GolfBallShotInput& shotInput,
                                              const GolfPhysicsConfiguration& configuration);
// A lob at 45 degrees that lands at the target. One that can't reach it becomes a tiny hop.
GolfBallShotProperties GetLongShotProperties(const GolfBallShotInput& shotInput,
                                             const GolfPhysicsConfiguration& configuration);

// How far to the side a long shot lands with an accuracy of 1.
float GetTargetSpread(float distance, float precision, const GolfPhysicsConfiguration& configuration);
// How far beyond the target a long shot lands, or how far short of it.
float GetOverpowerLength(float distance, float powerRatio, const GolfPhysicsConfiguration& configuration);

}  // namespace Pendra::Physics
