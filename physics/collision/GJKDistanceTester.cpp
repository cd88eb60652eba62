/*
 * Finds the point of a simplex of up to four vertices that lies nearest to the origin, in four
 * lanes at once, and trims the simplex to the vertices which that point rests on. FindClosestPoint
 * tries the first vertex, then the edges, faces and volume that a lane's Count allows, and keeps
 * the best in a Candidate, whose bits decide what TryRemove drops. Results are computed for all
 * lanes and masked where they do not apply. It needs at least one vertex, so Append comes first.
 */
#include "physics/collision/GJKDistanceTester.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

namespace {

// The best point so far, and the vertices that it lies between: bit i for vertex i.
struct Candidate {
    Simplex::Nearest Nearest;
    int4 FeatureId;

    // The earlier of two equals stays.
    void Select(int4 lanes, const Candidate& other) {
        // A comparison with NaN is false, so a candidate spoilt by a division by zero is not
        // taken.
        const int4 isNearer = lanes & (other.Nearest.DistanceSquared < Nearest.DistanceSquared);
        Nearest = {isNearer ? other.Nearest.DistanceSquared : Nearest.DistanceSquared,
                   ConditionalSelect(isNearer, other.Nearest.Point, Nearest.Point),
                   ConditionalSelect(isNearer, other.Nearest.OnA, Nearest.OnA)};
        FeatureId = isNearer ? other.FeatureId : FeatureId;
    }
};

Candidate Edge(const Simplex& simplex, int a, int b) {
    const Vector3Wide& start = simplex.Vertices[a];
    const Vector3Wide edge = simplex.Vertices[b] - start;
    const float4 lengthSquared = LengthSquared(edge);
    // An edge shorter than this counts as its start: line is 0, which sets only the bit of a.
    const float4 line = lengthSquared > 1e-15f ? -Dot(edge, start) / lengthSquared : float4{};
    const float4 t = Max(Min(line, Splat(1.0f)), float4{});
    const Vector3Wide point = start + edge * t;
    // With start (-1, 1, 0) and edge (4, 0, 0), t is 4 / 16 = 0.25, the point is (0, 1, 0) and
    // both bits are set.
    return {{LengthSquared(point), point, simplex.OnA[a] + (simplex.OnA[b] - simplex.OnA[a]) * t},
            (line < 1.0f ? Splat(1 << a) : int4{}) | (line > 0.0f ? Splat(1 << b) : int4{})};
}

// Only where the origin projects into the triangle; its edges are looked at by themselves.
void SelectTriangle(const Simplex& simplex, int a, int b, int c, int4 lanes, Candidate& best) {
    const Vector3Wide& start = simplex.Vertices[a];
    const Vector3Wide ab = simplex.Vertices[b] - start, ac = simplex.Vertices[c] - start;
    const Vector3Wide normal = Cross(ab, ac);
    // Corners in one line give a zero normal and NaN weights, which fail the tests of isInside.
    const float4 inverse = 1.0f / LengthSquared(normal);
    const float4 weightB = Dot(normal, Cross(ac, start)) * inverse, weightC = Dot(normal, Cross(start, ab)) * inverse;
    const float4 weightA = 1.0f - weightB - weightC;
    const int4 isInside = (weightA >= 0.0f) & (weightB >= 0.0f) & (weightC >= 0.0f);

    const Vector3Wide point = normal * (Dot(normal, start) * inverse);
    const Vector3Wide onA = simplex.OnA[a] * weightA + simplex.OnA[b] * weightB + simplex.OnA[c] * weightC;
    best.Select(lanes & isInside, {{LengthSquared(point), point, onA}, Splat(1 << a | 1 << b | 1 << c)});
}

// The origin divides a tetrahedron around it into four, all of the same sense. The parts of one without volume cancel
// out, so their signs differ, unless the origin lies in its plane and all are rounding errors.
int4 ContainsOrigin(const Simplex& simplex) {
    const auto& [a, b, c, d] = simplex.Vertices;
    const Vector3Wide ab = Cross(a, b), cd = Cross(c, d);
    const float4 parts[]{Dot(ab, c), -Dot(ab, d), Dot(cd, a), -Dot(cd, b)};
    const float4 lowest = Min(Min(parts[0], parts[1]), Min(parts[2], parts[3]));
    const float4 highest = Max(Max(parts[0], parts[1]), Max(parts[2], parts[3]));
    const float4 size = simplex.LargestLengthSquared();
    // Volumes grow with the cube of length, and so does the threshold: for a size of 4 it is 1e-6
    // * 4 * 2 = 8e-6.
    return ((lowest >= 0.0f) | (highest <= 0.0f)) & (Max(highest, -lowest) > 1e-6f * size * Sqrt(size));
}

}  // namespace

void Simplex::Append(int4 lanes, const Vector3Wide& vertex, const Vector3Wide& onA) {
    for (int i = 0; i < 4; ++i) {
        // A lane with four vertices has no place left. FindClosestPoint keeps four only around the
        // origin, where the distance of 0 ends the lane's search.
        const int4 isPlace = lanes & (Count == i);
        Vertices[i] = ConditionalSelect(isPlace, vertex, Vertices[i]);
        OnA[i] = ConditionalSelect(isPlace, onA, OnA[i]);
    }
    // A chosen lane holds -1, so subtracting the mask adds one to its Count.
    Count -= lanes;
}

float4 Simplex::LargestLengthSquared() const {
    float4 largest = LengthSquared(Vertices[0]);
    for (int i = 1; i < 4; ++i) largest = Count > i ? Max(largest, LengthSquared(Vertices[i])) : largest;
    return largest;
}

// The last vertex takes its place.
void Simplex::TryRemove(int index, int4 lanes) {
    // Count is now the index of the last vertex. If that is the removed one, the loop copies
    // nothing.
    Count += lanes;
    for (int i = index + 1; i < 4; ++i) {
        const int4 isLast = lanes & (Count == i);
        Vertices[index] = ConditionalSelect(isLast, Vertices[i], Vertices[index]);
        OnA[index] = ConditionalSelect(isLast, OnA[i], OnA[index]);
    }
}

Simplex::Nearest Simplex::FindClosestPoint() {
    Candidate best{{LengthSquared(Vertices[0]), Vertices[0], OnA[0]}, Splat(1)};
    if (const int4 lanes = Count >= 2; Any(lanes)) {
        best.Select(lanes, Edge(*this, 0, 1));
    }
    if (const int4 lanes = Count >= 3; Any(lanes)) {
        best.Select(lanes, Edge(*this, 0, 2));
        best.Select(lanes, Edge(*this, 1, 2));
        SelectTriangle(*this, 0, 1, 2, lanes, best);
    }
    if (const int4 lanes = Count == 4; Any(lanes)) {
        for (int i = 0; i < 3; ++i) best.Select(lanes, Edge(*this, i, 3));
        SelectTriangle(*this, 0, 2, 3, lanes, best);
        SelectTriangle(*this, 0, 1, 3, lanes, best);
        SelectTriangle(*this, 1, 2, 3, lanes, best);
        // A distance of 0 beats all but another 0, and the bits of 15 keep all four vertices.
        best.Select(lanes & ContainsOrigin(*this), {Nearest{}, Splat(15)});
    }
    // Going down, the vertex that fills a gap has already been checked. With bits 1001, vertex 3
    // moves to place 2, then to place 1, and Count ends at 2.
    for (int i = 3; i >= 0; --i) TryRemove(i, (Count > i) & ((best.FeatureId & 1 << i) == 0));
    return best.Nearest;
}

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
