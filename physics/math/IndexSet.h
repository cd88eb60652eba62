// A growable set of small numbers, one bit each.
#pragma once

#include <span>

#include "physics/math/BufferPool.h"

namespace TorvekUtilities::Collections {

// Keeps membership as bits in 64-bit words from a pool. The upper bits of an index choose the word
// and the lower six the bit, so index 130 is bit 2 of word 2. Reading treats words beyond the
// buffer as empty, while Add lengthens the buffer first. Indices must not be negative.
struct IndexSet {
    static constexpr int shift = 6;
    static constexpr int mask = 63;

    Memory::Buffer<std::uint64_t> Flags;  // bundle b holds the indices from 64b

    IndexSet() = default;
    // Room for at least initialCapacity indices.
    IndexSet(Memory::BufferPool& pool, int initialCapacity) { Grow(GetBundleCapacity(initialCapacity), pool); }

    // Rounds up: 64 indices need one word, 65 need two and 0 none.
    static constexpr int GetBundleCapacity(int count) { return (count + mask) >> shift; }

    bool Contains(int index) const {
        const int bundle = index >> shift;
        return bundle < Flags.Length() && (Flags[bundle] & Bit(index)) != 0;
    }
    // True when none of the indices is in the set.
    bool CanFit(std::span<const int> indexList) const {
        return std::none_of(indexList.begin(), indexList.end(), [this](int index) { return Contains(index); });
    }

    void Add(int index, Memory::BufferPool& pool) {
        const int bundle = index >> shift;
        if (bundle >= Flags.Length()) [[unlikely]] {
            Grow(bundle + 1, pool);
        }
        AddUnsafely(index, bundle);
    }
    // Neither checks nor grows: the index's word must exist already, say after EnsureCapacity.
    void AddUnsafely(int index) { AddUnsafely(index, index >> shift); }
    void AddUnsafely(int index, int bundleIndex) { Flags[bundleIndex] |= Bit(index); }
    void Remove(int index) { Flags[index >> shift] &= ~Bit(index); }

    void EnsureCapacity(int indexCapacity, Memory::BufferPool& pool) {
        if (GetBundleCapacity(indexCapacity) > Flags.Length()) {
            Grow(GetBundleCapacity(indexCapacity), pool);
        }
    }
    void Dispose(Memory::BufferPool& pool) { pool.Return(Flags); }

private:
    static constexpr std::uint64_t Bit(int index) { return std::uint64_t{1} << (index & mask); }

    void Grow(int bundleCapacity, Memory::BufferPool& pool) {
        const int kept = Flags.Length();
        pool.ResizeToAtLeast(Flags, bundleCapacity, kept);
        // Cleared to the actual length, which may exceed bundleCapacity, because Contains reads
        // that far and leftover bits would count as members.
        Flags.Clear(kept, Flags.Length() - kept);
    }
};

}  // namespace TorvekUtilities::Collections
