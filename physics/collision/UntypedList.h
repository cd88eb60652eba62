// A growing array in pool memory whose element type only its users know, so that lists of many types stand side by
// side in one table. Elements are packed and named by their byte offset, which outlives growth.
#pragma once

#include <algorithm>
#include <new>
#include <span>

#include "physics/math/BufferPool.h"

namespace TorvekPhysics {

using TorvekUtilities::Memory::BufferPool;
using TorvekUtilities::Memory::RawBuffer;

// The owner gives `Buffer` back to the pool that every call named; an all-zero list has allocated nothing.
struct UntypedList {
    RawBuffer Buffer{};
    std::int32_t Count = 0;
    std::int32_t ByteCount = 0;
    std::int32_t ElementSizeInBytes = 0;

    UntypedList() = default;
    UntypedList(int elementSizeInBytes, int initialCapacityInElements, BufferPool& pool)
        : Buffer(pool.TakeAtLeast(elementSizeInBytes * initialCapacityInElements)),
          ElementSizeInBytes(elementSizeInBytes) {}

    void EnsureCapacityInBytes(int elementSizeInBytes, int targetCapacityInBytes, BufferPool& pool) {
        ElementSizeInBytes = elementSizeInBytes;
        if (Buffer.Length < targetCapacityInBytes) pool.ResizeToAtLeast(Buffer, targetCapacityInBytes, ByteCount);
    }

    // The byte offset of a new element, not yet initialised.
    int Allocate(int elementSizeInBytes, int minimumElementCount, BufferPool& pool) {
        const int start = ByteCount;
        const int newByteCount = ByteCount + elementSizeInBytes;
        if (!Buffer.Allocated()) {
            ElementSizeInBytes = elementSizeInBytes;
            Buffer = pool.TakeAtLeast(std::max(newByteCount, elementSizeInBytes * minimumElementCount));
        } else if (Buffer.Length < newByteCount) [[unlikely]] {
            pool.ResizeToAtLeast(Buffer, newByteCount, ByteCount);
        }
        ++Count;
        ByteCount = newByteCount;
        return start;
    }
    template <class T>
    int Allocate(int minimumElementCount, BufferPool& pool) {
        return Allocate(int(sizeof(T)), minimumElementCount, pool);
    }

    // The caller has seen to the room for it.
    template <class T>
    T& AllocateUnsafely() {
        T* const element = new (Buffer.Memory + ByteCount) T;
        ++Count;
        ByteCount += int(sizeof(T));
        return *element;
    }

    template <class T>
    int Add(const T& element, int minimumCount, BufferPool& pool) {
        const int start = Allocate<T>(minimumCount, pool);
        GetFromBytes<T>(start) = element;
        return start;
    }

    template <class T>
    T& GetFromBytes(int byteIndex) const {
        return *reinterpret_cast<T*>(Buffer.Memory + byteIndex);
    }
    template <class T>
    std::span<T> As() const {
        return {reinterpret_cast<T*>(Buffer.Memory), std::size_t(Count)};
    }

    void Clear() { Count = ByteCount = 0; }
};

}  // namespace TorvekPhysics
