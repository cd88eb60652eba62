/*
 * Walks through the active set one window of bundles at a time and rewrites the constraints in
 * that window in order of their lowest body index. Update picks a window size and a start, using
 * Wrap to turn a stored position into one that exists, and SortByBodyLocation does the sorting.
 * The position is kept between calls, so successive calls go through the type batches and start
 * again after the last batch. A window stays within one type batch.
 */
#include "physics/core/ConstraintLayoutOptimizer.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"
#include "physics/math/Sorts.h"

namespace TorvekPhysics {

ConstraintLayoutOptimizer::ConstraintLayoutOptimizer(const Bodies& bodies, Solver& solver, float optimizationFraction)
    : bodies(bodies), solver(solver) {
    SetOptimizationFraction(optimizationFraction);
}

void ConstraintLayoutOptimizer::SetOptimizationFraction(float value) {
    // Written as a negated range test so that NaN, for which both comparisons are false, is
    // rejected too.
    if (!(value >= 0 && value <= 1)) throw std::invalid_argument("Optimization fraction must be from 0 to 1.");
    optimizationFraction = value;
}

TypeBatch& ConstraintLayoutOptimizer::TypeBatchAt(const Optimization& target) const {
    return solver.ActiveSet().Batches[target.BatchIndex].TypeBatches[target.TypeBatchIndex];
}

// The next bundle that exists. There is one, since the solver keeps no set whose batches are all empty.
void ConstraintLayoutOptimizer::Wrap(Optimization& target) const {
    const QuickList<ConstraintBatch>& batches = solver.ActiveSet().Batches;
    // An index past its end resets the lower ones and moves the next one up, then all are checked
    // again, the batch first because the other checks index into it. Constraints may have gone
    // since the last call, so a stored position can be out of range at any level.
    while (true) {
        if (target.BatchIndex >= batches.Count) {
            target = {};
        } else if (target.TypeBatchIndex >= batches[target.BatchIndex].TypeBatches.Count) {
            target = {0, 0, target.BatchIndex + 1};
        } else if (target.BundleIndex >= TypeBatchAt(target).BundleCount()) {
            target = {0, target.TypeBatchIndex + 1, target.BatchIndex};
        } else {
            return;
        }
    }
}

ConstraintLayoutOptimizer::Optimization ConstraintLayoutOptimizer::FindOffsetFrameStart(
    Optimization target, int maximumRegionSizeInBundles) const {
    Wrap(target);
    if (TypeBatchAt(target).BundleCount() - target.BundleIndex <= maximumRegionSizeInBundles) {
        ++target.TypeBatchIndex;
        Wrap(target);
    }
    // Half a window further, but pulled back so that a whole window fits. With a window of 8,
    // bundle 16 and 26 bundles, this is min(20, 18) = 18. A type batch shorter than the window
    // gives a negative number and starts at 0.
    target.BundleIndex = std::max(0, std::min(target.BundleIndex + maximumRegionSizeInBundles / 2,
                                              TypeBatchAt(target).BundleCount() - maximumRegionSizeInBundles));
    return target;
}

void ConstraintLayoutOptimizer::Update(BufferPool& pool) {
    if (solver.ActiveSet().Batches.Count == 0) return;
    const float wanted = optimizationFraction * float(solver.ActiveSet().BundleCount());
    // Rounded to a whole number, at least 2, then up to an even one so that it can be halved: 7.3
    // becomes 7, then 8.
    const int windowSize = (int(std::max(2.0, std::nearbyint(double(wanted)))) + 1) & ~1;

    Optimization start;
    if (shouldOffset) {
        // The position is passed by value and does not advance here. With a window of 8 in a long
        // type batch, the starts are 0, 12, 8, 20, 16.
        start = FindOffsetFrameStart(nextTarget, windowSize);
    } else {
        Wrap(nextTarget);
        start = nextTarget;
        nextTarget.BundleIndex += windowSize;
    }
    shouldOffset = !shouldOffset;

    TypeBatch& typeBatch = TypeBatchAt(start);
    // The last bundle may be partly filled, so the count stops at the last constraint.
    SortByBodyLocation(typeBatch, start.BundleIndex,
                       std::min(typeBatch.ConstraintCount - 4 * start.BundleIndex, 4 * windowSize), pool);
}

void ConstraintLayoutOptimizer::SortByBodyLocation(TypeBatch& typeBatch, int bundleStartIndex, int constraintCount,
                                                   BufferPool& pool) const {
    const Constraints::TypeProcessor& processor = solver.GetTypeProcessor(typeBatch.TypeId);
    const int start = 4 * bundleStartIndex;
    Buffer<int> keys = pool.Take<int>(constraintCount);
    for (int i = 0; i < constraintCount; ++i) {
        int bodyIndices[4];
        const int bodyCount = processor.EnumerateConnectedBodyIndices(typeBatch, start + i, bodyIndices);
        // A constraint between bodies 7 and 3 gets the key 3.
        keys[i] = *std::min_element(bodyIndices, bodyIndices + bodyCount);
    }
    if (!std::is_sorted(keys.begin(), keys.end())) {
        Buffer<int> sources = pool.Take<int>(constraintCount);
        Buffer<int> scratchKeys = pool.Take<int>(constraintCount), scratchSources = pool.Take<int>(constraintCount);
        for (int i = 0; i < constraintCount; ++i) sources[i] = i;
        Buffer<int> sortedKeys, sortedSources;
        TorvekUtilities::Collections::LSBRadixSort::Sort(keys, sources, scratchKeys, scratchSources, 0, constraintCount,
                                                         bodies.ActiveSet().Count - 1, pool, sortedKeys, sortedSources);

        // Constraints are read from a copy, since writing them back in place would overwrite some
        // that are still to be moved.
        TypeBatch copy;
        processor.Initialize(copy, constraintCount, pool);
        processor.CopyBundles(typeBatch, bundleStartIndex, copy, 0, constraintCount);
        for (int i = 0; i < constraintCount; ++i) {
            processor.CopyConstraint(copy, sortedSources[i], typeBatch, start + i);
            // Handles must follow their constraints to the new slots. The fallback batch finds its
            // constraints by handle and so needs no change.
            solver.HandleToConstraint[typeBatch.IndexToHandle[start + i].Value].IndexInTypeBatch = start + i;
        }
        copy.Dispose(pool);
        pool.Return(sources);
        pool.Return(scratchKeys);
        pool.Return(scratchSources);
    }
    pool.Return(keys);
}

}  // namespace TorvekPhysics
