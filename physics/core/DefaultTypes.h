// What a new simulation knows by type: how its constraints are solved, and which test serves which two shapes.
#pragma once

#include "physics/collision/CollisionTaskRegistry.h"

namespace TorvekPhysics {

class Solver;

namespace DefaultTypes {

void RegisterDefaults(Solver& solver);
CollisionDetection::CollisionTaskRegistry CreateDefaultCollisionTaskRegistry();

}  // namespace DefaultTypes

}  // namespace TorvekPhysics
