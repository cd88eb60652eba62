// Plays golf shots on a hole without showing them, as a duel server does: one shot in JSON a line on the standard
// input, its outcome a line on the standard output, in the same order.
#include <cstring>
#include <exception>
#include <iostream>
#include <string>

#include "base/Files.h"
#include "golf/physics/GolfPhysicsSolver.h"
#include "golf/physics/SolveLines.h"

namespace {

using namespace Pendra;
using namespace Pendra::Physics;

struct Options {
    std::string levelPath;
    bool withoutHistory = false;
};

bool ReadOptions(int argumentCount, char** arguments, Options& options) {
    for (int i = 1; i < argumentCount; ++i) {
        if (std::strcmp(arguments[i], "--without-history") == 0) {
            options.withoutHistory = true;
        } else if (options.levelPath.empty() && arguments[i][0] != '-') {
            options.levelPath = arguments[i];
        } else {
            return false;
        }
    }
    return !options.levelPath.empty();
}

GolfPhysicsSolver CreateSolver(const std::string& levelPath) {
    const auto text = ReadFile(levelPath);
    if (!text) {
        throw std::runtime_error("can't read " + levelPath);
    }
    return GolfPhysicsSolver(std::make_shared<PhysicsLevel>(PhysicsLevel::Import(*text, levelPath)));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    Options options;
    if (!ReadOptions(argumentCount, arguments, options)) {
        std::cerr << "usage: solve-shot [--without-history] LEVEL.json\n";
        return 2;
    }
    try {
        GolfPhysicsSolver solver = CreateSolver(options.levelPath);
        return SolveLines(solver, std::cin, std::cout, std::cerr, !options.withoutHistory) ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << "solve-shot: " << error.what() << "\n";
        return 2;
    }
}
