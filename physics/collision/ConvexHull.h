// Convex polyhedra. Vertices and faces lie in bundles of four, so that four are tested at once.
#pragma once

#include <array>
#include <limits>
#include <string>

#include "physics/collision/ConvexShape.h"
#include "physics/math/BufferPool.h"

namespace TorvekPhysics {

// A point p lies inside where Dot(p, Normal) <= Offset. Normals point outwards and are of unit length; spare lanes have
// none.
struct HullBoundingPlanes {
    Vector3Wide Normal;
    float4 Offset;
};

// Where a vertex lies among the hull's points.
struct HullVertexIndex {
    std::uint16_t BundleIndex = 0;
    std::uint16_t InnerIndex = 0;

    std::string ToString() const { return "(" + std::to_string(BundleIndex) + ", " + std::to_string(InnerIndex) + ")"; }
};

template <class Float>
struct ConvexHullOf;

// Whoever makes a hull fills the buffers and returns them to their pool when it is no longer used. Spare lanes of the
// last points repeat a real vertex.
struct ConvexHull {
    static constexpr int TypeId = 5;
    static constexpr int Id = TypeId;
    template <class Float>
    using Wide = ConvexHullOf<Float>;

    TorvekUtilities::Memory::Buffer<Vector3Wide> Points;
    TorvekUtilities::Memory::Buffer<HullBoundingPlanes> BoundingPlanes;
    TorvekUtilities::Memory::Buffer<HullVertexIndex> FaceVertexIndices;  // face after face
    TorvekUtilities::Memory::Buffer<int> FaceToVertexIndicesStart;       // one entry a face

    // The corners of a face in the order in which the hull's maker listed them.
    TorvekUtilities::Memory::Buffer<HullVertexIndex> GetVertexIndicesForFace(int faceIndex) const;

    BoundingBox ComputeBounds(quaternion orientation) const;
    AngularExpansionData ComputeAngularExpansionData() const;
    std::optional<RayHit> RayTest(const RigidPose& pose, float3 origin, float3 direction) const;

    float MaximumRadius() const;
};

// Hulls differ in size, so each lane has a record of its own, which names the same points and faces.
template <class Float>
struct ConvexHullOf {
    static constexpr int MinimumWideRayCount = std::numeric_limits<int>::max();

    std::array<ConvexHull, LaneCount<Float>> Hulls;

    void WriteSlot(int index, const ConvexHull& source) { Hulls[std::size_t(index)] = source; }
    void Broadcast(const ConvexHull& source) { Hulls.fill(source); }

    // Lanes from the count on are zero.
    ShapeBoundsOf<Float> GetBounds(const QuaternionOf<Float>& orientations, int countInBundle) const {
        ShapeBoundsOf<Float> bounds{};
        for (int i = 0; i < countInBundle; ++i) {
            const ConvexHull& hull = Hulls[std::size_t(i)];
            const BoundingBox box = hull.ComputeBounds(ReadSlot(orientations, i));
            TorvekUtilities::WriteSlot(box.Min, i, bounds.Min);
            TorvekUtilities::WriteSlot(box.Max, i, bounds.Max);
            GatherScatter::Get(bounds.MaximumRadius, i) = hull.MaximumRadius();
        }
        bounds.MaximumAngularExpansion = bounds.MaximumRadius;
        return bounds;
    }

    // About the size of each hull: what tolerances are measured by. 0 in lanes that are done.
    Float EstimateEpsilonScale(IntOf<Float> terminatedLanes) const {
        Float scale{};
        for (int i = 0; i < LaneCount<Float>; ++i) {
            if (terminatedLanes[i] < 0) continue;
            const Vector3Wide point = Abs(Hulls[std::size_t(i)].Points[0]);
            GatherScatter::Get(scale, i) = (point.X[0] + point.Y[0] + point.Z[0]) * 0.33333334f;
        }
        return scale;
    }

    RayHitsOf<Float> RayTest(const RigidPosesOf<Float>& poses, const RayOf<Float>& rays) const {
        RayHitsOf<Float> hits{};
        for (int i = 0; i < LaneCount<Float>; ++i) {
            const RigidPose pose(ReadSlot(poses.Position, i), ReadSlot(poses.Orientation, i));
            const std::optional<RayHit> hit =
                Hulls[std::size_t(i)].RayTest(pose, ReadSlot(rays.Origin, i), ReadSlot(rays.Direction, i));
            if (!hit) continue;
            GatherScatter::Get(hits.Intersected, i) = -1;
            GatherScatter::Get(hits.T, i) = hit->T;
            TorvekUtilities::WriteSlot(hit->Normal, i, hits.Normal);
        }
        return hits;
    }
};
using ConvexHullWide = ConvexHullOf<float4>;

}  // namespace TorvekPhysics
