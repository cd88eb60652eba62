// Moves constraints down into lower batches that have become free of their bodies, a few in each step: every batch
// costs the solver a round of its own in each iteration.
#pragma once

namespace TorvekPhysics {

class Bodies;
class Solver;

class BatchCompressor {
public:
    BatchCompressor(Solver& solver, const Bodies& bodies, float targetCandidateFraction,
                    float maximumCompressionFraction);

    // How many constraints one call looks at, and how many it may move, as fractions of the active bundles; at least
    // one. Both throw std::invalid_argument outside 0 to 1.
    float TargetCandidateFraction() const { return targetCandidateFraction; }
    void SetTargetCandidateFraction(float value);
    float MaximumCompressionFraction() const { return maximumCompressionFraction; }
    void SetMaximumCompressionFraction(float value);

    // The next call goes on where this one ends. The moves depend on nothing but the constraints.
    void Compress();
    // The next call starts with the first constraint.
    void Restart() { nextBatchIndex = nextTypeBatchIndex = nextIndexInTypeBatch = 0; }

private:
    bool WrapToConstraint();

    Solver& solver;
    const Bodies& bodies;
    float targetCandidateFraction = 0;
    float maximumCompressionFraction = 0;
    int nextBatchIndex = 0, nextTypeBatchIndex = 0, nextIndexInTypeBatch = 0;
};

}  // namespace TorvekPhysics
