#include "physics/collision/DistanceTesters.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

namespace {

// The point of a segment that is nearest to the origin. One without length is a point.
Vector3Wide NearestOnSegment(const Vector3Wide& start, const Vector3Wide& edge) {
    const float4 along = -Dot(start, edge) / Dot(edge, edge);
    return start + edge * Max(Min(along, Splat(1.0f)), float4{});
}

Vector3Wide Nearer(const Vector3Wide& a, const Vector3Wide& b) {
    return ConditionalSelect(LengthSquared(b) < LengthSquared(a), b, a);
}

}  // namespace

PairDistances SphereTriangleDistanceTester::Test(const SphereWide& a, const TriangleWide& b, const Vector3Wide& offsetB,
                                                 const QuaternionWide&, const QuaternionWide& orientationB, int4) {
    // All points are measured from the sphere's centre, along the triangle's axes.
    const auto rotation = Matrix3x3Wide::CreateFromQuaternion(orientationB);
    const Vector3Wide pointA = b.A + TransformByTransposed(offsetB, rotation);
    const Vector3Wide ab = b.B - b.A, ac = b.C - b.A;
    const Vector3Wide normal = Cross(ab, ac);
    const float4 normalSquared = LengthSquared(normal);

    // Barycentric weights of the centre, scaled by the squared length of the normal: negative beyond an edge. By cross
    // products they stay exact on thin triangles.
    const float4 weightB = Dot(normal, Cross(ac, pointA)), weightC = Dot(normal, Cross(pointA, ab));
    const int4 isInside =
        (weightB >= 0.0f) & (weightC >= 0.0f) & (normalSquared - weightB - weightC >= 0.0f) & (normalSquared > 0.0f);

    Vector3Wide nearest = normal * (Dot(normal, pointA) / normalSquared);
    if (!All(isInside)) {
        const Vector3Wide onEdges = Nearer(Nearer(NearestOnSegment(pointA, ab), NearestOnSegment(pointA, ac)),
                                           NearestOnSegment(pointA + ab, ac - ab));
        nearest = ConditionalSelect(isInside, nearest, onEdges);
    }
    return DistancesFromSphere(a.Radius, Transform(nearest, rotation));
}

PairDistances CapsulePairDistanceTester::Test(const CapsuleWide& a, const CapsuleWide& b, const Vector3Wide& offsetB,
                                              const QuaternionWide& orientationA, const QuaternionWide& orientationB,
                                              int4) {
    const Vector3Wide axisA = TransformUnitY(orientationA), axisB = TransformUnitY(orientationB);
    const float4 cosine = Dot(axisA, axisB), offsetAlongA = Dot(axisA, offsetB), offsetAlongB = Dot(axisB, offsetB);

    // From the nearest points of the two lines, each segment in turn gives the point that faces the other's.
    const float4 onLineA = (offsetAlongA - cosine * offsetAlongB) / Max(1.0f - cosine * cosine, Splat(1e-15f));
    const float4 onB = ClampLanes(cosine * ClampLanes(onLineA, a.HalfLength) - offsetAlongB, b.HalfLength);
    const float4 onA = ClampLanes(cosine * onB + offsetAlongA, a.HalfLength);

    const Vector3Wide pointOnA = axisA * onA;
    PairDistances distances = DistancesFromSphere(a.Radius, offsetB + axisB * onB - pointOnA, b.Radius);
    distances.ClosestA += pointOnA;
    return distances;
}

// The squared distance from the box grows ever faster along the capsule's axis, and half its slope is a broken line
// that bends where the axis passes the planes of the faces. So the nearest point lies where that line crosses zero,
// between two neighbouring bends. Beside a face it may be zero for a while, and the middle is taken.
PairDistances CapsuleBoxDistanceTester::Test(const CapsuleWide& a, const BoxWide& b, const Vector3Wide& offsetB,
                                             const QuaternionWide& orientationA, const QuaternionWide& orientationB,
                                             int4) {
    const auto rotation = Matrix3x3Wide::CreateFromQuaternion(orientationB);
    const Vector3Wide center = -TransformByTransposed(offsetB, rotation);
    const Vector3Wide axis = TransformByTransposed(TransformUnitY(orientationA), rotation);
    const auto fromBox = [&](float4 along) {
        const Vector3Wide point = center + axis * along;
        return point - Vector3Wide{ClampLanes(point.X, b.HalfWidth), ClampLanes(point.Y, b.HalfHeight),
                                   ClampLanes(point.Z, b.HalfLength)};
    };

    // The nearest bends, or ends, around the first and around the last zero.
    struct Point {
        float4 Along, Slope;
    };
    const float4 end = a.HalfLength;
    const Point first{-end, Dot(fromBox(-end), axis)}, last{end, Dot(fromBox(end), axis)};
    Point below = first, notBelow = last, notAbove = first, above = last;
    const auto narrow = [](Point& bound, const Point& point, int4 isNearer) {
        bound = {isNearer ? point.Along : bound.Along, isNearer ? point.Slope : bound.Slope};
    };
    const float4 centers[]{center.X, center.Y, center.Z}, axes[]{axis.X, axis.Y, axis.Z};
    const float4 halfExtents[]{b.HalfWidth, b.HalfHeight, b.HalfLength};
    for (int i = 0; i < 6; ++i) {
        const float4 plane = i < 3 ? halfExtents[i] : -halfExtents[i - 3];
        const float4 along = ClampLanes((plane - centers[i % 3]) / axes[i % 3], end);
        const Point bend{along, Dot(fromBox(along), axis)};
        narrow(below, bend, (bend.Slope < 0.0f) & (along > below.Along));
        narrow(notBelow, bend, (bend.Slope >= 0.0f) & (along < notBelow.Along));
        narrow(notAbove, bend, (bend.Slope <= 0.0f) & (along > notAbove.Along));
        narrow(above, bend, (bend.Slope > 0.0f) & (along < above.Along));
    }
    const auto crossing = [](const Point& from, const Point& to) {
        const float4 share = from.Slope / (from.Slope - to.Slope);
        return from.Along + (to.Along - from.Along) * Min(Max(share, float4{}), Splat(1.0f));
    };
    const float4 along = (crossing(below, notBelow) + crossing(above, notAbove)) * 0.5f;

    PairDistances distances = DistancesFromSphere(a.Radius, Transform(-fromBox(along), rotation));
    distances.ClosestA += Transform(axis * along, rotation);
    distances.Intersected = distances.Distance < 0.0f;
    return distances;
}

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
