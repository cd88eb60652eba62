// The ball on the ground: a sphere (A) against one triangle (B) that collides on its front alone.
#pragma once

#include "physics/collision/ContactReductions.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"
#include "physics/math/Matrix3x3Wide.h"

namespace TorvekPhysics::CollisionDetection {

struct SphereTriangleTester {
    template <class Float>
    [[gnu::always_inline]] static ContactManifoldOf<1, Float> Test(const SphereOf<Float>& a, const TriangleOf<Float>& b,
                                                                   Float speculativeMargin,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const QuaternionOf<Float>& orientationB) {
        const auto rotationB = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        const Vector3Of<Float> localOffsetB = TransformByTransposed(offsetB, rotationB);

        // All points are measured from the sphere's centre, along the triangle's axes: far from the world's origin the
        // normal stays exact. The front is where the opposite of `normal` points.
        const Vector3Of<Float> pointA = b.A + localOffsetB;
        const Vector3Of<Float> ab = b.B - b.A, ac = b.C - b.A;
        const Vector3Of<Float> normal = Cross(ab, ac);
        const Float planeValue = Dot(normal, pointA);
        const IntOf<Float> isInFront = planeValue > 0.0f;

        if (!Any(isInFront)) return ContactManifoldOf<1, Float>{};
        ContactManifoldOf<1, Float> manifold;

        // Barycentric weights of the centre, scaled by the squared length of the normal: negative beyond an edge. By
        // cross products they stay exact on long, thin triangles.
        const Float edgeAB = Dot(normal, Cross(pointA, ab)), edgeAC = Dot(normal, Cross(ac, pointA));
        const Float normalSquared = LengthSquared(normal);
        const IntOf<Float> isOutsideAC = edgeAC < 0.0f;
        const IntOf<Float> isOutsideBC = normalSquared - edgeAB - edgeAC < 0.0f;
        const IntOf<Float> isOutside = (edgeAB < 0.0f) | isOutsideAC | isOutsideBC;

        Vector3Of<Float> closest = normal * (planeValue / normalSquared);
        if (Any(isOutside & isInFront)) {
            const Vector3Of<Float> start = ConditionalSelect(isOutsideBC, b.B + localOffsetB, pointA);
            const Vector3Of<Float> direction =
                ConditionalSelect(isOutsideBC, b.C - b.B, ConditionalSelect(isOutsideAC, ac, ab));
            const Float along = -Dot(start, direction) / Dot(direction, direction);
            const Float clamped = Max(Splat<Float>(0.0f), Min(Splat<Float>(1.0f), along));
            closest = ConditionalSelect(isOutside, start + direction * clamped, closest);
        }

        manifold.OffsetA[0] = Transform(closest, rotationB);
        const Float distance = Length(manifold.OffsetA[0]);
        manifold.Normal = manifold.OffsetA[0] * (-1.0f / distance);
        manifold.Depth[0] = a.Radius - distance;
        manifold.FeatureId[0] = isOutside ? Splat<IntOf<Float>>(0) : Splat<IntOf<Float>>(FaceContactFlag);
        manifold.Exists[0] = isInFront & (distance > 0.0f) & (manifold.Depth[0] >= -speculativeMargin);
        return manifold;
    }
};

}  // namespace TorvekPhysics::CollisionDetection
