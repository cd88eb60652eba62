// What every simulation knows by type: its constraints, and the tasks that test or sweep two shapes.
#pragma once

#include "physics/collision/CollisionTaskRegistry.h"
#include "physics/collision/SweepTask.h"

namespace TorvekPhysics {

class Solver;

namespace DefaultTypes {

void RegisterDefaults(Solver& solver);

// Shapes of two types without a task never touch each other.
CollisionDetection::CollisionTaskRegistry CreateDefaultCollisionTaskRegistry();

// All pairs of the engine's shapes but meshes with each other.
CollisionDetection::SweepTaskRegistry CreateDefaultSweepTaskRegistry();

}  // namespace DefaultTypes

}  // namespace TorvekPhysics
