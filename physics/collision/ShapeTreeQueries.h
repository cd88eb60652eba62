// Collects the leaves that a query of a shape's tree reaches.
#pragma once

#include "physics/core/Tree.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

using TorvekUtilities::Collections::QuickList;
using TorvekUtilities::Memory::BufferPool;

// Both entry points append to one caller-owned list, so the pool and the list must outlive this
// object.
struct ShapeTreeOverlapEnumerator {
    BufferPool& Pool;
    QuickList<int>& Overlaps;

    bool LoopBody(int leafIndex) {
        AddOverlap(leafIndex, Pool, Overlaps);
        return true;
    }
    // The maximum stays untouched, so a leaf found does not shorten the query.
    void TestLeaf(int leafIndex, float&) { AddOverlap(leafIndex, Pool, Overlaps); }

    static void AddOverlap(int childIndex, BufferPool& pool, QuickList<int>& overlaps) {
        // A full list grows before the unchecked add: from 0 to at least 64, from 64 to 128.
        if (overlaps.Count == overlaps.Span.Length()) overlaps.EnsureCapacity(std::max(64, 2 * overlaps.Count), pool);
        overlaps.AddUnsafely(childIndex);
    }
};

}  // namespace TorvekPhysics
