// The enumerations of the backend's records. 0 is no member; it stands for one that was never set.
#pragma once

#include <cstdint>

#include "base/Enums.h"

namespace Pendra::BackendAPI::Model {

template <class Enum>
void TravelsByName(Enum);

enum class CardRarity : std::int32_t { Common = 1, Rare, Epic, Legendary };
constexpr auto NamesOf(CardRarity) {
    return EnumNames(CardRarity::Common, "Common", "Rare", "Epic", "Legendary");
}

enum class ClubType : std::int32_t { Driver = 1, Fairway, Sand, Rough, Putter };
constexpr auto NamesOf(ClubType) {
    return EnumNames(ClubType::Driver, "Driver", "Fairway", "Sand", "Rough", "Putter");
}

enum class Training : std::int32_t { Power = 1, Curl, Accuracy };
constexpr auto NamesOf(Training) {
    return EnumNames(Training::Power, "Power", "Curl", "Accuracy");
}

}  // namespace Pendra::BackendAPI::Model
