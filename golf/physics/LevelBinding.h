// Turns a level's ground and shapes into statics of a simulation.
#pragma once

#include <vector>

namespace TorvekPhysics {
class Simulation;
}

namespace Pendra::Physics {

struct PhysicsLevel;
struct PhysicsMaterial;

// Returns what each static is made of, by the value of its handle. Surfaces come first, then spheres, boxes and
// capsules. A level may be bound to several simulations, and has to outlive the result. One that can't be played
// throws std::invalid_argument with the member at fault, before anything is added.
std::vector<const PhysicsMaterial*> BindToSimulation(const PhysicsLevel& level, TorvekPhysics::Simulation& simulation);

}  // namespace Pendra::Physics
