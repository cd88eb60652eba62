/*
 * Each input line yields one line in either outcomes or errors: the shot is parsed, solved and
 * written as JSON, and an exception on the way costs only that line.
 */
#include "golf/physics/SolveLines.h"

#include <exception>
#include <istream>
#include <ostream>
#include <string>

#include "golf/physics/IGolfPhysicsSolver.h"

namespace Pendra::Physics {

bool SolveLines(IGolfPhysicsSolver& solver, std::istream& shots, std::ostream& outcomes, std::ostream& errors,
                bool withHistory) {
    bool areAllValid = true;
    std::string line;
    for (int number = 1; std::getline(shots, line); ++number) {
        try {
            SolverShotOutcome outcome = solver.CalculateShotOutcome(SolverShotInput::FromJson(line));
            if (!withHistory) {
                outcome.golfBallStateHistory.reset();
            }
            // The flush in std::endl lets a waiting program read this outcome before it sends
            // another shot.
            outcomes << outcome.ToJson() << std::endl;
        } catch (const std::exception& error) {
            errors << "line " << number << ": " << error.what() << std::endl;
            areAllValid = false;
        }
    }
    return areAllValid;
}

}  // namespace Pendra::Physics
