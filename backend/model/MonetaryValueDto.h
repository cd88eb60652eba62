// What things cost at the backend. Every number may be absent, which is not the same as 0 on the wire.
#pragma once

#include <cstdint>
#include <optional>

#include "base/Fields.h"

namespace Pendra::BackendAPI::Model {

struct MonetaryValueDto {
    std::optional<std::int32_t> SoftCurrency{}, HardCurrency{};

    bool operator==(const MonetaryValueDto&) const = default;

    static constexpr auto Fields() {
        return FieldsOf(Field{"softCurrency", &MonetaryValueDto::SoftCurrency},
                        Field{"hardCurrency", &MonetaryValueDto::HardCurrency});
    }
};

// Of one step in which a golfer, club or diet gets better.
struct UpgradeCostDto {
    std::optional<MonetaryValueDto> MonetaryValue{};
    std::optional<std::int32_t> Cards{};  // of the item, used up by the upgrade

    bool operator==(const UpgradeCostDto&) const = default;

    static constexpr auto Fields() {
        return FieldsOf(Field{"monetaryValue", &UpgradeCostDto::MonetaryValue}, Field{"cards", &UpgradeCostDto::Cards});
    }
};

}  // namespace Pendra::BackendAPI::Model
