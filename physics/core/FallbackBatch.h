// The last batch of a set takes the constraints that fit into no other, so its constraints may share bodies. Each
// computes velocities of its own for its bodies, and a body then takes the mean of what its constraints made of it.
#pragma once

#include <span>

#include "math/Lanes.h"
#include "physics/core/Handles.h"
#include "physics/math/Comparers.h"
#include "physics/math/IndexSet.h"
#include "physics/math/QuickDictionary.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

using TorvekUtilities::Collections::IndexSet;
using TorvekUtilities::Collections::PrimitiveComparer;
using TorvekUtilities::Collections::QuickDictionary;
using TorvekUtilities::Collections::QuickList;
using TorvekUtilities::Collections::QuickSet;
using TorvekUtilities::Memory::Buffer;
using TorvekUtilities::Memory::BufferPool;

class Bodies;
class Solver;
struct ConstraintBatch;
template <class Float>
struct BodyVelocitiesOf;

// The velocities that the constraints of one type batch computed: by body of the constraint, then by bundle.
struct FallbackTypeBatchResults {
    Buffer<Buffer<BodyVelocitiesOf<float4>>> BodyVelocities;

    Buffer<BodyVelocitiesOf<float4>>& GetVelocitiesForBody(int slotIndex) const { return BodyVelocities[slotIndex]; }
};

struct FallbackBatch {
    struct FallbackReference {
        TorvekPhysics::ConstraintHandle ConstraintHandle{};
        std::int32_t IndexInConstraint = 0;
    };
    // A body holds a constraint once, whatever its place in it.
    struct FallbackReferenceComparer {
        static int Hash(const FallbackReference& item) { return item.ConstraintHandle.Value; }
        static bool Equals(const FallbackReference& a, const FallbackReference& b) {
            return a.ConstraintHandle == b.ConstraintHandle;
        }
    };
    using References = QuickSet<FallbackReference, FallbackReferenceComparer>;

    // By active body index; in a sleeping set by body handle. Unallocated while there is no fallback constraint.
    QuickDictionary<std::int32_t, References, PrimitiveComparer<std::int32_t>> bodyConstraintReferences;

    int BodyCount() const { return bodyConstraintReferences.Count; }

    void AllocateForActive(ConstraintHandle constraintHandle, std::span<const BodyHandle> constraintBodyHandles,
                           const Bodies& bodies, BufferPool& pool, int minimumBodyCapacity = 8,
                           int minimumReferenceCapacity = 8);
    void AllocateForInactive(ConstraintHandle constraintHandle, std::span<const BodyHandle> constraintBodyHandles,
                             BufferPool& pool, int minimumBodyCapacity = 8, int minimumReferenceCapacity = 8);

    // The ids of buffers that a removal leaves empty go into the list, for their pool's owner to return.
    void Remove(int bodyReference, ConstraintHandle constraintHandle, QuickList<int>& allocationIdsToFree);
    // All references of one active constraint.
    void Remove(const Solver& solver, BufferPool& pool, const ConstraintBatch& batch, ConstraintHandle constraintHandle,
                int typeId, int indexInTypeBatch);

    static Buffer<FallbackTypeBatchResults> AllocateResults(const Solver& solver, BufferPool& pool,
                                                            const ConstraintBatch& batch);
    static void DisposeResults(BufferPool& pool, Buffer<FallbackTypeBatchResults>& results);

    // How many fallback constraints hold the body, which must be here.
    float GetJacobiScaleForBody(int bodyReference) const;
    // Gives the bodies of entries start up to exclusiveEnd their mean velocity.
    void ScatterVelocities(const Bodies& bodies, const Solver& solver,
                           const Buffer<FallbackTypeBatchResults>& velocities, int start, int exclusiveEnd) const;

    void UpdateForBodyMemoryMove(int originalBodyIndex, int newBodyLocation);
    void UpdateForBodyMemorySwap(int a, int b);

    // Moves the references of a sleeping set here; its bodies are active by now.
    void TakeFrom(FallbackBatch& sleeping, const Bodies& bodies, BufferPool& pool);
    void EnsureCapacity(int bodyCapacity, BufferPool& pool);
    void Dispose(BufferPool& pool);

private:
    void RemoveBody(int tableIndex, int elementIndex, QuickList<int>& allocationIdsToFree);
    void AddReference(int bodyReference, FallbackReference reference, int minimumReferenceCapacity, BufferPool& pool);
};

}  // namespace TorvekPhysics
