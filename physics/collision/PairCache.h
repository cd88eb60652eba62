// Remembers the contact constraint of every touching pair from step to step, so that it is updated in place and its
// impulses follow the contacts. A pair is in the mapping while its bodies are awake, or in one sleeping set.
#pragma once

#include <span>

#include "physics/collision/CollidableReference.h"
#include "physics/math/QuickDictionary.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

using TorvekUtilities::Collections::QuickDictionary;
using TorvekUtilities::Collections::QuickList;
using TorvekUtilities::Memory::Buffer;
using TorvekUtilities::Memory::BufferPool;

// The constraint's type tells how many contacts there are.
struct ConstraintCache {
    TorvekPhysics::ConstraintHandle ConstraintHandle{-1};
    std::int32_t FeatureIds[4]{};
};

struct SleepingPair {
    CollidablePair Pair{};
    ConstraintCache Cache{};
};

class PairCache {
public:
    QuickDictionary<CollidablePair, ConstraintCache, CollidablePairComparer> Mapping;

    PairCache(BufferPool& pool, int minimumMappingSize);
    PairCache(const PairCache&) = delete;
    PairCache& operator=(const PairCache&) = delete;

    // From here on a pair is stale until it is refreshed.
    void Prepare();

    // -1 for a pair without a constraint.
    int IndexOf(const CollidablePair& pair) const { return Mapping.IndexOf(pair); }
    // Several workers may refresh pairs at once, as long as each pair has one worker.
    ConstraintCache& Refresh(int index) {
        pairFreshness.Memory[index] = 0xff;
        return Mapping.Values.Memory[index];
    }

    // Forgets the pairs that nobody refreshed and hands their constraints to remove(ConstraintHandle), last pair first.
    template <class Remove>
    void RemoveStalePairs(Remove&& remove);
    void Add(const CollidablePair& pair, const ConstraintCache& cache);

    // Moves the pairs of an island's constraints from the mapping to its sleeping set, or all of them back.
    void SleepPairs(int setIndex, std::span<const ConstraintHandle> constraints);
    void AwakenSet(int setIndex);
    void EnsureSetsCapacity(int setsCapacity);

    void Clear();
    void Dispose();

private:
    // Looks at eight pairs at once: nearly all are fresh. -1 when no stale pair lies before the end.
    int LastStaleBefore(int exclusiveEnd) const;

    BufferPool& pool;
    Buffer<std::uint8_t> pairFreshness;  // by index in the mapping: 0 for stale, 255 for fresh
    Buffer<CollidablePair> constraintHandleToPair;
    Buffer<QuickList<SleepingPair>> sleepingSets;  // by set index; nothing is allocated where no pair sleeps
};

template <class Remove>
void PairCache::RemoveStalePairs(Remove&& remove) {
    // The last pair moves into each hole. It has been looked at before and is fresh.
    for (int i = LastStaleBefore(Mapping.Count); i >= 0; i = LastStaleBefore(i)) {
        const ConstraintHandle constraint = Mapping.Values[i].ConstraintHandle;
        Mapping.FastRemoveRef(CollidablePair(Mapping.Keys[i]));
        remove(constraint);
    }
}

}  // namespace TorvekPhysics
