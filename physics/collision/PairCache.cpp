/*
 * Keeps a dictionary from touching pairs to their constraints, with one byte per entry that tells
 * whether the pair was found in this step. Prepare zeroes these bytes, Refresh sets them, and
 * RemoveStalePairs scans them from the end. A side table from constraint handle to pair lets
 * SleepPairs find entries by constraint and move them to a set's list, from which AwakenSet puts
 * them back.
 */
#include "physics/collision/PairCache.h"

namespace TorvekPhysics {

PairCache::PairCache(BufferPool& pool, int minimumMappingSize) : Mapping(minimumMappingSize, pool), pool(pool) {}

// The flags cover just the pairs present now, so the mapping must not grow or be reordered until
// RemoveStalePairs has scanned them.
void PairCache::Prepare() {
    if (pairFreshness.Length() < Mapping.Count) pool.ResizeToAtLeast(pairFreshness, Mapping.Count, 0);
    pairFreshness.Clear(0, Mapping.Count);
}

int PairCache::LastStaleBefore(int exclusiveEnd) const {
    int i = exclusiveEnd;
    while (i > 0) {
        // With 19 as the end, 18, 17 and 16 are read singly, then bytes 8 to 15 as one word. A
        // word of all ones is skipped; otherwise the single reads go on and meet the zero.
        if (i % 8 == 0) {
            std::uint64_t eight;
            std::memcpy(&eight, pairFreshness.Memory + i - 8, sizeof eight);
            if (eight == ~std::uint64_t{0}) {
                i -= 8;
                continue;
            }
        }
        if (pairFreshness.Memory[--i] == 0) return i;
    }
    return -1;
}

void PairCache::Add(const CollidablePair& pair, const ConstraintCache& cache) {
    Mapping.AddRef(pair, cache, pool);
    const int handle = cache.ConstraintHandle.Value;
    if (handle >= constraintHandleToPair.Length()) {
        pool.ResizeToAtLeast(constraintHandleToPair, handle + 1, constraintHandleToPair.Length());
    }
    constraintHandleToPair[handle] = pair;
}

void PairCache::SleepPairs(int setIndex, std::span<const ConstraintHandle> constraints) {
    if (constraints.empty()) return;
    QuickList<SleepingPair>& set = sleepingSets[setIndex] = QuickList<SleepingPair>(int(constraints.size()), pool);
    for (const ConstraintHandle handle : constraints) {
        if (handle.Value >= constraintHandleToPair.Length()) continue;  // not a contact
        const CollidablePair pair = constraintHandleToPair[handle.Value];
        int tableIndex = 0, index = 0;
        // Entries of the handle table outlive their pairs, so the mapping must still hold this
        // pair under this very handle.
        if (!Mapping.GetTableIndices(pair, tableIndex, index) || Mapping.Values[index].ConstraintHandle != handle) {
            continue;
        }
        set.AddUnsafely({pair, Mapping.Values[index]});
        Mapping.FastRemove(tableIndex, index);
    }
}

void PairCache::AwakenSet(int setIndex) {
    QuickList<SleepingPair>& set = sleepingSets[setIndex];
    Mapping.EnsureCapacity(Mapping.Count + set.Count, pool);
    for (const SleepingPair& sleeping : set) Mapping.AddUnsafelyRef(sleeping.Pair, sleeping.Cache);
    set.Dispose(pool);
    set = {};
}

void PairCache::EnsureSetsCapacity(int setsCapacity) {
    const int oldLength = sleepingSets.Length();
    if (oldLength >= setsCapacity) return;
    pool.ResizeToAtLeast(sleepingSets, setsCapacity, oldLength);
    // The buffer may be longer than asked for and Clear walks all of it, so each new slot needs an
    // empty list.
    std::fill(sleepingSets.begin() + oldLength, sleepingSets.end(), QuickList<SleepingPair>{});
}

void PairCache::Clear() {
    while (Mapping.Count > 0) Mapping.FastRemoveRef(CollidablePair(Mapping.Keys[Mapping.Count - 1]));
    for (QuickList<SleepingPair>& set : sleepingSets) {
        set.Dispose(pool);
        set = {};
    }
}

void PairCache::Dispose() {
    // Has to come first: the sleeping lists are reached through sleepingSets, which is returned
    // below.
    Clear();
    Mapping.Dispose(pool);
    pool.Return(pairFreshness);
    pool.Return(constraintHandleToPair);
    pool.Return(sleepingSets);
}

}  // namespace TorvekPhysics
