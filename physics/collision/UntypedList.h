// An array in pool memory whose element type only its users know, so that lists of many types stand side by side in
// one table.
#pragma once

#include <cassert>
#include <new>
#include <span>

#include "physics/math/BufferPool.h"

namespace TorvekPhysics {

using TorvekUtilities::Memory::BufferPool;
using TorvekUtilities::Memory::RawBuffer;

// The owner gives `Buffer` back to its pool; an all-zero list has allocated nothing.
struct UntypedList {
    RawBuffer Buffer{};
    std::int32_t Count = 0;
    std::int32_t ByteCount = 0;

    UntypedList() = default;
    UntypedList(int elementSizeInBytes, int capacityInElements, BufferPool& pool)
        : Buffer(pool.TakeAtLeast(elementSizeInBytes * capacityInElements)) {}

    // The caller has seen to the room for it.
    template <class T>
    void AddUnsafely(const T& element) {
        assert(ByteCount + int(sizeof(T)) <= Buffer.Length);
        new (Buffer.Memory + ByteCount) T(element);
        ++Count;
        ByteCount += int(sizeof(T));
    }
    template <class T>
    std::span<T> As() const {
        return {reinterpret_cast<T*>(Buffer.Memory), std::size_t(Count)};
    }

    void Clear() { Count = ByteCount = 0; }
};

}  // namespace TorvekPhysics
