// Two triangles, front against front, in A's frame.
#pragma once

#include "physics/collision/ContactReductions.h"
#include "physics/collision/Triangle.h"
#include "physics/testers/ManifoldCandidateHelper.h"
#include "physics/testers/SeparatingAxis.h"

namespace TorvekPhysics::CollisionDetection {

// Collides two triangles by separating axes and returns up to four contacts. B's corners are first
// brought into A's frame, where FindNormal picks the axis of least overlap. AddVerticesOfA and
// ClipEdgesOfB then gather the outline of the common area as points in B's plane, which Reduce
// cuts down to four and PlaceContacts puts into the manifold, turned to the world's orientation.
// The normal points from B towards A, and both clipping steps rely on the fronts facing each other
// along it.
struct TrianglePairTester {
    template <class Float>
    [[gnu::always_inline]] static ContactManifoldOf<4, Float> Test(const TriangleOf<Float>& triangleA,
                                                                   const TriangleOf<Float>& triangleB,
                                                                   Float speculativeMargin,
                                                                   const Vector3Of<Float>& offsetB,
                                                                   const QuaternionOf<Float>& orientationA,
                                                                   const QuaternionOf<Float>& orientationB) {
        const auto axesA = Matrix3x3Of<Float>::CreateFromQuaternion(orientationA);
        const auto axesB = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        const auto toA = [&](const Vector3Of<Float>& vertex) {
            return TransformByTransposed(offsetB + Transform(vertex, axesB), axesA);
        };
        const Surface<Float> a(triangleA.A, triangleA.B, triangleA.C);
        const Surface<Float> b(toA(triangleB.A), toA(triangleB.B), toA(triangleB.C));

        const Vector3Of<Float> normal = FindNormal(a, b);
        const Float facingB = Dot(b.Front, normal);
        // The normal runs from B to A, so B's front must go along it and A's against it. The
        // threshold also keeps 1 / facingB below 10000 wherever the result is used.
        const IntOf<Float> areFacing = (Dot(a.Front, normal) < -1e-4f) & (facingB > 1e-4f);

        if (!Any(areFacing)) return ContactManifoldOf<4, Float>{};
        ContactManifoldOf<4, Float> manifold;

        // Two unit axes within B's plane; candidates are stored as coordinates along them, from
        // B's centre.
        const Vector3Of<Float> tangentX = b.AB * (1.0f / Length(b.AB)), tangentY = Cross(tangentX, b.Front);
        // The longer of AB and CA in each triangle, then the lesser of the two, so tolerances
        // follow the smaller triangle. Longest edges of 2 and 7 give 2.
        const Float epsilonScale =
            Sqrt(Min(Max(LengthSquared(a.AB), LengthSquared(a.CA)), Max(LengthSquared(b.AB), LengthSquared(b.CA))));
        Candidates<Float> candidates;
        // The mask stops pairs that are back to front here, since the early return above only
        // happens when no pair faces.
        const auto add = [&](const Vector3Of<Float>& point, int id, IntOf<Float> exists)
                             __attribute__((always_inline)) {
                                 const Vector3Of<Float> fromCenter = point - b.Center;
                                 candidates.Add(Dot(fromCenter, tangentX), Dot(fromCenter, tangentY),
                                                Splat<IntOf<Float>>(id), exists & areFacing);
                             };
        AddVerticesOfA(a, b, normal, 1.0f / facingB, add);
        ClipEdgesOfB(a, b, normal, epsilonScale * 1e-5f, add);

        ManifoldCandidateOf<Float> contacts[4];
        ManifoldCandidateHelper::Reduce(candidates, a.Front, normal, a.Center - b.Center, tangentX, tangentY,
                                        epsilonScale, -speculativeMargin, contacts);
        manifold.Normal = Transform(normal, axesA);
        ManifoldCandidateHelper::PlaceContacts(contacts, Transform(b.Center, axesA), Transform(tangentX, axesA),
                                               Transform(tangentY, axesA), manifold);
        // Comes after PlaceContacts, as it adds to an id that must already be there. The flag
        // marks a normal within about 0.08 degrees of B's front, and the first contact alone
        // carries it.
        manifold.FeatureId[0] += (facingB >= 0.999999f) & FaceContactFlag;
        return manifold;
    }

private:
    // Nine calls of `add` feed it: three corners of A, and two ends for each of B's three edges.
    template <class Float>
    using Candidates = ManifoldCandidatesOf<Float, 9, 6>;

    template <class Float>
    struct Surface {
        // The edges run round the triangle, and `Front` is AB x CA, the opposite of AB x AC.
        // Swapping two corners turns the front over.
        Vector3Of<Float> A, B, C, AB, BC, CA, Center, Front;

        [[gnu::always_inline]] Surface(const Vector3Of<Float>& a, const Vector3Of<Float>& b, const Vector3Of<Float>& c)
            : A(a),
              B(b),
              C(c),
              AB(b - a),
              BC(c - b),
              CA(a - c),
              Center((a + b + c) * Splat<Float>(0.33333334f)),
              Front(Normalize(Cross(AB, CA))) {}

        [[gnu::always_inline]] IntervalOf<Float> Project(const Vector3Of<Float>& axis) const {
            const Float onA = Dot(A, axis), onB = Dot(B, axis), onC = Dot(C, axis);
            return {Min(onA, Min(onB, onC)), Max(onA, Max(onB, onC))};
        }
    };

    // From B towards A.
    template <class Float>
    [[gnu::always_inline]] static Vector3Of<Float> FindNormal(const Surface<Float>& a, const Surface<Float>& b) {
        // The shorter of the two ways to slide the intervals apart; negative where there is a gap.
        // [0, 3] against [2, 6] gives min(3 - 2, 6 - 0) = 1.
        const auto depthAlong = [&](const Vector3Of<Float>& axis) {
            const IntervalOf<Float> onA = a.Project(axis), onB = b.Project(axis);
            return Min(onA.Max - onB.Min, onB.Max - onA.Min);
        };
        LeastOverlap<Float> least;
        for (const auto* edgeA : {&a.AB, &a.BC, &a.CA}) {
            for (const auto* edgeB : {&b.AB, &b.BC, &b.CA}) {
                const Vector3Of<Float> cross = Cross(*edgeA, *edgeB);
                const Float length = Length(cross);
                const Vector3Of<Float> axis = cross * (1.0f / length);
                // Parallel edges span no axis. The largest float keeps their useless quotient from
                // being the least overlap.
                least.Try(length < 1e-10f ? Splat<Float>(LargestFloat) : depthAlong(axis), axis);
            }
        }
        least.Try(depthAlong(a.Front), a.Front);
        least.Try(depthAlong(b.Front), b.Front);
        // An axis may come out either way round; this turns it from B's centre towards A's.
        return ConditionallyNegate(Dot(least.Normal, a.Center - b.Center) < 0.0f, least.Normal);
    }

    // Those that lie over B, moved along the normal onto it.
    template <class Float, class Add>
    [[gnu::always_inline]] static void AddVerticesOfA(const Surface<Float>& a, const Surface<Float>& b,
                                                      const Vector3Of<Float>& normal, Float inverseFacing,
                                                      const Add& add) {
        // These point into B only while the normal is on the side of B's front.
        const Vector3Of<Float> insideAB = Cross(b.AB, normal), insideBC = Cross(b.BC, normal),
                               insideCA = Cross(b.CA, normal);
        // Strict comparisons: a corner exactly over one of B's edges is not taken here. `fromA`
        // serves AB and CA, as both pass through B's corner A.
        const auto addVertex = [&](const Vector3Of<Float>& vertex, int id) {
            const Vector3Of<Float> fromA = vertex - b.A;
            const IntOf<Float> isInside =
                (Dot(fromA, insideAB) > 0.0f) & (Dot(vertex - b.B, insideBC) > 0.0f) & (Dot(fromA, insideCA) > 0.0f);
            // Dividing by the facing makes the slide along the normal end exactly in B's plane,
            // even where the normal is tilted against it.
            add(vertex + normal * (Dot(b.Center - vertex, b.Front) * inverseFacing), id, isInside);
        };
        addVertex(a.A, 0);
        addVertex(a.B, 1);
        addVertex(a.C, 2);
    }

    // B's edges, cut off where they leave the prism that A sweeps along the normal.
    template <class Float, class Add>
    [[gnu::always_inline]] static void ClipEdgesOfB(const Surface<Float>& a, const Surface<Float>& b,
                                                    const Vector3Of<Float>& normal, Float epsilon, const Add& add) {
        // The operands are the other way round than for B, because A's front looks against the
        // normal.
        const Vector3Of<Float> insideAB = Cross(normal, a.AB), insideBC = Cross(normal, a.BC),
                               insideCA = Cross(normal, a.CA);
        const Float all = Splat<Float>(LargestFloat);
        // Gives the stretch of the edge, as fractions of its length, on the inner side of one
        // plane. An edge heading inwards is bounded from below by its crossing, one heading
        // outwards from above.
        const auto clip = [&](const Vector3Of<Float>& toPlane, const Vector3Of<Float>& edge,
                              const Vector3Of<Float>& inside) {
            const Float slope = Dot(edge, inside);
            const Float t = Dot(toPlane, inside) / slope;
            const IntOf<Float> isCrossing = Abs(slope) > 1e-10f, isEntering = slope >= 0.0f;
            return IntervalOf<Float>{(isCrossing & isEntering) ? t : -all, (isCrossing & ~isEntering) ? t : all};
        };
        const auto addEdge = [&](const Vector3Of<Float>& start, const Vector3Of<Float>& edge, int id) {
            const Vector3Of<Float> toA = a.A - start;
            // What is left of the edge between 0 and 1 after all three planes; Min above Max means
            // nothing is left.
            const IntervalOf<Float> within = IntervalOf<Float>{Float{}, Splat<Float>(1.0f)}.Intersect(
                clip(toA, edge, insideAB)
                    .Intersect(clip(a.B - start, edge, insideBC).Intersect(clip(toA, edge, insideCA))));
            // A start at 0 is B's own corner and is left to the edge before, which ends there at
            // 1, so no corner is offered twice. A stretch shorter than epsilon yields its far end
            // alone.
            add(start + edge * within.Min, id,
                (within.Min > 0.0f) & (within.Min < 1.0f) & (within.Max - within.Min >= epsilon));
            // Far ends take ids 6 to 8, near ends 3 to 5 and A's corners 0 to 2, so ids stay
            // distinct. An edge BC left with [0.25, 1] adds 4 at a quarter and 7 at corner C.
            add(start + edge * within.Max, id + 3,
                (within.Max >= 0.0f) & (within.Max <= 1.0f) & (within.Max >= within.Min));
        };
        addEdge(b.A, b.AB, 3);
        addEdge(b.B, b.BC, 4);
        addEdge(b.C, b.CA, 5);
    }
};

}  // namespace TorvekPhysics::CollisionDetection
