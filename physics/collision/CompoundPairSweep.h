// Sweeps in which B, and perhaps A, is made of children: each two that come near each other are swept as a pair of
// their own, and the first contact counts.
#pragma once

#include "physics/collision/Compound.h"
#include "physics/collision/Mesh.h"
#include "physics/collision/SweepBounds.h"
#include "physics/collision/SweepTask.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

// Takes each child of A, or A itself where it is convex, and lets B's own overlap query name the
// children its swept box may meet. Those pairs go to the tasks registered for their types, and the
// earliest hit is returned. Searching happens in B's frame, where the boxes of its children lie,
// while the pair sweeps get the parents' offset and motion with the child's local pose.
template <class ShapeA, class ShapeB>
class CompoundPairSweepTask : public SweepTask {
public:
    CompoundPairSweepTask() : SweepTask(ShapeA::TypeId, ShapeB::TypeId) {}

protected:
    // Without a filter and a context there is nothing to look children or their tasks up with.
    std::optional<SweepHit> PreorderedTypeSweep(const SweptShape&, const SweptShape&, float3,
                                                const SweepSettings&) const override {
        throw std::logic_error("Compounds cannot be nested; this should never be called.");
    }

    std::optional<SweepHit> PreorderedTypeSweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                                const SweepSettings& settings, ISweepFilter& filter,
                                                const SweepContext& context) const override {
        std::optional<SweepHit> first;
        // Shared by the children of A, so its memory is reused between searches and returned once
        // at the end.
        QuickList<int> overlaps;
        const auto sweepChild = [&](int childIndexA, const SweptShape& childA, const ShapeBounds& boundsA) {
            FindOverlaps(boundsA, childA, b, offsetB, settings.MaximumT, context, overlaps);
            for (const int childIndexB : overlaps) {
                // Asked before the sweep, so a refused pair cannot supply the first contact. A
                // convex A is named as child 0.
                if (!filter.AllowTest(childIndexA, childIndexB)) continue;
                const auto hit = SweepPair(childA, b, childIndexB, offsetB, settings, context);
                // Hits at 0.6, 0.2 and 0.2 leave the second one: an equal time does not replace an
                // earlier find.
                if (hit && (!first || hit->T0 < first->T0)) first = hit;
            }
        };

        const auto& shapeA = *static_cast<const ShapeA*>(a.Data);
        // Turns from A's frame to the world and then into B's. Where both have the same
        // orientation, nothing is left to turn.
        const quaternion orientationInB = Conjugate(b.Orientation) * a.Orientation;
        if constexpr (IConvexShape<ShapeA>) {
            sweepChild(0, a, {shapeA.ComputeBounds(orientationInB), shapeA.ComputeAngularExpansionData()});
        } else {
            for (int i = 0; i < shapeA.ChildCount(); ++i) {
                const SweptShape child = GetChild(a, shapeA.GetChild(i), context.Shapes);
                // The child's own orientation applies first, then that of A within B.
                sweepChild(i, child,
                           context.Shapes[child.Type].ComputeBounds(shapeA.GetChild(i).ShapeIndex.Index(),
                                                                    orientationInB * child.LocalPose.Orientation));
            }
        }
        overlaps.Dispose(context.Pool);
        return first;
    }

private:
    // The children of B that a child of A may reach.
    static void FindOverlaps(const ShapeBounds& boundsA, const SweptShape& childA, const SweptShape& b, float3 offsetB,
                             float maximumT, const SweepContext& context, QuickList<int>& overlaps) {
        // The child's offset from A is turned into world axes, in line with `offsetB` and the
        // velocities; the box and sweep come back in B's frame.
        const auto [box, sweep] = BoundingBoxHelpers::GetLocalBoundingBoxForSweep(
            boundsA, Rotate(childA.Orientation, childA.LocalPose.Position), childA.Velocity, offsetB, b.Orientation,
            b.Velocity, maximumT);
        const auto& shapeB = *static_cast<const ShapeB*>(b.Data);
        // The queries append, so children found for the previous child of A would otherwise be
        // swept again.
        overlaps.Count = 0;
        // A mesh makes its children from its own triangles and so needs no registry.
        if constexpr (std::is_same_v<ShapeB, Mesh>) {
            shapeB.FindLocalOverlaps(box, sweep, maximumT, context.Pool, overlaps);
        } else {
            shapeB.FindLocalOverlaps(box, sweep, maximumT, context.Pool, context.Shapes, overlaps);
        }
    }

    static std::optional<SweepHit> SweepPair(const SweptShape& childA, const SweptShape& b, int childIndexB,
                                             float3 offsetB, const SweepSettings& settings,
                                             const SweepContext& context) {
        const auto& shapeB = *static_cast<const ShapeB*>(b.Data);
        SweptShape childB = b;
        // Declared out here because `childB.Data` points into it until the sweep below is done.
        Mesh::PosedTriangle triangle;
        if constexpr (std::is_same_v<ShapeB, Mesh>) {
            triangle = shapeB.GetPosedLocalChild(childIndexB);
            childB.Type = Triangle::TypeId;
            childB.Data = &triangle.Shape;
            childB.LocalPose = triangle.Pose;
        } else {
            childB = GetChild(b, shapeB.GetChild(childIndexB), context.Shapes);
        }
        const SweepTask* const task = context.SweepTasks.GetTask(childA.Type, childB.Type);
        // Types without a task count as a miss. `offsetB` stays that of the parents, as the local
        // poses already tell where the children are.
        return task ? task->Sweep(childA, childB, offsetB, settings) : std::nullopt;
    }

    // The child keeps its parent's orientation and velocity; type, data and local pose become its
    // own.
    static SweptShape GetChild(const SweptShape& parent, const CompoundChild& child, const Shapes& shapes) {
        SweptShape swept = parent;
        swept.Type = child.ShapeIndex.Type();
        swept.Data = shapes[swept.Type].GetShapeData(child.ShapeIndex.Index());
        swept.LocalPose = child.LocalPose;
        return swept;
    }
};

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
