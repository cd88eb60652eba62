// Moves bodies that share constraints next to each other in memory, a few in each step, so that the solver finds them
// together.
#pragma once

namespace TorvekPhysics {

class Bodies;
class Solver;

class BodyLayoutOptimizer {
public:
    BodyLayoutOptimizer(Bodies& bodies, Solver& solver, float optimizationFraction);

    // The share of the active bodies that one call looks at; at least one. Throws std::invalid_argument outside 0 to 1.
    float OptimizationFraction() const { return optimizationFraction; }
    void SetOptimizationFraction(float value);

    // The next call goes on where this one ends.
    void IncrementalOptimize();
    // The next call starts with the first body.
    void Restart() { nextBodyIndex = 0; }

    // Two active bodies trade places, and their constraints follow them.
    static void SwapBodyLocation(Bodies& bodies, Solver& solver, int a, int b);

private:
    Bodies& bodies;
    Solver& solver;
    float optimizationFraction = 0;
    int nextBodyIndex = 0;
};

}  // namespace TorvekPhysics
