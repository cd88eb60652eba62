#include "physics/collision/PairCache.h"

namespace TorvekPhysics {

PairCache::PairCache(BufferPool& pool, int minimumMappingSize) : Mapping(minimumMappingSize, pool), pool(pool) {}

void PairCache::Prepare() {
    if (pairFreshness.Length() < Mapping.Count) pool.ResizeToAtLeast(pairFreshness, Mapping.Count, 0);
    pairFreshness.Clear(0, Mapping.Count);
}

int PairCache::LastStaleBefore(int exclusiveEnd) const {
    int i = exclusiveEnd;
    while (i > 0) {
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

void PairCache::Clear() {
    while (Mapping.Count > 0) Mapping.FastRemoveRef(CollidablePair(Mapping.Keys[Mapping.Count - 1]));
}

void PairCache::Dispose() {
    Mapping.Dispose(pool);
    pool.Return(pairFreshness);
}

}  // namespace TorvekPhysics
