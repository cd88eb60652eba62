/*
 * Keeps immovable collidables in dense arrays and finds them through handles. Add takes a handle,
 * fills the next index of the arrays, wakes the sleeping bodies that the new box overlaps and
 * enters the box in the broad phase. No static is taken out singly, so the indices run without
 * gaps from 0 to Count - 1.
 */
#include "physics/core/Statics.h"

#include <algorithm>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/Shapes.h"

namespace TorvekPhysics {

Statics::Statics(BufferPool& pool, const Shapes& shapes, Bodies& bodies, BroadPhase& broadPhase, int initialCapacity)
    : HandlePool(initialCapacity, pool), pool(pool), shapes(shapes), bodies(bodies), broadPhase(broadPhase) {
    InternalResize(initialCapacity);
}

void Statics::InternalResize(int targetCapacity) {
    // Rounded to what the pool grants for that many 32-bit numbers. The other buffers get at least
    // as much, so Add need check only HandleToIndex.
    const int capacity = pool.GetCapacityForCount<std::int32_t>(targetCapacity);
    pool.ResizeToAtLeast(Poses, capacity, Count);
    pool.ResizeToAtLeast(IndexToHandle, capacity, Count);
    pool.ResizeToAtLeast(HandleToIndex, capacity, Count);
    pool.ResizeToAtLeast(Collidables, capacity, Count);
    // Only the first Count entries were carried over. The rest may hold anything and must read as
    // unowned.
    std::fill(HandleToIndex.begin() + Count, HandleToIndex.end(), -1);
}

StaticHandle Statics::Add(const StaticDescription& description) {
    if (Count == HandleToIndex.Length()) InternalResize(Count * 2);
    const StaticHandle handle{HandlePool.Take()};
    const int index = Count++;
    HandleToIndex[handle.Value] = index;
    IndexToHandle[index] = handle;
    Poses[index] = description.Pose;

    const CollidableDescription& collidable = description.Collidable;
    const BoundingBox bounds = shapes.UpdateBounds(description.Pose, collidable.Shape);
    AwakenBodiesInBounds(bounds);
    Collidables[index] = {collidable.Continuity, collidable.Shape, collidable.SpeculativeMargin,
                          broadPhase.AddStatic(CollidableReference(handle), bounds)};
    return handle;
}

void Statics::AwakenBodiesInBounds(const BoundingBox& bounds) {
    struct SleepingBodies {
        const BroadPhase& broadPhase;
        BufferPool& pool;
        QuickList<BodyHandle> handles{32, pool};

        bool LoopBody(int leaf) {
            const CollidableReference collidable = broadPhase.staticLeaves[leaf];
            // Sleeping bodies have their leaves in the static tree too, next to the statics.
            if (collidable.Mobility() != CollidableMobility::Static) handles.Add(collidable.BodyHandle(), pool);
            return true;
        }
    } sleeping{broadPhase, pool};
    broadPhase.StaticTree.GetOverlaps(bounds, sleeping);
    // Woken only after the search, since waking may change the tree being searched. Handles stay
    // good through that, where leaf indices may not.
    for (const BodyHandle body : sleeping.handles) bodies.GetBodyReference(body).SetAwake(true);
    sleeping.handles.Dispose(pool);
}

StaticDescription Statics::GetDescription(StaticHandle handle) const {
    const int index = HandleToIndex[handle.Value];
    const Collidable& collidable = Collidables[index];
    return {Poses[index], {collidable.Shape, collidable.SpeculativeMargin, collidable.Continuity}};
}

void Statics::Clear() {
    Count = 0;
    // Handles from before must not be used any more, as the pool may give out the same values
    // again.
    std::fill(HandleToIndex.begin(), HandleToIndex.end(), -1);
    HandlePool.Clear();
}

void Statics::Dispose() {
    pool.Return(Poses);
    pool.Return(IndexToHandle);
    pool.Return(HandleToIndex);
    pool.Return(Collidables);
    HandlePool.Dispose(pool);
}

}  // namespace TorvekPhysics
