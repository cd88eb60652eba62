// A growable list of plain records in pool memory. It holds no pool: what may grow takes the pool, always the same.
#pragma once

#include "physics/math/BufferPool.h"

namespace TorvekUtilities::Collections {

// Order is not kept: removing moves the last element into the hole.
template <class T>
struct QuickList {
    Memory::Buffer<T> Span;
    std::int32_t Count = 0;

    QuickList() = default;
    explicit QuickList(const Memory::Buffer<T>& initialSpan) : Span(initialSpan) {}
    QuickList(int minimumInitialCount, Memory::BufferPool& pool) : Span(pool.TakeAtLeast<T>(minimumInitialCount)) {}

    T& operator[](int index) const {
        assert(static_cast<unsigned>(index) < static_cast<unsigned>(Count));
        return Span.Memory[index];
    }
    T* GetPointer(int index) const { return Span.Memory + index; }
    T* begin() const { return Span.Memory; }
    T* end() const { return Span.Memory + Count; }

    // Moves the elements that fit into another span; the caller owns the old one.
    void Resize(const Memory::Buffer<T>& newSpan, Memory::Buffer<T>& oldSpan) {
        oldSpan = Span;
        Span = newSpan;
        Count = std::min(Count, Span.Length());
        oldSpan.CopyTo(0, Span, 0, Count);
    }
    void Resize(int newSize, Memory::BufferPool& pool) {
        if (pool.GetCapacityForCount<T>(newSize) != Span.Length()) {
            Memory::Buffer<T> oldSpan;
            Resize(pool.TakeAtLeast<T>(newSize), oldSpan);
            pool.Return(oldSpan);
        }
    }
    void EnsureCapacity(int count, Memory::BufferPool& pool) {
        if (!Span.Allocated()) {
            Span = pool.TakeAtLeast<T>(count);
        } else if (Span.Length() < count) {
            Resize(count, pool);
        }
    }
    void Dispose(Memory::BufferPool& pool) { pool.Return(Span); }

    void AddUnsafely(const T& element) { AllocateUnsafely() = element; }
    void Add(const T& element, Memory::BufferPool& pool) {
        if (Count == Span.Length()) [[unlikely]] {
            const T copy = element;  // it may lie in this list
            Resize(Count * 2, pool);
            AddUnsafely(copy);
            return;
        }
        AddUnsafely(element);
    }

    // The new element holds whatever its memory held.
    T& AllocateUnsafely() {
        assert(Count < Span.Length());
        return Span.Memory[Count++];
    }
    T& Allocate(Memory::BufferPool& pool) {
        if (Count == Span.Length()) [[unlikely]] {
            Resize(Count * 2, pool);
        }
        return AllocateUnsafely();
    }

    void AddRangeUnsafely(const Memory::Buffer<T>& span, int start, int count) {
        assert(Count + count <= Span.Length());
        span.CopyTo(start, Span, Count, count);
        Count += count;
    }

    void FastRemoveAt(int index) {
        assert(static_cast<unsigned>(index) < static_cast<unsigned>(Count));
        --Count;
        if (index < Count) {
            Span.Memory[index] = Span.Memory[Count];
        }
        Span.Clear(Count, 1);
    }
    bool TryPop(T& element) {
        if (Count > 0) {
            element = Span.Memory[--Count];
            return true;
        }
        element = T{};
        return false;
    }
    void Clear() {
        Span.Clear(0, Count);
        Count = 0;
    }
};

}  // namespace TorvekUtilities::Collections
