/*
 * Checks the pooled memory and the collections built on it: buffers, lists, ids, bit sets, hash
 * sets and dictionaries. Each test that needs memory makes its own BufferPool and passes it to the
 * operations that may allocate, so the tests share no state. Many expectations follow from byte
 * sizes being rounded up to powers of two, which often gives a collection more room than it asked
 * for. Others pin down the order of reuse, the clearing of vacated places and the behaviour on
 * full, empty or foreign input.
 */
#include <gtest/gtest.h>

#include <cstdint>
#include <random>
#include <set>
#include <stdexcept>
#include <unordered_map>

#include "physics/math/BufferPool.h"
#include "physics/math/IdPool.h"
#include "physics/math/IndexSet.h"
#include "physics/math/QuickDictionary.h"
#include "physics/math/QuickList.h"

using namespace TorvekUtilities::Memory;
using namespace TorvekUtilities::Collections;

namespace {

// Twelve does not divide a power of two, so the capacity in elements has to be rounded down after
// the bytes were rounded up.
struct TwelveBytes {
    std::int32_t a = 0, b = 0, c = 0;
};

TEST(SpanHelper, FindsPowersOfTwo) {
    // GetPowerOf2 rounds down, so 3 gives 1. The argument -1 has its top bit set and gives 31, as
    // an unsigned number would.
    EXPECT_EQ(SpanHelper::GetPowerOf2(1), 0);
    EXPECT_EQ(SpanHelper::GetPowerOf2(3), 1);
    EXPECT_EQ(SpanHelper::GetPowerOf2(4), 2);
    EXPECT_EQ(SpanHelper::GetPowerOf2(-1), 31);
    // Here the power is rounded up instead. Counts of zero or less give power 0, and one more than
    // 2^30 already needs 2^31.
    const std::pair<int, int> containing[] = {{-5, 0}, {0, 0}, {1, 0},        {2, 1},
                                              {3, 2},  {4, 2}, {1 << 30, 30}, {(1 << 30) + 1, 31}};
    for (const auto& [count, power] : containing) {
        EXPECT_EQ(SpanHelper::GetContainingPowerOf2(count), power) << count;
    }
}

TEST(BufferPool, RoundsUpToPowersOfTwo) {
    BufferPool pool;
    EXPECT_EQ(pool.TakeAtLeast(0).Length, 1);
    EXPECT_EQ(pool.TakeAtLeast(3).Length, 4);
    // 131073 is 2^17 + 1, so the next power is 2^18 = 262144.
    EXPECT_EQ(pool.TakeAtLeast(131073).Length, 262144);
    // Three elements need 36 bytes, which become 64, and 64 / 12 leaves room for five whole
    // elements.
    EXPECT_EQ(pool.TakeAtLeast<TwelveBytes>(3).Length(), 5);
    EXPECT_EQ(pool.GetCapacityForCount<TwelveBytes>(3), 5);
    // Take reports the length asked for, while TakeAtLeast reports all that fits.
    EXPECT_EQ(pool.Take<TwelveBytes>(3).Length(), 3);
    EXPECT_EQ(pool.TakeAtLeast<TwelveBytes>(0).Length(), 1);
}

TEST(BufferPool, NamesSlotAndPowerInTheId) {
    BufferPool pool;
    // The power sits above the low 26 bits, which hold the slot: 10 << 26 is 0x28000000 with slot
    // 0.
    EXPECT_EQ(pool.TakeForPower(10).Id, 0x28000000);
    const RawBuffer second = pool.TakeForPower(10);
    int power = 0, slot = 0;
    BufferPool::DecomposeId(second.Id, power, slot);
    EXPECT_EQ(power, 10);
    EXPECT_EQ(slot, 1);
}

TEST(BufferPool, AlignsBuffersToCacheLinesOrTheirSize) {
    BufferPool pool;
    for (int power = 0; power <= 20; ++power) {
        // This first buffer is dropped on purpose: the second one lies behind it, so its address
        // shows the spacing of slots and not just the start of a block.
        pool.TakeForPower(power);
        const auto address = reinterpret_cast<std::uintptr_t>(pool.TakeForPower(power).Memory);
        EXPECT_EQ(address % std::min(64u, 1u << power), 0u) << power;
    }
}

TEST(BufferPool, HandsOutWhatCameBackLast) {
    BufferPool pool;
    Buffer<int> a = pool.Take<int>(100), b = pool.Take<int>(100);
    int* const memoryOfA = a.Memory;
    int* const memoryOfB = b.Memory;
    // The order matters: b goes back last and must therefore come out first. Return also resets
    // the caller's buffer, which makes the second return of b below harmless.
    pool.Return(a);
    pool.Return(b);
    EXPECT_FALSE(b.Allocated());
    EXPECT_EQ(b.Id, 0);
    pool.Return(b);  // nothing left to return
    EXPECT_EQ(pool.Take<int>(100).Memory, memoryOfB);
    EXPECT_EQ(pool.Take<int>(100).Memory, memoryOfA);
}

TEST(BufferPool, ManyBuffersOfOneSizeDoNotOverlap) {
    BufferPool pool;
    std::vector<Buffer<int>> buffers;
    // All buffers are filled before any is checked, so an overlap would show up as a later number
    // inside an earlier buffer.
    for (int i = 0; i < 300; ++i) {  // three blocks
        buffers.push_back(pool.TakeAtLeast<int>(256));
        std::fill(buffers.back().begin(), buffers.back().end(), i);
    }
    for (int i = 0; i < 300; ++i) {
        EXPECT_TRUE(std::all_of(buffers[i].begin(), buffers[i].end(), [i](int value) { return value == i; }));
    }
}

TEST(BufferPool, ResizingKeepsTheContents) {
    BufferPool pool;
    Buffer<int> buffer = pool.TakeAtLeast<int>(4);
    std::fill(buffer.begin(), buffer.end(), 7);
    int* const before = buffer.Memory;
    // Three elements fit into the four present, so the memory stays where it is.
    pool.ResizeToAtLeast(buffer, 3, 4);
    EXPECT_EQ(buffer.Memory, before);
    // Five ints are 20 bytes, rounded up to 32, hence a length of 8. The last argument says how
    // many elements to carry over.
    pool.ResizeToAtLeast(buffer, 5, 4);
    EXPECT_EQ(buffer.Length(), 8);
    EXPECT_EQ(buffer[3], 7);

    RawBuffer raw = pool.TakeAtLeast(64);
    std::byte* const rawBefore = raw.Memory;
    // The stated length is now shorter than the 64 bytes behind the buffer. Resizing goes by the
    // real size, so it keeps the memory and restores the length to 64.
    raw.Length = 50;
    pool.ResizeToAtLeast(raw, 40, 40);
    EXPECT_EQ(raw.Memory, rawBefore);
    EXPECT_EQ(raw.Length, 64);
    // Copying 65 bytes out of 64 is refused before anything changes, so the old buffer remains
    // usable.
    EXPECT_THROW(pool.ResizeToAtLeast(raw, 256, 65), std::out_of_range);
    EXPECT_EQ(raw.Memory, rawBefore);
}

TEST(BufferPool, StartsAfreshWhenCleared) {
    BufferPool pool;
    Buffer<int> buffer = pool.Take<int>(8);
    buffer[0] = 5;
    // Advances the pool beyond the first slot, so that slot 0 after Clear proves a restart. The
    // old buffer must not be used after Clear; it is replaced before it is read again.
    pool.Take<int>(8);
    pool.Clear();
    buffer = pool.Take<int>(8);
    EXPECT_EQ(buffer.Id & 0x3FFFFFF, 0);
    EXPECT_EQ(buffer[0], 0);
}

TEST(BufferPool, RefusesWhatItCannotServe) {
    EXPECT_THROW(BufferPool(1000), std::invalid_argument);
    BufferPool pool;
    // Rounding up would need 2^31 bytes, more than an int length can express.
    EXPECT_THROW(pool.TakeAtLeast((1 << 30) + 1), std::out_of_range);
    EXPECT_THROW(pool.TakeAtLeast<std::int64_t>(1 << 29), std::out_of_range);  // 2^32 bytes
    int ours[4] = {};
    Buffer<int> foreign(ours, 4);
    EXPECT_THROW(pool.Return(foreign), std::out_of_range);
}

TEST(QuickList, GrowsByDoubling) {
    BufferPool pool;
    // Four ints fill 16 bytes exactly, so the fifth Add has to grow. Its argument refers to an
    // element of the old memory, so the value must survive the move.
    QuickList<int> list(4, pool);
    for (int i = 0; i < 4; ++i) {
        list.Add(i, pool);
    }
    list.Add(list[3], pool);  // lives in the memory that growing gives up
    EXPECT_EQ(list.Span.Length(), 8);
    EXPECT_EQ(list[4], 3);

    // Ten elements take 120 of 128 bytes. The eleventh doubles the request to 20 elements or 240
    // bytes, which become 256, and 256 / 12 gives 21.
    QuickList<TwelveBytes> wider(10, pool);
    for (int i = 0; i < 11; ++i) {
        wider.Allocate(pool) = {i, i, i};
    }
    EXPECT_EQ(wider.Span.Length(), 21);
    EXPECT_EQ(wider[9].b, 9);
}

TEST(QuickList, RemovingMovesTheLastIntoTheHole) {
    BufferPool pool;
    QuickList<int> list(4, pool);
    for (int value : {10, 11, 12}) {
        list.Add(value, pool);
    }
    // The last element, 12, takes the place of 10, so removal does not keep the order. The place
    // it left is cleared, which the pointer beyond the count shows.
    list.FastRemoveAt(0);
    EXPECT_EQ(std::vector<int>(list.begin(), list.end()), (std::vector{12, 11}));
    EXPECT_EQ(*list.GetPointer(2), 0);
    int popped = 0;
    EXPECT_TRUE(list.TryPop(popped));
    EXPECT_EQ(popped, 11);
    list.Clear();
    EXPECT_FALSE(list.TryPop(popped));
    EXPECT_EQ(popped, 0);
}

TEST(QuickList, ShrinkingDropsTheTail) {
    BufferPool pool;
    QuickList<int> list;
    list.EnsureCapacity(8, pool);
    for (int i = 0; i < 8; ++i) {
        list.AddUnsafely(i);
    }
    // Three ints are 12 bytes, rounded up to 16, so the capacity is 4 and four elements survive,
    // not three.
    list.Resize(3, pool);
    EXPECT_EQ(std::vector<int>(list.begin(), list.end()), (std::vector{0, 1, 2, 3}));
    list.Dispose(pool);
    EXPECT_FALSE(list.Span.Allocated());
}

TEST(IdPool, HandsOutTheLastReturnedFirst) {
    BufferPool pool;
    IdPool ids(0, pool);
    EXPECT_EQ(ids.HighestPossiblyClaimedId(), -1);
    EXPECT_EQ(ids.Take(), 0);
    EXPECT_EQ(ids.Take(), 1);
    EXPECT_EQ(ids.Take(), 2);
    // Returned ids come back in reverse order, 0 before 1, and a new id, 3, is made only when none
    // of them is left.
    ids.Return(1, pool);
    ids.Return(0, pool);
    EXPECT_EQ(ids.Take(), 0);
    EXPECT_EQ(ids.Take(), 1);
    EXPECT_EQ(ids.Take(), 3);
    EXPECT_EQ(ids.HighestPossiblyClaimedId(), 3);
}

TEST(IndexSet, GrowsWithEmptyBundles) {
    BufferPool pool;
    // Leaves a buffer of set bits in the pool. Growing to four bundles may receive this very
    // memory, so the set has to clear what it did not copy.
    Buffer<std::uint64_t> used = pool.TakeAtLeast<std::uint64_t>(4);
    std::fill(used.begin(), used.end(), ~0ull);
    pool.Return(used);

    IndexSet set(pool, 1);
    EXPECT_EQ(set.Flags.Length(), 1);
    set.Add(64, pool);
    EXPECT_EQ(set.Flags.Length(), 2);
    // A bundle holds 64 flags: 200 / 64 is 3, so four bundles are needed.
    set.Add(200, pool);
    EXPECT_EQ(set.Flags.Length(), 4);
    // Runs past the 256 flags present; indices beyond them must count as absent.
    for (int i = 0; i < 1000; ++i) {
        EXPECT_EQ(set.Contains(i), i == 64 || i == 200) << i;
    }
    set.Remove(64);
    EXPECT_TRUE(set.CanFit({}));
    EXPECT_TRUE(set.CanFit(std::vector{1, 64, 5000}));
    EXPECT_FALSE(set.CanFit(std::vector{1, 200}));
}

TEST(HashHelper, MixesAsAgreed) {
    EXPECT_EQ(HashHelper::Rehash(0), 0u);
    EXPECT_EQ(HashHelper::Rehash(1), 0xC90CC814u);
    // These keys share their low four bits, so they all collide in a table of 16 slots. The
    // dictionary tests use them for that reason.
    for (int key : {2, 5, 6, 18}) {
        EXPECT_EQ(HashHelper::Rehash(key) & 15, 9u) << key;
    }
}

TEST(QuickDictionary, GrowsWhenFullAndKeepsTheFirstValue) {
    BufferPool pool;
    QuickDictionary<int, int, PrimitiveComparer<int>> dictionary(4, pool);
    EXPECT_EQ(dictionary.Table.Length(), 16);
    for (int key : {2, 5, 6, 18}) {
        EXPECT_TRUE(dictionary.AddRef(key, key * 10, pool));
    }
    // The dictionary is full here, yet a known key needs no room: the call reports false and the
    // value 50 stays. The next new key forces the growth, and all entries must be found again in
    // the larger table.
    EXPECT_FALSE(dictionary.AddUnsafelyRef(5, 0));
    EXPECT_TRUE(dictionary.AddRef(7, 70, pool));
    EXPECT_EQ(dictionary.Keys.Length(), 8);
    EXPECT_EQ(dictionary.Table.Length(), 32);
    EXPECT_EQ(dictionary.Values[dictionary.IndexOf(5)], 50);
}

TEST(QuickDictionary, RemovingMovesTheLastEntryIntoTheHole) {
    BufferPool pool;
    QuickDictionary<int, int, PrimitiveComparer<int>> dictionary(4, pool);
    for (int key : {2, 5, 6}) {  // all at home in slot 9
        dictionary.AddRef(key, key, pool);
    }
    // Entry 6 moves from index 2 to index 0. The keys 5 and 6 were probed past 2, so the table
    // must be mended for them to remain reachable.
    EXPECT_TRUE(dictionary.FastRemoveRef(2));
    EXPECT_FALSE(dictionary.FastRemoveRef(2));
    EXPECT_EQ(dictionary.IndexOf(6), 0);
    EXPECT_EQ(dictionary.IndexOf(5), 1);
    EXPECT_EQ(dictionary.IndexOf(2), -1);
    EXPECT_EQ(dictionary.Keys[2], 0);
    EXPECT_EQ(dictionary.Values[2], 0);
}

// A small, crowded table, so that probe chains meet and wrap around its end.
TEST(QuickDictionary, AgreesWithAnotherMapOverRandomChanges) {
    BufferPool pool;
    QuickDictionary<int, int, PrimitiveComparer<int>> dictionary(64, 1, pool);
    QuickSet<int, PrimitiveComparer<int>> set(2, pool);
    std::unordered_map<int, int> expected;
    std::mt19937 random(1);
    for (int step = 0; step < 20000; ++step) {
        // Sixty possible keys fit within the capacity of 64, so AddUnsafelyRef, which cannot grow,
        // does not run out of room.
        const int key = static_cast<int>(random() % 60);
        if (random() % 2) {
            // emplace also keeps the first value of a known key, so both maps must agree on the
            // result and on the value.
            EXPECT_EQ(dictionary.AddUnsafelyRef(key, step), expected.emplace(key, step).second);
            set.AddRef(key, pool);
        } else {
            EXPECT_EQ(dictionary.FastRemoveRef(key), expected.erase(key) == 1);
            set.FastRemoveRef(key);
        }
        ASSERT_EQ(dictionary.Count, static_cast<int>(expected.size()));
        ASSERT_EQ(set.Count, dictionary.Count);
        for (const auto& [present, value] : expected) {
            const int index = dictionary.IndexOf(present);
            ASSERT_GE(index, 0);
            ASSERT_EQ(dictionary.Values[index], value);
        }
    }
    // Removal shuffles the entries, so the keys are compared as sorted sets, and only the first
    // Count of them are in use.
    EXPECT_EQ(std::set<int>(set.begin(), set.end()),
              std::set<int>(dictionary.Keys.begin(), dictionary.Keys.begin() + dictionary.Count));
}

}  // namespace
