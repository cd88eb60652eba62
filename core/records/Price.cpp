/*
 * Writes a price as text and answers questions about the prices of an item and the highest upgrade
 * cost.
 */
#include "core/records/Price.h"

#include <algorithm>
#include <limits>

namespace Pendra::Core {

std::string Price::ToString() const {
    return "Price = " + std::to_string(value) + " " + TextOf(type);
}

bool ItemPrices::IsFree() const {
    // An empty list is free too, and so are negative amounts.
    return std::ranges::none_of(prices, [](const Price& price) { return price.value > 0; });
}

Price ItemPrices::GetPrice(CurrencyType typeToGet) const {
    // The currency is the position: with two prices listed, Hard reads entry 1 and Real, as 2,
    // gives 0.
    const auto index = static_cast<std::size_t>(typeToGet);
    return index < prices.size() ? prices[index] : Price{typeToGet, 0};
}

const UpgradeCost& UpgradeCost::Infinite() {
    constexpr std::int32_t most = std::numeric_limits<std::int32_t>::max();
    static const UpgradeCost infinite{{most, most}, most};
    return infinite;
}

}  // namespace Pendra::Core
