// Tests pairs of two convex shapes. The tests themselves are compiled once for each width of lanes; all give the same
// bits.
#pragma once

#include <cassert>

#include "physics/collision/CollisionBatcher.h"

namespace TorvekPhysics::CollisionDetection {

// Tests `count` pairs and writes their manifolds, in order; continuations are left alone.
template <class Pair>
using ConvexPairTest = void (*)(const Pair* pairs, int count, ConvexPairResult* results);

template <class Pair>
class ConvexCollisionTask final : public CollisionTask {
public:
    static constexpr int MaximumBatchSize = 32;

    // A world with one ball never fills wide lanes: up to four pairs go through the narrow test.
    ConvexCollisionTask(int batchSize, int shapeTypeA, int shapeTypeB, ConvexPairTest<Pair> testFew,
                        ConvexPairTest<Pair> testMany)
        : testFew(testFew), testMany(testMany) {
        assert(batchSize <= MaximumBatchSize);
        BatchSize = batchSize;
        ShapeTypeIndexA = shapeTypeA;
        ShapeTypeIndexB = shapeTypeB;
        PairType = Pair::PairType;
    }

    void ExecuteBatch(const UntypedList& batch, CollisionBatcher& batcher) const override {
        const std::span<const Pair> pairs = batch.As<Pair>();
        // Not initialised: most batches of a small world hold a few pairs.
        alignas(64) std::byte storage[MaximumBatchSize * sizeof(ConvexPairResult)];
        auto* const results = reinterpret_cast<ConvexPairResult*>(storage);
        (pairs.size() <= 4 ? testFew : testMany)(pairs.data(), int(pairs.size()), results);
        for (std::size_t i = 0; i < pairs.size(); ++i) results[i].Continuation = pairs[i].Continuation;
        batcher.ProcessConvexResults({results, pairs.size()});
    }

private:
    ConvexPairTest<Pair> testFew, testMany;
};

}  // namespace TorvekPhysics::CollisionDetection
