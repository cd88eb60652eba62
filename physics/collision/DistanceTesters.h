// How far apart two convex shapes are at four moments at once: what a sweep asks while it looks for the time of impact.
// The pairs of this file have exact formulas; GJKDistanceTester serves all others.
#pragma once

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

// Measured from A's centre along the world's axes. Where the cores of two shapes meet (a centre, a segment, or all of a
// shape without a radius) there is no nearest point, and `ClosestA` and `Normal` are not numbers.
struct PairDistances {
    int4 Intersected;
    float4 Distance;  // between the surfaces, negative where they overlap
    Vector3Wide ClosestA;
    Vector3Wide Normal;  // of unit length, from B towards A
};

// `offsetB` is B's centre less A's. Lanes marked as inactive may hold anything.
template <class Tester, class ShapeWideA, class ShapeWideB>
concept IPairDistanceTester = requires(const ShapeWideA& a, const ShapeWideB& b, const Vector3Wide& offsetB,
                                       const QuaternionWide& orientation, int4 inactiveLanes) {
    { Tester::Test(a, b, offsetB, orientation, orientation, inactiveLanes) } -> std::same_as<PairDistances>;
};

// `toB` leads from the centre of the sphere A to the nearest point of B's core, which `radiusB` inflates.
[[gnu::always_inline]] inline PairDistances DistancesFromSphere(float4 radiusA, const Vector3Wide& toB,
                                                                float4 radiusB = float4{}) {
    const float4 length = Length(toB);
    const Vector3Wide normal = toB * (-1.0f / length);
    const float4 distance = length - radiusA - radiusB;
    return {distance <= 0.0f, distance, normal * -radiusA, normal};
}

[[gnu::always_inline]] inline float4 ClampLanes(float4 value, float4 limit) {
    return Min(Max(value, -limit), limit);
}

struct SpherePairDistanceTester {
    static PairDistances Test(const SphereWide& a, const SphereWide& b, const Vector3Wide& offsetB,
                              const QuaternionWide&, const QuaternionWide&, int4) {
        return DistancesFromSphere(a.Radius, offsetB, b.Radius);
    }
};

struct SphereCapsuleDistanceTester {
    static PairDistances Test(const SphereWide& a, const CapsuleWide& b, const Vector3Wide& offsetB,
                              const QuaternionWide&, const QuaternionWide& orientationB, int4) {
        const Vector3Wide axis = TransformUnitY(orientationB);
        const float4 along = ClampLanes(-Dot(offsetB, axis), b.HalfLength);
        return DistancesFromSphere(a.Radius, offsetB + axis * along, b.Radius);
    }
};

struct SphereBoxDistanceTester {
    static PairDistances Test(const SphereWide& a, const BoxWide& b, const Vector3Wide& offsetB, const QuaternionWide&,
                              const QuaternionWide& orientationB, int4) {
        const auto rotation = Matrix3x3Wide::CreateFromQuaternion(orientationB);
        const Vector3Wide offset = TransformByTransposed(offsetB, rotation);
        const Vector3Wide nearest{ClampLanes(offset.X, b.HalfWidth), ClampLanes(offset.Y, b.HalfHeight),
                                  ClampLanes(offset.Z, b.HalfLength)};
        return DistancesFromSphere(a.Radius, Transform(offset - nearest, rotation));
    }
};

struct SphereCylinderDistanceTester {
    static PairDistances Test(const SphereWide& a, const CylinderWide& b, const Vector3Wide& offsetB,
                              const QuaternionWide&, const QuaternionWide& orientationB, int4) {
        const auto rotation = Matrix3x3Wide::CreateFromQuaternion(orientationB);
        const Vector3Wide offset = TransformByTransposed(offsetB, rotation);
        const float4 fromAxis = Sqrt(offset.X * offset.X + offset.Z * offset.Z);
        const float4 inwards = fromAxis > b.Radius ? b.Radius / fromAxis : Splat(1.0f);
        const Vector3Wide nearest{offset.X * inwards, ClampLanes(offset.Y, b.HalfLength), offset.Z * inwards};
        PairDistances distances = DistancesFromSphere(a.Radius, Transform(offset - nearest, rotation));
        distances.Intersected = distances.Distance < 0.0f;
        return distances;
    }
};

// The triangle has no back here.
struct SphereTriangleDistanceTester {
    static PairDistances Test(const SphereWide& a, const TriangleWide& b, const Vector3Wide& offsetB,
                              const QuaternionWide&, const QuaternionWide& orientationB, int4);
};

struct CapsulePairDistanceTester {
    static PairDistances Test(const CapsuleWide& a, const CapsuleWide& b, const Vector3Wide& offsetB,
                              const QuaternionWide& orientationA, const QuaternionWide& orientationB, int4);
};

struct CapsuleBoxDistanceTester {
    static PairDistances Test(const CapsuleWide& a, const BoxWide& b, const Vector3Wide& offsetB,
                              const QuaternionWide& orientationA, const QuaternionWide& orientationB, int4);
};

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
