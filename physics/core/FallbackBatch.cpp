/*
 * Keeps, for each body held by constraints of the fallback batch, the list of those constraints
 * and the body's place in them. Such constraints may share bodies, so their velocities go to
 * separate results from AllocateResults, and ScatterVelocities averages them into the bodies.
 * Active batches use body indices as keys and sleeping ones use body handles; TakeFrom translates
 * from one to the other. Whoever moves active bodies in memory must report it through the update
 * methods, or the keys point to the wrong bodies.
 */
#include "physics/core/FallbackBatch.h"

#include "physics/core/Bodies.h"
#include "physics/core/BodyBundles.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

// The dictionary has no memory before the first constraint, nor after RemoveBody has taken out the
// last body, so it may have to be made anew here.
void FallbackBatch::EnsureCapacity(int bodyCapacity, BufferPool& pool) {
    if (bodyConstraintReferences.Keys.Allocated()) {
        bodyConstraintReferences.EnsureCapacity(bodyCapacity, pool);
    } else {
        bodyConstraintReferences = decltype(bodyConstraintReferences)(bodyCapacity, pool);
    }
}

// The dictionary is not grown here: callers reserve room first, as AddUnsafelyRef does not check.
// A new body lands at the end, so its index is the count from before.
void FallbackBatch::AddReference(int bodyReference, FallbackReference reference, int minimumReferenceCapacity,
                                 BufferPool& pool) {
    int index = bodyConstraintReferences.IndexOf(bodyReference);
    if (index < 0) {
        index = bodyConstraintReferences.Count;
        bodyConstraintReferences.AddUnsafelyRef(bodyReference, References(minimumReferenceCapacity, pool));
    }
    bodyConstraintReferences.Values[index].AddRef(reference, pool);
}

void FallbackBatch::AllocateForActive(ConstraintHandle constraintHandle,
                                      std::span<const BodyHandle> constraintBodyHandles, const Bodies& bodies,
                                      BufferPool& pool, int minimumBodyCapacity, int minimumReferenceCapacity) {
    // Reckons with all bodies of the constraint being new. With 10 bodies known, 2 in the
    // constraint and a minimum of 8, room is made for 12.
    EnsureCapacity(std::max(BodyCount() + int(constraintBodyHandles.size()), minimumBodyCapacity), pool);
    for (std::size_t i = 0; i < constraintBodyHandles.size(); ++i) {
        AddReference(bodies.HandleToLocation[constraintBodyHandles[i].Value].Index, {constraintHandle, int(i)},
                     minimumReferenceCapacity, pool);
    }
}

// The same as for active bodies, but keyed by handle, which stays valid while the bodies sleep and
// have no active index.
void FallbackBatch::AllocateForInactive(ConstraintHandle constraintHandle,
                                        std::span<const BodyHandle> constraintBodyHandles, BufferPool& pool,
                                        int minimumBodyCapacity, int minimumReferenceCapacity) {
    EnsureCapacity(std::max(BodyCount() + int(constraintBodyHandles.size()), minimumBodyCapacity), pool);
    for (std::size_t i = 0; i < constraintBodyHandles.size(); ++i) {
        AddReference(constraintBodyHandles[i].Value, {constraintHandle, int(i)}, minimumReferenceCapacity, pool);
    }
}

// Frees nothing itself but notes the ids of the buffers for the caller to return. The list is
// copied first, because FastRemove may put another body's entry in its place. With the last body,
// the dictionary's own three buffers go as well.
void FallbackBatch::RemoveBody(int tableIndex, int elementIndex, QuickList<int>& allocationIdsToFree) {
    const References references = bodyConstraintReferences.Values[elementIndex];
    allocationIdsToFree.AddUnsafely(references.Span.Id);
    allocationIdsToFree.AddUnsafely(references.Table.Id);
    bodyConstraintReferences.FastRemove(tableIndex, elementIndex);
    if (bodyConstraintReferences.Count > 0) return;
    allocationIdsToFree.AddUnsafely(bodyConstraintReferences.Keys.Id);
    allocationIdsToFree.AddUnsafely(bodyConstraintReferences.Values.Id);
    allocationIdsToFree.AddUnsafely(bodyConstraintReferences.Table.Id);
    bodyConstraintReferences = {};
}

// The body must be in the dictionary, as the result of the lookup is not checked.
void FallbackBatch::Remove(int bodyReference, ConstraintHandle constraintHandle, QuickList<int>& allocationIdsToFree) {
    int tableIndex = 0, elementIndex = 0;
    bodyConstraintReferences.GetTableIndices(bodyReference, tableIndex, elementIndex);
    References& references = bodyConstraintReferences.Values[elementIndex];
    // The index is given as 0 whatever the real one is, so this relies on references being
    // compared by their handle alone.
    references.FastRemoveRef({constraintHandle, 0});
    if (references.Count == 0) RemoveBody(tableIndex, elementIndex, allocationIdsToFree);
}

// Call this while the constraint is still in its type batch, since its bodies are read from there.
void FallbackBatch::Remove(const Solver& solver, BufferPool& pool, const ConstraintBatch& batch,
                           ConstraintHandle constraintHandle, int typeId, int indexInTypeBatch) {
    int bodyIndices[4];
    const int bodyCount = solver.GetTypeProcessor(typeId).EnumerateConnectedBodyIndices(batch.GetTypeBatch(typeId),
                                                                                        indexInTypeBatch, bodyIndices);
    // Room for the worst case: two buffers for each of four bodies, and three of the dictionary,
    // 11 ids in all. The list lives on the stack and is not disposed.
    int ids[2 * 4 + 3];
    QuickList<int> allocationIdsToFree(Buffer<int>(ids, std::size(ids)));
    for (int i = 0; i < bodyCount; ++i) Remove(bodyIndices[i], constraintHandle, allocationIdsToFree);
    for (const int id : allocationIdsToFree) pool.ReturnUnsafely(id);
}

// Results are indexed like the type batches and hold one buffer for each body of a constraint.
// They fit only as long as the list of type batches stays the same.
Buffer<FallbackTypeBatchResults> FallbackBatch::AllocateResults(const Solver& solver, BufferPool& pool,
                                                                const ConstraintBatch& batch) {
    auto results = pool.Take<FallbackTypeBatchResults>(batch.TypeBatches.Count);
    for (int i = 0; i < batch.TypeBatches.Count; ++i) {
        const TypeBatch& typeBatch = batch.TypeBatches[i];
        auto& velocities = results[i].BodyVelocities;
        velocities = pool.Take<Buffer<BodyVelocities>>(solver.GetTypeProcessor(typeBatch.TypeId).BodiesPerConstraint());
        constexpr int atOnce = Constraints::MaximumBundlesAtOnce;
        // Rounded up to whole groups of bundles. With groups of 2, 5 bundles would get (5 + 1) / 2
        // * 2 = 6.
        const int bundleCount = (typeBatch.BundleCount() + atOnce - 1) / atOnce * atOnce;
        for (auto& bundles : velocities) bundles = pool.Take<BodyVelocities>(bundleCount);
    }
    return results;
}

void FallbackBatch::DisposeResults(BufferPool& pool, Buffer<FallbackTypeBatchResults>& results) {
    for (FallbackTypeBatchResults& result : results) {
        // The inner buffers go first, since they are reached through the outer one.
        for (auto& bundles : result.BodyVelocities) pool.Return(bundles);
        pool.Return(result.BodyVelocities);
    }
    pool.Return(results);
}

// The number of fallback constraints on the body, the same count by which ScatterVelocities
// divides. The body must be in the dictionary.
float FallbackBatch::GetJacobiScaleForBody(int bodyReference) const {
    return float(bodyConstraintReferences.Values[bodyConstraintReferences.IndexOf(bodyReference)].Count);
}

// The range counts entries of the dictionary, not body indices. Each entry writes one body of its
// own, so ranges that do not overlap write to different bodies.
void FallbackBatch::ScatterVelocities(const Bodies& bodies, const Solver& solver,
                                      const Buffer<FallbackTypeBatchResults>& velocities, int start,
                                      int exclusiveEnd) const {
    const ConstraintBatch& batch = solver.ActiveSet().Batches[solver.FallbackBatchThreshold()];
    for (int i = start; i < exclusiveEnd; ++i) {
        const References& references = bodyConstraintReferences.Values[i];
        float3 linear{}, angular{};
        for (const FallbackReference& reference : references) {
            // The slot is looked up through the handle, as constraints change places within their
            // type batch.
            const ConstraintLocation& location = solver.HandleToConstraint[reference.ConstraintHandle.Value];
            const int typeBatchIndex = batch.TypeIndexToTypeBatchIndex[location.TypeId];
            const auto [bundleIndex, lane] = BundleIndexing::GetBundleIndices(location.IndexInTypeBatch);
            const BodyVelocities& bundle =
                velocities[typeBatchIndex].GetVelocitiesForBody(reference.IndexInConstraint)[bundleIndex];
            linear += ReadSlot(bundle.Linear, lane);
            angular += ReadSlot(bundle.Angular, lane);
        }
        // The plain mean: 1, 2 and 6 along an axis give 3. The count is not zero, as a body leaves
        // with its last reference.
        const float scale = 1.0f / float(references.Count);
        bodies.ActiveSet().Velocities[bodyConstraintReferences.Keys[i]] = BodyVelocity(linear * scale, angular * scale);
    }
}

void FallbackBatch::UpdateForBodyMemoryMove(int originalBodyIndex, int newBodyLocation) {
    int tableIndex = 0, elementIndex = 0;
    // Most moves may concern bodies without fallback constraints; those have no entry to change.
    if (!bodyConstraintReferences.GetTableIndices(originalBodyIndex, tableIndex, elementIndex)) return;
    const References references = bodyConstraintReferences.Values[elementIndex];
    bodyConstraintReferences.FastRemove(tableIndex, elementIndex);
    // The list itself stays where it is and only its key changes. One entry has just gone, so
    // there is room without growing. The new location must not be a key already.
    bodyConstraintReferences.AddUnsafelyRef(newBodyLocation, references);
}

void FallbackBatch::UpdateForBodyMemorySwap(int a, int b) {
    // An empty dictionary may have no memory to search.
    if (BodyCount() == 0) return;
    const int entryA = bodyConstraintReferences.IndexOf(a), entryB = bodyConstraintReferences.IndexOf(b);
    if (entryA >= 0 && entryB >= 0) {
        // If both bodies are here, the keys stay and the lists change places. If only one is, its
        // entry moves to the other's key.
        std::swap(bodyConstraintReferences.Values[entryA], bodyConstraintReferences.Values[entryB]);
    } else if (entryA >= 0) {
        UpdateForBodyMemoryMove(a, b);
    } else if (entryB >= 0) {
        UpdateForBodyMemoryMove(b, a);
    }
}

// The bodies must have their active indices already, since the handles are translated through
// their present locations.
void FallbackBatch::TakeFrom(FallbackBatch& sleeping, const Bodies& bodies, BufferPool& pool) {
    auto& source = sleeping.bodyConstraintReferences;
    if (source.Count == 0) return;
    EnsureCapacity(BodyCount() + source.Count, pool);
    for (int i = 0; i < source.Count; ++i) {
        bodyConstraintReferences.AddUnsafelyRef(bodies.HandleToLocation[source.Keys[i]].Index, source.Values[i]);
    }
    // The lists now belong to this batch. With a count of zero, disposing the sleeping one returns
    // its dictionary but not the lists.
    source.Count = 0;
}

void FallbackBatch::Dispose(BufferPool& pool) {
    // Each body's list has its own memory, which must go back before the dictionary that leads to
    // it.
    for (int i = 0; i < bodyConstraintReferences.Count; ++i) bodyConstraintReferences.Values[i].Dispose(pool);
    bodyConstraintReferences.Dispose(pool);
    bodyConstraintReferences = {};
}

}  // namespace TorvekPhysics
