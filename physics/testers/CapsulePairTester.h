// Two capsules: one contact where their axes are nearest, or two at the ends of the stretch along which they lie side
// by side.
#pragma once

#include "physics/collision/Capsule.h"
#include "physics/collision/ContactManifold.h"
#include "physics/math/Matrix3x3Wide.h"

namespace TorvekPhysics::CollisionDetection {

// How much an axis counts as lying beside another line: 1 up to a sine of 0.01 between it and the plane of the line and
// the normal, 0 from a sine of 0.05 on. In between, two contacts melt into one without a jump.
template <class Float>
[[gnu::always_inline]] inline Float WeighSideBySide(const Vector3Of<Float>& axis, const Vector3Of<Float>& line,
                                                    const Vector3Of<Float>& normal) {
    const Vector3Of<Float> planeNormal = Cross(line, normal);
    const Float lengthSquared = LengthSquared(planeNormal);
    const Float along = Dot(axis, planeNormal);
    const Float squaredSine = lengthSquared < 1e-10f ? Float{} : along * along / lengthSquared;
    return Max(Float{}, Min(Splat<Float>(1.0f), (0.0025000002f - squaredSine) * 416.66666f));
}

struct CapsulePairTester {
    template <class Float>
    [[gnu::always_inline]] static ContactManifoldOf<2, Float> Test(const CapsuleOf<Float>& a, const CapsuleOf<Float>& b,
                                                                   Float speculativeMargin,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const QuaternionOf<Float>& orientationA,
                                                                   const QuaternionOf<Float>& orientationB) {
        const auto axesA = TorvekUtilities::TransformUnitAxes(orientationA);
        const Vector3Of<Float> axisA = axesA.Y, axisB = TransformUnitY(orientationB);

        // The nearest points of the two lines, kept to where each segment faces the other.
        const Float offsetAlongA = Dot(axisA, offsetB), offsetAlongB = Dot(axisB, offsetB), cosine = Dot(axisA, axisB);
        const Float lineA = (offsetAlongA - offsetAlongB * cosine) / Max(1.0f - cosine * cosine, Splat<Float>(1e-15f));
        const Float lineB = lineA * cosine - offsetAlongB;
        const Float reachOfA = a.HalfLength * Abs(cosine), reachOfB = b.HalfLength * Abs(cosine);
        const Float minA = Max(-a.HalfLength, Min(a.HalfLength, offsetAlongA - reachOfB));
        const Float maxA = Min(a.HalfLength, Max(-a.HalfLength, offsetAlongA + reachOfB));
        const Float minB = Max(-b.HalfLength, Min(b.HalfLength, -reachOfA - offsetAlongB));
        const Float maxB = Min(b.HalfLength, Max(-b.HalfLength, reachOfA - offsetAlongB));
        const Float nearestA = Min(Max(lineA, minA), maxA), nearestB = Min(Max(lineB, minB), maxB);

        const Vector3Of<Float> between = axisA * nearestA - (axisB * nearestB + offsetB);
        const Float distance = Length(between);

        ContactManifoldOf<2, Float> manifold;
        manifold.Normal = ConditionalSelect(distance > 1e-7f, between * (1.0f / distance), axesA.X);

        const Float weight = WeighSideBySide(axisA, axisB, manifold.Normal);
        const Float base = nearestA - nearestA * weight;
        const Float onA[2] = {minA * weight + base, base + maxA * weight};
        const Float inverseCosine = 1.0f / cosine;
        for (int i = 0; i < 2; ++i) {
            const Vector3Of<Float> pointOnA = axisA * onA[i];
            const Float facingB = Max(minB, Min(maxB, (onA[i] - offsetAlongA) * inverseCosine));
            const Float separation =
                Abs(cosine) < 1e-7f ? distance : Dot(pointOnA - offsetB - axisB * facingB, manifold.Normal);
            manifold.Depth[i] = a.Radius + b.Radius - separation;
            manifold.OffsetA[i] = pointOnA + manifold.Normal * (manifold.Depth[i] * 0.5f - a.Radius);
            manifold.FeatureId[i] = Splat<IntOf<Float>>(i);
            manifold.Exists[i] = manifold.Depth[i] >= -speculativeMargin;
        }
        manifold.Exists[1] &= onA[1] - onA[0] > a.HalfLength * 1e-7f;
        return manifold;
    }
};

}  // namespace TorvekPhysics::CollisionDetection
