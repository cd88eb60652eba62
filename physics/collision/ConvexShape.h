// What every convex shape answers, one at a time and in wide form, four or eight side by side.
//
// A shape `S` is a small record with `S::TypeId` and the functions `ComputeBounds`, `ComputeAngularExpansionData` and
// `RayTest`. Its wide form `S::Wide<Float>` has the same fields with a lane vector in place of each number, and the
// functions `GetBounds` and `RayTest`. Lanes beyond those in use hold anything; their results mean nothing.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstring>
#include <optional>

#include "physics/core/BodyBundles.h"
#include "physics/core/BoundingBox.h"

namespace TorvekPhysics {

// How far a shape's bounds can grow when it turns about its centre.
struct AngularExpansionData {
    float MaximumRadius = 0;            // the furthest point from the centre
    float MaximumAngularExpansion = 0;  // the most that any turn can add on a side
};

struct RayHit {
    float T = 0;  // in lengths of the ray's direction; 0 for a ray that starts inside
    float3 Normal{};
};

// The box is measured from the shape's position.
template <class Float>
struct ShapeBoundsOf {
    Vector3Of<Float> Min, Max;
    Float MaximumRadius, MaximumAngularExpansion;
};
using ShapeBoundsWide = ShapeBoundsOf<float4>;

template <class Float>
struct RayOf {
    Vector3Of<Float> Origin, Direction;
};
using RayWide = RayOf<float4>;

// `T` and `Normal` mean nothing in lanes that miss.
template <class Float>
struct RayHitsOf {
    IntOf<Float> Intersected;
    Float T;
    Vector3Of<Float> Normal;
};
using RayHitsWide = RayHitsOf<float4>;

template <class Shape>
concept IConvexShape = requires(const Shape& shape, const RigidPose& pose, typename Shape::template Wide<float4>& wide,
                                const RigidPoses& poses, const RayWide& rays) {
    { Shape::TypeId } -> std::convertible_to<int>;
    { shape.ComputeBounds(pose.Orientation) } -> std::same_as<BoundingBox>;
    { shape.ComputeAngularExpansionData() } -> std::same_as<AngularExpansionData>;
    { shape.RayTest(pose, float3{}, float3{}) } -> std::same_as<std::optional<RayHit>>;
    wide.WriteSlot(3, shape);
    wide.Broadcast(shape);
    { wide.GetBounds(poses.Orientation, 4) } -> std::same_as<ShapeBoundsWide>;
    { wide.RayTest(poses, rays) } -> std::same_as<RayHitsWide>;
};

// For shapes whose record is numbers alone.
template <class Shape, template <class> class Wide, class Float>
[[gnu::always_inline]] inline void WriteShapeSlot(const Shape& source, int index, Wide<Float>& target) {
    static_assert(sizeof(target) == sizeof(Shape) * LaneCount<Float>);
    const auto* const from = reinterpret_cast<const std::byte*>(&source);
    auto* const to = reinterpret_cast<std::byte*>(&target) + 4 * index;
    for (std::size_t offset = 0; offset < sizeof(Shape); offset += 4) {
        std::memcpy(to + offset * LaneCount<Float>, from + offset, 4);
    }
}

}  // namespace TorvekPhysics
