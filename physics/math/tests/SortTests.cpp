/*
 * Checks three sorts that move a value along with each key: quicksort, insertion sort and a radix
 * sort. Each test sorts only an inner part of its arrays, and the values record where keys came
 * from. That reveals lost pairs and, for the last two sorts, broken stability.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <numeric>
#include <random>

#include "physics/math/Sorts.h"

namespace TorvekUtilities::Collections {
namespace {

// Counts through a pointer, so copies of the comparer made during sorting still share one total.
// Comparing instead of subtracting avoids overflow for keys far apart.
struct CountingComparer {
    long* calls;
    int Compare(const int& a, const int& b) const {
        ++*calls;
        return (a > b) - (a < b);
    }
};

TEST(QuickSort, SortsEveryShapeOfInputInFewSteps) {
    const int count = 80000;
    std::mt19937 random(5);
    // Ordered, equal and rise-and-fall inputs are those on which a poor choice of pivot makes
    // quicksort quadratic.
    const std::pair<const char*, std::function<int(int)>> shapes[] = {
        {"random", [&](int) { return static_cast<int>(random()); }},
        {"rising", [](int i) { return i; }},
        {"falling", [](int i) { return -i; }},
        {"equal", [](int) { return 3; }},
        {"few values", [](int i) { return i * 7 % 5; }},
        {"organ pipe", [](int i) { return std::min(i, 80000 - i); }},
    };
    for (const auto& [name, keyAt] : shapes) {
        std::vector<int> keys(count), values(count);
        for (int i = 0; i < count; ++i) {
            keys[i] = keyAt(i);
        }
        std::iota(values.begin(), values.end(), 0);
        const std::vector<int> original = keys;
        long calls = 0;
        // Both bounds are inclusive, so the first and last elements lie outside and must stay
        // untouched.
        QuickSort::Sort(keys.data(), values.data(), 1, count - 2, CountingComparer{&calls});
        EXPECT_TRUE(std::is_sorted(keys.begin() + 1, keys.end() - 1)) << name;
        EXPECT_EQ(keys.front(), original.front()) << name;
        EXPECT_EQ(keys.back(), original.back()) << name;
        for (int i = 0; i < count; ++i) {
            ASSERT_EQ(keys[i], original[values[i]]) << name;
        }
        // 80000 * log2(80000) is about 1.3 million, while quadratic behaviour would need billions
        // of comparisons.
        EXPECT_LT(calls, 8'000'000) << name;
    }
}

TEST(InsertionSort, KeepsEqualKeysInTheirOrder) {
    int keys[] = {9, 2, 1, 2, 1, 0};
    char values[] = {'-', 'a', 'b', 'c', 'd', '-'};
    // Indices 1 to 4 hold 2a, 1b, 2c, 1d. A stable sort gives 1b, 1d, 2a, 2c.
    InsertionSort::Sort(keys, values, 1, 4, PrimitiveComparer<int>());
    EXPECT_EQ(std::vector<int>(keys, keys + 6), (std::vector{9, 1, 1, 2, 2, 0}));
    EXPECT_EQ(std::string(values, 6), "-bdac-");
}

TEST(LSBRadixSort, SortsAPartStablyForAnyBound) {
    Memory::BufferPool pool;
    std::mt19937 random(5);
    for (const int bound : {255, 256, 65536, 1 << 24, 0x7FFFFFFF}) {
        auto keys = pool.Take<int>(500), scratchKeys = pool.Take<int>(500);
        auto values = pool.Take<int>(500), scratchValues = pool.Take<int>(500);
        std::vector<std::pair<int, int>> expected;
        for (int i = 0; i < 500; ++i) {
            // Adding 1 as unsigned keeps the largest bound from overflowing. Even places are cut
            // down to 0 to 3, so many keys are equal and stability is put to the test.
            keys[i] = static_cast<int>(random() % (static_cast<unsigned>(bound) + 1)) & (i % 2 ? -1 : 3);
            values[i] = i;
            expected.emplace_back(keys[i], i);
        }
        std::sort(expected.begin() + 10, expected.begin() + 490);  // equal keys by their place
        Memory::Buffer<int> sortedKeys, sortedValues;
        // The arguments 10 and 480 are a start and a count, so places 10 to 489 are sorted.
        LSBRadixSort::Sort(keys, values, scratchKeys, scratchValues, 10, 480, bound, pool, sortedKeys, sortedValues);
        for (int i = 10; i < 490; ++i) {
            ASSERT_EQ(std::pair(sortedKeys[i], sortedValues[i]), expected[i]) << bound;
        }
        // Each pass handles one byte and swaps the roles of the buffers. Bounds 255 and 65536 need
        // one and three passes, so the result ends in the scratch buffers; an even number ends in
        // the original ones.
        EXPECT_EQ(sortedKeys.Memory == scratchKeys.Memory, bound == 255 || bound == 65536) << bound;
    }
}

}  // namespace
}  // namespace TorvekUtilities::Collections
