// Pairs in which B, and perhaps A, is made of children: finds those that come near each other within the step, has them
// tested as pairs of their own, and opens the reduction that merges what they find. A convex A is its own only child.
#pragma once

#include "physics/collision/CollisionBatcher.h"
#include "physics/collision/Compound.h"
#include "physics/collision/Mesh.h"

namespace TorvekPhysics::CollisionDetection {

// A child of one side, measured from its parent's position along the world's axes.
struct PairChild {
    int Index = 0;
    int ShapeType = 0;
    // Not owned: it points to the pair's own shape, into the shape storage, or to a triangle held
    // by the reduction.
    const void* Shape = nullptr;
    // Zero for a convex A and for triangles, whose corners are already measured from the mesh's
    // origin.
    float3 Position{};
    quaternion Orientation{};
};

// The children of B near one child of A: a stretch of the list of all that were found.
struct ChildRegion {
    int ChildIndexA = 0;
    int Start = 0, Count = 0;
    BoundingBox QueryBounds{};  // in B's frame
};

// Where a child of A, whose bounds in B's frame are given about its own centre, gets to within the step.
BoundingBox ComputeQueryBounds(const BoundsTestedPair& pair, float3 childPosition, const ShapeBounds& bounds, float dt);

// Takes each pair in two passes. FindOverlaps lists the children of B near each child of A, and
// AddChildPairs opens one reduction for the whole list and sends every listed pair to the batcher.
// The shape types settle at compile time which reduction is used and how children are fetched.
template <class ShapeA, class ShapeB>
class CompoundPairCollisionTask final : public CollisionTask {
public:
    CompoundPairCollisionTask() {
        BatchSize = 32;
        ShapeTypeIndexA = ShapeA::TypeId;
        ShapeTypeIndexB = ShapeB::TypeId;
        SubtaskGenerator = true;
        // Must match the type that ExecuteBatch reads the batch as.
        PairType = CollisionTaskPairType::BoundsTestedPair;
    }

    void ExecuteBatch(const UntypedList& batch, CollisionBatcher& batcher) const override {
        // Both lists are shared by all pairs of the batch and only have their counts reset, so
        // whatever must outlast a pair has to be copied out of them.
        QuickList<ChildRegion> regions(1, batcher.Pool);
        QuickList<int> childrenOfB(64, batcher.Pool);
        for (const BoundsTestedPair& pair : batch.As<BoundsTestedPair>()) {
            regions.Count = childrenOfB.Count = 0;
            FindOverlaps(pair, batcher, regions, childrenOfB);
            // An empty list must not get through: a convex A reads the first region when its
            // reduction is set up.
            if (childrenOfB.Count > 0) AddChildPairs(pair, batcher, regions, childrenOfB);
        }
        regions.Dispose(batcher.Pool);
        childrenOfB.Dispose(batcher.Pool);
    }

private:
    static constexpr bool isConvexA = IConvexShape<ShapeA>;
    static constexpr bool isMeshA = std::is_same_v<ShapeA, Mesh>;
    static constexpr bool isMeshB = std::is_same_v<ShapeB, Mesh>;
    // Each child's continuation carries this type together with the index from CreateContinuation,
    // so both have to choose the same reduction for the same shapes.
    static constexpr auto continuationType = !isMeshB    ? CollisionContinuationType::NonconvexReduction
                                             : isConvexA ? CollisionContinuationType::MeshReduction
                                                         : CollisionContinuationType::CompoundMeshReduction;

    static void FindOverlaps(const BoundsTestedPair& pair, CollisionBatcher& batcher, QuickList<ChildRegion>& regions,
                             QuickList<int>& childrenOfB) {
        const auto& a = *static_cast<const ShapeA*>(pair.A);
        const auto& b = *static_cast<const ShapeB*>(pair.B);
        // A's orientation as seen from B, because the overlap queries take their boxes in B's
        // frame.
        const quaternion localOrientationA = Conjugate(pair.OrientationB) * pair.OrientationA;
        const auto query = [&](int childIndexA, float3 position, const ShapeBounds& bounds) {
            const BoundingBox box = ComputeQueryBounds(pair, position, bounds, batcher.Dt);
            const int start = childrenOfB.Count;
            if constexpr (isMeshB) {
                b.FindLocalOverlaps(box, batcher.Pool, childrenOfB);
            } else {
                b.FindLocalOverlaps(box, batcher.Pool, batcher.Shapes, childrenOfB);
            }
            // Two meshes this deep inside each other touch often enough with those that were found first.
            childrenOfB.Count = std::min(childrenOfB.Count, PairContinuation::MaximumChildCount);
            // Counted after the cap, so once the list is full later children of A come out at 0
            // and get no region. The regions thus cover the list in order and without gaps.
            const int count = childrenOfB.Count - start;
            if (count > 0) regions.Add({childIndexA, start, count, box}, batcher.Pool);
        };

        if constexpr (isConvexA) {
            query(0, {}, {a.ComputeBounds(localOrientationA), a.ComputeAngularExpansionData()});
        } else if constexpr (isMeshA) {
            // Triangles pass no position: their bounds, taken about the mesh's origin, already
            // contain where they lie.
            for (int i = 0; i < a.ChildCount(); ++i) {
                const Triangle triangle = a.GetLocalChild(i);
                query(i, {}, {triangle.ComputeBounds(localOrientationA), triangle.ComputeAngularExpansionData()});
            }
        } else {
            for (int i = 0; i < a.ChildCount(); ++i) {
                const auto& [shape, localPose] = a.GetChild(i);
                // The position is turned to the world's axes, as ComputeQueryBounds expects, while
                // the bounds are taken with the child's orientation relative to B.
                query(i, Rotate(pair.OrientationA, localPose.Position),
                      batcher.Shapes[shape.Type()].ComputeBounds(shape.Index(),
                                                                 localOrientationA * localPose.Orientation));
            }
        }
    }

    // Slot i stands for the same child in childrenOfB, in the reduction's children and, for a mesh
    // B, among its triangles.
    static void AddChildPairs(const BoundsTestedPair& pair, CollisionBatcher& batcher,
                              const QuickList<ChildRegion>& regions, const QuickList<int>& childrenOfB) {
        int index = 0;
        // Has to come before any child is added, as each child's continuation names this index and
        // a slot in it.
        auto& continuation = CreateContinuation(pair, batcher, regions, childrenOfB.Count, index);
        // With a negative mask B's child goes first in every pair handed on, and the offset
        // between the two turns around with it.
        const bool isFlipped = pair.FlipMask < 0;
        int slot = 0;
        for (int region = 0; region < regions.Count; ++region) {
            // Fetched once for each region and shared by its pairs. Triangles of A are stored
            // behind those of B: with 5 children of B, region 1 uses slot 6.
            const PairChild a =
                GetChildOfA(pair, batcher, continuation, regions[region].ChildIndexA, childrenOfB.Count + region);
            // The slot keeps counting from one region to the next: regions of 3 and 2 children
            // fill slots 0 to 2 and 3 to 4.
            for (int i = 0; i < regions[region].Count; ++i, ++slot) {
                const PairChild b = GetChildOfB(pair, batcher, continuation, childrenOfB[slot], slot);
                const PairChild &first = isFlipped ? b : a, &second = isFlipped ? a : b;
                // Filled in before the child is handed on or refused, since either may let the
                // reduction finish and read it.
                NonconvexReductionChild& child = GetChildren(continuation)[slot];
                child.OffsetA = first.Position;
                child.ChildIndexA = first.Index;
                child.OffsetB = second.Position;
                child.ChildIndexB = second.Index;

                // The last child may complete the reduction, which ends with it.
                const int pairId = pair.Continuation.PairId;
                const PairContinuation childContinuation(pairId, first.Index, second.Index, continuationType, index,
                                                         slot);
                // A refused child is still reported, because the reduction has a slot for it and
                // waits for all of them.
                if (!batcher.Callbacks.AllowCollisionTesting(pairId, first.Index, second.Index)) {
                    batcher.ProcessUntestedChild(childContinuation);
                    continue;
                }
                // Leads from the first child to the second. With B at 5, its child at 1 and A's
                // child at 2 it is 5 + 1 - 2 = 4, and flipped -5 + 2 - 1 = -4.
                const float3 offsetB = (isFlipped ? -pair.OffsetB : pair.OffsetB) + second.Position - first.Position;
                batcher.AddDirectly(first.ShapeType, second.ShapeType, first.Shape, second.Shape, offsetB,
                                    first.Orientation, second.Orientation, pair.SpeculativeMargin, childContinuation);
            }
        }
    }

    // Opens the reduction with one slot for each child pair and passes its index back through the
    // last parameter. The return type follows from the shapes, so callers reach the children
    // through GetChildren.
    static auto& CreateContinuation(const BoundsTestedPair& pair, CollisionBatcher& batcher,
                                    const QuickList<ChildRegion>& regions, int childCount, int& index) {
        BufferPool& pool = batcher.Pool;
        if constexpr (!isMeshB) {
            return batcher.NonconvexReductions.CreateContinuation(childCount, pool, index);
        } else {
            const auto describeMesh = [&](auto& reduction, int triangleCount) {
                reduction.Triangles = pool.Take<Triangle>(triangleCount);
                // Set for a mask of zero, the case in which AddChildPairs leaves A's child in
                // front of the triangle.
                reduction.RequiresFlip = pair.FlipMask == 0;
                reduction.MeshOrientation = pair.OrientationB;
            };
            if constexpr (isConvexA) {
                MeshReduction& reduction = batcher.MeshReductions.CreateContinuation(childCount, pool, index);
                describeMesh(reduction, childCount);
                // A convex A is queried once, so there is exactly one region.
                reduction.QueryBounds = regions[0].QueryBounds;
                return reduction;
            } else {
                CompoundMeshReduction& reduction =
                    batcher.CompoundMeshReductions.CreateContinuation(childCount, pool, index);
                // A mesh A needs room for one more triangle per region, the one that AddChildPairs
                // stores behind those of B.
                describeMesh(reduction, isMeshA ? childCount + regions.Count : childCount);
                reduction.RegionCount = regions.Count;
                reduction.ChildManifoldRegions = pool.Take<CompoundMeshReduction::Region>(regions.Count);
                reduction.QueryBounds = pool.Take<BoundingBox>(regions.Count);
                // Copied, since the list of regions is reused for the next pair.
                for (int i = 0; i < regions.Count; ++i) {
                    reduction.ChildManifoldRegions[i] = {regions[i].Start, regions[i].Count};
                    reduction.QueryBounds[i] = regions[i].QueryBounds;
                }
                return reduction;
            }
        }
    }

    // The mesh reductions keep their children in an inner reduction.
    template <class Continuation>
    static Buffer<NonconvexReductionChild>& GetChildren(Continuation& continuation) {
        if constexpr (isMeshB) {
            return continuation.Inner.Children;
        } else {
            return continuation.Children;
        }
    }

    static PairChild GetCompoundChild(const Compound& compound, int index, quaternion orientation,
                                      const Shapes& shapes) {
        const CompoundChild& child = compound.GetChild(index);
        // Turns the child's pose by the parent's orientation, which gives the position along the
        // world's axes that PairChild asks for.
        const RigidPose pose = Compound::GetRotatedChildPose(child.LocalPose, orientation);
        return {index, child.ShapeIndex.Type(), shapes[child.ShapeIndex.Type()].GetShapeData(child.ShapeIndex.Index()),
                pose.Position, pose.Orientation};
    }

    // Triangles get their scale and stay in the reduction until they are tested.
    static PairChild GetTriangle(const Mesh& mesh, int index, quaternion orientation, Triangle& storage) {
        // The returned child points at storage, so a local triangle would not do here.
        storage = mesh.GetLocalChild(index);
        return {index, Triangle::TypeId, &storage, {}, orientation};
    }

    // triangleSlot matters only where A is a mesh; a convex A ignores index as well and stands in
    // as child 0.
    template <class Continuation>
    static PairChild GetChildOfA(const BoundsTestedPair& pair, const CollisionBatcher& batcher,
                                 Continuation& continuation, int index, int triangleSlot) {
        if constexpr (isConvexA) {
            return {0, ShapeA::TypeId, pair.A, {}, pair.OrientationA};
        } else if constexpr (isMeshA) {
            return GetTriangle(*static_cast<const Mesh*>(pair.A), index, pair.OrientationA,
                               continuation.Triangles[triangleSlot]);
        } else {
            return GetCompoundChild(*static_cast<const ShapeA*>(pair.A), index, pair.OrientationA, batcher.Shapes);
        }
    }
    template <class Continuation>
    static PairChild GetChildOfB(const BoundsTestedPair& pair, const CollisionBatcher& batcher,
                                 Continuation& continuation, int index, int slot) {
        if constexpr (isMeshB) {
            return GetTriangle(*static_cast<const Mesh*>(pair.B), index, pair.OrientationB,
                               continuation.Triangles[slot]);
        } else {
            return GetCompoundChild(*static_cast<const ShapeB*>(pair.B), index, pair.OrientationB, batcher.Shapes);
        }
    }
};

}  // namespace TorvekPhysics::CollisionDetection
