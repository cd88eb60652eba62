#include "physics/collision/LeastDepthSearch.h"

#include <algorithm>
#include <limits>

namespace TorvekPhysics::CollisionDetection {

namespace {

constexpr float never = std::numeric_limits<float>::max();

// The weights of the corners in the triangle's point nearest to the origin.
float3 WeighNearest(float3 a, float3 ab, float3 ac) {
    const float3 normal = Cross(ab, ac);
    const float inverse = 1 / LengthSquared(normal);
    const float weightB = Dot(normal, Cross(ac, a)) * inverse, weightC = Dot(normal, Cross(a, ab)) * inverse;
    if (weightB >= 0 && weightC >= 0 && weightB + weightC <= 1) return {1 - weightB - weightC, weightB, weightC};

    const auto along = [](float3 start, float3 edge) {
        return std::clamp(-Dot(start, edge) / LengthSquared(edge), 0.0f, 1.0f);
    };
    const float onAB = along(a, ab), onAC = along(a, ac), onBC = along(a + ab, ac - ab);
    float3 nearest{1 - onAB, onAB, 0};
    const auto distanceOf = [&](float3 weights) { return LengthSquared(a + ab * weights.y + ac * weights.z); };
    for (const float3 weights : {float3{1 - onAC, 0, onAC}, float3{0, 1 - onBC, onBC}}) {
        if (distanceOf(weights) < distanceOf(nearest)) nearest = weights;
    }
    return nearest;
}

float3 AnyPerpendicular(float3 v) {
    return std::abs(v.x) < std::abs(v.y) ? Normalize(float3{0, -v.z, v.y}) : Normalize(float3{-v.z, 0, v.x});
}

}  // namespace

LeastDepthSearch::LeastDepthSearch(float3 initialNormal, float epsilon, float minimumDepth, int maximumIterationCount)
    : epsilon(epsilon), minimumDepth(minimumDepth), iterationsLeft(maximumIterationCount), direction(initialNormal) {}

void LeastDepthSearch::Add(float3 support, float3 onA) {
    const bool isSimplex = pointCount < 4;
    const float depth = Dot(support, direction);
    // Of two that hardly differ the later one knows its witness better.
    if (depth < (isSimplex ? Depth : Depth + epsilon)) {
        Depth = depth;
        Normal = direction;
        Witness = isSimplex ? onA : witness;
    }
    if (Depth < minimumDepth) {
        isDone = true;
    } else if (isSimplex) {
        AddToSimplex(support, onA);
    } else if (depth - leastReach <= epsilon || --iterationsLeft <= 0 || pointCount == mostPoints) {
        isDone = true;
    } else {
        Extend(support, onA);
    }
}

// Each point has to lie off the point, line or plane of those before it, on the origin's side if there is one.
void LeastDepthSearch::AddToSimplex(float3 support, float3 onA) {
    const float3 origin{};
    if (pointCount > 0 && !(std::abs(Dot(support - points[0], direction)) > epsilon)) {
        isDone = wasTurnedBack || pointCount == 1;  // the shape is flat
        wasTurnedBack = true;
        direction = -direction;
        return;
    }
    wasTurnedBack = false;
    points[std::size_t(pointCount)] = support;
    pointsOnA[std::size_t(pointCount++)] = onA;
    const float3 toOrigin = origin - points[0], edge = points[1] - points[0];
    if (pointCount == 1) {
        direction = -direction;
    } else if (pointCount == 2) {
        const float3 across = Cross(Cross(edge, toOrigin), edge);
        direction = NormalizeOr(across, AnyPerpendicular(edge));
    } else if (pointCount == 3) {
        direction = Normalize(Cross(edge, points[2] - points[0]));
        if (Dot(direction, toOrigin) < 0) direction = -direction;
    } else {
        // The corners of a face run counterclockwise, seen from outside.
        if (Dot(Cross(edge, points[2] - points[0]), points[3] - points[0]) > 0) {
            std::swap(points[1], points[2]);
            std::swap(pointsOnA[1], pointsOnA[2]);
        }
        AddFace(0, 1, 2);
        AddFace(0, 3, 1);
        AddFace(0, 2, 3);
        AddFace(1, 3, 2);
        ChooseDirection();
    }
}

void LeastDepthSearch::AddFace(int a, int b, int c) {
    Face& face = faces[std::size_t(faceCount++)];
    face = {{std::uint8_t(a), std::uint8_t(b), std::uint8_t(c)}, {}, never, {}, {}, never};
    const float3 start = points[std::size_t(a)];
    const float3 ab = points[std::size_t(b)] - start, ac = points[std::size_t(c)] - start, normal = Cross(ab, ac);
    const float length = Length(normal);
    if (!(length > 0)) return;  // without area it is only there to close the polytope
    face.Normal = normal / length;
    face.Distance = Dot(face.Normal, start);
    const float3 weights = WeighNearest(start, ab, ac);
    const bool isWithin = weights.x > 0 && weights.y > 0 && weights.z > 0;
    face.Nearest = isWithin ? face.Normal * face.Distance : start + ab * weights.y + ac * weights.z;
    face.NearestOnA = pointsOnA[std::size_t(a)] * weights.x + pointsOnA[std::size_t(b)] * weights.y +
                      pointsOnA[std::size_t(c)] * weights.z;
    // A neighbour whose nearest point is on the edge towards this one must not win by rounding.
    face.NearestSquared = LengthSquared(face.Nearest) * (isWithin ? 1 - 1e-6f : 1.0f);
}

// The faces that see the point, or have it in their plane, make way for those between it and their rim.
void LeastDepthSearch::Extend(float3 support, float3 onA) {
    struct Edge {
        std::uint8_t From, To;
    };
    std::array<Edge, 3 * mostFaces> rim;
    int rimCount = 0;
    for (int i = 0; i < faceCount;) {
        const Face& face = faces[std::size_t(i)];
        if (!(Dot(face.Normal, support) > face.Distance - 0.1f * epsilon)) {
            ++i;
            continue;
        }
        for (int k = 0; k < 3; ++k) {
            const Edge edge{face.Corners[k], face.Corners[(k + 1) % 3]};
            const auto end = rim.begin() + rimCount;
            const auto shared = std::find_if(
                rim.begin(), end, [&](const Edge& other) { return other.From == edge.To && other.To == edge.From; });
            if (shared == end) {
                rim[std::size_t(rimCount++)] = edge;
            } else {
                *shared = rim[std::size_t(--rimCount)];
            }
        }
        faces[std::size_t(i)] = faces[std::size_t(--faceCount)];
    }
    if (rimCount == 0 || faceCount + rimCount > mostFaces) {
        isDone = true;
        return;
    }
    points[std::size_t(pointCount)] = support;
    pointsOnA[std::size_t(pointCount)] = onA;
    for (int i = 0; i < rimCount; ++i) AddFace(rim[std::size_t(i)].From, rim[std::size_t(i)].To, pointCount);
    ++pointCount;
    ChooseDirection();
}

// Out through the nearest face; from outside away from the nearest point.
void LeastDepthSearch::ChooseDirection() {
    const auto end = faces.begin() + faceCount;
    const Face& nearest = *std::ranges::min_element(faces.begin(), end, {}, &Face::NearestSquared);
    const bool isOutside = std::any_of(faces.begin(), end, [](const Face& face) { return face.Distance < 0; });
    const float distance = std::sqrt(nearest.NearestSquared);
    witness = nearest.NearestOnA;
    direction = nearest.Normal;
    leastReach = nearest.Distance;
    // So near that rounding would turn it, the face knows the direction better.
    if (isOutside && distance > std::max(epsilon, 3e-4f)) {
        direction = nearest.Nearest * (-1 / distance);
        leastReach = -distance;
    }
}

}  // namespace TorvekPhysics::CollisionDetection
