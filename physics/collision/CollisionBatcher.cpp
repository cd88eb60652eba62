/*
 * Looks up which task tests a pair of shape types, packs the pair into that task's batch and runs
 * the task once the batch is full. Results return through `ProcessConvexResults` or
 * `ProcessUntestedChild` and go to the callbacks, or to the reduction that gathers the children of
 * their pair. Running a batch can add pairs to other batches, so adding, executing and processing
 * may nest. `Flush` then walks the touched batches in task order and runs what is left.
 */
#include "physics/collision/CollisionBatcher.h"

#include "physics/collision/Shapes.h"

namespace TorvekPhysics::CollisionDetection {

// One batch per registered task, with no memory until its first pair. The minimum starts above the
// maximum, so a flush without pairs loops over nothing; with 10 tasks the range is 10 to -1, and a
// first pair for task 4 makes it 4 to 4.
CollisionBatcher::CollisionBatcher(BufferPool& pool, const TorvekPhysics::Shapes& shapes,
                                   const CollisionTaskRegistry& registry, CollisionCallbacks& callbacks)
    : Pool(pool),
      Shapes(shapes),
      Callbacks(callbacks),
      registry(registry),
      batches(std::size_t(registry.Count())),
      minimumBatchIndex(registry.Count()) {}

void CollisionBatcher::Add(TypedIndex shapeIndexA, TypedIndex shapeIndexB, float3 offsetB,
                           const quaternion& orientationA, const quaternion& orientationB,
                           const BodyVelocity& velocityA, const BodyVelocity& velocityB, float speculativeMargin,
                           float maximumExpansion, const PairContinuation& continuation) {
    AddDirectly(shapeIndexA.Type(), shapeIndexB.Type(), Shapes[shapeIndexA.Type()].GetShapeData(shapeIndexA.Index()),
                Shapes[shapeIndexB.Type()].GetShapeData(shapeIndexB.Index()), offsetB, orientationA, orientationB,
                velocityA, velocityB, speculativeMargin, maximumExpansion, continuation);
}

void CollisionBatcher::AddDirectly(int shapeTypeA, int shapeTypeB, const void* shapeA, const void* shapeB,
                                   float3 offsetB, const quaternion& orientationA, const quaternion& orientationB,
                                   const BodyVelocity& velocityA, const BodyVelocity& velocityB,
                                   float speculativeMargin, float maximumExpansion,
                                   const PairContinuation& continuation) {
    const CollisionTaskReference& reference = registry.GetTaskReference(shapeTypeA, shapeTypeB);
    // Types without a task still give an answer at once, with an empty manifold. A child takes the
    // same way, so its reduction does not go on waiting for it.
    if (reference.TaskIndex < 0) {
        ConvexPairResult nothing{{}, continuation};
        ProcessConvexResults({&nothing, 1});
    } else if (reference.ExpectedFirstTypeId == shapeTypeA) {
        Store(reference, {shapeA, shapeB, offsetB, orientationA, orientationB, velocityA, velocityB}, 0,
              speculativeMargin, maximumExpansion, continuation);
    } else {
        // The offset runs from A to B, so swapping the shapes negates it: (1, 0, 0) becomes (-1,
        // 0, 0). The mask, with all bits set, tells the task that the order was reversed.
        Store(reference, {shapeB, shapeA, -offsetB, orientationB, orientationA, velocityB, velocityA}, -1,
              speculativeMargin, maximumExpansion, continuation);
    }
}

void CollisionBatcher::Store(const CollisionTaskReference& reference, const OrderedPair& pair, int flipMask,
                             float speculativeMargin, float maximumExpansion, const PairContinuation& continuation) {
    UntypedList& batch = batches[std::size_t(reference.TaskIndex)];
    const auto add = [&]<class Pair>(const Pair& record) {
        // The record's size is known only here, where the pair type is, so the first pair of a
        // task sets up its batch.
        if (!batch.Buffer.Allocated()) [[unlikely]]
            batch = {int(sizeof(Pair)), reference.BatchSize, Pool};
        // There is room without a check because a batch that reaches `BatchSize` is run at the end
        // of `Store`, before the next pair arrives.
        batch.AddUnsafely(record);
    };
    switch (reference.PairType) {
        case CollisionTaskPairType::StandardPair:
            add(CollisionPair{pair.A, pair.B, pair.OffsetB, speculativeMargin, pair.OrientationA, pair.OrientationB,
                              continuation, flipMask});
            break;
        case CollisionTaskPairType::FliplessPair:
            add(FliplessPair{pair.A, pair.B, pair.OffsetB, speculativeMargin, pair.OrientationA, pair.OrientationB,
                             continuation});
            break;
        // Orientations are left out because turning a sphere changes nothing.
        case CollisionTaskPairType::SpherePair:
            add(SpherePair{pair.OffsetB, speculativeMargin, continuation, *static_cast<const Sphere*>(pair.A),
                           *static_cast<const Sphere*>(pair.B)});
            break;
        // The cast needs the sphere to be the task's first expected type; `AddDirectly` has
        // already swapped the shapes if they came the other way.
        case CollisionTaskPairType::SphereIncludingPair:
            add(SphereIncludingPair{pair.B, *static_cast<const Sphere*>(pair.A), flipMask, pair.OffsetB,
                                    speculativeMargin, pair.OrientationB, continuation});
            break;
        // Linear motion matters only relative to the other body, so A at 3 and B at 1 along an
        // axis store 2. The angular velocities stay apart, since each shape turns about its own
        // centre.
        case CollisionTaskPairType::BoundsTestedPair:
            add(BoundsTestedPair{pair.A, pair.B, pair.OffsetB, speculativeMargin, pair.OrientationA, pair.OrientationB,
                                 pair.VelocityA.Linear - pair.VelocityB.Linear, maximumExpansion,
                                 pair.VelocityA.Angular, flipMask, pair.VelocityB.Angular, continuation});
            break;
    }
    minimumBatchIndex = std::min(minimumBatchIndex, reference.TaskIndex);
    maximumBatchIndex = std::max(maximumBatchIndex, reference.TaskIndex);
    // Adding a pair can therefore call back about other pairs before it returns.
    if (batch.Count == reference.BatchSize) Execute(reference.TaskIndex);
}

void CollisionBatcher::Execute(int taskIndex) {
    UntypedList& batch = batches[std::size_t(taskIndex)];
    registry[taskIndex].ExecuteBatch(batch, *this);
    // Cleared only after the task has read its records. A task must not add to its own batch while
    // it runs, as those pairs would be lost here.
    batch.Clear();
}

// Neighbouring direct results go out in one call and children one by one, in their given order.
// Two direct results, a child and another direct one make a call with two pairs, a child's turn
// and a call with one pair.
void CollisionBatcher::ProcessConvexResults(std::span<ConvexPairResult> results) {
    const auto isDirect = [](const ConvexPairResult& result) {
        return result.Continuation.Type() == CollisionContinuationType::Direct;
    };
    for (auto next = results.begin(); next != results.end();) {
        if (const auto end = std::find_if_not(next, results.end(), isDirect); end != next) {
            Callbacks.OnPairsCompleted({next, end});
            next = end;
        } else {
            const PairContinuation& continuation = next->Continuation;
            // The callback comes before the contribution, so what it changes in the manifold is
            // merged into the pair.
            Callbacks.OnChildPairCompleted(continuation.PairId, continuation.ChildA, continuation.ChildB,
                                           next->Manifold);
            WithReductions(continuation.Type(), [&](auto& reductions) {
                reductions.ContributeChild(continuation, next->Manifold, Callbacks, Pool);
            });
            ++next;
        }
    }
}

// The child counts as done but empty, without `OnChildPairCompleted`. A direct continuation has no
// reduction, so nothing is reported for it here.
void CollisionBatcher::ProcessUntestedChild(const PairContinuation& continuation) {
    WithReductions(continuation.Type(),
                   [&](auto& reductions) { reductions.ContributeEmptyChild(continuation, Callbacks, Pool); });
}

// The reductions are of different types, so the generic action is compiled for each kind and the
// switch picks one at run time.
template <class Action>
void CollisionBatcher::WithReductions(CollisionContinuationType type, const Action& action) {
    switch (type) {
        case CollisionContinuationType::Direct:
            break;
        case CollisionContinuationType::NonconvexReduction:
            action(NonconvexReductions);
            break;
        case CollisionContinuationType::MeshReduction:
            action(MeshReductions);
            break;
        case CollisionContinuationType::CompoundMeshReduction:
            action(CompoundMeshReductions);
            break;
    }
}

void CollisionBatcher::Flush() {
    // Tasks that make subtasks come first; what they add may raise the maximum.
    for (int i = minimumBatchIndex; i <= maximumBatchIndex; ++i) {
        // Batches inside the range may be empty, never used or already run when they filled up. If
        // task 0 makes a pair for task 5, the maximum rises to 5 and the loop reaches it; a pair
        // for an index already passed would stay untested.
        if (batches[std::size_t(i)].Count > 0) Execute(i);
    }
    minimumBatchIndex = registry.Count();
    maximumBatchIndex = -1;
}

// Pairs still waiting are dropped untested, so `Flush` has to come first.
void CollisionBatcher::Dispose() {
    for (auto& batch : batches) Pool.Return(batch.Buffer);
    NonconvexReductions.Dispose(Pool);
    MeshReductions.Dispose(Pool);
    CompoundMeshReductions.Dispose(Pool);
}

}  // namespace TorvekPhysics::CollisionDetection
