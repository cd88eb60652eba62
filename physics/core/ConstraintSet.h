// Where constraints live: a set holds batches, a batch holds one type batch for each type of constraint in it.
#pragma once

#include <span>

#include "physics/constraints/TypeProcessor.h"
#include "physics/core/FallbackBatch.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

// Where a constraint lies now. It changes as others come and go; set 0 is the active one, the others sleep.
struct ConstraintLocation {
    std::int32_t SetIndex = -1;
    std::int32_t BatchIndex = 0;
    std::int32_t TypeId = 0;
    std::int32_t IndexInTypeBatch = 0;
};

// A constraint's slot. Valid until the batch's list of type batches changes.
struct ConstraintReference {
    TorvekPhysics::TypeBatch* typeBatchPointer = nullptr;
    std::int32_t IndexInTypeBatch = 0;

    TorvekPhysics::TypeBatch& TypeBatch() const { return *typeBatchPointer; }
};

// Constraints of which no two share a body, unless it is the fallback batch. A type batch without constraints goes.
struct ConstraintBatch {
    Buffer<std::int32_t> TypeIndexToTypeBatchIndex;  // by constraint type id; -1 for types that are not here
    QuickList<TypeBatch> TypeBatches;

    ConstraintBatch() = default;
    ConstraintBatch(BufferPool& pool, int initialTypeCountEstimate);

    TypeBatch& GetTypeBatch(int typeId) const { return TypeBatches[TypeIndexToTypeBatchIndex[typeId]]; }
    TypeBatch& GetOrCreateTypeBatch(int typeId, const Constraints::TypeProcessor& typeProcessor, int initialCapacity,
                                    BufferPool& pool);
    TypeBatch& CreateNewTypeBatch(int typeId, const Constraints::TypeProcessor& typeProcessor, int initialCapacity,
                                  BufferPool& pool);
    void ResizeTypeMap(BufferPool& pool, int newSize);
    void EnsureTypeMapSize(BufferPool& pool, int targetSize);

    // Does not look whether the bodies are free: the solver chose the batch.
    ConstraintReference Allocate(ConstraintHandle handle, std::span<const BodyHandle> constraintBodyHandles,
                                 const Bodies& bodies, int typeId, const Constraints::TypeProcessor& typeProcessor,
                                 int initialCapacity, BufferPool& pool);
    void Remove(int constraintTypeId, int indexInTypeBatch, Solver& solver);
    // Also takes the constraint's bodies out of the handles that the batch references.
    void RemoveWithHandles(int constraintTypeId, int indexInTypeBatch, IndexSet& handles, Solver& solver);
    void RemoveTypeBatchIfEmpty(TypeBatch& typeBatch, int typeBatchIndexToRemove, BufferPool& pool);

    void Dispose(BufferPool& pool);
};

struct ConstraintSet {
    QuickList<ConstraintBatch> Batches;
    FallbackBatch Fallback;

    ConstraintSet() = default;
    ConstraintSet(BufferPool& pool, int initialBatchCapacity) : Batches(initialBatchCapacity, pool) {}

    bool Allocated() const { return Batches.Span.Allocated(); }
    int BundleCount() const;

    void Clear(BufferPool& pool);
    void Dispose(BufferPool& pool);
};

}  // namespace TorvekPhysics
