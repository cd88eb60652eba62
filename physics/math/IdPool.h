// Hands out small numbers as handles and takes them back, the one returned last first.
#pragma once

#include "physics/math/BufferPool.h"

namespace TorvekUtilities::Memory {

struct IdPool {
    std::int32_t nextIndex = 0;  // the lowest id that was never handed out
    std::int32_t availableIdCount = 0;
    Buffer<int> availableIds;  // a stack of the returned ids

    IdPool() = default;
    IdPool(int initialCapacity, BufferPool& pool) : availableIds(pool.TakeAtLeast<int>(initialCapacity)) {}

    // -1 before the first id is handed out.
    int HighestPossiblyClaimedId() const { return nextIndex - 1; }
    int AvailableIdCount() const { return availableIdCount; }

    int Take() { return availableIdCount > 0 ? availableIds[--availableIdCount] : nextIndex++; }

    void Return(int id, BufferPool& pool) {
        if (availableIdCount == availableIds.Length()) [[unlikely]] {
            InternalResize(availableIdCount * 2, pool);
        }
        ReturnUnsafely(id);
    }
    void ReturnUnsafely(int id) { availableIds[availableIdCount++] = id; }

    // Makes room for so many returned ids.
    void EnsureCapacity(int count, BufferPool& pool) {
        if (!availableIds.Allocated()) {
            *this = IdPool(count, pool);
        } else if (availableIds.Length() < count) {
            InternalResize(count, pool);
        }
    }
    void Clear() { nextIndex = availableIdCount = 0; }
    void Dispose(BufferPool& pool) {
        pool.Return(availableIds);
        *this = {};
    }

private:
    void InternalResize(int newSize, BufferPool& pool) {
        pool.ResizeToAtLeast(availableIds, newSize, availableIdCount);
    }
};

}  // namespace TorvekUtilities::Memory
