// A capsule (A) against the front of a triangle (B).
#pragma once

#include "physics/collision/Capsule.h"
#include "physics/collision/ContactReductions.h"
#include "physics/collision/Triangle.h"
#include "physics/testers/CapsulePairTester.h"
#include "physics/testers/SeparatingAxis.h"

namespace TorvekPhysics::CollisionDetection {

// Works in B's frame, where the triangle stays put and the capsule is reduced to the segment of
// its axis. Test picks the direction of least overlap among three edge normals and the face
// normal, places up to two contacts on the triangle for it, and only then measures the depth of
// each. Every lane holds a pair of its own, so edge and face contacts are both computed and masks
// choose between them.
struct CapsuleTriangleTester {
    template <class Float>
    [[gnu::always_inline]] static ContactManifoldOf<2, Float> Test(const CapsuleOf<Float>& a,
                                                                   const TriangleOf<Float>& b, Float speculativeMargin,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const QuaternionOf<Float>& orientationA,
                                                                   const QuaternionOf<Float>& orientationB) {
        using Int = IntOf<Float>;
        const auto axesB = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        const Surface<Float> triangle(b);
        // offsetB leads from A to B, so its negative, turned back by B's orientation, is the
        // capsule's centre as seen from the triangle.
        const Capsule<Float> capsule{-TransformByTransposed(offsetB, axesB),
                                     TransformByTransposed(TransformUnitY(orientationA), axesB), a.HalfLength};

        // The normal: across one of the edges, or the face's own. The capsule's radius adds the same to every depth.
        const Vector3Of<Float> ab = b.B - b.A, ac = b.C - b.A, bc = b.C - b.B;
        // Each Try keeps the shallower overlap: with depths of 0.3 for ab, 0.1 for ac and 0.2 for
        // bc, the lane goes on with ac's normal, start and stretch.
        EdgeOverlap<Float> edge = TestEdge(triangle, b.A, ab, capsule);
        edge.Try(TestEdge(triangle, b.A, ac, capsule));
        edge.Try(TestEdge(triangle, b.B, bc, capsule));
        const Float centerHeight = Dot(triangle.Normal, capsule.Center - triangle.Center);
        // Measures the lower end of the axis against the plane. Upright, with a half length of 1
        // and the centre 1.2 above, it gives 1 - 1.2 = -0.2, which a radius of 0.5 turns into a
        // depth of 0.3.
        const Float faceDepth = a.HalfLength * Abs(Dot(triangle.Normal, capsule.Axis)) - centerHeight;
        // A tie goes to the face. True lanes have all bits set, which the ~ and & on these masks
        // below rely on.
        const Int isEdge = edge.Depth < faceDepth;
        const Vector3Of<Float> normal = ConditionalSelect(isEdge, edge.Normal, triangle.Normal);
        const Float facing = Dot(triangle.Normal, normal);
        // A negative facing means the normal would push the capsule out through the back, so such
        // lanes get no contact.
        const Int isNear = (Min(edge.Depth, faceDepth) + a.Radius >= -speculativeMargin) & (facing >= 0.0f);

        // Leaves early only if no lane is near; otherwise the far lanes are carried along and
        // masked out where Exists is set.
        if (!Any(isNear)) return ContactManifoldOf<2, Float>{};
        ContactManifoldOf<2, Float> manifold;

        // Along the edge: one contact, or two where the capsule lies beside it.
        const Float weight = WeighSideBySide(capsule.Axis, edge.Direction, edge.Normal);
        // Slides both contacts from the nearest point towards the ends of the stretch. With the
        // nearest at 0.5, a stretch from 0 to 2 and a weight of 0.5, base is 0.25 and the contacts
        // lie at 0.25 and 1.25.
        const Float base = edge.AlongEdge - weight * edge.AlongEdge;
        const Float edge0 = base + weight * edge.MinAlongEdge, edge1 = base + weight * edge.MaxAlongEdge;
        Vector3Of<Float> contact0 = edge.Start + edge.Direction * edge0;
        Vector3Of<Float> contact1 = edge.Start + edge.Direction * edge1;
        // A weight of 0 puts both contacts on the same point, which then counts as one.
        const Int isPairOnEdge = isEdge & (edge0 < edge1), isOneOnEdge = isEdge & ~isPairOnEdge;

        // On the face: the ends of the stretch of the capsule's axis that lies over the triangle.
        const IntervalOf<Float> overFace =
            ClipAgainstEdge(b.A, ab, triangle.Normal, capsule)
                .Intersect(ClipAgainstEdge(b.B, bc, triangle.Normal, capsule)
                               .Intersect(ClipAgainstEdge(b.A, -ac, triangle.Normal, capsule)));
        // Clamping keeps the order of the two ends, so end0 can pass end1 only if the three clips
        // left an inverted interval.
        const Float end0 = Min(Max(overFace.Min, -a.HalfLength), a.HalfLength);
        const Float end1 = Max(Min(overFace.Max, a.HalfLength), -a.HalfLength);
        const Vector3Of<Float> point0 = capsule.Center + capsule.Axis * end0;
        const Vector3Of<Float> point1 = capsule.Center + capsule.Axis * end1;
        const Float planeOffset = Dot(triangle.Normal, triangle.Center);
        const Float height0 = Dot(triangle.Normal, point0) - planeOffset;
        const Float height1 = Dot(triangle.Normal, point1) - planeOffset;
        const Vector3Of<Float> onFace0 = point0 - triangle.Normal * height0;
        const Vector3Of<Float> onFace1 = point1 - triangle.Normal * height1;

        // With the face's normal and the centre behind the plane neither mask is set, and the lane
        // ends without contacts.
        const Int isPairOnFace = ~isEdge & (centerHeight >= 0.0f);
        contact0 = ConditionalSelect(isPairOnFace, onFace0, contact0);
        contact1 = ConditionalSelect(isPairOnFace, onFace1, contact1);

        // A capsule that crosses an edge also rests on the face with its far end.
        const Int isFar1 = Abs(end1 - edge.AlongCapsule) > Abs(end0 - edge.AlongCapsule);
        // The far end is the one farther from where the axis comes nearest to the edge. It must
        // lie above the plane, and its projection fills the second slot, which a single edge
        // contact leaves free.
        const Int hasFarEnd = isOneOnEdge & (end0 <= end1) & ((isFar1 ? height1 : height0) > 0.0f);
        contact1 = ConditionalSelect(hasFarEnd, ConditionalSelect(isFar1, onFace1, onFace0), contact1);

        // How deep each contact lies under the capsule: across the axis, or under its end where the axis is upright.
        const Vector3Of<Float> crossing = Cross(Cross(normal, capsule.Axis), capsule.Axis);
        const Vector3Of<Float> across = ConditionalSelect(LengthSquared(crossing) < 1e-8f, -normal, crossing);
        // The choice matters only for an upright axis, where it finds the end lying farthest
        // against the normal; crossing is perpendicular to the axis, so either end would do.
        const Float end = Dot(across, capsule.Axis) < 0.0f ? -a.HalfLength : a.HalfLength;
        const Vector3Of<Float> axisPoint = capsule.Center + capsule.Axis * end;
        const Float alignment = Dot(normal, across);
        const Float inverseAlignment = 1.0f / alignment;
        // Follows the normal from the contact up to the plane through axisPoint and takes that
        // distance off the radius: 0.3 up with a radius of 0.5 leaves a depth of 0.2. The length
        // of across cancels out, so it needs no normalizing.
        const auto depthOf = [&](const Vector3Of<Float>& contact) {
            const Float depth = a.Radius - Dot(axisPoint - contact, across) * inverseAlignment;
            return Abs(alignment) < 1e-15f ? Float{} : depth;
        };
        manifold.Depth[0] = depthOf(contact0);
        manifold.Depth[1] = depthOf(contact1);

        const Int hasFirst = isNear & (isEdge | isPairOnFace),
                  hasSecond = isNear & (isPairOnEdge | isPairOnFace | hasFarEnd);
        // The margin is tested again for each contact, since isNear only vouches for the deepest
        // point and a tilted capsule may have its other contact well clear of the triangle.
        manifold.Exists[0] = hasFirst & (manifold.Depth[0] > -speculativeMargin);
        manifold.Exists[1] = hasSecond & (manifold.Depth[1] > -speculativeMargin);

        // Contacts are named by their order along the axis, and the first that exists tells whether they lie on the
        // face.
        const auto onAxis = [&](const Vector3Of<Float>& contact, Float depth) {
            return Dot(contact + normal * depth - capsule.Center, capsule.Axis);
        };
        const Int isReversed = onAxis(contact1, manifold.Depth[1]) < onAxis(contact0, manifold.Depth[0]);
        const Int faceFlag = (facing >= 0.999999f) & FaceContactFlag;
        manifold.FeatureId[0] = (isReversed & 1) + faceFlag;
        // A reversed lane gives slot 0 the id 1 and slot 1 the id 0, so ids follow the capsule's
        // axis even when the slots swap.
        manifold.FeatureId[1] = (~isReversed & 1) + (faceFlag & ~manifold.Exists[0]);

        // Contacts lie on the triangle; adding offsetB after the rotation measures them from A's
        // centre.
        manifold.OffsetA[0] = Transform(contact0, axesB) + offsetB;
        manifold.OffsetA[1] = Transform(contact1, axesB) + offsetB;
        manifold.Normal = Transform(normal, axesB);
        return manifold;
    }

private:
    // Its axis, in the triangle's frame.
    template <class Float>
    struct Capsule {
        Vector3Of<Float> Center, Axis;
        Float HalfLength;
    };

    template <class Float>
    struct Surface {
        // The corners must stay declared ahead of Center and Normal, whose initializers read them.
        // Normal follows the winding of Cross(C - A, B - A) and marks the front.
        Vector3Of<Float> A, B, C, Center, Normal;

        [[gnu::always_inline]] explicit Surface(const TriangleOf<Float>& triangle)
            : A(triangle.A),
              B(triangle.B),
              C(triangle.C),
              Center((A + B + C) * Splat<Float>(0.33333334f)),
              Normal(Normalize(Cross(C - A, B - A))) {}
    };

    // The overlap along one edge's normal, with the places on edge and axis that contacts are
    // built from. Depth leaves out the capsule's radius, and the Along values are distances from
    // Start or from the capsule's centre.
    template <class Float>
    struct EdgeOverlap {
        Float Depth;
        Vector3Of<Float> Normal, Start, Direction;
        Float AlongCapsule, AlongEdge, MinAlongEdge, MaxAlongEdge;

        [[gnu::always_inline]] void Try(const EdgeOverlap& other) {
            const IntOf<Float> isLess = other.Depth < Depth;
            Normal = ConditionalSelect(isLess, other.Normal, Normal);
            Start = ConditionalSelect(isLess, other.Start, Start);
            Direction = ConditionalSelect(isLess, other.Direction, Direction);
            AlongCapsule = isLess ? other.AlongCapsule : AlongCapsule;
            AlongEdge = isLess ? other.AlongEdge : AlongEdge;
            MinAlongEdge = isLess ? other.MinAlongEdge : MinAlongEdge;
            MaxAlongEdge = isLess ? other.MaxAlongEdge : MaxAlongEdge;
            Depth = Min(other.Depth, Depth);
        }
    };

    // Between the nearest points of the edge and the capsule's axis.
    template <class Float>
    [[gnu::always_inline]] static EdgeOverlap<Float> TestEdge(const Surface<Float>& triangle,
                                                              const Vector3Of<Float>& start,
                                                              const Vector3Of<Float>& edge,
                                                              const Capsule<Float>& capsule) {
        const Float halfLength = capsule.HalfLength, zero{};
        const Float length = Length(edge);
        const Vector3Of<Float> direction = edge * (1.0f / length);
        const Vector3Of<Float> toStart = start - capsule.Center;
        const Float startOnAxis = Dot(capsule.Axis, toStart), startOnEdge = Dot(direction, toStart);
        const Float cosine = Dot(capsule.Axis, direction);
        // Nearest point of the two endless lines, as a distance along the axis. At right angles,
        // with startOnAxis 0.5 and startOnEdge -1, it is 0.5, and edgeLine is 1. The floor keeps
        // parallel lines from dividing by zero.
        const Float line = (startOnAxis - startOnEdge * cosine) / Max(1.0f - cosine * cosine, Splat<Float>(1e-15f));
        const Float edgeLine = line * cosine - startOnEdge;

        // The edge's two ends projected onto the axis and held to the capsule. A negative cosine
        // puts last before first, so the clamp of AlongCapsule sorts them.
        const Float first = Max(-halfLength, Min(halfLength, startOnAxis));
        const Float last = Min(halfLength, Max(-halfLength, startOnAxis + length * cosine));
        const Float reach = halfLength * Abs(cosine);

        EdgeOverlap<Float> overlap;
        overlap.Start = start;
        overlap.Direction = direction;
        // The centre projects to -startOnEdge, and the axis covers reach to both sides of it. With
        // a reach of 1, startOnEdge -0.5 and a length of 3, the stretch runs from 0 to 1.5.
        overlap.MinAlongEdge = Max(zero, Min(length, -reach - startOnEdge));
        overlap.MaxAlongEdge = Min(length, Max(zero, reach - startOnEdge));
        overlap.AlongCapsule = Min(Max(line, Min(first, last)), Max(first, last));
        overlap.AlongEdge = Min(Max(edgeLine, overlap.MinAlongEdge), overlap.MaxAlongEdge);

        // Where the axis touches the edge, across both; along the edge, outwards in the triangle's plane.
        Vector3Of<Float> normal =
            capsule.Center + capsule.Axis * overlap.AlongCapsule - (start + direction * overlap.AlongEdge);
        normal = ConditionalSelect(LengthSquared(normal) < 1e-15f, Cross(edge, capsule.Axis), normal);
        // Reached when the axis also runs parallel to the edge, which leaves the cross product
        // above empty. The sign is settled by isInwards.
        normal = ConditionalSelect(LengthSquared(normal) < 1e-15f, Cross(triangle.Normal, edge), normal);
        // Turns the normal away from the triangle's centre towards the capsule's, as the depth
        // below and the contacts in Test expect.
        const IntOf<Float> isInwards = Dot(capsule.Center - triangle.Center, normal) < 0.0f;
        overlap.Normal = ConditionallyNegate(isInwards, normal) * (1.0f / Length(normal));

        const Float highest =
            Max(Dot(triangle.A, overlap.Normal), Max(Dot(triangle.B, overlap.Normal), Dot(triangle.C, overlap.Normal)));
        // The triangle's highest point along the normal minus the axis's lowest: 0.2 against 0.5 -
        // 0.1 gives -0.2, a gap that the radius may still close.
        overlap.Depth =
            highest - (Dot(capsule.Center, overlap.Normal) - halfLength * Abs(Dot(capsule.Axis, overlap.Normal)));
        return overlap;
    }

    // The part of the capsule's axis on the inner side of the plane that stands on an edge.
    template <class Float>
    [[gnu::always_inline]] static IntervalOf<Float> ClipAgainstEdge(const Vector3Of<Float>& start,
                                                                    const Vector3Of<Float>& edge,
                                                                    const Vector3Of<Float>& faceNormal,
                                                                    const Capsule<Float>& capsule) {
        // Points out of the triangle only if the edges are passed in the order A, B, C, A, which
        // is why Test hands over -ac.
        const Vector3Of<Float> outwards = Cross(faceNormal, edge);
        const Float slope = Dot(capsule.Axis, outwards);
        const Float distance = Dot(outwards, capsule.Center - start);
        // Where the axis crosses the plane, up to its sign: distance -1 and slope 0.5 give -2, so
        // a leaving axis ends at 2. An axis parallel to the plane gets a huge bound that keeps all
        // of it inside, or none outside.
        const Float t = distance / Max(Abs(slope), Splat<Float>(1e-15f));
        const IntOf<Float> isLeaving = slope > 0.0f;
        return {isLeaving ? Splat<Float>(-LargestFloat) : t, isLeaving ? -t : Splat<Float>(LargestFloat)};
    }
};

}  // namespace TorvekPhysics::CollisionDetection
