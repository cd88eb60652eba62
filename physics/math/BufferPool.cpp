/*
 * Serves byte buffers from one pool per power of two, each cutting its slots out of larger aligned
 * blocks. A buffer's id packs its power and slot, so resizing and returning find the owning pool
 * from the id alone. Blocks are added when the next slot lies beyond the existing ones, and freed
 * only by clearing or destruction.
 */
#include "physics/math/BufferPool.h"

#include <cstdlib>
#include <new>
#include <stdexcept>
#include <string>

#if defined(PUTTWAVE_WATCHES_SLOTS)
#include <sanitizer/asan_interface.h>
#endif

namespace TorvekUtilities::Memory {

BufferPool::BufferPool(int minimumBlockAllocationSize, int expectedPooledResourceCount) {
    if (!std::has_single_bit(static_cast<unsigned>(minimumBlockAllocationSize))) {
        throw std::invalid_argument("Block allocation size must be a power of 2.");
    }
    pools.reserve(MaximumPower + 1);
    // PoolFor indexes by power, so the pools must stand in ascending order without gaps.
    for (int power = 0; power <= MaximumPower; ++power) {
        pools.emplace_back(power, minimumBlockAllocationSize, expectedPooledResourceCount);
    }
}

BufferPool::~BufferPool() = default;

void BufferPool::Clear() {
    for (PowerPool& pool : pools) {
        pool.Clear();
    }
}

void BufferPool::ResizeToAtLeast(RawBuffer& buffer, int targetSize, int copyCount) {
    const int power = SpanHelper::GetContainingPowerOf2(targetSize);
    if (!buffer.Allocated()) {
        buffer = TakeForPower(power);
        return;
    }
    int oldPower = 0, oldSlot = 0;
    DecomposeId(buffer.Id, oldPower, oldSlot);
    const PowerPool& oldPool = PoolFor(oldPower);  // fails for memory that no pool owns
    // The id still names the whole slot when Memory points inside it, so only a buffer that begins
    // at the slot's start may regain the full length.
    if (oldPower == power && oldPool.GetStartPointerForSlot(oldSlot) == buffer.Memory) {
        buffer.Length = 1 << power;
        return;
    }
    if (copyCount > buffer.Length) {
        throw std::out_of_range("More bytes to copy than the buffer holds.");
    }
    // Taken before the old slot goes back; otherwise the pool could hand out the same slot, and a
    // failed allocation would lose the caller's buffer.
    RawBuffer resized = TakeForPower(power);
    if (copyCount > 0) {
        std::memcpy(resized.Memory, buffer.Memory, static_cast<std::size_t>(copyCount));
    }
    Return(buffer);
    buffer = resized;
}

void BufferPool::FailForPower(int power) {
    throw std::out_of_range(power < 0 ? "The buffer belongs to no pool."
                                      : "No buffer has 2^" + std::to_string(power) + " bytes.");
}

BufferPool::PowerPool::PowerPool(int power, int minimumBlockSize, int expectedPooledCount)
    : slots(expectedPooledCount),
      power(static_cast<std::int8_t>(power)),
      slotsPerBlockShift(
          static_cast<std::int8_t>(std::max(0, SpanHelper::GetContainingPowerOf2(minimumBlockSize) - power))) {}

// Zeroed storage from the system costs nothing until it is touched, which matters for the large blocks.
void BufferPool::PowerPool::AddBlock() {
    // With a minimum of 131072 bytes, power 10 gives shift 7, or 128 slots per block; power 20
    // gives shift 0 and one slot of 2^20 bytes.
    const std::size_t size = std::size_t{1} << (power + slotsPerBlockShift);
    std::size_t space = size + BlockAlignment;
    Block block{std::unique_ptr<std::byte, Release>(static_cast<std::byte*>(std::calloc(space, 1))), nullptr};
    if (!block.storage) {
        throw std::bad_alloc();
    }
    void* start = block.storage.get();
    block.start = static_cast<std::byte*>(std::align(BlockAlignment, size, start, space));
    blocks.push_back(std::move(block));
#if defined(PUTTWAVE_WATCHES_SLOTS)
    ASAN_POISON_MEMORY_REGION(blocks.back().start, size);
#endif
}

void BufferPool::PowerPool::Clear() {
    blocks.clear();
    // Numbering must restart along with the blocks, since Take adds at most one block and a high
    // leftover slot would lie beyond it.
    slots.Clear();
}

void BufferPool::PowerPool::Release::operator()(std::byte* storage) const {
    std::free(storage);
}

#if defined(PUTTWAVE_WATCHES_SLOTS)
// The sanitizer knows memory in grains of 8 bytes; smaller slots share one and stay open.
void BufferPool::PowerPool::MarkTaken(std::byte* memory) const {
    if (power >= 3) {
        ASAN_UNPOISON_MEMORY_REGION(memory, std::size_t{1} << power);
    } else {
        // Rounds down to the grain's start: address 0x1005 opens 0x1000 to 0x1007.
        ASAN_UNPOISON_MEMORY_REGION(reinterpret_cast<std::byte*>(reinterpret_cast<std::uintptr_t>(memory) & ~7ull), 8);
    }
}
void BufferPool::PowerPool::MarkReturned(std::byte* memory) const {
    if (power >= 3) {
        // Throws before the slot is listed as available again, so it cannot be handed out to two
        // owners.
        if (__asan_address_is_poisoned(memory)) {
            throw std::logic_error("A buffer was returned twice.");
        }
        ASAN_POISON_MEMORY_REGION(memory, std::size_t{1} << power);
    }
}
#endif

}  // namespace TorvekUtilities::Memory
