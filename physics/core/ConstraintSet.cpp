/*
 * Stores constraints by type within a batch, with a map from type id to the place of its type
 * batch in a dense list. Allocate creates a type batch when the first constraint of its type
 * arrives, and the removal methods drop it with its last one. Map and list must change together:
 * each type batch in the list has its index in the map, and other types have -1. The memory comes
 * from the pool that is passed in, and has to go back to the same one.
 */
#include "physics/core/ConstraintSet.h"

#include <algorithm>

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

using Constraints::TypeProcessor;

ConstraintBatch::ConstraintBatch(BufferPool& pool, int initialTypeCountEstimate)
    : TypeBatches(initialTypeCountEstimate, pool) {
    ResizeTypeMap(pool, initialTypeCountEstimate);
}

void ConstraintBatch::ResizeTypeMap(BufferPool& pool, int newSize) {
    const int oldLength = TypeIndexToTypeBatchIndex.Length();
    pool.ResizeToAtLeast(TypeIndexToTypeBatchIndex, newSize, oldLength);
    // The pool may hand out more than was asked for, so the new part is filled up to the real end.
    // An unfilled entry would pass for the index of a type batch.
    std::fill(TypeIndexToTypeBatchIndex.begin() + oldLength, TypeIndexToTypeBatchIndex.end(), -1);
}

void ConstraintBatch::EnsureTypeMapSize(BufferPool& pool, int targetSize) {
    if (TypeIndexToTypeBatchIndex.Length() < targetSize) ResizeTypeMap(pool, targetSize);
}

// The type must not have a type batch here yet, or the map would lose track of the old one.
// Growing the list may move its elements, so references to type batches taken earlier must not be
// used afterwards.
TypeBatch& ConstraintBatch::CreateNewTypeBatch(int typeId, const TypeProcessor& typeProcessor, int initialCapacity,
                                               BufferPool& pool) {
    // Type id 5 needs a map of at least 6 entries.
    EnsureTypeMapSize(pool, typeId + 1);
    TypeIndexToTypeBatchIndex[typeId] = TypeBatches.Count;
    TypeBatch& typeBatch = TypeBatches.Allocate(pool);
    typeProcessor.Initialize(typeBatch, initialCapacity, pool);
    return typeBatch;
}

// The initial capacity matters only when the type batch is created; an existing one is returned as
// it is.
TypeBatch& ConstraintBatch::GetOrCreateTypeBatch(int typeId, const TypeProcessor& typeProcessor, int initialCapacity,
                                                 BufferPool& pool) {
    if (typeId < TypeIndexToTypeBatchIndex.Length() && TypeIndexToTypeBatchIndex[typeId] >= 0) [[likely]] {
        return GetTypeBatch(typeId);
    }
    return CreateNewTypeBatch(typeId, typeProcessor, initialCapacity, pool);
}

// Takes at most four bodies, which must be in the active set: only the index of their location is
// read, not the set.
ConstraintReference ConstraintBatch::Allocate(ConstraintHandle handle,
                                              std::span<const BodyHandle> constraintBodyHandles, const Bodies& bodies,
                                              int typeId, const TypeProcessor& typeProcessor, int initialCapacity,
                                              BufferPool& pool) {
    int bodyIndices[4];
    const std::size_t bodyCount = constraintBodyHandles.size();
    for (std::size_t i = 0; i < bodyCount; ++i) {
        bodyIndices[i] = bodies.HandleToLocation[constraintBodyHandles[i].Value].Index;
    }
    TypeBatch& typeBatch = GetOrCreateTypeBatch(typeId, typeProcessor, initialCapacity, pool);
    return {&typeBatch, typeProcessor.Allocate(typeBatch, handle, {bodyIndices, bodyCount}, pool)};
}

void ConstraintBatch::Remove(int constraintTypeId, int indexInTypeBatch, Solver& solver) {
    const int typeBatchIndex = TypeIndexToTypeBatchIndex[constraintTypeId];
    TypeBatch& typeBatch = TypeBatches[typeBatchIndex];
    solver.GetTypeProcessor(constraintTypeId).Remove(typeBatch, indexInTypeBatch, solver.HandleToConstraint);
    RemoveTypeBatchIfEmpty(typeBatch, typeBatchIndex, solver.Pool());
}

void ConstraintBatch::RemoveWithHandles(int constraintTypeId, int indexInTypeBatch, IndexSet& handles, Solver& solver) {
    int bodyIndices[4];
    const int bodyCount =
        solver.GetTypeProcessor(constraintTypeId)
            .EnumerateConnectedBodyIndices(GetTypeBatch(constraintTypeId), indexInTypeBatch, bodyIndices);
    // The bodies were read from the slot before Remove, which gives the slot up.
    for (int i = 0; i < bodyCount; ++i) {
        handles.Remove(solver.GetBodies().ActiveSet().IndexToHandle[bodyIndices[i]].Value);
    }
    Remove(constraintTypeId, indexInTypeBatch, solver);
}

void ConstraintBatch::RemoveTypeBatchIfEmpty(TypeBatch& typeBatch, int typeBatchIndexToRemove, BufferPool& pool) {
    if (typeBatch.ConstraintCount > 0) return;
    // The type id has to be read before the list changes, as the reference may then show another
    // type batch.
    TypeIndexToTypeBatchIndex[typeBatch.TypeId] = -1;
    typeBatch.Dispose(pool);
    TypeBatches.FastRemoveAt(typeBatchIndexToRemove);
    // The last type batch fills the gap, so its map entry is corrected. Of three, removing index 1
    // brings index 2 to 1; removing index 2 moves nothing, as 2 is no longer below the count.
    if (typeBatchIndexToRemove < TypeBatches.Count) {
        TypeIndexToTypeBatchIndex[TypeBatches[typeBatchIndexToRemove].TypeId] = typeBatchIndexToRemove;
    }
}

void ConstraintBatch::Dispose(BufferPool& pool) {
    for (TypeBatch& typeBatch : TypeBatches) typeBatch.Dispose(pool);
    pool.Return(TypeIndexToTypeBatchIndex);
    TypeBatches.Dispose(pool);
    TypeBatches = {};
}

// Counted anew at each call, so the cost grows with the number of type batches.
int ConstraintSet::BundleCount() const {
    int count = 0;
    for (const ConstraintBatch& batch : Batches) {
        for (const TypeBatch& typeBatch : batch.TypeBatches) count += typeBatch.BundleCount();
    }
    return count;
}

void ConstraintSet::Clear(BufferPool& pool) {
    for (ConstraintBatch& batch : Batches) batch.Dispose(pool);
    Fallback.Dispose(pool);
    // The list keeps its memory, so the set can be filled again; Dispose gives that back too.
    Batches.Count = 0;
}

void ConstraintSet::Dispose(BufferPool& pool) {
    Clear(pool);
    Batches.Dispose(pool);
    *this = {};
}

}  // namespace TorvekPhysics
