// Along which direction does a convex shape reach least far beyond the origin? The shape is known by its support points
// alone. For the difference of two shapes that overlap the answer is the shortest way apart; for two that don't, it is
// the way across the gap, with a negative depth.
#pragma once

#include <array>
#include <cstdint>

#include "math/Vectors.h"

namespace TorvekPhysics::CollisionDetection {

// Spans a polytope between the support points. The direction in which that one reaches least far is asked for next: the
// shape can reach no less far in any other, so the search is over once the new point lies hardly further out.
class LeastDepthSearch {
public:
    // Stops when the depth is known to `epsilon`, or to be below the threshold.
    LeastDepthSearch(float3 initialNormal, float epsilon, float minimumDepth, int maximumIterationCount);

    bool IsDone() const { return isDone; }
    // Of unit length: where the next support point is wanted.
    float3 Direction() const { return direction; }
    // `onA` is the point of the first shape that the support point came from.
    void Add(float3 support, float3 onA);

    float Depth = 3.4028235e38f;
    float3 Normal{};   // of unit length
    float3 Witness{};  // the first shape's deepest point along the normal

private:
    struct Face {
        std::uint8_t Corners[3];
        float3 Normal;      // outwards
        float Distance;     // of its plane from the origin, positive where that lies behind the face
        float3 Nearest;     // its point nearest to the origin,
        float3 NearestOnA;  // and the first shape's part in that
        float NearestSquared;
    };

    void AddToSimplex(float3 support, float3 onA);
    void Extend(float3 support, float3 onA);
    void AddFace(int a, int b, int c);
    void ChooseDirection();

    static constexpr int mostPoints = 64, mostFaces = 2 * mostPoints;

    const float epsilon, minimumDepth;
    int iterationsLeft;
    bool isDone = false;

    float3 direction;
    float leastReach = 0;        // of the polytope, in that direction
    float3 witness{};            // the first shape's part in the polytope's nearest point
    bool wasTurnedBack = false;  // the simplex found nothing on one side

    int pointCount = 0, faceCount = 0;
    std::array<float3, mostPoints> points, pointsOnA;
    std::array<Face, mostFaces> faces;
};

}  // namespace TorvekPhysics::CollisionDetection
