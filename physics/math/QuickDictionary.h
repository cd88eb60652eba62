// Hash tables of plain records in pool memory, with their entries dense and in order of insertion, so that they can
// be walked as lists. Removing moves the last entry into the hole. They hold no pool: what may grow takes the pool,
// always the same, and growing ends every reference into the table.
#pragma once

#include "physics/math/BufferPool.h"
#include "physics/math/Comparers.h"

namespace TorvekUtilities::Collections {

namespace Details {

// What dictionary and set share: a table of entry numbers (0 is empty, e + 1 names entry e) probed in steps of one.
template <class TKey, class TEqualityComparer>
struct ProbedTable {
    std::int32_t TableMask = 0;
    Memory::Buffer<int> Table;

    ProbedTable() = default;
    explicit ProbedTable(const Memory::Buffer<int>& table) : TableMask(table.Length() - 1), Table(table) {}

    int Home(const TKey& key, const TEqualityComparer& comparer) const {
        return static_cast<int>(HashHelper::Rehash(comparer.Hash(key))) & TableMask;
    }

    // Where the key is absent, tableIndex is the slot where it would go and elementIndex is -1.
    bool Find(const TKey& key, const TKey* keys, const TEqualityComparer& comparer, int& tableIndex,
              int& elementIndex) const {
        tableIndex = Home(key, comparer);
        return FindFrom(tableIndex, key, keys, comparer, elementIndex);
    }
    bool FindFrom(int& tableIndex, const TKey& key, const TKey* keys, const TEqualityComparer& comparer,
                  int& elementIndex) const {
        while (true) {
            elementIndex = Table.Memory[tableIndex] - 1;
            if (elementIndex < 0) {
                return false;
            }
            if (comparer.Equals(keys[elementIndex], key)) {
                return true;
            }
            tableIndex = (tableIndex + 1) & TableMask;
        }
    }

    // Later entries of the probe chain move back into the gap, as long as they stay at or behind their home slot.
    void CloseGap(int gap, const TKey* keys, const TEqualityComparer& comparer) {
        int candidate = gap;
        while (true) {
            candidate = (candidate + 1) & TableMask;
            const int entry = Table.Memory[candidate];
            if (entry == 0) {
                Table.Memory[gap] = 0;
                return;
            }
            const int home = Home(keys[entry - 1], comparer);
            if (((candidate - home) & TableMask) >= ((candidate - gap) & TableMask)) {
                Table.Memory[gap] = entry;
                gap = candidate;
            }
        }
    }
};

inline Memory::Buffer<int> TakeTable(int capacity, int tablePowerOffset, Memory::BufferPool& pool) {
    Memory::Buffer<int> table = pool.TakeAtLeast<int>(capacity << tablePowerOffset);
    table.Clear(0, table.Length());
    return table;
}

}  // namespace Details

template <class T, IEqualityComparerRef<T> TEqualityComparer>
struct QuickSet {
    std::int32_t Count = 0;
    std::int32_t TablePowerOffset = 2;  // the table has 2^TablePowerOffset slots for each element that fits
    Details::ProbedTable<T, TEqualityComparer> Table;
    Memory::Buffer<T> Span;
    TEqualityComparer EqualityComparer{};

    QuickSet() = default;
    // The table must be all zero and its length a power of two.
    QuickSet(const Memory::Buffer<T>& initialSpan, const Memory::Buffer<int>& initialTableSpan,
             const TEqualityComparer& comparer = {}, int tablePowerOffset = 2)
        : TablePowerOffset(tablePowerOffset), Table(initialTableSpan), Span(initialSpan), EqualityComparer(comparer) {}
    QuickSet(int initialCapacity, int tableSizePower, Memory::BufferPool& pool, const TEqualityComparer& comparer = {})
        : TablePowerOffset(tableSizePower), Span(pool.TakeAtLeast<T>(initialCapacity)), EqualityComparer(comparer) {
        Table = decltype(Table)(Details::TakeTable(Span.Length(), tableSizePower, pool));
    }
    QuickSet(int initialCapacity, Memory::BufferPool& pool) : QuickSet(initialCapacity, 2, pool) {}

    T& operator[](int index) const {
        assert(static_cast<unsigned>(index) < static_cast<unsigned>(Count));
        return Span.Memory[index];
    }
    T* begin() const { return Span.Memory; }
    T* end() const { return Span.Memory + Count; }

    bool GetTableIndices(const T& element, int& tableIndex, int& elementIndex) const {
        return Table.Find(element, Span.Memory, EqualityComparer, tableIndex, elementIndex);
    }

    // False when the element was there already.
    bool AddUnsafelyRef(const T& element) {
        int tableIndex = 0, elementIndex = 0;
        if (GetTableIndices(element, tableIndex, elementIndex)) {
            return false;
        }
        Span[Count] = element;
        Table.Table[tableIndex] = ++Count;
        return true;
    }
    // Grows a full set even when the element is there already.
    bool AddRef(const T& element, Memory::BufferPool& pool) {
        if (Count == Span.Length()) [[unlikely]] {
            const T copy = element;  // it may lie in this set
            Resize(Count * 2, pool);
            return AddUnsafelyRef(copy);
        }
        return AddUnsafelyRef(element);
    }

    // The indices are those that GetTableIndices gave for an element of the set.
    void FastRemove(int tableIndex, int elementIndex) {
        Table.CloseGap(tableIndex, Span.Memory, EqualityComparer);
        --Count;
        if (elementIndex < Count) {
            int movedTableIndex = 0, movedElementIndex = 0;
            GetTableIndices(Span[Count], movedTableIndex, movedElementIndex);
            Table.Table[movedTableIndex] = elementIndex + 1;
            Span[elementIndex] = Span[Count];
        }
        Span.Clear(Count, 1);
    }
    bool FastRemoveRef(const T& element) {
        int tableIndex = 0, elementIndex = 0;
        if (!GetTableIndices(element, tableIndex, elementIndex)) {
            return false;
        }
        FastRemove(tableIndex, elementIndex);
        return true;
    }

    // Moves the elements that fit into other buffers (the table all zero); the caller owns the old ones.
    void Resize(const Memory::Buffer<T>& newSpan, const Memory::Buffer<int>& newTableSpan, Memory::Buffer<T>& oldSpan,
                Memory::Buffer<int>& oldTableSpan) {
        const int kept = std::min(Count, newSpan.Length());
        oldSpan = Span;
        oldTableSpan = Table.Table;
        Span = newSpan;
        Table = decltype(Table)(newTableSpan);
        Count = 0;
        for (int i = 0; i < kept; ++i) {
            AddUnsafelyRef(oldSpan[i]);
        }
    }
    void Resize(int newSize, Memory::BufferPool& pool) {
        if (pool.GetCapacityForCount<T>(newSize) == Span.Length()) {
            return;
        }
        Memory::Buffer<T> oldSpan;
        Memory::Buffer<int> oldTableSpan;
        const Memory::Buffer<T> newSpan = pool.TakeAtLeast<T>(newSize);
        Resize(newSpan, Details::TakeTable(newSpan.Length(), TablePowerOffset, pool), oldSpan, oldTableSpan);
        pool.Return(oldSpan);
        pool.Return(oldTableSpan);
    }
    void Dispose(Memory::BufferPool& pool) {
        pool.Return(Span);
        pool.Return(Table.Table);
    }
};

template <class TKey, class TValue, IEqualityComparerRef<TKey> TEqualityComparer>
struct QuickDictionary {
    std::int32_t Count = 0;
    std::int32_t TablePowerOffset = 2;  // the table has 2^TablePowerOffset slots for each key that fits
    Details::ProbedTable<TKey, TEqualityComparer> Table;
    Memory::Buffer<TKey> Keys;
    Memory::Buffer<TValue> Values;  // at least as long as Keys
    TEqualityComparer EqualityComparer{};

    QuickDictionary() = default;
    // The table must be all zero and its length a power of two.
    QuickDictionary(const Memory::Buffer<TKey>& initialKeySpan, const Memory::Buffer<TValue>& initialValueSpan,
                    const Memory::Buffer<int>& initialTableSpan, const TEqualityComparer& comparer = {},
                    int tablePowerOffset = 2)
        : TablePowerOffset(tablePowerOffset),
          Table(initialTableSpan),
          Keys(initialKeySpan),
          Values(initialValueSpan),
          EqualityComparer(comparer) {}
    QuickDictionary(int initialCapacity, int tableSizePower, Memory::BufferPool& pool,
                    const TEqualityComparer& comparer = {})
        : TablePowerOffset(tableSizePower),
          Keys(pool.TakeAtLeast<TKey>(initialCapacity)),
          Values(pool.TakeAtLeast<TValue>(Keys.Length())),
          EqualityComparer(comparer) {
        Table = decltype(Table)(Details::TakeTable(Keys.Length(), tableSizePower, pool));
    }
    QuickDictionary(int initialCapacity, Memory::BufferPool& pool) : QuickDictionary(initialCapacity, 2, pool) {}

    bool GetTableIndices(const TKey& key, int& tableIndex, int& elementIndex) const {
        return Table.Find(key, Keys.Memory, EqualityComparer, tableIndex, elementIndex);
    }
    // -1 for a key that is not there.
    int IndexOf(const TKey& key) const {
        int tableIndex = 0, elementIndex = 0;
        GetTableIndices(key, tableIndex, elementIndex);
        return elementIndex;
    }

    // Looks up keyAt(0) to keyAt(count - 1). The waits for memory overlap, so many take little longer than one.
    template <class KeyAt>
    void IndicesOf(int count, const KeyAt& keyAt, int* indices) const {
        for (int i = 0; i < count; ++i) {
            indices[i] = Table.Home(keyAt(i), EqualityComparer);
            __builtin_prefetch(Table.Table.Memory + indices[i]);
        }
        for (int i = 0; i < count; ++i) {
            const int likelyEntry = Table.Table.Memory[indices[i]] - 1;
            __builtin_prefetch(Keys.Memory + likelyEntry);
            __builtin_prefetch(Values.Memory + likelyEntry);
        }
        for (int i = 0; i < count; ++i) {
            int tableIndex = indices[i];
            Table.FindFrom(tableIndex, keyAt(i), Keys.Memory, EqualityComparer, indices[i]);
        }
    }

    // False when the key was there already; its value stays.
    bool AddUnsafelyRef(const TKey& key, const TValue& value) {
        int tableIndex = 0, elementIndex = 0;
        if (GetTableIndices(key, tableIndex, elementIndex)) {
            return false;
        }
        Keys[Count] = key;
        Values[Count] = value;
        Table.Table[tableIndex] = ++Count;
        return true;
    }
    // Grows a full dictionary even when the key is there already.
    bool AddRef(const TKey& key, const TValue& value, Memory::BufferPool& pool) {
        if (Count == Keys.Length()) [[unlikely]] {
            const TKey keyCopy = key;  // they may lie in this dictionary
            const TValue valueCopy = value;
            Resize(Count * 2, pool);
            return AddUnsafelyRef(keyCopy, valueCopy);
        }
        return AddUnsafelyRef(key, value);
    }

    // The indices are those that GetTableIndices gave for a key of the dictionary.
    void FastRemove(int tableIndex, int elementIndex) {
        Table.CloseGap(tableIndex, Keys.Memory, EqualityComparer);
        --Count;
        if (elementIndex < Count) {
            int movedTableIndex = 0, movedElementIndex = 0;
            GetTableIndices(Keys[Count], movedTableIndex, movedElementIndex);
            Table.Table[movedTableIndex] = elementIndex + 1;
            Keys[elementIndex] = Keys[Count];
            Values[elementIndex] = Values[Count];
        }
        Keys.Clear(Count, 1);
        Values.Clear(Count, 1);
    }
    bool FastRemoveRef(const TKey& key) {
        int tableIndex = 0, elementIndex = 0;
        if (!GetTableIndices(key, tableIndex, elementIndex)) {
            return false;
        }
        FastRemove(tableIndex, elementIndex);
        return true;
    }

    // Moves the entries that fit into other buffers (the table all zero); the caller owns the old ones.
    void Resize(const Memory::Buffer<TKey>& newKeySpan, const Memory::Buffer<TValue>& newValueSpan,
                const Memory::Buffer<int>& newTableSpan, Memory::Buffer<TKey>& oldKeySpan,
                Memory::Buffer<TValue>& oldValueSpan, Memory::Buffer<int>& oldTableSpan) {
        const int kept = std::min(Count, newKeySpan.Length());
        oldKeySpan = Keys;
        oldValueSpan = Values;
        oldTableSpan = Table.Table;
        Keys = newKeySpan;
        Values = newValueSpan;
        Table = decltype(Table)(newTableSpan);
        Count = 0;
        for (int i = 0; i < kept; ++i) {
            AddUnsafelyRef(oldKeySpan[i], oldValueSpan[i]);
        }
    }
    void Resize(int newSize, Memory::BufferPool& pool) {
        if (pool.GetCapacityForCount<TKey>(newSize) == Keys.Length()) {
            return;
        }
        Memory::Buffer<TKey> oldKeys;
        Memory::Buffer<TValue> oldValues;
        Memory::Buffer<int> oldTable;
        const Memory::Buffer<TKey> newKeys = pool.TakeAtLeast<TKey>(newSize);
        const Memory::Buffer<TValue> newValues = pool.TakeAtLeast<TValue>(newKeys.Length());
        Resize(newKeys, newValues, Details::TakeTable(newKeys.Length(), TablePowerOffset, pool), oldKeys, oldValues,
               oldTable);
        pool.Return(oldKeys);
        pool.Return(oldValues);
        pool.Return(oldTable);
    }
    void EnsureCapacity(int count, Memory::BufferPool& pool) {
        if (Keys.Length() < count) {
            Resize(count, pool);
        }
    }
    void Dispose(Memory::BufferPool& pool) {
        pool.Return(Keys);
        pool.Return(Values);
        pool.Return(Table.Table);
    }
};

}  // namespace TorvekUtilities::Collections
