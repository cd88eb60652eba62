// The tasks for all pairs of the engine's shapes.
#pragma once

#include "physics/collision/CollisionTaskRegistry.h"

namespace TorvekPhysics::CollisionDetection {

// Types without a task never touch each other.
CollisionTaskRegistry CreateDefaultCollisionTaskRegistry();

}  // namespace TorvekPhysics::CollisionDetection
