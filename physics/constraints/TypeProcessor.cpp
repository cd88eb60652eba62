#include "physics/constraints/TypeProcessor.h"

#include <algorithm>

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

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

// Lane i & 3 of bundle i >> 2: entry k is the constraint's number in the bundle's 4-lane value k.
struct Lane {
    std::int32_t* words;

    Lane(const RawBuffer& buffer, int index, int valuesPerBundle)
        : words(reinterpret_cast<std::int32_t*>(buffer.Memory) + (index >> 2) * valuesPerBundle * 4 + (index & 3)) {}

    std::int32_t& operator[](int value) const { return words[4 * value]; }
    void CopyFrom(const Lane& source, int valueCount) const {
        for (int k = 0; k < valueCount; ++k) (*this)[k] = source[k];
    }
    void Clear(int valueCount) const {
        for (int k = 0; k < valueCount; ++k) (*this)[k] = 0;
    }
};

void CopyBundles(const RawBuffer& source, int sourceBundle, const RawBuffer& target, int targetBundle, int bundleCount,
                 int valuesPerBundle) {
    const std::size_t bundleSize = std::size_t(valuesPerBundle) * valueSize;
    std::copy_n(source.Memory + std::size_t(sourceBundle) * bundleSize, std::size_t(bundleCount) * bundleSize,
                target.Memory + std::size_t(targetBundle) * bundleSize);
}

void ResizeBundles(RawBuffer& buffer, int bundleCapacity, int keptBundles, int valuesPerBundle, BufferPool& pool) {
    const int bundleSize = valuesPerBundle * valueSize;
    pool.ResizeToAtLeast(buffer, bundleCapacity * bundleSize, keptBundles * bundleSize);
}

}  // namespace

void TypeProcessor::Initialize(TypeBatch& typeBatch, int initialCapacity, BufferPool& pool) const {
    typeBatch = {};
    typeBatch.TypeId = typeId;
    Resize(typeBatch, initialCapacity, pool);
}

void TypeProcessor::Resize(TypeBatch& typeBatch, int desiredCapacity, BufferPool& pool) const {
    const int capacity =
        BufferPool::GetCapacityForCount<ConstraintHandle>(std::max(desiredCapacity, typeBatch.ConstraintCount));
    if (capacity == typeBatch.IndexToHandle.Length()) return;
    pool.ResizeToAtLeast(typeBatch.IndexToHandle, capacity, typeBatch.ConstraintCount);
    constexpr int constraintsAtOnce = 4 * MaximumBundlesAtOnce;
    const int bundles = (capacity + constraintsAtOnce - 1) / constraintsAtOnce * MaximumBundlesAtOnce;
    const int kept = typeBatch.BundleCount();
    ResizeBundles(typeBatch.BodyReferences, bundles, kept, layout.BodyReferences, pool);
    ResizeBundles(typeBatch.PrestepData, bundles, kept, layout.PrestepData, pool);
    ResizeBundles(typeBatch.AccumulatedImpulses, bundles, kept, layout.AccumulatedImpulses, pool);
    ResizeBundles(typeBatch.Projection, bundles, 0, layout.Projection, pool);
}

int TypeProcessor::Allocate(TypeBatch& typeBatch, ConstraintHandle handle, std::span<const int> bodyIndices,
                            BufferPool& pool) const {
    if (typeBatch.ConstraintCount == typeBatch.IndexToHandle.Length()) [[unlikely]] {
        Resize(typeBatch, std::max(4, typeBatch.ConstraintCount * 2), pool);
    }
    const int index = typeBatch.ConstraintCount++;
    typeBatch.IndexToHandle[index] = handle;
    const Lane references(typeBatch.BodyReferences, index, layout.BodyReferences);
    for (int body = 0; body < layout.BodyReferences; ++body) references[body] = bodyIndices[std::size_t(body)];
    Lane(typeBatch.AccumulatedImpulses, index, layout.AccumulatedImpulses).Clear(layout.AccumulatedImpulses);
    return index;
}

void TypeProcessor::CopyConstraint(const TypeBatch& source, int sourceIndex, const TypeBatch& target,
                                   int targetIndex) const {
    Lane(target.PrestepData, targetIndex, layout.PrestepData)
        .CopyFrom(Lane(source.PrestepData, sourceIndex, layout.PrestepData), layout.PrestepData);
    Lane(target.AccumulatedImpulses, targetIndex, layout.AccumulatedImpulses)
        .CopyFrom(Lane(source.AccumulatedImpulses, sourceIndex, layout.AccumulatedImpulses),
                  layout.AccumulatedImpulses);
}

void TypeProcessor::Remove(TypeBatch& typeBatch, int index, Buffer<ConstraintLocation>& handlesToConstraints) const {
    const int last = --typeBatch.ConstraintCount;
    if (index >= last) return;
    CopyConstraint(typeBatch, last, typeBatch, index);
    Lane(typeBatch.BodyReferences, index, layout.BodyReferences)
        .CopyFrom(Lane(typeBatch.BodyReferences, last, layout.BodyReferences), layout.BodyReferences);
    const ConstraintHandle moved = typeBatch.IndexToHandle[last];
    typeBatch.IndexToHandle[index] = moved;
    handlesToConstraints[moved.Value].IndexInTypeBatch = index;
}

void TypeProcessor::TransferConstraint(TypeBatch& typeBatch, int sourceBatchIndex, int indexInTypeBatch, Solver& solver,
                                       const Bodies& bodies, int targetBatchIndex) const {
    int bodyIndices[4];
    const int bodyCount = EnumerateConnectedBodyIndices(typeBatch, indexInTypeBatch, bodyIndices);
    BodyHandle bodyHandles[4];
    for (int i = 0; i < bodyCount; ++i) bodyHandles[i] = bodies.ActiveSet().IndexToHandle[bodyIndices[i]];

    const ConstraintHandle handle = typeBatch.IndexToHandle[indexInTypeBatch];
    const ConstraintReference target =
        solver.AllocateInBatch(targetBatchIndex, handle, {bodyHandles, std::size_t(bodyCount)}, typeId);
    CopyConstraint(typeBatch, indexInTypeBatch, target.TypeBatch(), target.IndexInTypeBatch);
    ConstraintLocation& location = solver.HandleToConstraint[handle.Value];
    location.BatchIndex = targetBatchIndex;
    location.IndexInTypeBatch = target.IndexInTypeBatch;
    solver.RemoveFromBatch(handle, sourceBatchIndex, typeId, indexInTypeBatch);
}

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

void TypeProcessor::GatherActiveConstraints(const Bodies& bodies, const Solver& solver,
                                            const Buffer<ConstraintHandle>& sourceHandles, int startIndex, int endIndex,
                                            TypeBatch& targetTypeBatch) const {
    const Buffer<BodyHandle>& bodyHandles = bodies.ActiveSet().IndexToHandle;
    for (int i = startIndex; i < endIndex; ++i) {
        const ConstraintReference source = solver.GetConstraintReference(sourceHandles[i]);
        CopyConstraint(source.TypeBatch(), source.IndexInTypeBatch, targetTypeBatch, i);
        targetTypeBatch.IndexToHandle[i] = sourceHandles[i];
        const Lane from(source.TypeBatch().BodyReferences, source.IndexInTypeBatch, layout.BodyReferences);
        const Lane to(targetTypeBatch.BodyReferences, i, layout.BodyReferences);
        for (int body = 0; body < layout.BodyReferences; ++body) to[body] = bodyHandles[from[body]].Value;
    }
}

void TypeProcessor::CopySleepingToActive(int sourceSet, int sourceBatchIndex, int sourceTypeBatchIndex,
                                         int targetBatchIndex, int targetTypeBatchIndex, int sourceStart,
                                         int targetStart, int count, const Bodies& bodies, Solver& solver) const {
    const TypeBatch& source = solver.Sets[sourceSet].Batches[sourceBatchIndex].TypeBatches[sourceTypeBatchIndex];
    const TypeBatch& target = solver.ActiveSet().Batches[targetBatchIndex].TypeBatches[targetTypeBatchIndex];
    const bool wholeBundles =
        sourceStart % 4 == 0 && targetStart % 4 == 0 && (count % 4 == 0 || count == target.ConstraintCount);
    if (wholeBundles) {
        const int bundles = (count + 3) / 4;
        CopyBundles(source.PrestepData, sourceStart / 4, target.PrestepData, targetStart / 4, bundles,
                    layout.PrestepData);
        CopyBundles(source.AccumulatedImpulses, sourceStart / 4, target.AccumulatedImpulses, targetStart / 4, bundles,
                    layout.AccumulatedImpulses);
    } else {
        for (int i = 0; i < count; ++i) CopyConstraint(source, sourceStart + i, target, targetStart + i);
    }
    for (int i = 0; i < count; ++i) {
        const Lane from(source.BodyReferences, sourceStart + i, layout.BodyReferences);
        const Lane to(target.BodyReferences, targetStart + i, layout.BodyReferences);
        for (int body = 0; body < layout.BodyReferences; ++body) {
            to[body] = bodies.HandleToLocation[from[body]].Index;
        }
        const ConstraintHandle handle = source.IndexToHandle[sourceStart + i];
        target.IndexToHandle[targetStart + i] = handle;
        solver.HandleToConstraint[handle.Value] = {0, targetBatchIndex, typeId, targetStart + i};
    }
}

void TypeProcessor::AddWakingBodyHandlesToBatchReferences(const TypeBatch& typeBatch,
                                                          IndexSet& targetBatchReferencedHandles) const {
    for (int i = 0; i < typeBatch.ConstraintCount; ++i) {
        const Lane references(typeBatch.BodyReferences, i, layout.BodyReferences);
        for (int body = 0; body < layout.BodyReferences; ++body) {
            targetBatchReferencedHandles.AddUnsafely(references[body]);
        }
    }
}

}  // namespace Constraints

}  // namespace TorvekPhysics
