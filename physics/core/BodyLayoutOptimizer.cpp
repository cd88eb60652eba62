/*
 * Pulls the constraint neighbours of a few active bodies per call closer to them in memory.
 * IncrementalOptimize walks a cursor through the active set, wraps it near the end and keeps it
 * between calls. Each move goes through SwapBodyLocation, which tells the solver first, while both
 * bodies still lie at their old places.
 */
#include "physics/core/BodyLayoutOptimizer.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

BodyLayoutOptimizer::BodyLayoutOptimizer(Bodies& bodies, Solver& solver, float optimizationFraction)
    : bodies(bodies), solver(solver) {
    SetOptimizationFraction(optimizationFraction);
}

void BodyLayoutOptimizer::SetOptimizationFraction(float value) {
    // Written this way round, the test also rejects NaN.
    if (!(value >= 0 && value <= 1)) {
        throw std::invalid_argument("Optimization fraction must be a value from 0 to 1.");
    }
    optimizationFraction = value;
}

void BodyLayoutOptimizer::IncrementalOptimize() {
    const int count = bodies.ActiveSet().Count;
    if (count < 3) return;
    const int visits = std::max(1, int(std::nearbyint(optimizationFraction * float(count))));
    for (int visit = 0; visit < visits; ++visit) {
        if (nextBodyIndex >= count - 2) nextBodyIndex = 0;
        // The neighbours take the places behind the visited body, unless they lie even nearer.
        constexpr int mostNeighbours = 32;
        int neighbours = 0;
        bodies.EnumerateConnectedBodyIndices(nextBodyIndex, [&](int connectedBodyIndex) {
            const int target = nextBodyIndex + 1 + ++neighbours;
            // Neighbours only move to lower indices, and the target lies behind the visited body.
            // That body therefore stays put while its constraint list is walked.
            if (neighbours <= mostNeighbours && target < connectedBodyIndex) {
                SwapBodyLocation(bodies, solver, connectedBodyIndex, target);
            }
        });
        ++nextBodyIndex;
    }
}

void BodyLayoutOptimizer::SwapBodyLocation(Bodies& bodies, Solver& solver, int a, int b) {
    solver.UpdateForBodyMemorySwap(a, b);
    bodies.ActiveSet().Swap(a, b, bodies.HandleToLocation);
}

}  // namespace TorvekPhysics
