// A capsule (A) against a box (B): the axis of least overlap gives the normal, and the stretch of the capsule's axis
// that lies over the box's face gives the contacts.
#pragma once

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/ContactManifold.h"
#include "physics/testers/SeparatingAxis.h"

namespace TorvekPhysics::CollisionDetection {

// Works in the box's frame and treats the capsule as a line segment; the radius only comes in with
// the final depths. Three edges and three faces compete for the normal, which points from the box
// to the capsule. The segment is then clipped against the chosen face, and the two ends of what
// remains become the contacts, rotated into world directions and relative to the capsule's centre.
struct CapsuleBoxTester {
    template <class Float>
    [[gnu::always_inline]] static ContactManifoldOf<2, Float> Test(const CapsuleOf<Float>& a, const BoxOf<Float>& b,
                                                                   Float speculativeMargin,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const QuaternionOf<Float>& orientationA,
                                                                   const QuaternionOf<Float>& orientationB) {
        using Int = IntOf<Float>;
        const Float one = Splat<Float>(1.0f);
        const auto axesB = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        // offsetB leads from the capsule to the box, so its negative is the capsule's centre as
        // seen from the box. The capsule's length runs along its own Y axis.
        const Line<Float> capsule{-TransformByTransposed(offsetB, axesB),
                                  TransformByTransposed(TransformUnitY(orientationA), axesB), a.HalfLength};
        const Vector3Of<Float> half{b.HalfWidth, b.HalfHeight, b.HalfLength};

        // The capsule can only be nearest to the three edges that meet at the corner on its side.
        const Float toBoxCenter = Min(a.HalfLength, Max(-a.HalfLength, Dot(capsule.Center, capsule.Axis)));
        const Vector3Of<Float> nearest = capsule.Center - capsule.Axis * toBoxCenter;
        const Vector3Of<Float> corner{nearest.X < 0.0f ? -half.X : half.X, nearest.Y < 0.0f ? -half.Y : half.Y,
                                      nearest.Z < 0.0f ? -half.Z : half.Z};
        // TestEdge only knows edges along Z. One Cycle moves X into the place of Z, two move Y
        // there.
        const Line<Float> capsuleX{Cycle(capsule.Center), Cycle(capsule.Axis), a.HalfLength};
        const Line<Float> capsuleY{Cycle(capsuleX.Center), Cycle(capsuleX.Axis), a.HalfLength};
        EdgeOverlap<Float> edge = TestEdge(capsuleX, Cycle(corner), Cycle(half));
        // Three cycles change nothing, so a vector cycled once needs two more to come back, and
        // one cycled twice needs one. This has to happen before Try mixes normals from different
        // edges.
        edge.Normal = Cycle(Cycle(edge.Normal));
        EdgeOverlap<Float> edgeY = TestEdge(capsuleY, Cycle(Cycle(corner)), Cycle(Cycle(half)));
        edgeY.Normal = Cycle(edgeY.Normal);
        edge.Try(edgeY);
        edge.Try(TestEdge(capsule, corner, half));

        // Then the faces on the capsule's side.
        const Vector3Of<Float> sign{capsule.Center.X > 0.0f ? one : -one, capsule.Center.Y > 0.0f ? one : -one,
                                    capsule.Center.Z > 0.0f ? one : -one};
        // The overlap along the box's axes, without the radius, just as in TestEdge; otherwise the
        // depths couldn't be compared. The product of sign and centre is the absolute centre.
        const Vector3Of<Float> faceDepth = half + Abs(capsule.Axis) * a.HalfLength - sign * capsule.Center;
        LeastOverlap<Float> least{edge.Depth, edge.Normal};
        least.Try(faceDepth.X, {sign.X, Float{}, Float{}});
        least.Try(faceDepth.Y, {Float{}, sign.Y, Float{}});
        least.Try(faceDepth.Z, {Float{}, Float{}, sign.Z});
        const Vector3Of<Float>& normal = least.Normal;

        // The axis, moved along the normal onto the face that looks most towards it.
        const Vector3Of<Float> facing = normal * sign;
        const Int isX = facing.X > Max(facing.Y, facing.Z), isY = ~isX & (facing.Y > facing.Z);
        const auto choose = [&](const Vector3Of<Float>& v) { return isX ? v.X : isY ? v.Y : v.Z; };
        const Float alignment = choose(facing);
        const Float inverseAlignment = alignment >= 1e-15f ? 1.0f / alignment : Splat<Float>(1e15f);
        // Dividing by the alignment turns a distance straight above the face into one along the
        // normal: 0.5 above the face at an alignment of 0.8 is 0.625. The climb is how much this
        // height changes for each unit along the axis.
        const Float height = (choose(capsule.Center * sign) - choose(half)) * inverseAlignment;
        const Float climb = choose(capsule.Axis * sign) * inverseAlignment;
        const Vector3Of<Float> start = capsule.Center - normal * height, slope = capsule.Axis - normal * climb;

        // Cut off a hair beyond the face's rim.
        const Float epsilon = 0.001f * Min(Max(half.X, Max(half.Y, half.Z)), Max(a.HalfLength, a.Radius));
        // Solves |start + slope * t| <= limit for t. A start of 0.5, a slope of 1 and a limit of 1
        // give 0.5 and -1.5, put in order by Min and Max. A parallel axis is either within the
        // slab for its whole length or gets an interval with Min above Max, which stays empty when
        // intersected.
        const auto clip = [&](Float start, Float slope, Float half) {
            const Float limit = half + epsilon, all = Splat<Float>(LargestFloat);
            const Float inverse = -1.0f / slope;
            const Float t1 = inverse * (start - limit), t2 = inverse * (start + limit);
            const Int isParallel = Abs(slope) < 1e-15f, isWithin = limit >= Abs(start);
            return IntervalOf<Float>{isParallel ? (isWithin ? -all : all) : Min(t1, t2),
                                     isParallel ? (isWithin ? all : -all) : Max(t1, t2)};
        };
        const IntervalOf<Float> overFace =
            clip(isX ? start.Y : start.X, isX ? slope.Y : slope.X, isX ? half.Y : half.X)
                .Intersect(
                    clip(isX | isY ? start.Z : start.Y, isX | isY ? slope.Z : slope.Y, isX | isY ? half.Z : half.Y));
        const Int isOverFace = overFace.Max >= overFace.Min;
        // Clamps the stretch to the segment. If it lies wholly beyond one end, both values land on
        // that end.
        const Float low = Max(-a.HalfLength, Min(a.HalfLength, overFace.Min));
        const Float high = Min(a.HalfLength, Max(-a.HalfLength, overFace.Max));
        // The point nearest to the edge is taken into the stretch as well. When the axis misses
        // the face, it is the only point and both entries are equal.
        const Float along[2] = {isOverFace ? Min(low, edge.AlongCapsule) : edge.AlongCapsule,
                                isOverFace ? Max(high, edge.AlongCapsule) : edge.AlongCapsule};

        ContactManifoldOf<2, Float> manifold;
        manifold.Normal = Transform(normal, axesB);
        for (int i = 0; i < 2; ++i) {
            manifold.Depth[i] = a.Radius - (height + climb * along[i]);
            manifold.OffsetA[i] =
                Transform(capsule.Axis * along[i] + normal * (0.5f * manifold.Depth[i] - a.Radius), axesB);
            manifold.FeatureId[i] = Splat<Int>(i);
            manifold.Exists[i] = manifold.Depth[i] >= -speculativeMargin;
        }
        // Drops the second contact when both fall together. The comparison is strict, so a half
        // length of zero also leaves one contact.
        manifold.Exists[1] &= along[1] - along[0] > a.HalfLength * 1e-7f;
        return manifold;
    }

private:
    // The capsule's axis as the box sees it.
    template <class Float>
    struct Line {
        Vector3Of<Float> Center, Axis;
        Float HalfLength;
    };

    template <class Float>
    struct EdgeOverlap {
        // Depth leaves the radius out. AlongCapsule is the signed distance from the capsule's
        // centre along its axis, and Test uses it even when a face gives the normal.
        Float Depth, AlongCapsule;
        Vector3Of<Float> Normal;

        [[gnu::always_inline]] void Try(const EdgeOverlap& other) {
            // Equal depths keep the earlier edge. The three fields must be switched together,
            // since they describe one edge.
            const IntOf<Float> isLess = other.Depth < Depth;
            Depth = isLess ? other.Depth : Depth;
            AlongCapsule = isLess ? other.AlongCapsule : AlongCapsule;
            Normal = ConditionalSelect(isLess, other.Normal, Normal);
        }
    };

    template <class Float>
    [[gnu::always_inline]] static Vector3Of<Float> Cycle(const Vector3Of<Float>& v) {
        return {v.Y, v.Z, v.X};
    }

    // The box's edge along Z through the corner. The overlap leaves the capsule's radius out.
    template <class Float>
    [[gnu::always_inline]] static EdgeOverlap<Float> TestEdge(const Line<Float>& capsule,
                                                              const Vector3Of<Float>& corner,
                                                              const Vector3Of<Float>& half) {
        const auto& [center, axis, halfLength] = capsule;
        // The middle of the edge, at z = 0, projected onto the capsule's axis.
        const Float edgeOnAxis = (corner.X - center.X) * axis.X + (corner.Y - center.Y) * axis.Y - axis.Z * center.Z;
        // Where the two lines, taken as endless, come closest. For parallel lines the divisor is
        // held at 1e-15 and the result means little; the intervals below then bring it back to
        // where the segments lie side by side.
        const Float line = (axis.Z * center.Z + edgeOnAxis) / Max(Splat<Float>(1e-15f), 1.0f - axis.Z * axis.Z);
        const Float reachOfEdge = half.Z * Abs(axis.Z), reachOfCapsule = halfLength * Abs(axis.Z);
        const Float minA = Max(-halfLength, Min(halfLength, edgeOnAxis - reachOfEdge));
        const Float maxA = Min(halfLength, Max(-halfLength, edgeOnAxis + reachOfEdge));
        const Float minB = Max(-half.Z, Min(half.Z, center.Z - reachOfCapsule));
        const Float maxB = Min(half.Z, Max(-half.Z, center.Z + reachOfCapsule));
        const Float along = Min(Max(line, minA), maxA);
        // Uses the unclamped line on purpose: each segment is limited by its own length and by the
        // other's projection onto it.
        const Float onEdge = Min(Max(axis.Z * line + center.Z, minB), maxB);

        // Where the axis touches the edge, a direction across both will do; along the edge, any across it.
        const Vector3Of<Float> closest = center + axis * along;
        Vector3Of<Float> normal{closest.X - corner.X, closest.Y - corner.Y, closest.Z - onEdge};
        Float lengthSquared = LengthSquared(normal);
        // The limit is for the squared length, so it stands for a distance of 0.00001. Below that
        // the difference is too short to give a direction.
        const IntOf<Float> isTouching = lengthSquared < 1e-10f;
        const Float acrossSquared = axis.X * axis.X + axis.Y * axis.Y;
        const IntOf<Float> isAlongEdge = acrossSquared < 1e-10f;
        const Float one = Splat<Float>(1.0f), zero{};
        normal =
            ConditionalSelect(isTouching, {isAlongEdge ? one : -axis.Y, isAlongEdge ? zero : axis.X, zero}, normal);
        // Must change along with the normal, or the scaling below would not give a unit vector.
        lengthSquared = isTouching ? (isAlongEdge ? one : acrossSquared) : lengthSquared;
        // Turned away from the box's centre. If the axis has sunk into the box, the difference
        // points inwards and is flipped.
        normal = ConditionallyNegate(Dot(normal, center) < 0.0f, normal) * (1.0f / Sqrt(lengthSquared));
        // For half extents of 1, a centre of (0, 2, 0.5), an axis of (1, 0, 0) and a half length
        // of 1, the closest point is (1, 2, 0.5) and the normal (0, 1, 0), so the depth is 1 - 2 =
        // -1, a gap of 1.
        return {Dot(half, Abs(normal)) - Dot(closest, normal), along, normal};
    }
};

}  // namespace TorvekPhysics::CollisionDetection
