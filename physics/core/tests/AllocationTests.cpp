/*
 * Replaces the program's global new and delete with versions that count allocations, then checks
 * that a settled simulation steps without taking memory. A pile of boxes first runs for 300 steps,
 * so that what grows along with it has grown; the readings are compared around the next 200.
 */
#include <gtest/gtest.h>
#include <malloc.h>

#include <cstdlib>
#include <new>

#include "physics/core/tests/TestWorld.h"

namespace {
std::atomic<int> allocationCount = 0;
}

void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* const memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, std::align_val_t alignment) {
    ++allocationCount;
    const std::size_t unit = std::size_t(alignment);
    // aligned_alloc wants a size that is a multiple of the alignment: 100 bytes at 64 become (100
    // + 63) / 64 * 64 = 128.
    if (void* const memory = std::aligned_alloc(unit, (size + unit - 1) / unit * unit)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::align_val_t) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t, std::align_val_t) noexcept {
    std::free(memory);
}

namespace TorvekPhysics {
namespace {

// Also what pools take for their blocks.
std::size_t BytesInUse() {
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

TEST(Simulation, SteadyStepAllocatesNothing) {
    TestWorld world;
    world.AddStatic(Box(20, 2, 20), {0, -1, 0});
    for (int i = 0; i < 60; ++i) {
        world.AddBody(Box(1, 1, 1), {1.2f * float(i % 4), 0.6f + 1.2f * float(i / 16), 1.2f * float(i / 4 % 4)});
    }
    world.Step(300);
    // The count notices memory that is taken and given back between the readings; the bytes notice
    // blocks that do not come through operator new.
    const int countBefore = allocationCount;
    const std::size_t bytesBefore = BytesInUse();
    world.Step(200);
    EXPECT_EQ(allocationCount, countBefore);
    EXPECT_EQ(BytesInUse(), bytesBefore);
}

}  // namespace
}  // namespace TorvekPhysics
