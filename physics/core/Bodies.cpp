/*
 * Keeps bodies in sets of parallel arrays, set 0 for the active ones and the others for sleeping
 * ones, and maps each handle to a set and an index. Removal fills the hole with the last body, so
 * indices change while handles stay; whoever moves a body must also correct the handle map, the
 * solver's references and, for a moved broad phase leaf, the index in its collidable. Initialize
 * has to come before anything that reaches the solver, the awakener or the sleeper.
 */
#include "physics/core/Bodies.h"

#include <algorithm>
#include <utility>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/Shapes.h"
#include "physics/core/IslandAwakener.h"
#include "physics/core/IslandSleeper.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

int BodySet::Add(const BodyDescription& description, BodyHandle handle, int minimumConstraintCapacity,
                 BufferPool& pool) {
    if (Count == IndexToHandle.Length()) InternalResize(Count * 2, pool);
    const int index = Count++;
    IndexToHandle[index] = handle;
    Constraints[index] = QuickList<BodyConstraintReference>(minimumConstraintCapacity, pool);
    // Cleared first because the description sets only some of the fields; the broad phase index of
    // an earlier body in this slot would otherwise remain.
    Collidables[index] = {};
    ApplyDescriptionByIndex(index, description);
    return index;
}

// Count is lowered first and then names the last body. Of five bodies, removing 1 moves body 4
// there and reports 4; removing 4 moves nothing and reports -1. The removed body's constraint list
// is not returned to the pool here, so the caller must have dealt with it.
bool BodySet::RemoveAt(int bodyIndex, BodyHandle& handle, int& movedBodyIndex, BodyHandle& movedBodyHandle) {
    handle = IndexToHandle[bodyIndex];
    --Count;
    if (bodyIndex >= Count) {
        movedBodyIndex = -1;
        movedBodyHandle = {-1};
        return false;
    }
    movedBodyIndex = Count;
    movedBodyHandle = IndexToHandle[Count];
    CopyFrom(bodyIndex, *this, Count);
    return true;
}

// Copies all seven arrays of a body. An array added to the set belongs here and also in Swap,
// InternalResize and DisposeBuffers. The handle map is left to the caller.
void BodySet::CopyFrom(int index, const BodySet& source, int sourceIndex) {
    IndexToHandle[index] = source.IndexToHandle[sourceIndex];
    Poses[index] = source.Poses[sourceIndex];
    Velocities[index] = source.Velocities[sourceIndex];
    LocalInertias[index] = source.LocalInertias[sourceIndex];
    Collidables[index] = source.Collidables[sourceIndex];
    Activity[index] = source.Activity[sourceIndex];
    Constraints[index] = source.Constraints[sourceIndex];
}

void BodySet::ApplyDescriptionByIndex(int index, const BodyDescription& description) {
    Poses[index] = description.Pose;
    Velocities[index] = description.Velocity;
    LocalInertias[index] = description.LocalInertia;
    Collidable& collidable = Collidables[index];
    // Set field by field, so that a body already in the broad phase keeps its leaf index.
    collidable.Continuity = description.Collidable.Continuity;
    collidable.SpeculativeMargin = description.Collidable.SpeculativeMargin;
    collidable.Shape = description.Collidable.Shape;
    Activity[index] = {description.Activity.SleepThreshold, description.Activity.MinimumTimestepCountUnderThreshold};
}

void BodySet::AddConstraint(int bodyIndex, ConstraintHandle constraintHandle, int bodyIndexInConstraint,
                            BufferPool& pool) {
    Constraints[bodyIndex].Add({constraintHandle, bodyIndexInConstraint}, pool);
}

void BodySet::RemoveConstraintReference(int bodyIndex, ConstraintHandle constraintHandle,
                                        int minimumConstraintCapacityPerBody, BufferPool& pool) {
    QuickList<BodyConstraintReference>& constraints = Constraints[bodyIndex];
    for (int i = 0; i < constraints.Count; ++i) {
        if (constraints[i].ConnectingConstraintHandle == constraintHandle) {
            constraints.FastRemoveAt(i);
            break;
        }
    }
    // The list shrinks only when it is at least twice the target, so adding and removing in turn
    // doesn't resize it each time. With a minimum of 4 and four constraints left the target is 8:
    // a length of 16 shrinks, one of 8 stays.
    const int targetCapacity = std::max(minimumConstraintCapacityPerBody, constraints.Count * 2);
    if (constraints.Span.Length() >= targetCapacity * 2) constraints.Resize(targetCapacity, pool);
}

void BodySet::Swap(int slotA, int slotB, Buffer<BodyLocation>& handleToLocation) {
    // The map is corrected before the handles change places; afterwards each slot would name the
    // other body. Only the index is written, so both slots must be in the set that the map already
    // names. Body references in constraints are not touched.
    handleToLocation[IndexToHandle[slotA].Value].Index = slotB;
    handleToLocation[IndexToHandle[slotB].Value].Index = slotA;
    std::swap(IndexToHandle[slotA], IndexToHandle[slotB]);
    std::swap(Collidables[slotA], Collidables[slotB]);
    std::swap(Poses[slotA], Poses[slotB]);
    std::swap(Velocities[slotA], Velocities[slotB]);
    std::swap(LocalInertias[slotA], LocalInertias[slotB]);
    std::swap(Activity[slotA], Activity[slotB]);
    std::swap(Constraints[slotA], Constraints[slotB]);
}

void BodySet::InternalResize(int targetBodyCapacity, BufferPool& pool) {
    // One capacity, worked out for the size of a handle, is asked for all arrays, because Add and
    // EnsureCapacity look only at the length of IndexToHandle.
    const int capacity = pool.GetCapacityForCount<std::int32_t>(targetBodyCapacity);
    pool.ResizeToAtLeast(Poses, capacity, Count);
    pool.ResizeToAtLeast(Velocities, capacity, Count);
    pool.ResizeToAtLeast(LocalInertias, capacity, Count);
    pool.ResizeToAtLeast(IndexToHandle, capacity, Count);
    pool.ResizeToAtLeast(Collidables, capacity, Count);
    pool.ResizeToAtLeast(Activity, capacity, Count);
    pool.ResizeToAtLeast(Constraints, capacity, Count);
}

// Returns the constraint lists but keeps the arrays for new bodies.
void BodySet::Clear(BufferPool& pool) {
    for (int i = 0; i < Count; ++i) Constraints[i].Dispose(pool);
    Count = 0;
}

void BodySet::DisposeBuffers(BufferPool& pool) {
    pool.Return(Poses);
    pool.Return(Velocities);
    pool.Return(LocalInertias);
    pool.Return(IndexToHandle);
    pool.Return(Collidables);
    pool.Return(Activity);
    pool.Return(Constraints);
}

void BodySet::Dispose(BufferPool& pool) {
    // The lists go first, since they are found through the Constraints array that is returned
    // next.
    Clear(pool);
    DisposeBuffers(pool);
}

Bodies::Bodies(BufferPool& pool, Shapes& shapes, BroadPhase& broadPhase, int initialBodyCapacity,
               int initialIslandCapacity, int initialConstraintCapacityPerBody)
    : HandlePool(initialBodyCapacity, pool),
      Pool(pool),
      MinimumConstraintCapacityPerBody(initialConstraintCapacityPerBody),
      shapes(shapes),
      broadPhase(broadPhase) {
    ResizeHandles(initialBodyCapacity);
    // One more than the islands, as set 0 holds the active bodies.
    ResizeSetsCapacity(initialIslandCapacity + 1, 0);
    Sets[0] = BodySet(initialBodyCapacity, pool);
}

void Bodies::Initialize(Solver& theSolver, IslandAwakener* theAwakener, IslandSleeper* theSleeper) {
    solver = &theSolver;
    awakener = theAwakener;
    sleeper = theSleeper;
}

BodyHandle Bodies::Add(const BodyDescription& description) {
    const BodyHandle handle{HandlePool.Take()};
    // Relies on new handles coming in sequence, so that the first one beyond the map equals its
    // length.
    if (handle.Value == HandleToLocation.Length()) ResizeHandles(2 * handle.Value);
    const int index = ActiveSet().Add(description, handle, MinimumConstraintCapacityPerBody, Pool);
    HandleToLocation[handle.Value] = {0, index};
    if (description.Collidable.Shape.Exists()) {
        AddCollidableToBroadPhase(handle, description.Pose, description.LocalInertia, ActiveSet().Collidables[index]);
    }
    return handle;
}

// The leaf goes first, while the collidable is still at its index and the handle map still holds
// for the body whose leaf may move. Then the last body fills the hole, and the solver and the map
// learn its new index. The removed handle keeps its map entry and is not freed here; that is the
// caller's part.
BodyHandle Bodies::RemoveFromActiveSet(int activeBodyIndex) {
    BodySet& set = ActiveSet();
    if (set.Collidables[activeBodyIndex].Shape.Exists()) {
        RemoveCollidableFromBroadPhase(set.Collidables[activeBodyIndex]);
    }
    BodyHandle handle, movedHandle;
    int movedIndex = 0;
    if (set.RemoveAt(activeBodyIndex, handle, movedIndex, movedHandle)) {
        solver->UpdateForBodyMemoryMove(movedIndex, activeBodyIndex);
        HandleToLocation[movedHandle.Value].Index = activeBodyIndex;
    }
    return handle;
}

void Bodies::AddCollidableToBroadPhase(BodyHandle bodyHandle, const RigidPose& pose, const BodyInertia& localInertia,
                                       Collidable& collidable) {
    const BoundingBox bounds = shapes.UpdateBounds(pose, collidable.Shape);
    // The mobility is fixed in the reference when the leaf is added, judged by the inertia at that
    // moment.
    const auto mobility = IsKinematic(localInertia) ? CollidableMobility::Kinematic : CollidableMobility::Dynamic;
    collidable.BroadPhaseIndex = broadPhase.AddActive(CollidableReference(mobility, bodyHandle), bounds);
}

void Bodies::RemoveCollidableFromBroadPhase(const Collidable& collidable) {
    const int removedLeaf = collidable.BroadPhaseIndex;
    CollidableReference movedLeaf;
    // The broad phase may fill the hole with another leaf, whose owner must then learn its new
    // index. Active leaves are taken to belong to bodies.
    if (broadPhase.RemoveActiveAt(removedLeaf, movedLeaf)) {
        UpdateCollidableBroadPhaseIndex(movedLeaf.BodyHandle(), removedLeaf);
    }
}

void Bodies::UpdateCollidableBroadPhaseIndex(BodyHandle handle, int newBroadPhaseIndex) {
    const BodyLocation location = HandleToLocation[handle.Value];
    // Goes through the set index, so it also finds bodies outside the active set.
    Sets[location.SetIndex].Collidables[location.Index].BroadPhaseIndex = newBroadPhaseIndex;
}

void Bodies::ResizeSetsCapacity(int setsCapacity, int potentiallyAllocatedCount) {
    Pool.ResizeToAtLeast(Sets, setsCapacity, potentiallyAllocatedCount);
    // Pool memory may hold old data, and Clear and Dispose run over every set up to the end, so
    // unused sets must be empty ones.
    std::fill(Sets.begin() + potentiallyAllocatedCount, Sets.end(), BodySet{});
}

void Bodies::ResizeHandles(int newCapacity) {
    const int oldLength = HandleToLocation.Length();
    // Bounded by the old length and by what the pool will give, so the copy fits when the map
    // shrinks as well as when it grows. From 8 to 16 entries, 8 are kept and the rest become
    // default locations.
    const int kept = std::min(oldLength, Pool.GetCapacityForCount<BodyLocation>(newCapacity));
    Pool.ResizeToAtLeast(HandleToLocation, newCapacity, kept);
    std::fill(HandleToLocation.begin() + kept, HandleToLocation.end(), BodyLocation{});
}

void Bodies::EnsureInertiasCapacity(int capacity) {
    // Never below the active count, whatever the caller asks for; the buffer only grows.
    const int target = std::max(capacity, ActiveSet().Count);
    if (Inertias.Length() < target) {
        Pool.ResizeToAtLeast(Inertias, target, std::min(Inertias.Length(), ActiveSet().Count));
    }
}

void Bodies::EnsureCapacity(int capacity) {
    if (ActiveSet().IndexToHandle.Length() < capacity) ActiveSet().InternalResize(capacity, Pool);
    EnsureInertiasCapacity(capacity);
    if (HandleToLocation.Length() < capacity) ResizeHandles(capacity);
}

// The active set keeps its arrays for reuse while the other sets give theirs back. All handles
// become invalid. The broad phase and the solver are not told.
void Bodies::Clear() {
    ActiveSet().Clear(Pool);
    for (int i = 1; i < Sets.Length(); ++i) Sets[i].Dispose(Pool);
    std::fill(HandleToLocation.begin(), HandleToLocation.end(), BodyLocation{});
    HandlePool.Clear();
}

void Bodies::Dispose() {
    for (BodySet& set : Sets) set.Dispose(Pool);
    Pool.Return(Sets);
    Pool.Return(Inertias);
    Pool.Return(HandleToLocation);
    HandlePool.Dispose(Pool);
}

// Does nothing when the body is already in the wanted state. The sleeper takes an active index,
// the awakener a handle.
void BodyReference::SetAwake(bool awake) const {
    const BodyLocation location = Location();
    if (awake && location.SetIndex > 0) Bodies->awakener->AwakenBody(Handle);
    if (!awake && location.SetIndex == 0) Bodies->sleeper->Sleep(location.Index);
}

int Bodies::ConnectedBodies(ConstraintHandle constraint, int (&bodies)[4]) const {
    return solver->EnumerateConnectedBodies(constraint, bodies);
}

}  // namespace TorvekPhysics
