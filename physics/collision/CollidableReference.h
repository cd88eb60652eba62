// Packed references to shapes and to the bodies and statics that collide.
#pragma once

#include <cstdint>
#include <string>

#include "physics/core/Handles.h"

namespace TorvekPhysics {

// Shapes have the type ids below this one.
inline constexpr int ShapeTypeCount = 9;

// A shape: its type and its place among the shapes of that type. All zero means no shape.
struct TypedIndex {
    constexpr TypedIndex() = default;
    constexpr TypedIndex(int type, int index)
        : packed(std::uint32_t(index) | std::uint32_t(type) << 24 | std::uint32_t(1) << 31) {}

    constexpr int Type() const { return packed >> 24 & 0x7f; }
    constexpr int Index() const { return packed & 0xffffff; }
    constexpr bool Exists() const { return packed >> 31; }
    std::string ToString() const { return "<" + std::to_string(Type()) + ", " + std::to_string(Index()) + ">"; }

    constexpr bool operator==(const TypedIndex&) const = default;

private:
    std::uint32_t packed = 0;
};

enum class CollidableMobility : std::int32_t { Dynamic = 0, Kinematic = 1, Static = 2 };

// A body or a static. The handle takes the low 30 bits, the mobility the two above.
struct CollidableReference {
    std::uint32_t Packed = 0;

    constexpr CollidableReference() = default;
    constexpr CollidableReference(CollidableMobility mobility, int handle)
        : Packed(std::uint32_t(handle) | std::uint32_t(mobility) << 30) {}
    constexpr CollidableReference(CollidableMobility mobility, TorvekPhysics::BodyHandle handle)
        : CollidableReference(mobility, handle.Value) {}
    constexpr explicit CollidableReference(TorvekPhysics::StaticHandle handle)
        : CollidableReference(CollidableMobility::Static, handle.Value) {}

    constexpr CollidableMobility Mobility() const { return CollidableMobility(Packed >> 30); }
    constexpr int RawHandleValue() const { return Packed & 0x3fffffff; }
    constexpr TorvekPhysics::BodyHandle BodyHandle() const { return {RawHandleValue()}; }
    constexpr TorvekPhysics::StaticHandle StaticHandle() const { return {RawHandleValue()}; }
    std::string ToString() const {
        constexpr const char* names[] = {"Dynamic", "Kinematic", "Static", "3"};
        return names[Packed >> 30] + ("[" + std::to_string(RawHandleValue()) + "]");
    }

    constexpr bool operator==(const CollidableReference&) const = default;
};

struct CollidableReferenceComparer {
    static bool Equals(CollidableReference a, CollidableReference b) { return a == b; }
    static int Hash(CollidableReference item) { return int(item.Packed); }
};

// Two collidables that may touch. As a key: a static is B, otherwise A has the smaller handle.
struct CollidablePair {
    CollidableReference A{}, B{};

    std::string ToString() const { return "<" + A.ToString() + ", " + B.ToString() + ">"; }
    constexpr bool operator==(const CollidablePair&) const = default;
};

struct CollidablePairComparer {
    static bool Equals(const CollidablePair& a, const CollidablePair& b) { return a == b; }
    static int Hash(const CollidablePair& pair) {
        const std::uint64_t mixed = pair.A.Packed * 0x0C027C3ABD52D001ull + pair.B.Packed * 0x35A2003Full;
        return int(std::uint32_t(mixed) ^ std::uint32_t(mixed >> 32));
    }
};

enum class ContinuousDetectionMode : std::int32_t {
    Discrete = 0,    // bounds grow by the speculative margin at most
    Passive = 1,     // bounds grow by the whole motion of a step
    Continuous = 2,  // and the time of impact is sought
};

struct ContinuousDetectionSettings {
    ContinuousDetectionMode Mode = ContinuousDetectionMode::Discrete;
    float MinimumSweepTimestep = 0;
    float SweepConvergenceThreshold = 0;

    constexpr bool AllowExpansionBeyondSpeculativeMargin() const { return Mode != ContinuousDetectionMode::Discrete; }
    static constexpr ContinuousDetectionSettings Continuous(float minimumSweepTimestep,
                                                            float sweepConvergenceThreshold) {
        return {ContinuousDetectionMode::Continuous, minimumSweepTimestep, sweepConvergenceThreshold};
    }
};

struct CollidableDescription {
    TypedIndex Shape{};
    float SpeculativeMargin = 0;  // contacts are made within this distance, before surfaces touch
    ContinuousDetectionSettings Continuity{};
};

}  // namespace TorvekPhysics
