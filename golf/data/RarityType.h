// How rare an item is.
#pragma once

#include <cstdint>

#include "base/Enums.h"

namespace Pendra::Puttwave {

enum class RarityType : std::int32_t { Basic, Common, Rare, Epic, Legendary };
constexpr auto NamesOf(RarityType) {
    return EnumNames(RarityType::Basic, "Basic", "Common", "Rare", "Epic", "Legendary");
}

}  // namespace Pendra::Puttwave
