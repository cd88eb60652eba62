/*
 * Finds when a moving sphere first touches a mesh. The sphere becomes a point with a radius in the
 * mesh's frame, moving at the relative velocity, and the mesh's tree is walked with the box around
 * it. For each triangle reached, Newton steps give the time of impact, and the earliest one that
 * the filter allows shortens the rest of the walk. The result is then turned back to the world's
 * axes.
 */
#include "physics/collision/SphereMeshSweep.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

namespace {

float3 NearestOnSegment(float3 point, float3 start, float3 edge) {
    const float lengthSquared = LengthSquared(edge);
    // An edge of no length yields its start. The clamp holds points beyond an end to that end: 24
    // / 16 = 1.5 becomes 1.
    const float along = lengthSquared > 0 ? Dot(point - start, edge) / lengthSquared : 0;
    return start + edge * std::clamp(along, 0.0f, 1.0f);
}

// A triangle as a moving point sees it.
class TriangleTarget {
public:
    explicit TriangleTarget(const Triangle& triangle)
        : triangle(triangle),
          ab(triangle.B - triangle.A),
          ac(triangle.C - triangle.A),
          front(Cross(ac, ab)),
          normalSquared(LengthSquared(front)) {}

    // A point in the plane does not count as in front, and a triangle without area has no front at
    // all.
    bool IsInFront(float3 point) const { return Dot(front, point - triangle.A) > 0; }

    float3 FindNearest(float3 point) const {
        // Barycentric weights, scaled by the squared length of the normal: negative beyond an edge.
        const float3 fromA = point - triangle.A;
        const float weightB = Dot(front, Cross(ac, fromA)), weightC = Dot(front, Cross(fromA, ab));
        // The third weight is what the other two leave of the squared normal, so the sum must not
        // exceed it.
        if (normalSquared > 0 && weightB >= 0 && weightC >= 0 && weightB + weightC <= normalSquared) {
            return point - front * (Dot(front, fromA) / normalSquared);
        }
        // Off the face the nearest point lies on an edge. Triangles without area end up here too,
        // which avoids dividing by zero.
        float3 nearest = NearestOnSegment(point, triangle.A, ab);
        for (const float3 other :
             {NearestOnSegment(point, triangle.A, ac), NearestOnSegment(point, triangle.B, ac - ab)}) {
            if (LengthSquared(point - other) < LengthSquared(point - nearest)) nearest = other;
        }
        return nearest;
    }

private:
    const Triangle& triangle;
    // Initialised in this order: front needs both edges, and normalSquared needs front.
    const float3 ab, ac, front;
    const float normalSquared;
};

}  // namespace

// The distance of a moving point from a triangle is a convex function of time, so Newton's steps towards contact never
// go too far. Over a face there is one.
std::optional<SphereTriangleImpact> FindImpact(const Triangle& triangle, float3 center, float3 velocity, float radius,
                                               float maximumT) {
    const TriangleTarget target(triangle);
    const float tolerance = radius * 1e-4f;
    float t = 0;
    float3 position = center, nearest{};
    // Running out of steps is no miss: the last time reached is then taken as the impact.
    for (int i = 0; i < 20; ++i) {
        nearest = target.FindNearest(position);
        const float3 fromTriangle = position - nearest;
        const float distance = Length(fromTriangle);
        const float approach = -Dot(fromTriangle, velocity);  // times the distance
        // As the distance is convex, a point that is not approaching now never will later. The
        // negated comparison also catches NaN.
        if (!(approach > 0)) return std::nullopt;
        const float gap = distance - radius;
        // A sphere that already overlaps and still approaches stops here at once, with time 0.
        if (gap <= tolerance) break;
        // The gap divided by the closing speed. With radius 1, 5 above a face and falling at 2,
        // this is 4 * 5 / 10 = 2, which is exact.
        t += gap * distance / approach;
        if (!(t <= maximumT)) return std::nullopt;
        position = center + velocity * t;
    }
    if (!target.IsInFront(position)) return std::nullopt;
    return SphereTriangleImpact{t, position, nearest};
}

std::optional<SweepHit> SphereMeshSweepTask::PreorderedTypeSweep(const SweptShape& a, const SweptShape& b,
                                                                 float3 offsetB, const SweepSettings& settings,
                                                                 ISweepFilter& filter,
                                                                 const SweepContext& context) const {
    // In the frame of a turning mesh the sphere's path would not be straight. The sphere's own
    // spin does not matter.
    if (LengthSquared(b.Velocity.Angular) > 0) {
        return CompoundPairSweepTask::PreorderedTypeSweep(a, b, offsetB, settings, filter, context);
    }

    struct LeafTester {
        const Mesh& Ground;
        ISweepFilter& Filter;
        float3 Center, Velocity;
        float Radius;
        std::optional<SphereTriangleImpact> First;

        void TestLeaf(int leafIndex, float& maximumT) {
            const auto impact = FindImpact(Ground.GetLocalChild(leafIndex), Center, Velocity, Radius, maximumT);
            // The filter comes last, so it is asked only about triangles that would become the
            // first hit. One it refuses leaves the maximum alone.
            if (!impact || (First && impact->T >= First->T) || !Filter.AllowTest(0, leafIndex)) return;
            First = impact;
            maximumT = impact->T;
        }
    };
    const quaternion toMesh = Conjugate(b.Orientation);
    const float radius = static_cast<const Sphere*>(a.Data)->Radius;
    LeafTester tester{*static_cast<const Mesh*>(b.Data),
                      filter,
                      Rotate(toMesh, -offsetB),
                      Rotate(toMesh, a.Velocity.Linear - b.Velocity.Linear),
                      radius,
                      {}};
    const float3 extent{radius, radius, radius};
    tester.Ground.Sweep({tester.Center - extent, tester.Center + extent}, tester.Velocity, settings.MaximumT, tester);
    if (!tester.First) return std::nullopt;

    const auto& [t, position, nearest] = *tester.First;
    const float3 toNearest = Rotate(b.Orientation, nearest - position);
    // The location is measured from where the sphere started, so it uses the sphere's own velocity
    // and not the relative one.
    return SweepHit{t, t, a.Velocity.Linear * t + toNearest, -Normalize(toNearest)};
}

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
