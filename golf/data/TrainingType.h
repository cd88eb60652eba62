// What a golfer's training improves.
#pragma once

#include <cstdint>

#include "base/Enums.h"

namespace Pendra::Puttwave {

enum class TrainingType : std::int32_t { Power, Curl, Accuracy };
constexpr auto NamesOf(TrainingType) {
    return EnumNames(TrainingType::Power, "Power", "Curl", "Accuracy");
}

}  // namespace Pendra::Puttwave
