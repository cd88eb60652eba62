// The distance between any two convex shapes that have support finders.
#pragma once

#include "physics/collision/DistanceTesters.h"
#include "physics/collision/SupportFinders.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

// Up to four points of the difference A - B in each lane, and the points of A that they came from. The origin lies in
// the difference of two shapes that touch, and is as far from it as they are from each other.
struct Simplex {
    Vector3Wide Vertices[4], OnA[4];
    int4 Count{};

    // What lies nearest to the origin.
    struct Nearest {
        float4 DistanceSquared;
        Vector3Wide Point, OnA;
    };
    // Keeps no vertex that the nearest point does without.
    Nearest FindClosestPoint();

    void Append(int4 lanes, const Vector3Wide& vertex, const Vector3Wide& onA);
    float4 LargestLengthSquared() const;

private:
    void TryRemove(int index, int4 lanes);
};

// Walks a simplex of the difference towards the origin until it gets no nearer. Shapes without a margin count as
// touching from the containment epsilon on, and their distance is less by as much.
template <ISupportFinder SupportFinderA, ISupportFinder SupportFinderB>
struct GJKDistanceTester {
    static constexpr float TerminationEpsilon = 1e-7f;           // relative to the size of the simplex and its distance
    static constexpr float ContainmentEpsilon = 0.00031622776f;  // a length
    static constexpr int MaximumIterationCount = 64;

    static PairDistances Test(const typename SupportFinderA::ShapeWide& a, const typename SupportFinderB::ShapeWide& b,
                              const Vector3Wide& offsetB, const QuaternionWide& orientationA,
                              const QuaternionWide& orientationB, int4 inactiveLanes) {
        const auto rotationA = Matrix3x3Wide::CreateFromQuaternion(orientationA);
        const auto rotationB = Matrix3x3Wide::CreateFromQuaternion(orientationB);
        int4 terminated = inactiveLanes;
        Simplex simplex;
        Vector3Wide onA;
        const auto sampleMinkowskiDifference = [&](const Vector3Wide& direction) {
            onA = SupportFinderA::ComputeSupport(a, rotationA, direction, terminated);
            return onA - (SupportFinderB::ComputeSupport(b, rotationB, -direction, terminated) + offsetB);
        };

        float4 containment = Splat(ContainmentEpsilon);
        if constexpr (SupportFinderA::HasMargin || SupportFinderB::HasMargin) {
            containment = Max(containment, SupportFinderA::GetMargin(a) + SupportFinderB::GetMargin(b));
        }
        const Vector3Wide firstVertex = sampleMinkowskiDifference(offsetB);
        simplex.Append(Splat(-1), firstVertex, onA);

        PairDistances distances{};
        Simplex::Nearest best{Splat(3.4028235e38f), {}, {}};
        for (int i = 0; i < MaximumIterationCount; ++i) {
            const Simplex::Nearest nearest = simplex.FindClosestPoint();
            const int4 touches = ~terminated & (nearest.DistanceSquared <= containment * containment);
            distances.Intersected |= touches;

            const int4 isNearer = ~terminated & (nearest.DistanceSquared < best.DistanceSquared);
            best = {isNearer ? nearest.DistanceSquared : best.DistanceSquared,
                    ConditionalSelect(isNearer, nearest.Point, best.Point),
                    ConditionalSelect(isNearer, nearest.OnA, best.OnA)};
            terminated |= touches | ~isNearer;
            if (All(terminated)) break;

            const Vector3Wide direction = -nearest.Point;
            const Vector3Wide vertex = sampleMinkowskiDifference(direction);
            const float4 gain = Dot(vertex - nearest.Point, direction);
            terminated |= gain <= TerminationEpsilon * Sqrt(simplex.LargestLengthSquared() * nearest.DistanceSquared);
            if (All(terminated)) break;
            simplex.Append(~terminated, vertex, onA);
        }

        const float4 distance = Sqrt(best.DistanceSquared);
        distances.Distance = distance - containment;
        distances.Normal = best.Point * (1.0f / distance);
        distances.ClosestA = best.OnA - distances.Normal * (containment - SupportFinderB::GetMargin(b));
        return distances;
    }
};

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
