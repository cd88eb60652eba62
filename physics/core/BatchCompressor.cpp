/*
 * Walks through the active constraints above the lowest batch and moves those whose bodies a lower
 * batch can take. The position is kept as batch, type batch and index between calls to Compress,
 * and WrapToConstraint repairs it before each look, since constraints may have come or gone
 * meanwhile. Two budgets end a call: constraints looked at and constraints moved.
 */
#include "physics/core/BatchCompressor.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

namespace {

float CheckedFraction(float value) {
    // Written as a negated range so that a value that is not a number is refused as well.
    if (!(value >= 0 && value <= 1)) throw std::invalid_argument("Fraction must be from 0 to 1.");
    return value;
}

}  // namespace

BatchCompressor::BatchCompressor(Solver& solver, const Bodies& bodies, float targetCandidateFraction,
                                 float maximumCompressionFraction)
    : solver(solver), bodies(bodies) {
    SetTargetCandidateFraction(targetCandidateFraction);
    SetMaximumCompressionFraction(maximumCompressionFraction);
}

void BatchCompressor::SetTargetCandidateFraction(float value) {
    targetCandidateFraction = CheckedFraction(value);
}

void BatchCompressor::SetMaximumCompressionFraction(float value) {
    maximumCompressionFraction = CheckedFraction(value);
}

// Brings the position to a constraint outside the lowest batch, which has nowhere to move; false where there is none.
bool BatchCompressor::WrapToConstraint() {
    const QuickList<ConstraintBatch>& batches = solver.ActiveSet().Batches;
    if (batches.Count < 2) return false;
    // Running off the end starts again at batch 1, and a second arrival there means that no
    // constraint exists. A position below batch 1 does not count as a wrap. After false the
    // position stays past the end, so the next call begins at batch 1.
    for (bool wrapped = false;;) {
        if (nextBatchIndex < 1 || nextBatchIndex >= batches.Count) {
            if (wrapped) return false;
            wrapped = nextBatchIndex >= batches.Count;
            nextBatchIndex = 1;
            nextTypeBatchIndex = nextIndexInTypeBatch = 0;
        }
        const QuickList<TypeBatch>& typeBatches = batches[nextBatchIndex].TypeBatches;
        if (nextTypeBatchIndex >= typeBatches.Count) {
            ++nextBatchIndex;
            nextTypeBatchIndex = nextIndexInTypeBatch = 0;
        } else if (nextIndexInTypeBatch >= typeBatches[nextTypeBatchIndex].ConstraintCount) {
            ++nextTypeBatchIndex;
            nextIndexInTypeBatch = 0;
        } else {
            return true;
        }
    }
}

void BatchCompressor::Compress() {
    if (solver.ActiveSet().Batches.Count < 2) return;
    const int bundleCount = solver.ActiveSet().BundleCount();
    const auto shareOf = [&](float fraction) {
        // Bundles set the scale but constraints are counted: 500 bundles at 0.01 allow 5. The
        // minimum of 1 keeps even a fraction of 0 going.
        return std::max(1, int(std::nearbyint(fraction * float(bundleCount))));
    };
    int movesLeft = shareOf(maximumCompressionFraction);
    for (int left = shareOf(targetCandidateFraction); left > 0 && movesLeft > 0 && WrapToConstraint(); --left) {
        // Fetched anew for each constraint, as a transfer changes the lists that these references
        // point into.
        TypeBatch& typeBatch = solver.ActiveSet().Batches[nextBatchIndex].TypeBatches[nextTypeBatchIndex];
        const Constraints::TypeProcessor& processor = solver.GetTypeProcessor(typeBatch.TypeId);
        int bodyIndices[4];
        BodyHandle bodyHandles[4];
        const int bodyCount = processor.EnumerateConnectedBodyIndices(typeBatch, nextIndexInTypeBatch, bodyIndices);
        for (int i = 0; i < bodyCount; ++i) bodyHandles[i] = bodies.ActiveSet().IndexToHandle[bodyIndices[i]];

        const int targetBatch = solver.FindCandidateBatch({bodyHandles, std::size_t(bodyCount)});
        // Only a strictly lower batch is a gain; with any other answer the constraint stays and
        // the position moves on.
        if (targetBatch < nextBatchIndex) {
            // Another constraint takes the place of the one that leaves.
            processor.TransferConstraint(typeBatch, nextBatchIndex, nextIndexInTypeBatch, solver, bodies, targetBatch);
            --movesLeft;
        } else {
            ++nextIndexInTypeBatch;
        }
    }
}

}  // namespace TorvekPhysics
