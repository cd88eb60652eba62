// Pairs on their way through the collision tests: where a result goes, and the record that each kind of test reads.
#pragma once

#include <cstdint>

#include "math/Quaternion.h"
#include "physics/collision/Sphere.h"

namespace TorvekPhysics {

enum class CollisionContinuationType : std::uint8_t {
    Direct = 0,
    NonconvexReduction = 1,
    MeshReduction = 2,
    CompoundMeshReduction = 3,
};

// Where the manifold of a pair goes: straight to the pair, or into one child slot of a reduction.
struct PairContinuation {
    static constexpr int MaximumChildCount = 1 << 18;

    std::int32_t PairId = 0;
    std::int32_t ChildA = 0, ChildB = 0;
    std::uint32_t Packed = 0;  // child slot in 18 bits, continuation in 10, type in 4

    constexpr PairContinuation() = default;
    constexpr explicit PairContinuation(int pairId) : PairId(pairId) {}
    constexpr PairContinuation(int pairId, int childA, int childB, CollisionContinuationType type, int index,
                               int childIndex)
        : PairId(pairId),
          ChildA(childA),
          ChildB(childB),
          Packed(std::uint32_t(type) << 28 | std::uint32_t(index) << 18 | std::uint32_t(childIndex)) {}

    constexpr CollisionContinuationType Type() const { return CollisionContinuationType(Packed >> 28); }
    constexpr int Index() const { return Packed >> 18 & 0x3ff; }
    constexpr int ChildIndex() const { return Packed & 0x3ffff; }
};

enum class CollisionTaskPairType : std::int32_t {
    StandardPair = 0,
    FliplessPair = 1,
    SpherePair = 2,
    SphereIncludingPair = 3,
    BoundsTestedPair = 4,
};

// In each record `OffsetB` is B's position less A's; `FlipMask` is -1 where the batcher exchanged A and B.
// The fields stand in rows of 16 bytes, so that records are read into lanes by aligned loads and transposes.
struct alignas(16) CollisionPair {
    static constexpr auto PairType = CollisionTaskPairType::StandardPair;

    const void *A = nullptr, *B = nullptr;
    float3 OffsetB{};
    float SpeculativeMargin = 0;
    quaternion OrientationA{}, OrientationB{};
    PairContinuation Continuation{};
    std::int32_t FlipMask = 0;
};

struct alignas(16) FliplessPair {
    static constexpr auto PairType = CollisionTaskPairType::FliplessPair;

    const void *A = nullptr, *B = nullptr;
    float3 OffsetB{};
    float SpeculativeMargin = 0;
    quaternion OrientationA{}, OrientationB{};
    PairContinuation Continuation{};
};

struct alignas(16) SpherePair {
    static constexpr auto PairType = CollisionTaskPairType::SpherePair;

    float3 OffsetB{};
    float SpeculativeMargin = 0;
    PairContinuation Continuation{};
    Sphere A{}, B{};
};

struct alignas(16) SphereIncludingPair {
    static constexpr auto PairType = CollisionTaskPairType::SphereIncludingPair;

    const void* B = nullptr;
    Sphere A{};
    std::int32_t FlipMask = 0;
    float3 OffsetB{};
    float SpeculativeMargin = 0;
    quaternion OrientationB{};
    PairContinuation Continuation{};
};

// For compounds and meshes, whose children are first sought by their bounds.
struct alignas(16) BoundsTestedPair {
    static constexpr auto PairType = CollisionTaskPairType::BoundsTestedPair;

    const void *A = nullptr, *B = nullptr;
    float3 OffsetB{};
    float SpeculativeMargin = 0;
    quaternion OrientationA{}, OrientationB{};
    float3 RelativeLinearVelocityA{};  // A's less B's
    float MaximumExpansion = 0;
    float3 AngularVelocityA{};
    std::int32_t FlipMask = 0;
    float3 AngularVelocityB{};
    PairContinuation Continuation{};
};

}  // namespace TorvekPhysics
