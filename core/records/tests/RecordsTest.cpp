// The small values that records are made of.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/JsonRecords.h"
#include "core/records/Price.h"
#include "core/records/SerializableDictionary.h"
#include "core/records/VellumDictionary.h"

namespace Pendra {
namespace {

using Core::CurrencyType;
using Core::ItemPrices;
using Core::Price;
using testing::ElementsAre;

// The sums keep the currency: 7 * 10 + 3 - 1 is 72, and half of that is 36. Dividing by zero gives
// zero instead of failing.
TEST(Price, CountsInOneCurrency) {
    const Price price{CurrencyType::Soft, 7};
    EXPECT_EQ((price * 10 + 3 - 1) / 2, (Price{CurrencyType::Soft, 36}));
    EXPECT_EQ(price / 0, (Price{CurrencyType::Soft, 0}));
    // Results that do not fit wrap around to the other end of the range. The least value divided
    // by -1 is such a case too, since its positive counterpart is one more than INT32_MAX.
    EXPECT_EQ((Price{CurrencyType::Hard, INT32_MAX} + 1).value, INT32_MIN);
    EXPECT_EQ((Price{CurrencyType::Hard, INT32_MIN} / -1).value, INT32_MIN);
    EXPECT_EQ((price + 243).ToString(), "Price = 250 Soft");
}

// A price above zero in one currency is enough to make an item not free. A currency without a
// price, here Real, reads as zero.
TEST(Price, IsFreeWhenNoCurrencyAsksForMore) {
    EXPECT_TRUE(ItemPrices(0, 0).IsFree());
    EXPECT_TRUE(ItemPrices().IsFree());
    EXPECT_FALSE(ItemPrices(0, 5).IsFree());
    EXPECT_EQ(ItemPrices(100, 5).GetPrice(CurrencyType::Hard), (Price{CurrencyType::Hard, 5}));
    EXPECT_EQ(ItemPrices(100, 5).GetPrice(CurrencyType::Real), (Price{CurrencyType::Real, 0}));
    EXPECT_EQ(Core::UpgradeCost::Infinite().GetPrice(CurrencyType::Soft).value, INT32_MAX);
    EXPECT_EQ(FromJson<ItemPrices>(ToJson(ItemPrices(3, 4))), ItemPrices(3, 4));
}

// Number keys become member names, and 20 stays ahead of 3, so they are not sorted as numbers. The
// refused Add leaves "Glove" in place.
TEST(SerializableDictionary, IsAnObjectInFiles) {
    Utilities::SerializableDictionary<int, std::string> rewards;
    rewards.Add(20, "Ball");
    rewards.Add(3, "Glove");
    EXPECT_THROW(rewards.Add(3, "Tee"), std::invalid_argument);
    EXPECT_EQ(ToJson(rewards), R"({"20":"Ball","3":"Glove"})");
    EXPECT_EQ((FromJson<Utilities::SerializableDictionary<int, std::string>>(ToJson(rewards))), rewards);
}

TEST(VellumDictionary, KeepsItsPairsInTheOrderOfTheLists) {
    Utilities::VellumDictionary<std::string, int> sizes;
    sizes.Add("Driver", 1);
    sizes.Add({"Putter", 2});
    sizes.SetItem("Driver", 5);
    sizes.SetItem("Wedge", 3);
    // Caught by hand, because the text of the message is checked as well as the type.
    try {
        sizes.Add("Wedge", 4);
        ADD_FAILURE();
    } catch (const std::invalid_argument& error) {
        EXPECT_STREQ(error.what(), "Key Wedge is already in Map");
    }
    EXPECT_THAT(sizes.Keys, ElementsAre("Driver", "Putter", "Wedge"));
    // Removing a key takes the value at the same index with it: 5 goes, and 2 and 3 move up.
    EXPECT_TRUE(sizes.Remove("Driver"));
    EXPECT_FALSE(sizes.Remove("Driver"));
    EXPECT_THAT(sizes.Values, ElementsAre(2, 3));
    EXPECT_TRUE(sizes.Contains({"Wedge", 3}));
    EXPECT_FALSE(sizes.Contains({"Wedge", 2}));
    EXPECT_EQ(sizes.TryGetValue("Driver"), nullptr);
}

TEST(VellumDictionary, CountsOnlyWholePairs) {
    const auto sizes =
        FromJson<Utilities::VellumDictionary<std::string, int>>(R"({"Keys":["A","B","C"],"Values":[1,2]})");
    EXPECT_EQ(sizes.Count(), 2);
    int sum = 0;
    for (const auto& [key, value] : sizes) {
        sum += value;
    }
    EXPECT_EQ(sum, 3);
    // C is found at index 2, past the two values, and D gives index 3, the number of keys. Both
    // end in the same exception from at().
    EXPECT_THROW(sizes.Item("C"), std::out_of_range);
    EXPECT_THROW(sizes.Item("D"), std::out_of_range);
}

}  // namespace
}  // namespace Pendra
