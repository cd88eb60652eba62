// The constraint types that every simulation knows.
#pragma once

namespace TorvekPhysics {

class Solver;

namespace DefaultTypes {

void RegisterDefaults(Solver& solver);

}  // namespace DefaultTypes

}  // namespace TorvekPhysics
