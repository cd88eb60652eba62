/*
 * Answers ray, bounds and overlap queries on a scaled set of triangles through a tree built once
 * over their unscaled bounds. Rays, and the boxes of plain overlap queries, are brought into that
 * unscaled frame by the inverse scale, and hit normals are taken back out of it. A new scale
 * therefore changes only the two stored factors and leaves the tree as it is.
 */
#include "physics/collision/Mesh.h"

#include <stdexcept>

#include "physics/collision/ShapeTreeQueries.h"

namespace TorvekPhysics {

namespace {

constexpr float largest = std::numeric_limits<float>::max();

bool IsFinite(float3 v) {
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

BoundingBox BoundsOf(const Triangle& triangle) {
    return {Min(triangle.A, Min(triangle.B, triangle.C)), Max(triangle.A, Max(triangle.B, triangle.C))};
}

// Ray parameters are the same in the mesh's unscaled frame as in the world, since origin and direction scale alike.
struct HitLeafTester {
    const Buffer<Triangle>& Triangles;
    const RayData& OriginalRay;
    RotationAxes Orientation;
    float3 InverseScale;
    IShapeRayHitHandler& HitHandler;

    void TestLeaf(int leafIndex, const RayData& localRay, float& maximumT) {
        const Triangle& triangle = Triangles[leafIndex];
        const std::optional<RayHit> hit =
            Triangle::RayTest(triangle.A, triangle.B, triangle.C, localRay.Origin, localRay.Direction);
        if (!hit || hit->T > maximumT) return;
        // A normal scales by the inverse, or it would no longer be at right angles to the surface:
        // under a scale of (2, 1, 1), the plane x + y = 1 becomes x / 2 + y = 1, and (1, 1, 0)
        // becomes (0.5, 1, 0).
        const float3 normal = hit->Normal * InverseScale;
        const float3 turned = normal.x * Orientation.x + normal.y * Orientation.y + normal.z * Orientation.z;
        HitHandler.OnRayHit(OriginalRay, maximumT, hit->T, Normalize(turned), leafIndex);
    }
};

}  // namespace

Mesh::Mesh(const Buffer<Triangle>& triangles, float3 scale, BufferPool& pool)
    : Tree(pool, triangles.Length()), Triangles(triangles) {
    Buffer<BoundingBox> bounds = pool.Take<BoundingBox>(triangles.Length());
    for (int i = 0; i < triangles.Length(); ++i) {
        const Triangle& triangle = triangles[i];
        if (!IsFinite(triangle.A) || !IsFinite(triangle.B) || !IsFinite(triangle.C)) {
            // The mesh's destructor does not run when its constructor throws, so what was taken
            // from the pool goes back here.
            pool.Return(bounds);
            Tree.Dispose(pool);
            throw std::invalid_argument("A mesh's triangles must have finite coordinates.");
        }
        // Entry i must belong to triangle i, because a leaf index later serves as the index into
        // Triangles.
        bounds[i] = BoundsOf(triangle);
    }
    Tree.SweepBuild(pool, bounds);
    pool.Return(bounds);
    SetScale(scale);
}

void Mesh::SetScale(float3 value) {
    // A flat axis gets a huge finite factor, since 0 times infinity would be NaN. A box from -0.5
    // to 0.5 then spans about -1.7e38 to 1.7e38, while one from 1 to 2 stays clear of ordinary
    // coordinates.
    const auto inverse = [](float component) { return component != 0 ? 1 / component : largest; };
    scale = value;
    inverseScale = {inverse(value.x), inverse(value.y), inverse(value.z)};
}

Mesh::PosedTriangle Mesh::GetPosedLocalChild(int triangleIndex) const {
    const Triangle child = GetLocalChild(triangleIndex);
    const float3 center = (child.A + child.B + child.C) * 0.33333334f;
    // The corners are relative to their mean and the pose puts them back: x values of 0, 3 and 6
    // become -3, 0 and 3 around 3.
    return {{child.A - center, child.B - center, child.C - center}, RigidPose(center)};
}

BoundingBox Mesh::ComputeBounds(quaternion orientation) const {
    // Inverted, so that the first triangle replaces it whole. Without triangles it is returned
    // like this, with Min above Max.
    BoundingBox bounds({largest, largest, largest}, {-largest, -largest, -largest});
    for (int i = 0; i < ChildCount(); ++i) {
        const Triangle child = GetLocalChild(i);
        const BoundingBox turned =
            BoundsOf({Rotate(orientation, child.A), Rotate(orientation, child.B), Rotate(orientation, child.C)});
        bounds = {Min(bounds.Min, turned.Min), Max(bounds.Max, turned.Max)};
    }
    return bounds;
}

void Mesh::RayTest(const RigidPose& pose, const RayData& ray, float& maximumT, IShapeRayHitHandler& hitHandler) const {
    HitLeafTester tester{Triangles, ray, TurnedAxes(pose.Orientation), inverseScale, hitHandler};
    const quaternion toLocal = Conjugate(pose.Orientation);
    // The pose is undone in reverse: position, rotation, then scale. The direction has no position
    // to undo and is not normalized, which would change the meaning of maximumT.
    Tree.RayCast(inverseScale * Rotate(toLocal, ray.Origin - pose.Position),
                 inverseScale * Rotate(toLocal, ray.Direction), maximumT, tester);
}

// A negative scale exchanges the corners.
BoundingBox Mesh::Unscaled(const BoundingBox& box) const {
    // With a scale of -2, the range 1 to 4 gives -0.5 and -2, which the next line puts in order as
    // -2 to -0.5.
    const float3 a = box.Min * inverseScale, b = box.Max * inverseScale;
    return {Min(a, b), Max(a, b)};
}

void Mesh::FindLocalOverlaps(const BoundingBox& box, BufferPool& pool, QuickList<int>& overlaps) const {
    ShapeTreeOverlapEnumerator enumerator{pool, overlaps};
    Tree.GetOverlaps(Unscaled(box), enumerator);
}

void Mesh::FindLocalOverlaps(const BoundingBox& box, float3 sweep, float maximumT, BufferPool& pool,
                             QuickList<int>& overlaps) const {
    ShapeTreeOverlapEnumerator enumerator{pool, overlaps};
    Sweep(box, sweep, maximumT, enumerator);
}

}  // namespace TorvekPhysics
