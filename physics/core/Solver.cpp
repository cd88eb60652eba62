/*
 * Places constraints in batches and keeps the books that let them be found again. A new constraint
 * goes to the first synchronized batch holding none of its bodies, or to the fallback batch, where
 * bodies may be shared. Three records must agree: the batch itself, the body handles noted for
 * each synchronized batch, and the location stored under the constraint's handle. Removal undoes
 * all three, and when bodies change places in memory the body indices inside their constraints are
 * rewritten.
 */
#include "physics/core/Solver.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "physics/core/Bodies.h"

namespace TorvekPhysics {

using Constraints::TypeProcessor;

Solver::Solver(Bodies& bodies, BufferPool& pool, int iterationCount, int fallbackBatchThreshold, int initialCapacity,
               int initialIslandCapacity, int minimumCapacityPerTypeBatch)
    : HandlePool(128, pool),
      iterationCount(iterationCount),
      bodies(bodies),
      pool(pool),
      fallbackBatchThreshold(fallbackBatchThreshold),
      minimumCapacityPerTypeBatch(minimumCapacityPerTypeBatch) {
    // One more than the islands, because set 0 is the active one. With no islands asked for there
    // is still room for it.
    ResizeSetsCapacity(initialIslandCapacity + 1, 0);
    Sets[0] = ConstraintSet(pool, fallbackBatchThreshold + 1);
    batchReferencedHandles = QuickList<IndexSet>(fallbackBatchThreshold + 1, pool);
    ResizeHandleCapacity(initialCapacity);
}

void Solver::Register(const TypeProcessor& typeProcessor, std::string_view descriptionName) {
    const std::size_t typeId = std::size_t(typeProcessor.TypeId());
    if (TypeProcessors.size() <= typeId) TypeProcessors.resize(typeId + 1);
    const TypeProcessor*& registered = TypeProcessors[typeId];
    // The same processor may be registered again without harm; only a different object under the
    // same id is refused.
    if (registered != nullptr && registered != &typeProcessor) {
        throw std::invalid_argument("Type processor " + std::string(registered->Name()) +
                                    "TypeProcessor has already been registered for this description's type id (" +
                                    std::string(descriptionName) + ", " + std::to_string(typeId) +
                                    "). Cannot register two types with the same type id.");
    }
    registered = &typeProcessor;
}

// The result points into the type batch's own storage, so use it before constraints are added or
// removed.
ConstraintReference Solver::GetConstraintReference(ConstraintHandle handle) const {
    const ConstraintLocation& location = HandleToConstraint[handle.Value];
    return {&Sets[location.SetIndex].Batches[location.BatchIndex].GetTypeBatch(location.TypeId),
            location.IndexInTypeBatch};
}

int Solver::EnumerateConnectedBodies(ConstraintHandle handle, int (&connectedBodies)[4]) const {
    const ConstraintReference reference = GetConstraintReference(handle);
    const TypeBatch& typeBatch = reference.TypeBatch();
    return GetTypeProcessor(typeBatch.TypeId)
        .EnumerateConnectedBodyIndices(typeBatch, reference.IndexInTypeBatch, connectedBodies);
}

// ---- Batches ----

namespace {

bool HoldsAny(const IndexSet& handles, std::span<const BodyHandle> bodyHandles) {
    return std::any_of(bodyHandles.begin(), bodyHandles.end(),
                       [&](BodyHandle handle) { return handles.Contains(handle.Value); });
}

}  // namespace

// With a threshold of 2 and only batch 0, which holds one of the bodies, the answer is 1, the
// batch to be made next. If batches 0 and 1 both hold one, it is 2, the fallback batch, whether or
// not that exists yet.
int Solver::FindCandidateBatch(std::span<const BodyHandle> bodyHandles) const {
    const int count = SynchronizedBatchCount();
    for (int i = 0; i < count; ++i) {
        if (!HoldsAny(batchReferencedHandles[i], bodyHandles)) return i;
    }
    return count;
}

bool Solver::TryAllocateInBatch(int typeId, int targetBatchIndex, std::span<const BodyHandle> bodyHandles,
                                ConstraintHandle& constraintHandle, ConstraintReference& reference) {
    // A candidate may have been found earlier, before other constraints went into the batch, so it
    // is checked again here. A new batch is empty and the fallback batch allows shared bodies, so
    // neither needs the check. A refusal comes before a handle is taken, so the caller can simply
    // try another batch.
    if (targetBatchIndex == ActiveSet().Batches.Count) {
        AddBatch();
    } else if (targetBatchIndex < fallbackBatchThreshold &&
               HoldsAny(batchReferencedHandles[targetBatchIndex], bodyHandles)) {
        constraintHandle = {-1};
        reference = {};
        return false;
    }
    constraintHandle = {HandlePool.Take()};
    reference = AllocateInBatch(targetBatchIndex, constraintHandle, bodyHandles, typeId);
    if (constraintHandle.Value >= HandleToConstraint.Length()) ResizeHandleCapacity(HandleToConstraint.Length() * 2);
    HandleToConstraint[constraintHandle.Value] = {0, targetBatchIndex, typeId, reference.IndexInTypeBatch};
    return true;
}

void Solver::AddBatch() {
    QuickList<ConstraintBatch>& batches = ActiveSet().Batches;
    const int index = batches.Count;
    batches.EnsureCapacity(index + 1, pool);
    batches.AddUnsafely(ConstraintBatch(pool, int(TypeProcessors.size())));
    // The fallback batch gets no handle set, so the list of sets is never longer than the
    // threshold. The body count is only a first size for the set.
    if (index < fallbackBatchThreshold) {
        batchReferencedHandles.EnsureCapacity(index + 1, pool);
        batchReferencedHandles.AddUnsafely(IndexSet(pool, bodies.ActiveSet().Count));
    }
}

ConstraintReference Solver::AllocateInBatch(int targetBatchIndex, ConstraintHandle constraintHandle,
                                            std::span<const BodyHandle> bodyHandles, int typeId) {
    const ConstraintReference reference = ActiveSet().Batches[targetBatchIndex].Allocate(
        constraintHandle, bodyHandles, bodies, typeId, GetTypeProcessor(typeId), minimumCapacityPerTypeBatch, pool);
    // Whatever enters a synchronized batch must be noted here, or FindCandidateBatch would offer
    // the batch to a second constraint on the same body.
    if (targetBatchIndex < fallbackBatchThreshold) {
        IndexSet& handles = batchReferencedHandles[targetBatchIndex];
        for (const BodyHandle handle : bodyHandles) handles.Add(handle.Value, pool);
    } else {
        ActiveSet().Fallback.AllocateForActive(constraintHandle, bodyHandles, bodies, pool);
    }
    return reference;
}

ConstraintReference Solver::AllocateInFirstBatch(int typeId, std::span<const BodyHandle> bodyHandles,
                                                 ConstraintHandle& handle) {
    ConstraintReference reference;
    // The result can be ignored: nothing changes between the search and the allocation, so the
    // candidate can't be refused.
    TryAllocateInBatch(typeId, FindCandidateBatch(bodyHandles), bodyHandles, handle, reference);
    return reference;
}

void Solver::AwakenBodies(std::span<const BodyHandle> bodyHandles) {
    for (const BodyHandle handle : bodyHandles) bodies.GetBodyReference(handle).SetAwake(true);
}

void Solver::AddConstraintToBodies(std::span<const BodyHandle> bodyHandles, ConstraintHandle handle) {
    for (std::size_t i = 0; i < bodyHandles.size(); ++i) {
        // Takes the index without looking at the set, so the bodies must be awake already. The
        // position i is kept with the reference and later tells which body slot of the constraint
        // to rewrite when the body moves.
        bodies.AddConstraint(bodies.HandleToLocation[bodyHandles[i].Value].Index, handle, int(i));
    }
}

void Solver::Remove(ConstraintHandle handle) {
    int connected[4];
    if (HandleToConstraint[handle.Value].SetIndex > 0) {
        EnumerateConnectedBodies(handle, connected);  // by their handles while they sleep
        // One body is enough, since its whole island wakes with it.
        const BodyHandle body{connected[0]};
        AwakenBodies({&body, 1});
    }
    // Read again after waking, because an active constraint names its bodies by index and no
    // longer by handle. The location below is read after waking for the same reason.
    const int bodyCount = EnumerateConnectedBodies(handle, connected);
    for (int i = 0; i < bodyCount; ++i) bodies.RemoveConstraintReference(connected[i], handle);
    const ConstraintLocation location = HandleToConstraint[handle.Value];
    RemoveFromBatch(handle, location.BatchIndex, location.TypeId, location.IndexInTypeBatch);
    HandleToConstraint[handle.Value].SetIndex = -1;
    // Last, because the handle may be given out again from here on.
    HandlePool.Return(handle.Value, pool);
}

void Solver::ChangeType(ConstraintHandle handle, int newTypeId) {
    const ConstraintLocation old = HandleToConstraint[handle.Value];
    ConstraintBatch& batch = ActiveSet().Batches[old.BatchIndex];
    const TypeProcessor& newType = GetTypeProcessor(newTypeId);
    int connected[4];
    const int bodyCount = EnumerateConnectedBodies(handle, connected);
    TypeBatch& target = batch.GetOrCreateTypeBatch(newTypeId, newType, minimumCapacityPerTypeBatch, pool);
    const int newIndex = newType.Allocate(target, handle, {connected, std::size_t(bodyCount)}, pool);
    // Plain Remove leaves the batch's noted body handles alone, which is right because the same
    // bodies stay in the same batch under the new type. The bodies were read above, while the old
    // entry still existed.
    batch.Remove(old.TypeId, old.IndexInTypeBatch, *this);
    HandleToConstraint[handle.Value] = {0, old.BatchIndex, newTypeId, newIndex};
}

void Solver::RemoveFromBatch(ConstraintHandle constraintHandle, int batchIndex, int typeId, int indexInTypeBatch) {
    ConstraintBatch& batch = ActiveSet().Batches[batchIndex];
    if (batchIndex == fallbackBatchThreshold) {
        // Has to precede the batch's own removal, as the index names this constraint only until
        // then.
        ActiveSet().Fallback.Remove(*this, pool, batch, constraintHandle, typeId, indexInTypeBatch);
        batch.Remove(typeId, indexInTypeBatch, *this);
    } else {
        batch.RemoveWithHandles(typeId, indexInTypeBatch, batchReferencedHandles[batchIndex], *this);
    }
    RemoveBatchIfEmpty(batch, batchIndex);
}

void Solver::RemoveBatchIfEmpty(const ConstraintBatch& batch, int batchIndex) {
    QuickList<ConstraintBatch>& batches = ActiveSet().Batches;
    if (batch.TypeBatches.Count > 0 || batchIndex != batches.Count - 1) return;
    // Taking batches from the end only keeps the batch indices stored in locations valid. If batch
    // 2 of four is already empty and batch 3 empties now, both go and two are left. An empty batch
    // in the middle waits for FindCandidateBatch to fill it again.
    while (batches.Count > 0 && batches[batches.Count - 1].TypeBatches.Count == 0) {
        const int last = batches.Count - 1;
        batches[last].Dispose(pool);
        if (last < fallbackBatchThreshold) {
            batchReferencedHandles[last].Dispose(pool);
            batchReferencedHandles.Count = last;
        }
        batches.Count = last;
    }
}

// ---- Bodies that move in memory ----

bool Solver::UpdateConstraintsForBodyMemoryMove(int originalIndex, int newIndex) {
    bool hasFallbackConstraint = false;
    // Goes by the constraint list still stored at the old index, so it has to run before that list
    // is moved.
    for (const BodyConstraintReference& reference : bodies.ActiveSet().Constraints[originalIndex]) {
        const ConstraintLocation& location = HandleToConstraint[reference.ConnectingConstraintHandle.Value];
        TypeBatch& typeBatch = ActiveSet().Batches[location.BatchIndex].GetTypeBatch(location.TypeId);
        GetTypeProcessor(location.TypeId)
            .UpdateForBodyMemoryMove(typeBatch, location.IndexInTypeBatch, reference.BodyIndexInConstraint, newIndex);
        hasFallbackConstraint |= location.BatchIndex == fallbackBatchThreshold;
    }
    return hasFallbackConstraint;
}

void Solver::UpdateForBodyMemoryMove(int originalBodyIndex, int newBodyLocation) {
    if (UpdateConstraintsForBodyMemoryMove(originalBodyIndex, newBodyLocation)) {
        ActiveSet().Fallback.UpdateForBodyMemoryMove(originalBodyIndex, newBodyLocation);
    }
}

void Solver::UpdateForBodyMemorySwap(int a, int b) {
    // Slots are found by the body's position in the constraint, not by searching for the old
    // index, so a constraint between both bodies comes out right. Swapping 3 and 7 turns (3, 7)
    // into (7, 7) and then into (7, 3).
    const bool fallbackA = UpdateConstraintsForBodyMemoryMove(a, b);
    const bool fallbackB = UpdateConstraintsForBodyMemoryMove(b, a);
    if (fallbackA || fallbackB) ActiveSet().Fallback.UpdateForBodyMemorySwap(a, b);
}

// ---- Capacities ----

void Solver::ResizeSetsCapacity(int setsCapacity, int potentiallyAllocatedCount) {
    pool.ResizeToAtLeast(Sets, setsCapacity, potentiallyAllocatedCount);
    // Clear and Dispose ask every set whether it is allocated, so the new ones must be blank
    // rather than whatever the pooled memory held.
    std::fill(Sets.begin() + potentiallyAllocatedCount, Sets.end(), ConstraintSet{});
}

void Solver::ResizeHandleCapacity(int constraintHandleCapacity) {
    // The handle that caused the growth may lie beyond the old table. With 128 entries and handle
    // 128 just taken, 129 is cut to 128, so no more is copied than there was.
    const int claimed = std::min(HandlePool.HighestPossiblyClaimedId() + 1, HandleToConstraint.Length());
    pool.ResizeToAtLeast(HandleToConstraint, constraintHandleCapacity, claimed);
    std::fill(HandleToConstraint.begin() + claimed, HandleToConstraint.end(), ConstraintLocation{});
}

void Solver::DisposeReferencedHandles() {
    for (IndexSet& handles : batchReferencedHandles) handles.Dispose(pool);
    batchReferencedHandles.Count = 0;
}

void Solver::Clear() {
    // The handle sets go together with the active batches, because AddBatch appends to both lists
    // and relies on their indices matching.
    DisposeReferencedHandles();
    ActiveSet().Clear(pool);
    for (int i = 1; i < Sets.Length(); ++i) {
        if (Sets[i].Allocated()) Sets[i].Dispose(pool);
    }
    // Old entries stay in HandleToConstraint until their handles are taken again, so handles from
    // before the clearing must not be used.
    HandlePool.Clear();
}

void Solver::Dispose() {
    DisposeReferencedHandles();
    batchReferencedHandles.Dispose(pool);
    // Each set returns its own memory before the buffer that holds the sets goes back.
    for (ConstraintSet& set : Sets) {
        if (set.Allocated()) set.Dispose(pool);
    }
    pool.Return(Sets);
    pool.Return(HandleToConstraint);
    HandlePool.Dispose(pool);
}

}  // namespace TorvekPhysics
