// The five slots of a golfer's bag.
#pragma once

#include <cstdint>

#include "base/Enums.h"

namespace Pendra::Puttwave {

enum class ClubType : std::uint8_t { Invalid, Driver, Fairway, Sand, Rough, Putter };
constexpr auto NamesOf(ClubType) {
    return EnumNames(ClubType::Invalid, "Invalid", "Driver", "Fairway", "Sand", "Rough", "Putter");
}

}  // namespace Pendra::Puttwave
