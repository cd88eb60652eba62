// Sorts the constraints of each type batch by the bodies that they hold, a part in each step, so that neighbours in
// memory read neighbouring bodies.
#pragma once

#include "physics/math/BufferPool.h"

namespace TorvekPhysics {

class Bodies;
class Solver;
struct TypeBatch;

class ConstraintLayoutOptimizer {
public:
    ConstraintLayoutOptimizer(const Bodies& bodies, Solver& solver, float optimizationFraction);

    // How much of the active bundles one call sorts. Throws std::invalid_argument outside 0 to 1.
    float OptimizationFraction() const { return optimizationFraction; }
    void SetOptimizationFraction(float value);

    // Sorts the next window of bundles. Every second window is shifted by half, so that constraints can pass from one
    // to the next.
    void Update(TorvekUtilities::Memory::BufferPool& pool);
    // The next call starts with the first window.
    void Restart() {
        nextTarget = {};
        shouldOffset = false;
    }

private:
    struct Optimization {
        int BundleIndex = 0, TypeBatchIndex = 0, BatchIndex = 0;
    };

    TypeBatch& TypeBatchAt(const Optimization& target) const;
    void Wrap(Optimization& target) const;
    Optimization FindOffsetFrameStart(Optimization target, int maximumRegionSizeInBundles) const;
    void SortByBodyLocation(TypeBatch& typeBatch, int bundleStartIndex, int constraintCount,
                            TorvekUtilities::Memory::BufferPool& pool) const;

    const Bodies& bodies;
    Solver& solver;
    float optimizationFraction = 0;
    Optimization nextTarget;
    bool shouldOffset = false;
};

}  // namespace TorvekPhysics
