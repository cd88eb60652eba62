// The memory of the physics engine: buffers of plain records, cut out of large blocks in sizes of powers of two.
// Whoever takes a buffer returns it to the same pool; a steady world takes and returns without allocating.
#pragma once

#include <algorithm>
#include <bit>
#include <cassert>
#include <cstdint>
#include <cstring>
#include <memory>
#include <type_traits>
#include <vector>

namespace TorvekUtilities::Memory {

template <class T>
struct Buffer;

namespace SpanHelper {

// The floor of log2(i); 0 for 0 and 31 for negative numbers.
constexpr int GetPowerOf2(std::int32_t i) {
    return std::bit_width(static_cast<std::uint32_t>(i) | 1u) - 1;
}

// The smallest p for which 2^p is at least i.
constexpr int GetContainingPowerOf2(std::int64_t i) {
    return i <= 1 ? 0 : static_cast<int>(std::bit_width(static_cast<std::uint64_t>(i - 1)));
}

// The two ranges must not overlap.
template <class T>
void Copy(const Buffer<T>& source, int sourceIndex, Buffer<T>& target, int targetIndex, int count);

}  // namespace SpanHelper

// Memory seen as records of type T. Copies of a buffer name the same memory; the all-zero buffer is unallocated.
// Records move by plain copy, so they have no destructors.
template <class T>
struct Buffer {
    T* Memory = nullptr;
    std::int32_t length = 0;
    std::int32_t Id = 0;  // names the pool's slot; -1 for memory that no pool owns

    Buffer() = default;
    Buffer(T* memory, int length, int id = -1) : Memory(memory), length(length), Id(id) {}

    int Length() const { return length; }
    bool Allocated() const { return Memory != nullptr; }

    T& operator[](int index) const {
        assert(static_cast<unsigned>(index) < static_cast<unsigned>(length));
        return Memory[index];
    }
    T* GetPointer(int index) const { return Memory + index; }

    Buffer Slice(int start, int count) const { return {Memory + start, count, Id}; }

    void Clear(int start, int count) const {
        if (count > 0) {
            std::memset(static_cast<void*>(Memory + start), 0, static_cast<std::size_t>(count) * sizeof(T));
        }
    }
    void CopyTo(int sourceStart, Buffer& target, int targetStart, int count) const {
        SpanHelper::Copy(*this, sourceStart, target, targetStart, count);
    }

    T* begin() const { return Memory; }
    T* end() const { return Memory + length; }
};

template <class T>
void SpanHelper::Copy(const Buffer<T>& source, int sourceIndex, Buffer<T>& target, int targetIndex, int count) {
    static_assert(std::is_trivially_copyable_v<T>);
    if (count > 0) {
        std::memcpy(static_cast<void*>(target.Memory + targetIndex), source.Memory + sourceIndex,
                    static_cast<std::size_t>(count) * sizeof(T));
    }
}

// Memory whose records are not known here; the length is in bytes.
struct RawBuffer {
    std::byte* Memory = nullptr;
    std::int32_t Length = 0;
    std::int32_t Id = 0;

    RawBuffer() = default;
    RawBuffer(std::byte* memory, int length, int id = -1) : Memory(memory), Length(length), Id(id) {}

    bool Allocated() const { return Memory != nullptr; }
    std::byte& operator[](int index) const {
        assert(static_cast<unsigned>(index) < static_cast<unsigned>(Length));
        return Memory[index];
    }
    void Clear(int start, int count) const { As<std::byte>().Clear(start, count); }

    template <class T>
    Buffer<T> As() const {
        return {reinterpret_cast<T*>(Memory), Length / static_cast<int>(sizeof(T)), Id};
    }

    bool operator==(const RawBuffer& other) const { return Memory == other.Memory && Length == other.Length; }
};

// Hands out 0, 1, 2 and so on, and first of all what came back last.
class ManagedIdPool {
public:
    explicit ManagedIdPool(int initialCapacity) { availableIds.reserve(static_cast<std::size_t>(initialCapacity)); }

    // What Take will hand out.
    int Next() const { return availableIds.empty() ? nextIndex : availableIds.back(); }
    int Take() {
        const int id = Next();
        if (availableIds.empty()) {
            ++nextIndex;
        } else {
            availableIds.pop_back();
        }
        return id;
    }
    void Return(int id) { availableIds.push_back(id); }
    void Clear() {
        nextIndex = 0;
        availableIds.clear();
    }

private:
    std::vector<int> availableIds;
    int nextIndex = 0;
};

// Used by one thread at a time. Only memory that was never handed out before is zero.
class alignas(64) BufferPool {
public:
    static constexpr int IdPowerShift = 26;
    static constexpr int MaximumPower = 30;
    static constexpr int BlockAlignment = 64;

    // A smaller buffer shares a block of the given size with others; a larger one has its own.
    explicit BufferPool(int minimumBlockAllocationSize = 131072, int expectedPooledResourceCount = 16);
    ~BufferPool();
    BufferPool(const BufferPool&) = delete;
    BufferPool& operator=(const BufferPool&) = delete;

    // The buffer is as long as its slot: at least as long as asked for.
    template <class T>
    Buffer<T> TakeAtLeast(int count) {
        return TakeForPower(PowerForCount<T>(count)).template As<T>();
    }
    // The buffer has exactly the length asked for.
    template <class T>
    Buffer<T> Take(int count) {
        Buffer<T> buffer = TakeAtLeast<T>(count);
        buffer.length = count;
        return buffer;
    }
    // Leaves the caller's buffer unallocated. An unallocated buffer has nothing to return.
    template <class T>
    void Return(Buffer<T>& buffer) {
        if (buffer.Allocated()) {
            ReturnUnsafely(buffer.Id);
            buffer = {};
        }
    }
    template <class T>
    static int GetCapacityForCount(int count) {
        return static_cast<int>((std::int64_t{1} << PowerForCount<T>(count)) / static_cast<int>(sizeof(T)));
    }
    // Moves the first copyCount records into a buffer of the capacity that targetSize asks for.
    template <class T>
    void ResizeToAtLeast(Buffer<T>& buffer, int targetSize, int copyCount) {
        if (buffer.Length() == GetCapacityForCount<T>(targetSize)) {
            return;
        }
        Buffer<T> resized = TakeAtLeast<T>(targetSize);
        buffer.CopyTo(0, resized, 0, copyCount);
        Return(buffer);
        buffer = resized;
    }

    RawBuffer TakeAtLeast(int byteCount) { return TakeForPower(SpanHelper::GetContainingPowerOf2(byteCount)); }
    RawBuffer TakeForPower(int power) { return PoolFor(power).Take(); }
    void Return(RawBuffer& buffer) {
        if (buffer.Allocated()) {
            ReturnUnsafely(buffer.Id);
            buffer = {};
        }
    }
    void ReturnUnsafely(int id) { PoolFor(id >> IdPowerShift).Return(id & slotMask); }
    void ResizeToAtLeast(RawBuffer& buffer, int targetSize, int copyCount);

    static void DecomposeId(int bufferId, int& powerIndex, int& slotIndex) {
        powerIndex = bufferId >> IdPowerShift;
        slotIndex = bufferId & slotMask;
    }

    // Releases all memory; every buffer still out is invalid from here on.
    void Clear();

private:
    static constexpr int slotMask = (1 << IdPowerShift) - 1;

    // Serves all buffers of 2^power bytes: slot s lies in block s >> shift.
    class PowerPool {
    public:
        PowerPool(int power, int minimumBlockSize, int expectedPooledCount);

        RawBuffer Take() {
            if (static_cast<std::size_t>(slots.Next() >> slotsPerBlockShift) >= blocks.size()) {
                AddBlock();  // fails before a slot is taken
            }
            const int slot = slots.Take();
            std::byte* const memory = GetStartPointerForSlot(slot);
            MarkTaken(memory);
            return {memory, 1 << power, slot | power << IdPowerShift};
        }
        void Return(int slot) {
            MarkReturned(GetStartPointerForSlot(slot));
            slots.Return(slot);
        }
        std::byte* GetStartPointerForSlot(int slot) const {
            const std::int64_t slotInBlock = slot & ((1 << slotsPerBlockShift) - 1);
            return blocks[static_cast<std::size_t>(slot >> slotsPerBlockShift)].start + (slotInBlock << power);
        }
        void Clear();

    private:
        struct Release {
            void operator()(std::byte* storage) const;
        };
        struct Block {
            std::unique_ptr<std::byte, Release> storage;
            std::byte* start = nullptr;  // the first aligned byte of the storage
        };

        void AddBlock();
        // The address sanitizer reports whoever touches a slot that is not taken.
        void MarkTaken([[maybe_unused]] std::byte* memory) const;
        void MarkReturned([[maybe_unused]] std::byte* memory) const;

        std::vector<Block> blocks;
        ManagedIdPool slots;
        std::int8_t power = 0;
        std::int8_t slotsPerBlockShift = 0;
    };

    template <class T>
    static int PowerForCount(int count) {
        return SpanHelper::GetContainingPowerOf2(static_cast<std::int64_t>(std::max(count, 1)) *
                                                 static_cast<std::int64_t>(sizeof(T)));
    }
    PowerPool& PoolFor(int power) {
        if (static_cast<unsigned>(power) > MaximumPower) [[unlikely]] {
            FailForPower(power);
        }
        return pools[static_cast<std::size_t>(power)];
    }
    [[noreturn]] static void FailForPower(int power);

    std::vector<PowerPool> pools;
};

#if defined(__SANITIZE_ADDRESS__)
#define PUTTWAVE_WATCHES_SLOTS 1
#elif defined(__has_feature)
#if __has_feature(address_sanitizer)
#define PUTTWAVE_WATCHES_SLOTS 1
#endif
#endif

#if !defined(PUTTWAVE_WATCHES_SLOTS)
inline void BufferPool::PowerPool::MarkTaken(std::byte*) const {}
inline void BufferPool::PowerPool::MarkReturned(std::byte*) const {}
#endif

}  // namespace TorvekUtilities::Memory
