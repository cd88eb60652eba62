/*
 * Keeps two trees of boxes, each with a buffer that gives the collidable of a leaf by its index.
 * Adding and removing change tree and buffer together, and the caller hears of a leaf that moved,
 * so that indices kept elsewhere stay right. Update refits and refines the active tree at every
 * call and the static one at intervals or on request.
 */
#include "physics/collision/BroadPhase.h"

#include "physics/core/ThreadDispatcher.h"

namespace TorvekPhysics {

BroadPhase::BroadPhase(BufferPool& pool, int initialActiveLeafCapacity, int initialStaticLeafCapacity)
    : Pool(pool),
      ActiveTree(pool, initialActiveLeafCapacity),
      StaticTree(pool, initialStaticLeafCapacity),
      activeLeaves(pool.TakeAtLeast<CollidableReference>(initialActiveLeafCapacity)),
      staticLeaves(pool.TakeAtLeast<CollidableReference>(initialStaticLeafCapacity)) {}

int BroadPhase::Add(CollidableReference collidable, const BoundingBox& bounds, Trees::Tree& tree,
                    Buffer<CollidableReference>& leaves) {
    const int leafIndex = tree.Add(bounds, Pool);
    if (leafIndex >= leaves.Length()) Pool.ResizeToAtLeast(leaves, tree.LeafCount() + 1, leaves.Length());
    leaves[leafIndex] = collidable;
    return leafIndex;
}

bool BroadPhase::RemoveAt(int index, Trees::Tree& tree, Buffer<CollidableReference>& leaves,
                          CollidableReference& movedLeaf) {
    const int movedFrom = tree.RemoveAt(index);
    if (movedFrom < 0) {
        movedLeaf = {};
        return false;
    }
    // The tree fills the gap with the leaf from movedFrom, and the buffer must follow, or that
    // index would lead to the removed collidable.
    movedLeaf = leaves[index] = leaves[movedFrom];
    return true;
}

void BroadPhase::Update(IThreadDispatcher* threadDispatcher) {
    // Starting again at 0 avoids overflow of the signed counter.
    if (frameIndex == INT_MAX) frameIndex = 0;
    const auto refitAndRefine = [&](Trees::Tree& tree) {
        constexpr int leastLeavesForWorkers = 256;
        if (threadDispatcher && tree.LeafCount() >= leastLeavesForWorkers) {
            refineContext.RefitAndRefine(tree, Pool, *threadDispatcher, frameIndex);
        } else {
            tree.RefitAndRefine(Pool, frameIndex);
        }
    };
    refitAndRefine(ActiveTree);
    // 0 counts as a multiple, so the first update tends the static tree too, as does the first
    // after Clear.
    if (frameIndex % refineFrame == 0 || forceRefine) {
        refitAndRefine(StaticTree);
        forceRefine = false;
    }
    ++frameIndex;
}

void BroadPhase::EnsureCapacity(int activeCapacity, int staticCapacity) {
    EnsureCapacity(ActiveTree, activeLeaves, activeCapacity);
    EnsureCapacity(StaticTree, staticLeaves, staticCapacity);
}

void BroadPhase::EnsureCapacity(Trees::Tree& tree, Buffer<CollidableReference>& leaves, int capacity) {
    if (tree.Leaves.Length() < capacity) tree.Resize(Pool, capacity);
    if (leaves.Length() < capacity) Pool.ResizeToAtLeast(leaves, capacity, tree.LeafCount());
}

// The leaf buffers keep their memory and old entries; Add overwrites an entry when its leaf index
// is given out again.
void BroadPhase::Clear() {
    ActiveTree.Clear();
    StaticTree.Clear();
    frameIndex = 0;
}

void BroadPhase::Dispose() {
    Pool.Return(activeLeaves);
    ActiveTree.Dispose(Pool);
    Pool.Return(staticLeaves);
    StaticTree.Dispose(Pool);
}

}  // namespace TorvekPhysics
