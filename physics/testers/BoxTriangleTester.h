// A box (A) against the front of a triangle (B), in the box's frame.
#pragma once

#include "physics/collision/Box.h"
#include "physics/collision/ContactReductions.h"
#include "physics/collision/Triangle.h"
#include "physics/testers/ManifoldCandidateHelper.h"
#include "physics/testers/SeparatingAxis.h"

namespace TorvekPhysics::CollisionDetection {

// Everything up to the candidates happens in the box's frame, where the box is centred on the
// origin and its axes are the unit vectors; only the results are rotated by axesA. FindNormal
// picks the axis, FindFace the box's face, and AddCorners and AddEdges describe their points in
// one plane frame around the triangle's centre. The isInFront mask switches off each candidate
// when the normal doesn't look out of the triangle's front.
struct BoxTriangleTester {
    template <class Float>
    [[gnu::always_inline]] static ContactManifoldOf<4, Float> Test(const BoxOf<Float>& a, const TriangleOf<Float>& b,
                                                                   Float speculativeMargin,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const QuaternionOf<Float>& orientationA,
                                                                   const QuaternionOf<Float>& orientationB) {
        const auto axesA = Matrix3x3Of<Float>::CreateFromQuaternion(orientationA);
        const auto axesB = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        const auto toBox = [&](const Vector3Of<Float>& vertex) {
            // The vertex is rotated into world directions, shifted by offsetB so that it is
            // relative to the box's centre, and then taken into the box's frame.
            return TransformByTransposed(offsetB + Transform(vertex, axesB), axesA);
        };
        const Vector3Of<Float> half{a.HalfWidth, a.HalfHeight, a.HalfLength};
        const TriangleOf<Float> triangle{toBox(b.A), toBox(b.B), toBox(b.C)};
        // The edges run round the triangle and are not normalised. AddEdges relies on both: a
        // parameter of 1 is the end of an edge, and that end is the start of the next.
        const Edges<Float> edges{triangle.B - triangle.A, triangle.C - triangle.B, triangle.A - triangle.C};
        const Vector3Of<Float> center = (triangle.A + triangle.B + triangle.C) * Splat<Float>(0.33333334f);
        // Corners (0,0,0), (1,0,0) and (0,1,0) give AB = (1,0,0), CA = (0,-1,0) and a front of
        // (0,0,-1), so seen from the front the corners run clockwise. Changing the order of the
        // vertices, or of the factors, turns the solid side round.
        const Vector3Of<Float> front = Normalize(Cross(edges.AB, edges.CA));

        const Vector3Of<Float> normal = FindNormal(half, triangle, edges, center, front);
        // The normal points from the triangle to the box, so a positive product means that the box
        // is pushed out through the front. A normal lying in the triangle's plane gives no
        // contacts either.
        const IntOf<Float> isInFront = Dot(front, normal) > 0.0f;
        const Face<Float> face = FindFace(half, normal);

        const Vector3Of<Float> tangentX = edges.AB * (1.0f / Length(edges.AB));
        const Vector3Of<Float> tangentY = Cross(tangentX, front);
        // The order matters: Add takes the first entry as the origin and the other two as the x
        // and y directions. Both tangents are unit vectors in the triangle's plane, so coordinates
        // are plain distances.
        const Vector3Of<Float> frame[] = {center, tangentX, tangentY};
        Candidates<Float> candidates;
        AddCorners(face, triangle, edges, front, normal, frame, isInFront, candidates);
        AddEdges(face, triangle, edges, normal, frame, isInFront, candidates);

        // The minimum is taken over squared lengths so that one square root is enough.
        const Float shortestEdge =
            Sqrt(Min(LengthSquared(edges.AB), Min(LengthSquared(edges.BC), LengthSquared(edges.CA))));
        // The smallest feature of either shape sets the tolerance: half extents of (1, 2, 3) and a
        // shortest edge of 0.5 give 0.5.
        const Float epsilonScale = Min(Min(half.X, Min(half.Y, half.Z)), shortestEdge);
        ManifoldCandidateOf<Float> contacts[4];
        ManifoldCandidateHelper::Reduce(candidates, face.Normal, normal, face.Center - center, tangentX, tangentY,
                                        epsilonScale, -speculativeMargin, contacts);

        ContactManifoldOf<4, Float> manifold;
        manifold.Normal = Transform(normal, axesA);
        // The candidates' coordinates are the same in any frame, so rotating the centre and the
        // tangents is enough to place the contacts in world directions, relative to the box's
        // centre.
        ManifoldCandidateHelper::PlaceContacts(contacts, Transform(center, axesA), Transform(tangentX, axesA),
                                               Transform(tangentY, axesA), manifold);
        // Comes after PlaceContacts because it adds to an id that must already be there. The
        // comparison gives all ones or zero, so the mask yields the flag or nothing. The limit of
        // 0.999999 allows about 0.08 degrees between the normal and the triangle's front.
        manifold.FeatureId[0] += (Dot(front, normal) >= 0.999999f) & FaceContactFlag;
        return manifold;
    }

private:
    template <class Float>
    using Candidates = ManifoldCandidatesOf<Float, 10, 6>;

    template <class Float>
    struct Edges {
        // Each runs from the vertex of its first letter to that of its second.
        Vector3Of<Float> AB, BC, CA;
    };

    // The face of the box that looks at the triangle.
    template <class Float>
    struct Face {
        // In the box's frame, with Center measured from the box's centre. Normal carries a sign,
        // while the tangents point along positive axes.
        Vector3Of<Float> Normal, Center, TangentX, TangentY;
        Float HalfSpanX, HalfSpanY;
        IntOf<Float> BaseId, XId, YId;
    };

    // Towards the box.
    template <class Float>
    [[gnu::always_inline]] static Vector3Of<Float> FindNormal(const Vector3Of<Float>& half,
                                                              const TriangleOf<Float>& triangle,
                                                              const Edges<Float>& edges, const Vector3Of<Float>& center,
                                                              const Vector3Of<Float>& front) {
        const Float zero{}, one = Splat<Float>(1.0f);
        // The box covers -extent to extent along the axis, the triangle the range of its three
        // projections. The result is the shorter of the two ways apart. With an extent of 1 and
        // projections 0.5, 2 and 3 it is min(1 - 0.5, 3 + 1) = 0.5; a gap makes it negative.
        const auto depthOf = [](Float extent, Float a, Float b, Float c) {
            return Min(extent - Min(a, Min(b, c)), Max(a, Max(b, c)) + extent);
        };
        // Across an edge of the triangle and one of the box; along the latter nothing changes.
        const auto acrossEdges = [&](const Vector3Of<Float>& edge, auto u, auto v) {
            const Float length = Sqrt(edge.*u * (edge.*u) + edge.*v * (edge.*v));
            const Float inverseLength = 1.0f / length;
            // Turns the axis towards the box, which sits at the origin. For an edge with u = 0 and
            // v = 2 and a centre at u = 3 the product is 6, so the scale is -0.5 and the normal
            // (-1, 0), away from the triangle. The depth is the same for either sign.
            const IntOf<Float> isAway = edge.*v * (center.*u) - edge.*u * (center.*v) < 0.0f;
            const Float scale = isAway ? inverseLength : -inverseLength;
            const Float x = edge.*v * scale, y = -(edge.*u * scale);
            const auto project = [&](const Vector3Of<Float>& p) { return p.*u * x + p.*v * y; };
            const Float depth = depthOf(half.*u * Abs(x) + half.*v * Abs(y), project(triangle.A), project(triangle.B),
                                        project(triangle.C));
            // An edge parallel to the box's axis has no direction across both. The huge depth
            // keeps it from winning and hides whatever the division by a tiny length gave.
            return Vector3Of<Float>{length < 1e-7f ? Splat<Float>(LargestFloat) : depth, x, y};
        };
        using Wide = Vector3Of<Float>;
        LeastOverlap<Float> least;
        for (const Wide* edge : {&edges.AB, &edges.BC, &edges.CA}) {
            const auto alongX = acrossEdges(*edge, &Wide::Y, &Wide::Z);
            least.Try(alongX.X, {zero, alongX.Y, alongX.Z});
            const auto alongY = acrossEdges(*edge, &Wide::X, &Wide::Z);
            least.Try(alongY.X, {alongY.Y, zero, alongY.Z});
            const auto alongZ = acrossEdges(*edge, &Wide::X, &Wide::Y);
            least.Try(alongZ.X, {alongZ.Y, alongZ.Z, zero});
        }

        const auto& [a, b, c] = triangle;
        // The box's face axes. The normal has to lead from the triangle to the box, so a centre on
        // the negative side gives +1; a centre at exactly zero gives -1.
        least.Try(depthOf(half.X, a.X, b.X, c.X), {center.X < 0.0f ? one : -one, zero, zero});
        least.Try(depthOf(half.Y, a.Y, b.Y, c.Y), {zero, center.Y < 0.0f ? one : -one, zero});
        least.Try(depthOf(half.Z, a.Z, b.Z, c.Z), {zero, zero, center.Z < 0.0f ? one : -one});

        const Float centerHeight = Dot(front, center);
        // All points of the triangle share one height along its own normal, so the overlap is the
        // box's reach minus that height. A unit cube's half of 0.5 and a height of 0.2 leave 0.3.
        // If the box's centre is behind the plane, the height is positive and the normal becomes
        // -front; should this axis win, Test drops the contacts.
        least.Try(Dot(half, Abs(front)) - Abs(centerHeight), ConditionallyNegate(centerHeight > 0.0f, front));
        return least.Normal;
    }

    // Of equally aligned faces the last axis comes first.
    template <class Float>
    [[gnu::always_inline]] static Face<Float> FindFace(const Vector3Of<Float>& half, const Vector3Of<Float>& normal) {
        using Int = IntOf<Float>;
        const Float zero{}, one = Splat<Float>(1.0f);
        const Vector3Of<Float> magnitude = Abs(normal);
        // The comparisons are strict and isZ takes what is left, so exactly one mask is set in
        // each lane, also for ties. Normals of equal components give Z.
        const Int isX = (magnitude.X > magnitude.Y) & (magnitude.X > magnitude.Z);
        const Int isY = ~isX & (magnitude.Y > magnitude.Z), isZ = ~(isX | isY);
        // The normal looks towards the box, so the face that meets the triangle is on the opposite
        // side: a normal of (0, 0, -1) selects the face at +Z.
        const Float sign = (isX ? normal.X : isY ? normal.Y : normal.Z) < 0.0f ? one : -one;
        const Int isPositive = sign > 0.0f;

        Face<Float> face;
        face.Normal = {isX ? sign : zero, isY ? sign : zero, isZ ? sign : zero};
        face.Center = face.Normal * half;
        // An X face gets the tangents Z and Y, a Y face X and Z, a Z face X and Y. The half spans
        // below follow the same choice and must change with it.
        face.TangentX = {isX ? zero : one, zero, isX ? one : zero};
        face.TangentY = {zero, isY ? zero : one, isY ? one : zero};
        face.HalfSpanX = isX ? half.Z : half.X;
        face.HalfSpanY = isY ? half.Z : half.Y;
        face.BaseId = isPositive & ((isY & 1) | (isZ & 2));
        face.XId = isX & 2;
        face.YId = (isY & 2) | (~isY & 1);
        return face;
    }

    // A point of the triangle's plane.
    template <class Float>
    [[gnu::always_inline]] static void Add(const Vector3Of<Float>& point, const Vector3Of<Float> (&frame)[3],
                                           IntOf<Float> featureId, IntOf<Float> exists, Candidates<Float>& candidates) {
        // The point has to lie in the triangle's plane already, since its distance from that plane
        // is lost here.
        const Vector3Of<Float> fromCenter = point - frame[0];
        candidates.Add(Dot(fromCenter, frame[1]), Dot(fromCenter, frame[2]), featureId, exists);
    }

    // The corners of the box's face, moved along the normal onto the triangle.
    template <class Float>
    [[gnu::always_inline]] static void AddCorners(const Face<Float>& face, const TriangleOf<Float>& triangle,
                                                  const Edges<Float>& edges, const Vector3Of<Float>& front,
                                                  const Vector3Of<Float>& normal, const Vector3Of<Float> (&frame)[3],
                                                  IntOf<Float> isInFront, Candidates<Float>& candidates) {
        const Float alignment = Dot(front, normal);
        const Float inverseAlignment = Abs(alignment) > 1e-10f ? 1.0f / alignment : Splat<Float>(LargestFloat);
        // Each vector lies in the triangle's plane and points from its edge to the inside, given
        // how front was built. Only signs are tested below, so the lengths don't matter.
        const Vector3Of<Float> insideAB = Cross(edges.AB, front), insideBC = Cross(edges.BC, front),
                               insideCA = Cross(edges.CA, front);
        const Vector3Of<Float> x = face.TangentX * face.HalfSpanX, y = face.TangentY * face.HalfSpanY;
        const auto add = [&](const Vector3Of<Float>& corner, IntOf<Float> id) {
            // Any point of the plane would do in place of A. For a corner at (1, 1, 1), a triangle
            // in the plane z = 0.8 and front and normal both (0, 0, -1), the product is -0.2 and
            // the corner moves to z = 0.8.
            const Vector3Of<Float> point = corner - normal * (Dot(corner - triangle.A, front) * inverseAlignment);
            const Vector3Of<Float> fromA = point - triangle.A;
            // The vertex A lies on both AB and CA, so one difference serves both tests. Points on
            // an edge count as inside.
            const IntOf<Float> isInside = (Dot(fromA, insideAB) >= 0.0f) & (Dot(point - triangle.B, insideBC) >= 0.0f) &
                                          (Dot(fromA, insideCA) >= 0.0f);
            Add(point, frame, id, isInFront & isInside, candidates);
        };
        add(face.Center - x - y, face.BaseId);
        add(face.Center - x + y, face.BaseId + face.YId);
        add(face.Center + x - y, face.BaseId + face.XId);
        add(face.Center + x + y, face.BaseId + face.XId + face.YId);
    }

    // The triangle's edges, cut off where they leave the prism that the box's face sweeps along the normal.
    template <class Float>
    [[gnu::always_inline]] static void AddEdges(const Face<Float>& face, const TriangleOf<Float>& triangle,
                                                const Edges<Float>& edges, const Vector3Of<Float>& normal,
                                                const Vector3Of<Float> (&frame)[3], IntOf<Float> isInFront,
                                                Candidates<Float>& candidates) {
        using Int = IntOf<Float>;
        // Both vectors are perpendicular to the normal, so sliding a point along it changes
        // neither coordinate. Each half span is scaled by the length its plane vector has along
        // the tangent, which makes up for a slanted normal.
        const Vector3Of<Float> planeX = Cross(face.TangentY, normal), planeY = Cross(normal, face.TangentX);
        const Float halfX = face.HalfSpanX * Abs(Dot(planeX, face.TangentX));
        const Float halfY = face.HalfSpanY * Abs(Dot(planeY, face.TangentY));
        const auto add = [&](const Vector3Of<Float>& start, const Vector3Of<Float>& edge, int id) {
            const Vector3Of<Float> fromCenter = start - face.Center;
            const Float slopeX = Dot(planeX, edge), slopeY = Dot(planeY, edge);
            // The interval is in fractions of the edge, 0 at its start and 1 at its end, because
            // the edge isn't normalised.
            IntervalOf<Float> within =
                ClipAgainstSlab(Dot(planeX, fromCenter), slopeX, 1.0f / slopeX, halfX)
                    .Intersect(ClipAgainstSlab(Dot(planeY, fromCenter), slopeY, 1.0f / slopeY, halfY));
            // Only the upper end is cut to the edge. A lower end below zero is left as it is, and
            // the test for the entry then rejects it.
            within.Max = Min(within.Max, Splat<Float>(1.0f));
            // An interval from -0.3 to 1.4 becomes -0.3 to 1: no entry is added, and the exit is
            // the edge's end vertex. From 0.25 to 0.75 both points are added. A vertex inside the
            // prism thus comes only from the edge that ends there.
            Add(start + edge * within.Min, frame, Splat<Int>(id),
                isInFront & (within.Min > 0.0f) & (within.Min < 1.0f) & (within.Max - within.Min >= 1e-5f), candidates);
            Add(start + edge * within.Max, frame, Splat<Int>(id + 8),
                isInFront & (within.Max >= within.Min) & (within.Max <= 1.0f) & (within.Max >= 0.0f), candidates);
        };
        // Entries get the ids 4 to 6 and exits 12 to 14, clear of the corner ids, which don't go
        // beyond 3. Each start must be the vertex its edge leaves from.
        add(triangle.A, edges.AB, 4);
        add(triangle.B, edges.BC, 5);
        add(triangle.C, edges.CA, 6);
    }
};

}  // namespace TorvekPhysics::CollisionDetection
