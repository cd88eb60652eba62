// Shots as lines of JSON, for programs that talk through pipes.
#pragma once

#include <iosfwd>

namespace Pendra::Physics {

class IGolfPhysicsSolver;

// Writes the outcome of each shot as a line, in order, and each as soon as it is known. A line that is no valid shot
// is reported with its number instead, and makes the result false.
bool SolveLines(IGolfPhysicsSolver& solver, std::istream& shots, std::ostream& outcomes, std::ostream& errors,
                bool withHistory);

}  // namespace Pendra::Physics
