// What one collision test found: up to four contacts between A and B.
// Offsets are measured from A, `OffsetB` is B's position less A's, normals point from B towards A, and a depth is
// positive where the shapes overlap. A feature id names the features that touch, so that a contact is known again in
// the next step.
#pragma once

#include <cstdint>

#include "physics/math/Vector3Wide.h"

namespace TorvekPhysics {

struct ConvexContact {
    float3 Offset{};
    float Depth = 0;
    std::int32_t FeatureId = 0;
};

// All contacts share one normal. Only the first `Count` are valid; with none, `OffsetB` and `Normal` are not either.
struct ConvexContactManifold {
    float3 OffsetB{};
    std::int32_t Count = 0;
    float3 Normal{};
    ConvexContact Contacts[4]{};

    static constexpr bool Convex = true;
    int FeatureId(int contact) const { return Contacts[contact].FeatureId; }
    float3 ContactNormal(int) const { return Normal; }

    void FastRemoveAt(int index) {
        --Count;
        if (index < Count) Contacts[index] = Contacts[Count];
    }
};

struct NonconvexContact {
    float3 Offset{};
    float Depth = 0;
    float3 Normal{};
    std::int32_t FeatureId = 0;
};

// Of a compound or a mesh: each contact has a normal of its own.
struct NonconvexContactManifold {
    float3 OffsetB{};
    std::int32_t Count = 0;
    NonconvexContact Contacts[4]{};

    static constexpr bool Convex = false;
    int FeatureId(int contact) const { return Contacts[contact].FeatureId; }
    float3 ContactNormal(int contact) const { return Contacts[contact].Normal; }

    NonconvexContact& Allocate() { return Contacts[Count++]; }
};

// What a tester writes for a bundle of pairs, one pair a lane; `SlotCount` is the most contacts it can find.
// `Exists` is -1 where a lane has that contact; fields of other contacts are never read.
template <int SlotCount, class Float>
struct ContactManifoldOf {
    using Int = IntOf<Float>;
    static constexpr int Slots = SlotCount;

    Vector3Of<Float> OffsetA[SlotCount];
    Vector3Of<Float> Normal;
    Float Depth[SlotCount];
    Int FeatureId[SlotCount];
    Int Exists[SlotCount];

    // Turns lanes that were tested as (B, A) back into (A, B).
    [[gnu::always_inline]] void ApplyFlipMask(Vector3Of<Float>& offsetB, Int flipMask) {
        Normal = ConditionallyNegate(flipMask, Normal);
        for (auto& offset : OffsetA) offset = ConditionalSelect(flipMask, offset - offsetB, offset);
        offsetB = ConditionallyNegate(flipMask, offsetB);
    }
};

using Convex1ContactManifoldWide = ContactManifoldOf<1, float4>;
using Convex2ContactManifoldWide = ContactManifoldOf<2, float4>;
using Convex4ContactManifoldWide = ContactManifoldOf<4, float4>;

}  // namespace TorvekPhysics
