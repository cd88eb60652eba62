// Owns every constraint of a simulation: finds each a batch in which no other constraint holds its bodies, and solves
// the active ones once a step.
#pragma once

#include <vector>

#include "physics/core/ConstraintSet.h"
#include "physics/math/IdPool.h"

namespace TorvekPhysics {

using TorvekUtilities::Memory::IdPool;

class IThreadDispatcher;

class Solver {
public:
    Buffer<ConstraintSet> Sets;  // 0 is active, every other one a sleeping island
    // The body handles that each synchronized batch of the active set references.
    QuickList<IndexSet> batchReferencedHandles;
    std::vector<const Constraints::TypeProcessor*>
        TypeProcessors;  // by constraint type id; null where none is registered
    IdPool HandlePool;
    Buffer<ConstraintLocation> HandleToConstraint;  // by handle value
    std::int32_t iterationCount;

    Solver(Bodies& bodies, BufferPool& pool, int iterationCount, int fallbackBatchThreshold, int initialCapacity,
           int initialIslandCapacity, int minimumCapacityPerTypeBatch);
    Solver(const Solver&) = delete;
    Solver& operator=(const Solver&) = delete;

    // Throws std::invalid_argument when another type has the description's type id.
    template <class TDescription>
    void Register() {
        Register(TDescription::TypeProcessor(), TDescription::Name);
    }

    // Wakes the bodies.
    template <class TDescription>
    ConstraintHandle Add(std::span<const BodyHandle> bodyHandles, const TDescription& description) {
        AwakenBodies(bodyHandles);
        ConstraintHandle handle;
        Add(bodyHandles, description, handle);
        AddConstraintToBodies(bodyHandles, handle);
        return handle;
    }
    // Wakes the bodies. Contacts are the narrow phase's own to remove.
    void Remove(ConstraintHandle handle);
    // An active constraint loses its description and impulses, and keeps its bodies, its handle and its batch.
    void ChangeType(ConstraintHandle handle, int newTypeId);
    // Neither wakes bodies nor tells them of the constraint.
    template <class TDescription>
    void Add(std::span<const BodyHandle> bodyHandles, const TDescription& description, ConstraintHandle& handle) {
        const ConstraintReference reference = AllocateInFirstBatch(TDescription::ConstraintTypeId, bodyHandles, handle);
        ApplyDescriptionWithoutWaking(reference, description);
    }
    template <class TDescription>
    void ApplyDescriptionWithoutWaking(const ConstraintReference& reference, const TDescription& description) {
        const auto [bundleIndex, innerIndex] = BundleIndexing::GetBundleIndices(reference.IndexInTypeBatch);
        description.ApplyDescription(reference.TypeBatch(), bundleIndex, innerIndex);
    }

    const Constraints::TypeProcessor& GetTypeProcessor(int typeId) const {
        return *TypeProcessors[static_cast<std::size_t>(typeId)];
    }
    ConstraintSet& ActiveSet() const { return Sets.Memory[0]; }
    ConstraintReference GetConstraintReference(ConstraintHandle handle) const;
    // Writes active body indices, or body handles for a sleeping constraint, and returns how many they are.
    int EnumerateConnectedBodies(ConstraintHandle handle, int (&bodies)[4]) const;

    // Batches below this one are synchronized; the one with this index, if there is one, is the fallback batch.
    int FallbackBatchThreshold() const { return fallbackBatchThreshold; }
    int SynchronizedBatchCount() const { return std::min(ActiveSet().Batches.Count, fallbackBatchThreshold); }
    bool FallbackExists() const { return ActiveSet().Batches.Count > fallbackBatchThreshold; }

    // The first synchronized batch that holds none of the bodies, otherwise the index of the batch to be made next or
    // of the fallback batch. Only reads, so several workers may ask at once.
    int FindCandidateBatch(std::span<const BodyHandle> bodyHandles) const;
    // False, with the handle -1, when a synchronized batch already holds one of the bodies. The index of the batch may
    // be one past the last batch, which makes a new one.
    bool TryAllocateInBatch(int typeId, int targetBatchIndex, std::span<const BodyHandle> bodyHandles,
                            ConstraintHandle& constraintHandle, ConstraintReference& reference);
    void AddBatch();
    ConstraintReference AllocateInBatch(int targetBatchIndex, ConstraintHandle constraintHandle,
                                        std::span<const BodyHandle> bodyHandles, int typeId);
    // The handle stays taken.
    void RemoveFromBatch(ConstraintHandle constraintHandle, int batchIndex, int typeId, int indexInTypeBatch);
    // Batches go from the end only; an empty one between others stays.
    void RemoveBatchIfEmpty(const ConstraintBatch& batch, int batchIndex);

    // True when one of the body's constraints is in the fallback batch.
    bool UpdateConstraintsForBodyMemoryMove(int originalIndex, int newIndex);
    void UpdateForBodyMemoryMove(int originalBodyIndex, int newBodyLocation);
    // Called while the bodies still have their old constraint lists.
    void UpdateForBodyMemorySwap(int a, int b);

    void ResizeHandleCapacity(int constraintHandleCapacity);
    void ResizeSetsCapacity(int setsCapacity, int potentiallyAllocatedCount);

    // Solves the active set; the bodies' velocities change. Without a dispatcher on the calling thread.
    void Solve(float dt, IThreadDispatcher* threadDispatcher = nullptr);
    // Moves the depths of all active contacts on with their bodies' velocities.
    void IncrementallyUpdateContactData(float dt);

    const Bodies& GetBodies() const { return bodies; }
    BufferPool& Pool() const { return pool; }

    void Clear();
    void Dispose();

private:
    void Register(const Constraints::TypeProcessor& typeProcessor, std::string_view descriptionName);
    ConstraintReference AllocateInFirstBatch(int typeId, std::span<const BodyHandle> bodyHandles,
                                             ConstraintHandle& handle);
    void AwakenBodies(std::span<const BodyHandle> bodyHandles);
    void AddConstraintToBodies(std::span<const BodyHandle> bodyHandles, ConstraintHandle handle);
    void DisposeReferencedHandles();
    SolverBodies ActiveBodies() const;
    void SolveBatchByBatch(float dt);

    Bodies& bodies;
    BufferPool& pool;
    std::int32_t fallbackBatchThreshold;
    std::int32_t minimumCapacityPerTypeBatch;
};

}  // namespace TorvekPhysics
