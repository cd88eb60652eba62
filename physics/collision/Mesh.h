// Triangles that share one frame and one scale along each axis, with a tree over them.
#pragma once

#include "physics/collision/Shapes.h"
#include "physics/collision/Triangle.h"
#include "physics/core/Tree.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

using TorvekUtilities::Collections::QuickList;

// Triangles and tree stay unscaled; queries come to them. The triangles belong to whoever made the mesh. Only their
// fronts are solid to rays.
struct Mesh {
    static constexpr int TypeId = 8;
    static constexpr int Id = TypeId;

    Trees::Tree Tree;  // leaf i bounds triangle i
    Buffer<Triangle> Triangles;

    Mesh() = default;
    // Fails without triangles and for coordinates that are not finite.
    Mesh(const Buffer<Triangle>& triangles, float3 scale, BufferPool& pool);

    float3 Scale() const { return scale; }
    void SetScale(float3 value);

    int ChildCount() const { return Triangles.Length(); }
    Triangle GetLocalChild(int triangleIndex) const {
        const Triangle& triangle = Triangles[triangleIndex];
        return {triangle.A * scale, triangle.B * scale, triangle.C * scale};
    }
    // About its own centre, which stands at the pose.
    struct PosedTriangle {
        Triangle Shape;
        RigidPose Pose;
    };
    PosedTriangle GetPosedLocalChild(int triangleIndex) const;

    BoundingBox ComputeBounds(quaternion orientation) const;

    // Hits tell the triangle's index.
    void RayTest(const RigidPose& pose, const RayData& ray, float& maximumT, IShapeRayHitHandler& hitHandler) const;

    // Adds the triangles whose boxes meet a box in the mesh's own, scaled frame, at rest or on its way from 0 to
    // `maximumT` times `sweep`.
    void FindLocalOverlaps(const BoundingBox& box, BufferPool& pool, QuickList<int>& overlaps) const;
    void FindLocalOverlaps(const BoundingBox& box, float3 sweep, float maximumT, BufferPool& pool,
                           QuickList<int>& overlaps) const;
    // The same for a tester that may shorten the way as it goes, nearer triangles first.
    template <Trees::ISweepLeafTester Tester>
    void Sweep(const BoundingBox& box, float3 sweep, float maximumT, Tester& tester) const {
        const BoundingBox local = Unscaled(box);
        Tree.Sweep(local.Min, local.Max, sweep * inverseScale, maximumT, tester);
    }

private:
    BoundingBox Unscaled(const BoundingBox& box) const;

    float3 scale{1, 1, 1};
    float3 inverseScale{1, 1, 1};
};

}  // namespace TorvekPhysics
