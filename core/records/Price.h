// What things cost in the game.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Enums.h"
#include "base/Fields.h"

namespace Pendra::Core {

enum class CurrencyType : std::int32_t { Soft, Hard, Real };
constexpr auto NamesOf(CurrencyType) {
    return EnumNames(CurrencyType::Soft, "Soft", "Hard", "Real");
}

struct Price {
    CurrencyType type = CurrencyType::Soft;
    std::int32_t value = 0;

    std::string ToString() const;  // "Price = 250 Soft"

    // The same currency; amounts wrap around, and a division by 0 gives 0.
    Price operator+(std::int32_t n) const { return Wrapped(std::int64_t{value} + n); }
    Price operator-(std::int32_t n) const { return Wrapped(std::int64_t{value} - n); }
    Price operator*(std::int32_t n) const { return Wrapped(std::int64_t{value} * n); }
    Price operator/(std::int32_t n) const { return Wrapped(n == 0 ? 0 : std::int64_t{value} / n); }
    bool operator==(const Price&) const = default;

    static constexpr auto Fields() { return FieldsOf(Field{"type", &Price::type}, Field{"value", &Price::value}); }

private:
    Price Wrapped(std::int64_t amount) const { return {type, static_cast<std::int32_t>(amount)}; }
};

// One price in each currency, in the order of CurrencyType.
struct ItemPrices {
    ItemPrices() = default;
    ItemPrices(std::int32_t softCurrency, std::int32_t hardCurrency)
        : prices{{CurrencyType::Soft, softCurrency}, {CurrencyType::Hard, hardCurrency}} {}

    bool IsFree() const;
    Price GetPrice(CurrencyType typeToGet) const;  // 0 for a currency that is not listed
    bool operator==(const ItemPrices&) const = default;

    static constexpr auto Fields() { return FieldsOf(Field{"prices", &ItemPrices::prices}); }

    std::vector<Price> prices;
};

struct UpgradeCost {
    // More than any player can pay: the cost of an item that can't be upgraded further.
    static const UpgradeCost& Infinite();

    Price GetPrice(CurrencyType currencyType) const { return cost.GetPrice(currencyType); }
    bool operator==(const UpgradeCost&) const = default;

    static constexpr auto Fields() {
        return FieldsOf(Field{"cost", &UpgradeCost::cost}, Field{"cards", &UpgradeCost::cards});
    }

    ItemPrices cost{0, 0};
    std::int32_t cards = 0;  // of the item, used up by the upgrade
};

}  // namespace Pendra::Core
