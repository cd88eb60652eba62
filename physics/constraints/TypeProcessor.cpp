/*
 * Keeps the constraints of one type packed in bundles of four lanes and moves them about without
 * knowing what their values mean: the layout says how many values a bundle has, and Lane copies
 * them as plain 32-bit words. Storage grows through Resize, and moves go through CopyConstraint or
 * CopyBundles. The slots below ConstraintCount have no gaps, so a removal pulls the last
 * constraint forward and the solver's handle table has to follow. Body references are indices in
 * active batches but handles in sleeping ones, and the two methods that copy between them
 * translate.
 */
#include "physics/constraints/TypeProcessor.h"

#include <algorithm>

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

// TypeId and ConstraintCount stay as they were, so the batch has to go through Initialize before
// it is used again.
void TypeBatch::Dispose(BufferPool& pool) {
    pool.Return(Projection);
    pool.Return(BodyReferences);
    pool.Return(PrestepData);
    pool.Return(AccumulatedImpulses);
    pool.Return(IndexToHandle);
}

namespace Constraints {

using TorvekUtilities::Memory::RawBuffer;

namespace {

constexpr int valueSize = 16;  // bytes of one 4-lane value

// What belongs to one constraint in a buffer of bundles: entry k is its number in the bundle's 4-lane value k.
struct Lane {
    std::int32_t* words;

    // With 2 values per bundle, constraint 6 is lane 2 of bundle 1, so words starts at 1 * 2 * 4 +
    // 2 = 10 and its second value is at 14.
    Lane(const RawBuffer& buffer, int index, int valuesPerBundle) {
        const auto [bundleIndex, lane] = BundleIndexing::GetBundleIndices(index);
        words = reinterpret_cast<std::int32_t*>(buffer.Memory) + bundleIndex * valuesPerBundle * 4 + lane;
    }

    // The four lanes of a value lie side by side, so the same constraint's next value is four
    // words on.
    std::int32_t& operator[](int value) const { return words[4 * value]; }
    void CopyFrom(const Lane& source, int valueCount) const {
        for (int k = 0; k < valueCount; ++k) (*this)[k] = source[k];
    }
    void Clear(int valueCount) const {
        for (int k = 0; k < valueCount; ++k) (*this)[k] = 0;
    }
};

// Only the first keptBundles survive the move to a new buffer; whatever lies behind them is
// undefined.
void ResizeBundles(RawBuffer& buffer, int bundleCapacity, int keptBundles, int valuesPerBundle, BufferPool& pool) {
    const int bundleSize = valuesPerBundle * valueSize;
    pool.ResizeToAtLeast(buffer, bundleCapacity * bundleSize, keptBundles * bundleSize);
}

}  // namespace

// Overwrites the batch without returning its buffers, so it must not own any at this point.
void TypeProcessor::Initialize(TypeBatch& typeBatch, int initialCapacity, BufferPool& pool) const {
    typeBatch = {};
    typeBatch.TypeId = typeId;
    Resize(typeBatch, initialCapacity, pool);
}

// May shrink as well as grow, but never below the constraints already held. The length of
// IndexToHandle stands for the capacity of all the buffers, which is why an equal length ends the
// work early.
void TypeProcessor::Resize(TypeBatch& typeBatch, int desiredCapacity, BufferPool& pool) const {
    const int capacity =
        BufferPool::GetCapacityForCount<ConstraintHandle>(std::max(desiredCapacity, typeBatch.ConstraintCount));
    if (capacity == typeBatch.IndexToHandle.Length()) return;
    pool.ResizeToAtLeast(typeBatch.IndexToHandle, capacity, typeBatch.ConstraintCount);
    constexpr int constraintsAtOnce = 4 * MaximumBundlesAtOnce;
    // Rounded up to whole groups of MaximumBundlesAtOnce, so that a loop over the widest vectors
    // stays inside the buffer at the last constraints. If that were 4, a capacity of 20 would give
    // (20 + 15) / 16 * 4 = 8 bundles, not 5.
    const int bundles = (capacity + constraintsAtOnce - 1) / constraintsAtOnce * MaximumBundlesAtOnce;
    const int kept = typeBatch.BundleCount();
    ResizeBundles(typeBatch.BodyReferences, bundles, kept, layout.BodyReferences, pool);
    ResizeBundles(typeBatch.PrestepData, bundles, kept, layout.PrestepData, pool);
    ResizeBundles(typeBatch.AccumulatedImpulses, bundles, kept, layout.AccumulatedImpulses, pool);
    // Nothing is kept of the projection, and the copy methods leave it out too, so it has to be
    // computed anew after a resize or a move.
    ResizeBundles(typeBatch.Projection, bundles, 0, layout.Projection, pool);
}

// The prestep data of the new slot is left as it is, for the caller to fill. The index holds only
// until a removal moves the constraint.
int TypeProcessor::Allocate(TypeBatch& typeBatch, ConstraintHandle handle, std::span<const int> bodyIndices,
                            BufferPool& pool) const {
    if (typeBatch.ConstraintCount == typeBatch.IndexToHandle.Length()) [[unlikely]] {
        Resize(typeBatch, std::max(4, typeBatch.ConstraintCount * 2), pool);
    }
    const int index = typeBatch.ConstraintCount++;
    typeBatch.IndexToHandle[index] = handle;
    const Lane references(typeBatch.BodyReferences, index, layout.BodyReferences);
    for (int body = 0; body < layout.BodyReferences; ++body) references[body] = bodyIndices[std::size_t(body)];
    // The slot may still hold the impulses of a constraint removed earlier, which would otherwise
    // be taken for this one's.
    Lane(typeBatch.AccumulatedImpulses, index, layout.AccumulatedImpulses).Clear(layout.AccumulatedImpulses);
    return index;
}

// The target slot must already lie within capacity. Source and target may be the same batch, as in
// Remove.
void TypeProcessor::CopyConstraint(const TypeBatch& source, int sourceIndex, const TypeBatch& target,
                                   int targetIndex) const {
    const auto copyLane = [&](const RawBuffer& from, const RawBuffer& to, int valuesPerBundle) {
        Lane(to, targetIndex, valuesPerBundle).CopyFrom(Lane(from, sourceIndex, valuesPerBundle), valuesPerBundle);
    };
    copyLane(source.BodyReferences, target.BodyReferences, layout.BodyReferences);
    copyLane(source.PrestepData, target.PrestepData, layout.PrestepData);
    copyLane(source.AccumulatedImpulses, target.AccumulatedImpulses, layout.AccumulatedImpulses);
    target.IndexToHandle[targetIndex] = source.IndexToHandle[sourceIndex];
}

// Copies whole bundles, unused lanes included: 6 constraints take 2 bundles but 6 handles. The
// target must therefore hold nothing it still needs from targetBundle on.
void TypeProcessor::CopyBundles(const TypeBatch& source, int sourceBundle, const TypeBatch& target, int targetBundle,
                                int constraintCount) const {
    const auto copyBundles = [&](const RawBuffer& from, const RawBuffer& to, int valuesPerBundle) {
        const std::ptrdiff_t bundleSize = valuesPerBundle * valueSize;
        std::copy_n(from.Memory + sourceBundle * bundleSize,
                    BundleIndexing::GetBundleCount(constraintCount) * bundleSize,
                    to.Memory + targetBundle * bundleSize);
    };
    copyBundles(source.BodyReferences, target.BodyReferences, layout.BodyReferences);
    copyBundles(source.PrestepData, target.PrestepData, layout.PrestepData);
    copyBundles(source.AccumulatedImpulses, target.AccumulatedImpulses, layout.AccumulatedImpulses);
    std::copy_n(source.IndexToHandle.Memory + 4 * sourceBundle, constraintCount,
                target.IndexToHandle.Memory + 4 * targetBundle);
}

// With 5 constraints, removing index 1 puts number 4 in its place, so order isn't kept. The
// removed handle's own entry in the table is left to the caller.
void TypeProcessor::Remove(TypeBatch& typeBatch, int index, Buffer<ConstraintLocation>& handlesToConstraints) const {
    const int last = --typeBatch.ConstraintCount;
    if (index >= last) return;
    CopyConstraint(typeBatch, last, typeBatch, index);
    // Read after the copy, when the slot already names the constraint that moved in.
    handlesToConstraints[typeBatch.IndexToHandle[index].Value].IndexInTypeBatch = index;
}

void TypeProcessor::TransferConstraint(TypeBatch& typeBatch, int sourceBatchIndex, int indexInTypeBatch, Solver& solver,
                                       const Bodies& bodies, int targetBatchIndex) const {
    int bodyIndices[4];
    const int bodyCount = EnumerateConnectedBodyIndices(typeBatch, indexInTypeBatch, bodyIndices);
    BodyHandle bodyHandles[4];
    for (int i = 0; i < bodyCount; ++i) bodyHandles[i] = bodies.ActiveSet().IndexToHandle[bodyIndices[i]];

    // Taken before the removal below, which can put another constraint into this slot.
    const ConstraintHandle handle = typeBatch.IndexToHandle[indexInTypeBatch];
    const ConstraintReference target =
        solver.AllocateInBatch(targetBatchIndex, handle, {bodyHandles, std::size_t(bodyCount)}, typeId);
    CopyConstraint(typeBatch, indexInTypeBatch, target.TypeBatch(), target.IndexInTypeBatch);
    ConstraintLocation& location = solver.HandleToConstraint[handle.Value];
    location.BatchIndex = targetBatchIndex;
    location.IndexInTypeBatch = target.IndexInTypeBatch;
    // Comes last, since the source lanes are needed until they are copied. The old place is passed
    // along because the handle table already points to the new one.
    solver.RemoveFromBatch(handle, sourceBatchIndex, typeId, indexInTypeBatch);
}

// Returns what the batch stores: body indices if it is active, body handles if it is asleep.
int TypeProcessor::EnumerateConnectedBodyIndices(const TypeBatch& typeBatch, int indexInTypeBatch,
                                                 int (&references)[4]) const {
    const Lane lane(typeBatch.BodyReferences, indexInTypeBatch, layout.BodyReferences);
    for (int body = 0; body < layout.BodyReferences; ++body) references[body] = lane[body];
    return layout.BodyReferences;
}

void TypeProcessor::UpdateForBodyMemoryMove(TypeBatch& typeBatch, int indexInTypeBatch, int bodyIndexInConstraint,
                                            int newBodyLocation) const {
    Lane(typeBatch.BodyReferences, indexInTypeBatch, layout.BodyReferences)[bodyIndexInConstraint] = newBodyLocation;
}

void TypeProcessor::CopyActiveToSleeping(const TypeBatch& source, int sourceIndex,
                                         std::span<const BodyHandle> bodyHandles, TypeBatch& target,
                                         BufferPool& pool) const {
    if (target.ConstraintCount == target.IndexToHandle.Length()) Resize(target, target.ConstraintCount * 2, pool);
    const int index = target.ConstraintCount++;
    CopyConstraint(source, sourceIndex, target, index);
    // The copied references are indices into the active set, which mean nothing once bodies move
    // there, so handles replace them.
    const Lane references(target.BodyReferences, index, layout.BodyReferences);
    for (int body = 0; body < layout.BodyReferences; ++body) references[body] = bodyHandles[std::size_t(body)].Value;
}

void TypeProcessor::CopySleepingToActive(const TypeBatch& source, int targetBatchIndex, const Bodies& bodies,
                                         Solver& solver) const {
    const int count = source.ConstraintCount;
    TypeBatch& target =
        solver.ActiveSet().Batches[targetBatchIndex].GetOrCreateTypeBatch(typeId, *this, count, solver.Pool());
    const int start = target.ConstraintCount;
    if (target.IndexToHandle.Length() < start + count) Resize(target, start + count, solver.Pool());
    // Raised only after the resize, which takes the count as the measure of what to keep.
    target.ConstraintCount += count;
    // Whole bundles fit only if the target's last bundle is full. From start 8 they go to bundle
    // 2; from start 5 each constraint changes lane and is copied singly.
    if (start % 4 == 0) {
        CopyBundles(source, 0, target, start / 4, count);
    } else {
        for (int i = 0; i < count; ++i) CopyConstraint(source, i, target, start + i);
    }
    for (int i = start; i < start + count; ++i) {
        const Lane references(target.BodyReferences, i, layout.BodyReferences);
        for (int body = 0; body < layout.BodyReferences; ++body) {
            if (targetBatchIndex < solver.FallbackBatchThreshold()) {
                // Must come before the translation below, while the reference is still a handle.
                // Batches from the fallback threshold on keep no such record.
                solver.batchReferencedHandles[targetBatchIndex].Add(references[body], solver.Pool());
            }
            references[body] = bodies.HandleToLocation[references[body]].Index;
        }
        solver.HandleToConstraint[target.IndexToHandle[i].Value] = {0, targetBatchIndex, typeId, i};
    }
}

}  // namespace Constraints

}  // namespace TorvekPhysics
