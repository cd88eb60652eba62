// The convex primitives one at a time. Most of it is their wide form in one lane, so that a shape answers the same
// whether it is asked alone or with others.
#include <algorithm>
#include <limits>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"

namespace TorvekPhysics {

namespace {

// The other lanes stay zero. They are computed along with the first, but no caller here reads
// them.
template <class Shape>
typename Shape::template Wide<float4> InFirstLane(const Shape& shape) {
    typename Shape::template Wide<float4> wide{};
    wide.WriteSlot(0, shape);
    return wide;
}

template <class Shape>
ShapeBoundsWide BoundsInFirstLane(const Shape& shape, quaternion orientation) {
    QuaternionWide orientations{};
    WriteFirst(orientation, orientations);
    return InFirstLane(shape).GetBounds(orientations);
}

template <class Shape>
BoundingBox BoundsOf(const Shape& shape, quaternion orientation) {
    const ShapeBoundsWide bounds = BoundsInFirstLane(shape, orientation);
    return {ReadFirst(bounds.Min), ReadFirst(bounds.Max)};
}

template <class Shape>
AngularExpansionData AngularExpansionOf(const Shape& shape) {
    // Any orientation would do where both numbers follow from the shape alone. A cylinder of
    // radius 3 and half length 4 has the maximum radius sqrt(16 + 9) = 5 and the expansion 5 -
    // min(4, 3) = 2.
    const ShapeBoundsWide bounds = BoundsInFirstLane(shape, {});
    return {bounds.MaximumRadius[0], bounds.MaximumAngularExpansion[0]};
}

template <class Shape>
std::optional<RayHit> HitOf(const Shape& shape, const RigidPose& pose, float3 origin, float3 direction) {
    RigidPoses poses{};
    WriteFirst(pose, poses);
    RayWide rays{};
    WriteFirst(origin, rays.Origin);
    WriteFirst(direction, rays.Direction);
    const RayHitsWide hits = InFirstLane(shape).RayTest(poses, rays);
    // Has to come before the reads below, as T and Normal mean nothing in a lane that misses.
    if (!hits.Intersected[0]) return std::nullopt;
    return RayHit{hits.T[0], ReadFirst(hits.Normal)};
}

}  // namespace

// A solid ball: 2/5 m r^2 about every axis.
BodyInertia Sphere::ComputeInertia(float mass) const {
    BodyInertia inertia;
    inertia.InverseMass = 1 / mass;
    // Mass and radius have to be above zero, as both are divided by. For mass 2 and radius 0.5
    // this is 0.5 / (0.4 * 0.25) = 5, the inverse of an inertia of 0.2.
    const float diagonal = inertia.InverseMass / (0.4f * Radius * Radius);
    inertia.InverseInertiaTensor = {.XX = diagonal, .YY = diagonal, .ZZ = diagonal};
    return inertia;
}

// A ball looks the same however it is turned, so the orientation is not needed and neither is the
// wide form.
BoundingBox Sphere::ComputeBounds(quaternion) const {
    return {{-Radius, -Radius, -Radius}, {Radius, Radius, Radius}};
}
std::optional<RayHit> Sphere::RayTest(const RigidPose& pose, float3 origin, float3 direction) const {
    return HitOf(*this, pose, origin, direction);
}

BoundingBox Capsule::ComputeBounds(quaternion orientation) const {
    return BoundsOf(*this, orientation);
}
std::optional<RayHit> Capsule::RayTest(const RigidPose& pose, float3 origin, float3 direction) const {
    return HitOf(*this, pose, origin, direction);
}

BoundingBox Cylinder::ComputeBounds(quaternion orientation) const {
    return BoundsOf(*this, orientation);
}
AngularExpansionData Cylinder::ComputeAngularExpansionData() const {
    return AngularExpansionOf(*this);
}
std::optional<RayHit> Cylinder::RayTest(const RigidPose& pose, float3 origin, float3 direction) const {
    return HitOf(*this, pose, origin, direction);
}

BoundingBox Box::ComputeBounds(quaternion orientation) const {
    return BoundsOf(*this, orientation);
}
AngularExpansionData Box::ComputeAngularExpansionData() const {
    return AngularExpansionOf(*this);
}
// Between equal entries the face across Z comes first, then Y, then X. A ray in the very plane of a face counts as
// inside at the lower of two faces, so that it hits just one of two boxes side by side. The wide test has both the
// other way round.
std::optional<RayHit> Box::RayTest(const RigidPose& pose, float3 origin, float3 direction) const {
    const RotationAxes axes = TurnedAxes(pose.Orientation);
    const float3 offset = origin - pose.Position;
    // Must stay in the same order as the half extents below, which are read with the same index.
    const float3 faces[] = {axes.z, axes.y, axes.x};
    const float halfExtents[] = {HalfLength, HalfHeight, HalfWidth};

    float entry = -std::numeric_limits<float>::max(), exit = std::numeric_limits<float>::max();
    float3 normal{};
    for (int i = 0; i < 3; ++i) {
        const float o = Dot(offset, faces[i]), d = Dot(direction, faces[i]);
        // This is -1 / d, with |d| kept from zero. With o = -3, half extent 1 and d = 2 it is
        // -0.5, so the faces are crossed at t1 = 1 and t2 = 2. For a ray along the faces that
        // starts between them the two times become huge with opposite signs, and this axis then
        // limits nothing.
        const float inverse = (d >= 0 ? -1.0f : 1.0f) / std::max(std::abs(d), 1e-15f);
        const float t1 = (o + halfExtents[i]) * inverse, t2 = (o - halfExtents[i]) * inverse;
        exit = std::min(exit, std::max(t1, t2));
        // Strictly greater, so that of two equal entries the earlier face in the list keeps the
        // normal.
        if (std::min(t1, t2) > entry) {
            entry = std::min(t1, t2);
            normal = faces[i];
        }
    }
    // A start inside the box has a negative entry and reports 0. The test below then rejects both
    // a box behind the ray, whose exit is negative, and a ray that leaves one pair of faces before
    // it enters another, such as entry 3 and exit 2.
    const float t = std::max(entry, 0.0f);
    if (exit < t) return std::nullopt;
    // The normal is turned to the side of the centre on which the ray starts.
    return RayHit{t, Dot(normal, offset) < 0 ? -normal : normal};
}

BoundingBox Triangle::ComputeBounds(quaternion orientation) const {
    return BoundsOf(*this, orientation);
}
AngularExpansionData Triangle::ComputeAngularExpansionData() const {
    return AngularExpansionOf(*this);
}
std::optional<RayHit> Triangle::RayTest(const RigidPose& pose, float3 origin, float3 direction) const {
    // Turning the ray into the triangle's frame spares turning three corners. A rotation keeps the
    // direction's length, so T needs no conversion and only the normal has to be turned back.
    const quaternion toLocal = Conjugate(pose.Orientation);
    std::optional<RayHit> hit = RayTest(A, B, C, Rotate(toLocal, origin - pose.Position), Rotate(toLocal, direction));
    if (hit) hit->Normal = Rotate(pose.Orientation, hit->Normal);
    return hit;
}
std::optional<RayHit> Triangle::RayTest(float3 a, float3 b, float3 c, float3 origin, float3 direction) {
    // Not of unit length: the same factor is in distance and denominator and cancels in T. With a
    // at zero, b = (1, 0, 0) and c = (0, 0, 1) it is (0, 1, 0). A ray from (0.2, 3, 0.2) along (0,
    // -2, 0) then has denominator 2 and distance 3, so T = 1.5.
    const float3 normal = Cross(c - a, b - a);
    const float denominator = -Dot(normal, direction);
    const float distance = Dot(normal, origin - a);
    // Only the side that the normal points to can be hit. Written as a negation so that values
    // that are not numbers miss as well; a triangle without area has denominator 0 and misses too.
    if (!(denominator > 0 && distance >= 0)) return std::nullopt;
    // As in the wide form.
    const float3 right = std::abs(direction.x) > std::abs(direction.z) ? float3{-direction.y, direction.x, 0}
                                                                       : float3{0, -direction.z, direction.y};
    // With right, this spans the plane across the ray. Neither has unit length, which does no
    // harm, as only signs are taken from what is measured along them.
    const float3 up = Cross(direction, right);
    const auto seen = [&](float3 corner) { return float2{Dot(right, corner - origin), Dot(up, corner - origin)}; };
    // Seen along the ray, the ray itself is the zero point, and this asks on which side of an edge
    // it lies. One sign is enough because triangles facing away are gone by now. Equality counts
    // as inside, so a ray through an edge is not lost.
    const auto isInside = [](float2 from, float2 to) { return from.x * to.y >= from.y * to.x; };
    const float2 seenA = seen(a), seenB = seen(b), seenC = seen(c);
    if (!(isInside(seenA, seenB) && isInside(seenB, seenC) && isInside(seenC, seenA))) return std::nullopt;
    return RayHit{distance / denominator, Normalize(normal)};
}

}  // namespace TorvekPhysics
