// The small values that records are made of.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/JsonRecords.h"
#include "core/Price.h"
#include "core/SerializableDictionary.h"
#include "core/TimeData.h"
#include "core/TimeSystem.h"
#include "core/VellumDictionary.h"
#include "engine/TestScene.h"

namespace Pendra {
namespace {

using Core::CurrencyType;
using Core::ItemPrices;
using Core::Price;
using testing::ElementsAre;
using Time::TimeData;
using Time::TimeSystem;

TEST(Price, CountsInOneCurrency) {
    const Price price{CurrencyType::Soft, 7};
    // Only the amount is calculated, the currency stays: 70 + 3 - 1 = 72, and half of it is 36.
    EXPECT_EQ((price * 10 + 3 - 1) / 2, (Price{CurrencyType::Soft, 36}));
    // Division by zero gives 0 and does not fail.
    EXPECT_EQ(price / 0, (Price{CurrencyType::Soft, 0}));
    // Amounts wrap around when they overflow. INT32_MIN / -1 has no result that fits in 32 bits
    // and is undefined for a plain int, so it needs care of its own.
    EXPECT_EQ((Price{CurrencyType::Hard, INT32_MAX} + 1).value, INT32_MIN);
    EXPECT_EQ((Price{CurrencyType::Hard, INT32_MIN} / -1).value, INT32_MIN);
    EXPECT_EQ((price + 243).ToString(), "Price = 250 Soft");
}

TEST(Price, IsFreeWhenNoCurrencyAsksForMore) {
    EXPECT_TRUE(ItemPrices(0, 0).IsFree());
    EXPECT_TRUE(ItemPrices().IsFree());
    EXPECT_FALSE(ItemPrices(0, 5).IsFree());
    EXPECT_EQ(ItemPrices(100, 5).GetPrice(CurrencyType::Hard), (Price{CurrencyType::Hard, 5}));
    // A currency without a price costs 0, while an infinite cost is the largest int.
    EXPECT_EQ(ItemPrices(100, 5).GetPrice(CurrencyType::Real), (Price{CurrencyType::Real, 0}));
    EXPECT_EQ(Core::UpgradeCost::Infinite().GetPrice(CurrencyType::Soft).value, INT32_MAX);
    EXPECT_EQ(FromJson<ItemPrices>(ToJson(ItemPrices(3, 4))), ItemPrices(3, 4));
}

TEST(TimeData, TakesTheNearestDayOfTheCalendarIntoFiles) {
    // Each part is brought into its range by itself, with nothing carried over: hour 24 becomes 23
    // and not the next day. The month comes before the day, so 2024-13-40 ends as December 31.
    // February 29 is kept in a leap year, but a day beyond it becomes 28; 1900 was no leap year.
    struct {
        TimeData time, stored;
    } const cases[] = {
        {{2024, 4, 31}, {2024, 4, 30}},
        {{2024, 3, 0}, {2024, 3, 1}},
        {{2024, 13, 40}, {2024, 12, 31}},
        {{2024, 2, 29}, {2024, 2, 29}},
        {{2023, 2, 29}, {2023, 2, 28}},
        {{2024, 2, 30}, {2024, 2, 28}},
        {{1900, 2, 29}, {1900, 2, 28}},
        {{-5, 1, 1}, {1, 1, 1}},
        {{}, {1, 1, 1}},
        {{2024, 1, 1, 24, 60, -1, 1000}, {2024, 1, 1, 23, 59, 0, 999}},
    };
    for (const auto& [time, stored] : cases) {
        EXPECT_EQ(FromJson<TimeData>(ToJson(time)), stored) << ToJson(time);
    }
}

TEST(TimeData, TellsHowLongItIsUntilAnotherTime) {
    const TimeData earlier = TimeData::OfDay(9, 59, 59, 500), later = TimeData::OfDay(10, 0, 0, 0);
    // Half a second is 5,000,000 ticks of 100 nanoseconds. The result is negative when the other
    // time is later.
    EXPECT_EQ(later.TimeDifference(earlier).ticks, 5'000'000);
    EXPECT_EQ(earlier.TimeDifference(later).ticks, -5'000'000);
    // Unlike on the way into a file, parts out of range are not adjusted here but throw. Month 257
    // would pass for January if it were cut to eight bits.
    for (const TimeData& none : {TimeData(), TimeData(2024, 257, 1), TimeData(2024, 1, 1, 0, 0, 0, 500'000)}) {
        EXPECT_THROW(none.DateTime(), std::out_of_range);
    }
}

TEST(TimeSystem, ReadsTheDevicesCalendar) {
    Engine::TestScene scene;
    // One day after the epoch, which is 86,400,000 milliseconds.
    Engine::Clock::SetNow(DateTime({.year = 1970, .month = 1, .day = 2}, DateTimeKind::Utc));
    EXPECT_EQ(TimeSystem::NowAsEpoch(), 86'400'000);
    EXPECT_EQ(TimeData::UtcNow(), TimeData(1970, 1, 2));
    EXPECT_EQ((TimeSystem::GetDelayedTime(TimeSystem::Now(), 1500) - TimeSystem::Now()).TotalSeconds(), 1.5);

    // 25 frames a second make steps of 1/25 = 0.04 seconds.
    TimeSystem::SetCaptureFramerate(25);
    EXPECT_FLOAT_EQ(TimeSystem::CaptureDeltaTime(), 0.04f);
    EXPECT_EQ(TimeSystem::CaptureFramerate(), 25);
    TimeSystem::SetCaptureFramerate(0);
    EXPECT_EQ(TimeSystem::CaptureFramerate(), 0);
}

TEST(SerializableDictionary, IsAnObjectInFiles) {
    Utilities::SerializableDictionary<int, std::string> rewards;
    rewards.Add(20, "Ball");
    rewards.Add(3, "Glove");
    // The refused Add leaves the pair as it was: 3 is still Glove below.
    EXPECT_THROW(rewards.Add(3, "Tee"), std::invalid_argument);
    // Number keys become texts, in the order they were added and not sorted.
    EXPECT_EQ(ToJson(rewards), R"({"20":"Ball","3":"Glove"})");
    EXPECT_EQ((FromJson<Utilities::SerializableDictionary<int, std::string>>(ToJson(rewards))), rewards);
}

// The pairs lie in two lists, Keys and Values, matched by position. SetItem changes a known key in
// its place and appends a new one, while Add refuses a key that is there. Removing Driver takes
// its entry out of both lists, which leaves 2 and 3.
TEST(VellumDictionary, KeepsItsPairsInTheOrderOfTheLists) {
    Utilities::VellumDictionary<std::string, int> sizes;
    sizes.Add("Driver", 1);
    sizes.Add({"Putter", 2});
    sizes.SetItem("Driver", 5);
    sizes.SetItem("Wedge", 3);
    try {
        sizes.Add("Wedge", 4);
        ADD_FAILURE();
    } catch (const std::invalid_argument& error) {
        EXPECT_STREQ(error.what(), "Key Wedge is already in Map");
    }
    EXPECT_THAT(sizes.Keys, ElementsAre("Driver", "Putter", "Wedge"));
    EXPECT_TRUE(sizes.Remove("Driver"));
    EXPECT_FALSE(sizes.Remove("Driver"));
    EXPECT_THAT(sizes.Values, ElementsAre(2, 3));
    EXPECT_TRUE(sizes.Contains({"Wedge", 3}));
    // The key alone is not enough; the value has to match too.
    EXPECT_FALSE(sizes.Contains({"Wedge", 2}));
    EXPECT_EQ(sizes.TryGetValue("Driver"), nullptr);
}

// Three keys and two values make two pairs, with the sum 1 + 2 = 3. C is in Keys but has no value,
// so asking for it throws just as for the unknown D.
TEST(VellumDictionary, CountsOnlyWholePairs) {
    const auto sizes =
        FromJson<Utilities::VellumDictionary<std::string, int>>(R"({"Keys":["A","B","C"],"Values":[1,2]})");
    EXPECT_EQ(sizes.Count(), 2);
    int sum = 0;
    for (const auto& [key, value] : sizes) {
        sum += value;
    }
    EXPECT_EQ(sum, 3);
    EXPECT_THROW(sizes.Item("C"), std::out_of_range);
    EXPECT_THROW(sizes.Item("D"), std::out_of_range);
}

}  // namespace
}  // namespace Pendra
