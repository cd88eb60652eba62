// Gathers pairs of like shapes until a batch is full, has them tested together and hands on what was found.
#pragma once

#include "physics/collision/CollisionTaskRegistry.h"
#include "physics/collision/ContactReductions.h"
#include "physics/core/BodyTypes.h"
#include "physics/math/IdPool.h"

namespace TorvekPhysics {
class Shapes;
}

namespace TorvekPhysics::CollisionDetection {

// A tested pair of convex shapes. What concerns whole pairs reads only `Continuation.PairId`.
struct alignas(16) ConvexPairResult {
    ConvexContactManifold Manifold;
    PairContinuation Continuation;
};

// Who asked for the pairs. Each pair comes back once, with or without contacts, save one of compounds or meshes whose
// children are nowhere near: that one is never heard of again. The manifolds may be changed in place.
class CollisionCallbacks {
public:
    // Pairs whose contacts share a normal, many in one call.
    virtual void OnPairsCompleted(std::span<ConvexPairResult> pairs) = 0;
    virtual void OnPairCompleted(int pairId, NonconvexContactManifold& manifold) = 0;

    // The children of a compound or a mesh, before they are merged into their pair's manifold.
    virtual bool AllowCollisionTesting(int pairId, int childA, int childB) = 0;
    virtual void OnChildPairCompleted(int pairId, int childA, int childB, ConvexContactManifold& manifold) = 0;

protected:
    ~CollisionCallbacks() = default;
};

// The reductions of one kind that wait for children. The memory is kept until `Dispose`.
template <class Reduction>
struct BatcherContinuations {
    Buffer<Reduction> Continuations;
    TorvekUtilities::Memory::IdPool IdPool;

    // Valid until the next one is created.
    Reduction& CreateContinuation(int slotsInContinuation, BufferPool& pool, int& index) {
        if (!Continuations.Allocated()) {
            Continuations = pool.TakeAtLeast<Reduction>(64);
            IdPool = {64, pool};
        }
        index = IdPool.Take();
        if (index >= Continuations.Length()) pool.ResizeToAtLeast(Continuations, index + 1, index);
        Reduction& reduction = Continuations[index];
        reduction = {};
        reduction.Create(slotsInContinuation, pool);
        return reduction;
    }

    void ContributeChild(const PairContinuation& continuation, const ConvexContactManifold& manifold,
                         CollisionCallbacks& callbacks, BufferPool& pool) {
        Continuations[continuation.Index()].OnChildCompleted(continuation.ChildIndex(), manifold);
        FinishIfComplete(continuation, callbacks, pool);
    }
    void ContributeEmptyChild(const PairContinuation& continuation, CollisionCallbacks& callbacks, BufferPool& pool) {
        Continuations[continuation.Index()].OnChildCompletedEmpty(continuation.ChildIndex());
        FinishIfComplete(continuation, callbacks, pool);
    }

    void Dispose(BufferPool& pool) {
        pool.Return(Continuations);
        IdPool.Dispose(pool);
    }

private:
    void FinishIfComplete(const PairContinuation& continuation, CollisionCallbacks& callbacks, BufferPool& pool) {
        if (Continuations[continuation.Index()].TryFlush(continuation.PairId, callbacks, pool)) {
            IdPool.Return(continuation.Index(), pool);
        }
    }
};

// One for each worker. It lives as long as the worker does and allocates nothing once its batches exist; `Flush` ends
// each step and leaves no pair untested.
class CollisionBatcher {
public:
    // All outlive the batcher. No task may be registered afterwards.
    CollisionBatcher(BufferPool& pool, const Shapes& shapes, const CollisionTaskRegistry& registry,
                     CollisionCallbacks& callbacks);

    // Orientations are the world's, `offsetB` is B's position less A's. Compounds and meshes seek children within the
    // step's motion, which `maximumExpansion` limits.
    void Add(TypedIndex shapeIndexA, TypedIndex shapeIndexB, float3 offsetB, const quaternion& orientationA,
             const quaternion& orientationB, const BodyVelocity& velocityA, const BodyVelocity& velocityB,
             float speculativeMargin, float maximumExpansion, const PairContinuation& continuation);

    // For shapes that stand in no registry, such as the children of a mesh; they must stay where they are until the
    // pair is tested. May run a whole batch, and with it finish other pairs.
    void AddDirectly(int shapeTypeA, int shapeTypeB, const void* shapeA, const void* shapeB, float3 offsetB,
                     const quaternion& orientationA, const quaternion& orientationB, const BodyVelocity& velocityA,
                     const BodyVelocity& velocityB, float speculativeMargin, float maximumExpansion,
                     const PairContinuation& continuation);
    void AddDirectly(int shapeTypeA, int shapeTypeB, const void* shapeA, const void* shapeB, float3 offsetB,
                     const quaternion& orientationA, const quaternion& orientationB, float speculativeMargin,
                     const PairContinuation& continuation) {
        AddDirectly(shapeTypeA, shapeTypeB, shapeA, shapeB, offsetB, orientationA, orientationB, {}, {},
                    speculativeMargin, 0, continuation);
    }

    // For tasks: results on their way to their pairs or reductions.
    void ProcessConvexResults(std::span<ConvexPairResult> results);
    // For tasks: a child that the callbacks did not allow.
    void ProcessUntestedChild(const PairContinuation& continuation);

    void Flush();

    // Returns all memory to the pool; the batcher is not used afterwards.
    void Dispose();

    BufferPool& Pool;
    const TorvekPhysics::Shapes& Shapes;
    CollisionCallbacks& Callbacks;
    float Dt = 0;  // set before each step

    BatcherContinuations<NonconvexReduction> NonconvexReductions;
    BatcherContinuations<MeshReduction> MeshReductions;
    BatcherContinuations<CompoundMeshReduction> CompoundMeshReductions;

private:
    // In the order that the task expects.
    struct OrderedPair {
        const void *A, *B;
        float3 OffsetB;
        const quaternion &OrientationA, &OrientationB;
        const BodyVelocity &VelocityA, &VelocityB;
    };

    void Store(const CollisionTaskReference& reference, const OrderedPair& pair, int flipMask, float speculativeMargin,
               float maximumExpansion, const PairContinuation& continuation);
    template <class Action>
    void WithReductions(CollisionContinuationType type, const Action& action);
    void Execute(int taskIndex);

    const CollisionTaskRegistry& registry;
    std::vector<UntypedList> batches;                   // by task index
    int minimumBatchIndex = 0, maximumBatchIndex = -1;  // of those that got pairs since the last flush
};

}  // namespace TorvekPhysics::CollisionDetection
