// Names of things that live in the simulation. A handle stays the same while what it names moves in memory.
#pragma once

#include <cstdint>
#include <string>

namespace TorvekPhysics {

struct BodyHandle {
    std::int32_t Value = 0;

    std::string ToString() const { return std::to_string(Value); }
    constexpr bool operator==(const BodyHandle&) const = default;
};

struct StaticHandle {
    std::int32_t Value = 0;

    std::string ToString() const { return std::to_string(Value); }
    constexpr bool operator==(const StaticHandle&) const = default;
};

struct ConstraintHandle {
    std::int32_t Value = 0;

    constexpr bool operator==(const ConstraintHandle&) const = default;
};

}  // namespace TorvekPhysics
