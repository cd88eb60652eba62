// Two boxes. The axis of least overlap gives the normal; then the faces that look along it are laid over each other.
#pragma once

#include "physics/collision/Box.h"
#include "physics/testers/ManifoldCandidateHelper.h"
#include "physics/testers/SeparatingAxis.h"

namespace TorvekPhysics::CollisionDetection {

// The face of a box that looks along a normal. Its tangents lie along the box's positive axes.
template <class Float>
struct BoxFaceOf {
    // Normal is flipped to look along the requested direction, while the tangents keep their sign,
    // so a corner's place on the face doesn't depend on which of two opposite faces was chosen.
    // The vectors share the space of the axes given to FindFace, which for Test is world space.
    Vector3Of<Float> Normal, TangentX, TangentY;
    // HalfExtent is the distance from the box's centre to the face along Normal. HalfSpanX and
    // HalfSpanY are measured along TangentX and TangentY and must be chosen in the same order as
    // those.
    Float HalfExtent, HalfSpanX, HalfSpanY;
    // Weights of the three axes in feature ids: 1, 4 and 16 for the box's X, Y and Z.
    IntOf<Float> NormalId, TangentXId, TangentYId;
};

// The normal is found in A's frame and turned into world space, where the rest happens, with
// positions relative to A's centre. ClipEdgesOfB and ProjectCornersOfA both describe their points
// by x and y on B's face, so their candidates can share one list. Reduce then picks up to four,
// and PlaceContacts turns those into manifold entries. Float may hold several pairs at once, so
// cases are chosen by masks and not by branches.
struct BoxPairTester {
    template <class Float>
    [[gnu::always_inline]] static ContactManifoldOf<4, Float> Test(const BoxOf<Float>& a, const BoxOf<Float>& b,
                                                                   Float speculativeMargin,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const QuaternionOf<Float>& orientationA,
                                                                   const QuaternionOf<Float>& orientationB) {
        const auto axesA = Matrix3x3Of<Float>::CreateFromQuaternion(orientationA);
        const auto axesB = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        const Vector3Of<Float> halfA{a.HalfWidth, a.HalfHeight, a.HalfLength};
        const Vector3Of<Float> halfB{b.HalfWidth, b.HalfHeight, b.HalfLength};

        ContactManifoldOf<4, Float> manifold;
        // The normal points from B to A. Both the offset and B's axes are first expressed in A's
        // frame, where A's own axes are the unit vectors and most products drop out; the outer
        // Transform brings the result back.
        manifold.Normal = Transform(
            FindLocalNormal(halfA, halfB, TransformByTransposed(offsetB, axesA), MultiplyByTranspose(axesB, axesA)),
            axesA);

        // The signs differ because the faces must look at each other: A's looks against the
        // normal, towards B, and B's looks along it, towards A.
        const BoxFaceOf<Float> faceA = FindFace(halfA, axesA, -manifold.Normal);
        const BoxFaceOf<Float> faceB = FindFace(halfB, axesB, manifold.Normal);
        // Relative to A's centre, like offsetB. PlaceContacts gets this same point, so contact
        // offsets come out relative to A.
        const Vector3Of<Float> faceCenterB = offsetB + faceB.Normal * faceB.HalfExtent;
        const Vector3Of<Float> faceCenterAToB = faceCenterB - faceA.Normal * faceA.HalfExtent;

        // The smaller of the two boxes' largest half extents, so tolerances follow the size of the
        // pair. Halves of (1, 2, 3) and (0.5, 0.5, 4) give min(3, 4) = 3 and a clipping epsilon of
        // 0.00003.
        const Float epsilonScale = Min(Max(halfA.X, Max(halfA.Y, halfA.Z)), Max(halfB.X, Max(halfB.Y, halfB.Z)));
        Candidates<Float> candidates;
        ClipEdgesOfB(faceA, faceB, manifold.Normal, faceCenterAToB, epsilonScale * 1e-5f, candidates);
        ProjectCornersOfA(faceA, faceB, manifold.Normal, faceCenterAToB, candidates);

        ManifoldCandidateOf<Float> contacts[4];
        // A's face is handed over as its normal and its centre seen from B's face centre, hence
        // the minus sign. The tangents must be B's, since the candidates' x and y were measured
        // along them. The negated margin lets contacts that are still slightly apart through.
        ManifoldCandidateHelper::Reduce(candidates, faceA.Normal, manifold.Normal, -faceCenterAToB, faceB.TangentX,
                                        faceB.TangentY, epsilonScale, -speculativeMargin, contacts);
        ManifoldCandidateHelper::PlaceContacts(contacts, faceCenterB, faceB.TangentX, faceB.TangentY, manifold);
        return manifold;
    }

private:
    // Room for 12 candidates: two for each of B's four face edges and one for each of A's four
    // face corners. A further source of candidates needs a larger first number.
    template <class Float>
    using Candidates = ManifoldCandidatesOf<Float, 12, 8>;

    // In A's frame, from B towards A. The rows of `axesB` are B's axes there.
    template <class Float>
    [[gnu::always_inline]] static Vector3Of<Float> FindLocalNormal(const Vector3Of<Float>& halfA,
                                                                   const Vector3Of<Float>& halfB,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const Matrix3x3Of<Float>& axesB) {
        LeastOverlap<Float> least;
        // The three calls go round B's axes in a cycle, and each half extent must belong to the
        // axis passed in the same place. Together with the three edges of A inside each call they
        // cover the nine pairs of edges.
        TryEdgesAgainst(axesB.X, axesB.Y, axesB.Z, halfB.Y, halfB.Z, halfA, offsetB, least);
        TryEdgesAgainst(axesB.Y, axesB.Z, axesB.X, halfB.Z, halfB.X, halfA, offsetB, least);
        TryEdgesAgainst(axesB.Z, axesB.X, axesB.Y, halfB.X, halfB.Y, halfA, offsetB, least);

        // The overlap along A's axes, one per component: the reach of A plus the reach of B minus
        // the distance between the centres. Two aligned boxes with halves of 1 and an offset of
        // (1.5, 0, 0) give 1 + 1 - 1.5 = 0.5 for X and 2 for Y and Z, so X is the least. A
        // negative value is a gap.
        const Vector3Of<Float> depthA =
            halfA + Abs(axesB.X) * halfB.X + Abs(axesB.Y) * halfB.Y + Abs(axesB.Z) * halfB.Z - Abs(offsetB);
        const auto unit = Matrix3x3Of<Float>::CreateIdentity();
        least.Try(depthA.X, unit.X);
        least.Try(depthA.Y, unit.Y);
        least.Try(depthA.Z, unit.Z);

        // The same sum along B's axes. Here B's reach is simply its half extent, and A's is its
        // half extents weighted by the absolute components of the axis, which is already in A's
        // frame.
        least.Try(halfB.X + Dot(halfA, Abs(axesB.X)) - Abs(Dot(offsetB, axesB.X)), axesB.X);
        least.Try(halfB.Y + Dot(halfA, Abs(axesB.Y)) - Abs(Dot(offsetB, axesB.Y)), axesB.Y);
        least.Try(halfB.Z + Dot(halfA, Abs(axesB.Z)) - Abs(Dot(offsetB, axesB.Z)), axesB.Z);
        // The depths use absolute values, so the sign of an axis doesn't matter until here. The
        // winner is turned against offsetB, which makes it point from B to A. If the two are
        // perpendicular, or the centres coincide, it stays as it was tried.
        return ConditionallyNegate(Dot(least.Normal, offsetB) > 0.0f, least.Normal);
    }

    // The three axes across one edge direction of B and the edges of A. Along A's own edge nothing changes, so each is
    // a matter of two coordinates. `other1` and `other2` are B's other axes.
    template <class Float>
    [[gnu::always_inline]] static void TryEdgesAgainst(const Vector3Of<Float>& edgeB, const Vector3Of<Float>& other1,
                                                       const Vector3Of<Float>& other2, Float half1, Float half2,
                                                       const Vector3Of<Float>& halfA, const Vector3Of<Float>& offsetB,
                                                       LeastOverlap<Float>& least) {
        // The cross product of B's edge with one of A's axes has no component along that axis, so
        // only the coordinates u and v are left. For an edge with u = 0.6 and v = 0.8 the length
        // is 1 and the normal is (0.8, -0.6), perpendicular to the edge.
        const auto acrossEdge = [&](auto u, auto v, Vector2Of<Float>& normal) {
            const Float length = Sqrt(edgeB.*u * (edgeB.*u) + edgeB.*v * (edgeB.*v));
            const Float inverseLength = 1.0f / length;
            normal = {edgeB.*v * inverseLength, -(edgeB.*u * inverseLength)};
            const auto along = [&](const Vector3Of<Float>& w) { return Abs(w.*u * normal.X + w.*v * normal.Y); };
            // B's own edge is missing from the sum because the normal is perpendicular to it and
            // its reach is zero. That is why the caller passes only the two other axes with their
            // halves.
            const Float depth = halfA.*u * Abs(normal.X) + halfA.*v * Abs(normal.Y) + half1 * along(other1) +
                                half2 * along(other2) - along(offsetB);
            // Parallel edges have no cross product, and the division above may then give
            // infinities or NaN. The huge depth keeps such an axis from being the least; the face
            // axes cover this case.
            return length < 1e-7f ? Splat<Float>(LargestFloat) : depth;  // the edges are parallel
        };
        using Wide = Vector3Of<Float>;
        const Float zero{};
        Vector2Of<Float> normal;
        // The depth needs its own statement: acrossEdge also writes normal, and within one call
        // the order in which arguments are evaluated isn't fixed. The same variable serves all
        // three axes, so each Try must come before the next acrossEdge.
        const Float depthX = acrossEdge(&Wide::Y, &Wide::Z, normal);
        least.Try(depthX, {zero, normal.X, normal.Y});
        const Float depthY = acrossEdge(&Wide::X, &Wide::Z, normal);
        least.Try(depthY, {normal.X, zero, normal.Y});
        const Float depthZ = acrossEdge(&Wide::X, &Wide::Y, normal);
        least.Try(depthZ, {normal.X, normal.Y, zero});
    }

    // Of equally aligned faces the box's X comes first, then Y.
    template <class Float>
    [[gnu::always_inline]] static BoxFaceOf<Float> FindFace(const Vector3Of<Float>& half,
                                                            const Matrix3x3Of<Float>& axes,
                                                            const Vector3Of<Float>& direction) {
        using Int = IntOf<Float>;
        const Vector3Of<Float> alignment = TransformByTransposed(direction, axes);
        const Vector3Of<Float> magnitude = Abs(alignment);
        const Float most = Max(magnitude.X, Max(magnitude.Y, magnitude.Z));
        // Comparing for equality is exact here, since most is a copy of one of the three
        // magnitudes. Both masks can be set at once; choose and chooseAxis look at isX first, so
        // magnitudes of (0.7, 0.7, 0.1) give the X face.
        const Int isX = magnitude.X == most, isY = magnitude.Y == most;
        const auto choose = [&](const auto& x, const auto& y, const auto& z) { return isX ? x : isY ? y : z; };
        const auto chooseAxis = [&](const Vector3Of<Float>& x, const Vector3Of<Float>& y, const Vector3Of<Float>& z) {
            return ConditionalSelect(isX, x, ConditionalSelect(isY, y, z));
        };
        const Int one = Splat<Int>(1), four = Splat<Int>(4), sixteen = Splat<Int>(16);

        BoxFaceOf<Float> face;
        face.Normal = ConditionallyNegate(choose(alignment.X, alignment.Y, alignment.Z) < 0.0f,
                                          chooseAxis(axes.X, axes.Y, axes.Z));
        // An X face gets the tangents Z and Y, a Y face X and Z, a Z face Y and X. The half spans
        // and tangent ids below repeat this order, so a change here has to be made in all three
        // places.
        face.TangentX = chooseAxis(axes.Z, axes.X, axes.Y);
        face.TangentY = chooseAxis(axes.Y, axes.Z, axes.X);
        face.HalfExtent = choose(half.X, half.Y, half.Z);
        face.HalfSpanX = choose(half.Z, half.X, half.Y);
        face.HalfSpanY = choose(half.Y, half.Z, half.X);
        face.NormalId = choose(one, four, sixteen);
        face.TangentXId = choose(sixteen, one, four);
        face.TangentYId = choose(four, sixteen, one);
        return face;
    }

    // B's face edges, cut off where they leave the prism that A's face sweeps along the normal. Walking round B's face,
    // an edge gives the point where the walk enters the prism and the one where it leaves it or turns the corner.
    template <class Float>
    [[gnu::always_inline]] static void ClipEdgesOfB(const BoxFaceOf<Float>& faceA, const BoxFaceOf<Float>& faceB,
                                                    const Vector3Of<Float>& normal,
                                                    const Vector3Of<Float>& faceCenterAToB, Float epsilon,
                                                    Candidates<Float>& candidates) {
        // Along the normal, A's face is a rectangle: |u| and |v| are at most its half spans, once scaled.
        const Vector3Of<Float> planeU = Cross(faceA.TangentY, normal), planeV = Cross(faceA.TangentX, normal);
        const Float halfU = faceA.HalfSpanX * Abs(Dot(planeU, faceA.TangentX));
        const Float halfV = faceA.HalfSpanY * Abs(Dot(planeV, faceA.TangentY));
        // A point (x, y) of B's face has u = centerU + slopeXU * x + slopeYU * y, and v likewise.
        // Along an edge one of x and y is fixed, so u and v are linear in the other.
        const Float centerU = Dot(planeU, faceCenterAToB), centerV = Dot(planeV, faceCenterAToB);
        const Float slopeXU = Dot(planeU, faceB.TangentX), slopeXV = Dot(planeV, faceB.TangentX);
        const Float slopeYU = Dot(planeU, faceB.TangentY), slopeYV = Dot(planeV, faceB.TangentY);
        const Float inverseXU = 1.0f / slopeXU, inverseXV = 1.0f / slopeXV;
        const Float inverseYU = 1.0f / slopeYU, inverseYV = 1.0f / slopeYV;

        const Float spanX = faceB.HalfSpanX, spanY = faceB.HalfSpanY;
        // Clips an edge that runs along TangentX at the given y. With centerU = 0.5, slopes of 1
        // and 0, halfU = 1 and spanX = 1, the slab leaves x from -1.5 to 0.5 and the edge itself
        // cuts that to -1 to 0.5. The tangents have unit length, so results are distances and can
        // be compared with epsilon.
        const auto clipX = [&](Float y) {
            const auto u = ClipAgainstSlab(centerU + slopeYU * y, slopeXU, inverseXU, halfU);
            const auto v = ClipAgainstSlab(centerV + slopeYV * y, slopeXV, inverseXV, halfV);
            return IntervalOf<Float>{-spanX, spanX}.Intersect(u.Intersect(v));
        };
        const auto clipY = [&](Float x) {
            const auto u = ClipAgainstSlab(centerU + slopeXU * x, slopeYU, inverseYU, halfU);
            const auto v = ClipAgainstSlab(centerV + slopeXV * x, slopeYV, inverseYV, halfV);
            return IntervalOf<Float>{-spanY, spanY}.Intersect(u.Intersect(v));
        };
        // An entry point must lie strictly inside the edge, while an exit may also be its end. A
        // corner of B inside the prism is thus added once, by the edge that ends there, and not
        // again by the one that starts there. In the example of -1 to 0.5, only the exit at 0.5 is
        // added. Stretches shorter than epsilon give no entry, which avoids two nearly equal
        // points.
        const auto enters = [&](const IntervalOf<Float>& edge, Float at, Float span) {
            return (edge.Max - edge.Min > epsilon) & (Abs(at) < span);
        };
        const auto leaves = [&](const IntervalOf<Float>& edge, Float at, Float span) {
            return (edge.Max >= edge.Min) & (Abs(at) <= span);
        };

        // Each axis takes a base-4 digit: 3 for the normal, 2 for the direction the edge runs in,
        // and 1 or 3 for the side it lies on. On an X face the ids are 3 + 32 + 4 = 39 and 47 for
        // the edges along Z, 27 and 59 for those along Y. They stay below 64, so adding 64 marks
        // the exit without a clash.
        const IntOf<Float> normalId = faceB.NormalId * 3, xId = faceB.TangentXId, yId = faceB.TangentYId;
        const IntOf<Float> idX0 = normalId + xId * 2 + yId, idX1 = idX0 + yId * 2;
        const IntOf<Float> idY0 = normalId + yId * 2 + xId, idY1 = idY0 + xId * 2;

        const IntervalOf<Float> x0 = clipX(-spanY);
        candidates.Add(x0.Min, -spanY, idX0, enters(x0, x0.Min, spanX));
        candidates.Add(x0.Max, -spanY, idX0 + 64, leaves(x0, x0.Max, spanX));
        const IntervalOf<Float> y1 = clipY(spanX);
        candidates.Add(spanX, y1.Min, idY1, enters(y1, y1.Min, spanY));
        candidates.Add(spanX, y1.Max, idY1 + 64, leaves(y1, y1.Max, spanY));
        // The walk goes back along this side and the next, so Max is now the entry and Min the
        // exit. Swapping them would add some corners twice and leave others out.
        const IntervalOf<Float> x1 = clipX(spanY);
        candidates.Add(x1.Max, spanY, idX1, enters(x1, x1.Max, spanX));
        candidates.Add(x1.Min, spanY, idX1 + 64, leaves(x1, x1.Min, spanX));
        const IntervalOf<Float> y0 = clipY(-spanX);
        candidates.Add(-spanX, y0.Max, idY0, enters(y0, y0.Max, spanY));
        candidates.Add(-spanX, y0.Min, idY0 + 64, leaves(y0, y0.Min, spanY));
    }

    // A's face corners, moved along the normal onto B's face.
    template <class Float>
    [[gnu::always_inline]] static void ProjectCornersOfA(const BoxFaceOf<Float>& faceA, const BoxFaceOf<Float>& faceB,
                                                         const Vector3Of<Float>& normal,
                                                         const Vector3Of<Float>& faceCenterAToB,
                                                         Candidates<Float>& candidates) {
        const Float normalDot = Dot(faceB.Normal, normal);
        // When the normal lies in B's face there is no projection. The largest float takes the
        // place of infinity because zero times it is still zero, whereas zero times infinity would
        // be NaN.
        const Float inverseDot = Abs(normalDot) > 1e-10f ? 1.0f / normalDot : Splat<Float>(LargestFloat);

        // Projecting is linear, so A's centre and tangents are enough.
        const auto project = [&](const Vector3Of<Float>& v) {
            const Vector3Of<Float> onFace = v - normal * (Dot(v, faceB.Normal) * inverseDot);
            return Vector2Of<Float>{Dot(onFace, faceB.TangentX), Dot(onFace, faceB.TangentY)};
        };
        // A's face centre as seen from B's, slid along the normal into B's plane. Corners are sums
        // of this and the two projected half tangents, which saves projecting four points
        // separately.
        const Vector2Of<Float> center = project(-faceCenterAToB);
        const Vector2Of<Float> x = project(faceA.TangentX * faceA.HalfSpanX);
        const Vector2Of<Float> y = project(faceA.TangentY * faceA.HalfSpanY);
        const auto add = [&](const Vector2Of<Float>& corner, IntOf<Float> id) {
            // Corner ids are negated to keep them apart from the positive edge ids. The bounds are
            // inclusive, so a corner exactly on the rim of B's face counts.
            candidates.Add(corner.X, corner.Y, -id,
                           (Abs(corner.X) <= faceB.HalfSpanX) & (Abs(corner.Y) <= faceB.HalfSpanY));
        };
        // For an X face of A the four ids are -1, -5, -17 and -21, distinct because each tangent
        // has its own power of four.
        add(center - x - y, faceA.NormalId);
        add(center + x - y, faceA.NormalId + faceA.TangentYId);
        add(center - x + y, faceA.NormalId + faceA.TangentXId);
        add(center + x + y, faceA.NormalId + faceA.TangentXId + faceA.TangentYId);
    }
};

}  // namespace TorvekPhysics::CollisionDetection
