// The box with faces along the world's axes that holds a shape. Its corners lie on 16 bytes each, so that boxes are
// compared and merged in four lanes.
#pragma once

#include <cstring>

#include "math/Vectors.h"

namespace TorvekUtilities {

struct alignas(32) BoundingBox {
    float3 Min{};
    float minPadding = 0;
    float3 Max{};
    float maxPadding = 0;

    BoundingBox() = default;
    constexpr BoundingBox(float3 min, float3 max) : Min(min), Max(max) {}

    constexpr bool operator==(const BoundingBox&) const = default;
};

// A box in two registers. Lane 3 holds whatever lay beside the corners and takes part in no result.
struct BoxLanes {
    float4 Min, Max;

    // From any record of two corners with one word behind each.
    template <class Record>
    [[gnu::always_inline]] static BoxLanes Load(const Record& record) {
        static_assert(sizeof(Record) == 32 && alignof(Record) >= 16);
        BoxLanes box;
        std::memcpy(&box, &record, sizeof box);
        return box;
    }
};

[[gnu::always_inline]] inline BoxLanes Merge(const BoxLanes& a, const BoxLanes& b) {
    return {LowerElseSecond(a.Min, b.Min), HigherElseSecond(a.Max, b.Max)};
}

// Boxes that touch overlap.
[[gnu::always_inline]] inline bool Overlap(const BoxLanes& a, const BoxLanes& b) {
    return (MaskBits((a.Max >= b.Min) & (b.Max >= a.Min)) & 7) == 7;
}

// The areas of a box's sides in lanes 0 to 2: xz, xy and yz.
[[gnu::always_inline]] inline float4 SideAreas(const BoxLanes& box) {
    const float4 extent = box.Max - box.Min;
    return __builtin_shufflevector(extent, extent, 0, 0, 1, 1) * __builtin_shufflevector(extent, extent, 2, 1, 2, 2);
}

// Half the surface of a box: how likely a random ray or neighbour is to meet it.
[[gnu::always_inline]] inline float ComputeBoundsMetric(const BoxLanes& box) {
    const float4 areas = SideAreas(box);
    return areas[0] + (areas[1] + areas[2]);
}

// The same for four boxes at once, by lane.
[[gnu::always_inline]] inline float4 ComputeBoundsMetrics(const BoxLanes& first, const BoxLanes& second,
                                                          const BoxLanes& third, const BoxLanes& fourth) {
    float4 x = first.Max - first.Min, y = second.Max - second.Min, z = third.Max - third.Min;
    float4 unused = fourth.Max - fourth.Min;
    ::Transpose(x, y, z, unused);  // not the one of matrices
    return x * z + (x * y + y * z);
}

}  // namespace TorvekUtilities

namespace TorvekPhysics {

using TorvekUtilities::BoundingBox;

}  // namespace TorvekPhysics
