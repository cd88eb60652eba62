/*
 * Answers geometric queries on a convex hull: the corners of a face, bounds, radius, and where a
 * ray enters. Vertices and planes are processed four at a time, and the lanes are combined at the
 * end. Spare vertex lanes repeat a real vertex and need no care, but spare plane lanes have a zero
 * normal and must be kept out of each result.
 */
#include "physics/collision/ConvexHull.h"

#include <algorithm>

namespace TorvekPhysics {

namespace {

constexpr float largest = std::numeric_limits<float>::max();

float LowestLane(float4 v) {
    return std::min(std::min(v[0], v[1]), std::min(v[2], v[3]));
}
float HighestLane(float4 v) {
    return std::max(std::max(v[0], v[1]), std::max(v[2], v[3]));
}

}  // namespace

// A face ends where the next one starts. With starts 0, 4, 7 and ten indices, face 1 is Slice(4,
// 3) and face 2 runs to the end.
TorvekUtilities::Memory::Buffer<HullVertexIndex> ConvexHull::GetVertexIndicesForFace(int faceIndex) const {
    const int start = FaceToVertexIndicesStart[faceIndex];
    const bool isLast = faceIndex + 1 == FaceToVertexIndicesStart.Length();
    const int end = isLast ? FaceVertexIndices.Length() : FaceToVertexIndicesStart[faceIndex + 1];
    return FaceVertexIndices.Slice(start, end - start);
}

// Bounds are relative to the hull's origin; the caller adds the position.
BoundingBox ConvexHull::ComputeBounds(quaternion orientation) const {
    const auto rotation = Matrix3x3Wide::CreateFromQuaternion(Broadcast(orientation));
    Vector3Wide min = Broadcast(float3{largest, largest, largest}), max = -min;
    for (const Vector3Wide& points : Points) {
        const Vector3Wide turned = Transform(points, rotation);
        min = Min(turned, min);
        max = Max(turned, max);
    }
    return {{LowestLane(min.X), LowestLane(min.Y), LowestLane(min.Z)},
            {HighestLane(max.X), HighestLane(max.Y), HighestLane(max.Z)}};
}

float ConvexHull::MaximumRadius() const {
    float4 squared{};
    for (const Vector3Wide& points : Points) squared = Max(LengthSquared(points), squared);
    return std::sqrt(HighestLane(squared));
}

// Turning can put the furthest vertex where the nearest face was.
AngularExpansionData ConvexHull::ComputeAngularExpansionData() const {
    float4 nearest = Splat(largest);
    for (const HullBoundingPlanes& planes : BoundingPlanes) {
        // Without this a spare lane's offset could pass for the nearest face.
        const int4 exists = LengthSquared(planes.Normal) > 0.0f;
        nearest = exists ? Min(planes.Offset, nearest) : nearest;
    }
    const float radius = MaximumRadius();
    // A box with half extents 1, 2, 2 has radius 3 and its nearest face at 1, so it can expand by
    // 2. The clamp covers an origin outside the hull.
    return {radius, radius - std::clamp(LowestLane(nearest), 0.0f, radius)};
}

// The ray is inside from the last plane that it enters by to the first that it leaves by.
std::optional<RayHit> ConvexHull::RayTest(const RigidPose& pose, float3 origin, float3 direction) const {
    const quaternion toLocal = Conjugate(pose.Orientation);
    const Vector3Wide localOrigin = Broadcast(Rotate(toLocal, origin - pose.Position));
    const Vector3Wide localDirection = Broadcast(Rotate(toLocal, direction));

    float4 entries = Splat(-largest), exits = Splat(largest);
    int4 entryBundles{}, isBeside{};
    for (int i = 0; i < BoundingPlanes.Length(); ++i) {
        const auto& [normal, offset] = BoundingPlanes[i];
        const float4 distance = offset - Dot(localOrigin, normal);  // negative outside
        const float4 speed = Dot(localDirection, normal);
        // Division by a zero speed gives infinity or NaN, which the sign tests on speed below
        // discard.
        const float4 t = distance / speed;
        const int4 isLaterEntry = (speed < 0.0f) & (t > entries);
        entries = isLaterEntry ? t : entries;
        entryBundles = isLaterEntry ? Splat(i) : entryBundles;
        exits = ((speed > 0.0f) & (t < exits)) ? t : exits;
        // A ray parallel to a plane and outside it can't hit, wherever the other planes lie.
        isBeside |= (speed == 0.0f) & (distance < 0.0f) & (LengthSquared(normal) > 0.0f);
    }

    int lane = 0;
    for (int i = 1; i < 4; ++i) {
        if (entries[i] > entries[lane]) lane = i;
    }
    // An origin inside the hull hits at 0. Exits before that mean the hull is behind or missed.
    const float t = std::max(entries[lane], 0.0f);
    if (Any(isBeside) || LowestLane(exits) < t) return std::nullopt;
    return RayHit{t, Rotate(pose.Orientation, ReadSlot(BoundingPlanes[entryBundles[lane]].Normal, lane))};
}

}  // namespace TorvekPhysics
