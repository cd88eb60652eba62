// One collidable made of several shapes, each placed by a pose of its own.
#pragma once

#include "physics/collision/Shapes.h"
#include "physics/core/Tree.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

using TorvekUtilities::Collections::QuickList;

struct CompoundChild {
    TypedIndex ShapeIndex{};
    RigidPose LocalPose{};
};

// All children are visited by every query: best for a few. The children's shapes are convex, stand in the registry and
// outlive the compound; whoever makes a compound returns its buffer to the pool.
struct Compound {
    static constexpr int TypeId = 6;

    Buffer<CompoundChild> Children;

    int ChildCount() const { return Children.Length(); }
    const CompoundChild& GetChild(int compoundChildIndex) const { return Children[compoundChildIndex]; }

    // Where a child stands, measured from the compound's position.
    static RigidPose GetRotatedChildPose(const RigidPose& localPose, quaternion orientation) {
        return RigidPose(Rotate(orientation, localPose.Position), Concatenate(localPose.Orientation, orientation));
    }
    template <class Float>
    [[gnu::always_inline]] static RigidPosesOf<Float> GetRotatedChildPose(const RigidPosesOf<Float>& localPoses,
                                                                          const QuaternionOf<Float>& orientations) {
        return {Transform(localPoses.Position, orientations), Concatenate(localPoses.Orientation, orientations)};
    }
    static BoundingBox ComputeChildBounds(const CompoundChild& child, quaternion orientation, const Shapes& shapes);

    BoundingBox ComputeBounds(quaternion orientation, const Shapes& shapes) const;
    // Each child moves like a shape of its own.
    void AddChildBoundsToBatcher(BoundingBoxBatcher& batcher, const RigidPose& pose, const BodyVelocity& velocity,
                                 int bodyIndex) const;

    // Hits tell the child's index in the compound.
    void RayTest(const RigidPose& pose, const RayData& ray, float& maximumT, const Shapes& shapes,
                 IShapeRayHitHandler& hitHandler) const;

    // Adds the children whose boxes meet a box in the compound's own frame, at rest or on its way from 0 to `maximumT`
    // times `sweep`.
    void FindLocalOverlaps(const BoundingBox& box, BufferPool& pool, const Shapes& shapes,
                           QuickList<int>& overlaps) const;
    void FindLocalOverlaps(const BoundingBox& box, float3 sweep, float maximumT, BufferPool& pool, const Shapes& shapes,
                           QuickList<int>& overlaps) const;
};

// The same with a tree over the children, for many.
struct BigCompound : Compound {
    static constexpr int TypeId = 7;

    Trees::Tree Tree;  // leaf i bounds child i

    BigCompound() = default;
    BigCompound(const Buffer<CompoundChild>& children, const Shapes& shapes, BufferPool& pool);

    void RayTest(const RigidPose& pose, const RayData& ray, float& maximumT, const Shapes& shapes,
                 IShapeRayHitHandler& hitHandler) const;
    void FindLocalOverlaps(const BoundingBox& box, BufferPool& pool, const Shapes& shapes,
                           QuickList<int>& overlaps) const;
    void FindLocalOverlaps(const BoundingBox& box, float3 sweep, float maximumT, BufferPool& pool, const Shapes& shapes,
                           QuickList<int>& overlaps) const;
};

}  // namespace TorvekPhysics
