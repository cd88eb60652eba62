// What one collision test found: up to four contacts between A and B.
// Offsets are measured from A, `OffsetB` is B's position less A's, normals point from B towards A, and a depth is
// positive where the shapes overlap. A feature id names the features that touch, so that a contact is known again in
// the next step.
#pragma once

#include <cstdint>

#include "physics/math/Vector3Wide.h"

namespace TorvekPhysics {

using TorvekUtilities::Vector3Of;
using TorvekUtilities::Vector3Wide;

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
    using Int = TorvekUtilities::LaneMask<Float>;
    static constexpr int Slots = SlotCount;

    Vector3Of<Float> OffsetA[SlotCount];
    Vector3Of<Float> Normal;
    Float Depth[SlotCount];
    Int FeatureId[SlotCount];
    Int Exists[SlotCount];

    // Turns lanes that were tested as (B, A) back into (A, B).
    void ApplyFlipMask(Vector3Of<Float>& offsetB, Int flipMask) {
        Normal = Select(flipMask, -Normal, Normal);
        for (auto& offset : OffsetA) offset = Select(flipMask, offset - offsetB, offset);
        offsetB = Select(flipMask, -offsetB, offsetB);
    }

    // Packs the contacts that exist in one lane to the front; without any, only `Count` is written.
    void Read(int lane, const Vector3Of<Float>& offsetB, ConvexContactManifold& target) const {
        target.Count = 0;
        for (int slot = 0; slot < SlotCount; ++slot) {
            if (Exists[slot][lane] >= 0) continue;
            target.Contacts[target.Count++] = {ReadLane(OffsetA[slot], lane), Depth[slot][lane], FeatureId[slot][lane]};
        }
        if (target.Count == 0) return;
        target.OffsetB = ReadLane(offsetB, lane);
        target.Normal = ReadLane(Normal, lane);
    }
};

using Convex1ContactManifoldWide = ContactManifoldOf<1, float4>;
using Convex2ContactManifoldWide = ContactManifoldOf<2, float4>;
using Convex4ContactManifoldWide = ContactManifoldOf<4, float4>;

}  // namespace TorvekPhysics
