// Hash tables of plain records in pool memory, with their entries dense and in order of insertion, so that they can
// be walked as lists. Removing moves the last entry into the hole. They hold no pool: what may grow takes the pool,
// always the same, and growing ends every reference into the table.
#pragma once

#include <utility>

#include "physics/math/BufferPool.h"
#include "physics/math/Comparers.h"

namespace TorvekUtilities::Collections {

namespace Details {

// What dictionary and set share: how many entries there are, and a table of their numbers that is probed in steps of
// one. A slot holds 0 when it is empty, and e + 1 for entry e. The keys themselves lie with whoever derives from this.
template <class TKey, IEqualityComparerRef<TKey> TEqualityComparer>
struct ProbedTable {
    std::int32_t Count = 0;
    std::int32_t TableMask = 0;
    std::int32_t TablePowerOffset = 2;  // the table has 2^TablePowerOffset slots for each key that fits
    Memory::Buffer<int> Table;
    TEqualityComparer EqualityComparer{};

protected:
    ProbedTable() = default;
    ProbedTable(const Memory::Buffer<int>& table, const TEqualityComparer& comparer, int tablePowerOffset)
        : TableMask(table.Length() - 1), TablePowerOffset(tablePowerOffset), Table(table), EqualityComparer(comparer) {}

    Memory::Buffer<int> TakeTable(int capacity, Memory::BufferPool& pool) const {
        Memory::Buffer<int> table = pool.TakeAtLeast<int>(capacity << TablePowerOffset);
        table.Clear(0, table.Length());
        return table;
    }
    // Files all keys in another table, which is all zero, and hands the old one out.
    Memory::Buffer<int> ReplaceTable(const Memory::Buffer<int>& table, const TKey* keys) {
        const Memory::Buffer<int> oldTable = std::exchange(Table, table);
        TableMask = table.Length() - 1;
        for (int entry = 0; entry < Count; ++entry) {
            Table[SlotOf(0, keys[entry])] = entry + 1;
        }
        return oldTable;
    }

    int HomeSlot(const TKey& key) const {
        return static_cast<int>(HashHelper::Rehash(EqualityComparer.Hash(key))) & TableMask;
    }

    // Probes from a key's home slot on. Where the key is absent, tableIndex ends on the slot where it would go and
    // elementIndex is -1.
    bool FindFrom(int& tableIndex, const TKey& key, const TKey* keys, int& elementIndex) const {
        while (true) {
            elementIndex = Table.Memory[tableIndex] - 1;
            if (elementIndex < 0) {
                return false;
            }
            if (EqualityComparer.Equals(keys[elementIndex], key)) {
                return true;
            }
            tableIndex = (tableIndex + 1) & TableMask;
        }
    }

    // Takes an entry's key out of the table and gives the entry's number to the last one, which is to move there.
    void ForgetEntry(int tableIndex, int elementIndex, const TKey* keys) {
        CloseGap(tableIndex, keys);
        --Count;
        if (elementIndex < Count) {
            Table[SlotOf(Count + 1, keys[Count])] = elementIndex + 1;
        }
    }

private:
    // The first slot with these contents from a key's home slot on.
    int SlotOf(int contents, const TKey& key) const {
        int slot = HomeSlot(key);
        while (Table.Memory[slot] != contents) {
            slot = (slot + 1) & TableMask;
        }
        return slot;
    }

    // Later entries of the probe chain move back into the gap, as long as they stay at or behind their home slot.
    void CloseGap(int gap, const TKey* keys) {
        int candidate = gap;
        while (true) {
            candidate = (candidate + 1) & TableMask;
            const int entry = Table.Memory[candidate];
            if (entry == 0) {
                Table.Memory[gap] = 0;
                return;
            }
            const int home = HomeSlot(keys[entry - 1]);
            if (((candidate - home) & TableMask) >= ((candidate - gap) & TableMask)) {
                Table.Memory[gap] = entry;
                gap = candidate;
            }
        }
    }
};

}  // namespace Details

template <class T, IEqualityComparerRef<T> TEqualityComparer>
struct QuickSet : Details::ProbedTable<T, TEqualityComparer> {
    using ProbedTable = Details::ProbedTable<T, TEqualityComparer>;
    using ProbedTable::Count, ProbedTable::Table;

    Memory::Buffer<T> Span;

    QuickSet() = default;
    // The table must be all zero and its length a power of two.
    QuickSet(const Memory::Buffer<T>& initialSpan, const Memory::Buffer<int>& initialTableSpan,
             const TEqualityComparer& comparer = {}, int tablePowerOffset = 2)
        : ProbedTable(initialTableSpan, comparer, tablePowerOffset), Span(initialSpan) {}
    QuickSet(int initialCapacity, int tableSizePower, Memory::BufferPool& pool, const TEqualityComparer& comparer = {})
        : QuickSet(pool.TakeAtLeast<T>(initialCapacity), {}, comparer, tableSizePower) {
        this->ReplaceTable(this->TakeTable(Span.Length(), pool), Span.Memory);
    }
    QuickSet(int initialCapacity, Memory::BufferPool& pool) : QuickSet(initialCapacity, 2, pool) {}

    T& operator[](int index) const {
        assert(static_cast<unsigned>(index) < static_cast<unsigned>(Count));
        return Span.Memory[index];
    }
    T* begin() const { return Span.Memory; }
    T* end() const { return Span.Memory + Count; }

    bool GetTableIndices(const T& element, int& tableIndex, int& elementIndex) const {
        tableIndex = this->HomeSlot(element);
        return this->FindFrom(tableIndex, element, Span.Memory, elementIndex);
    }

    // False when the element was there already.
    bool AddUnsafelyRef(const T& element) {
        int tableIndex = 0, elementIndex = 0;
        if (GetTableIndices(element, tableIndex, elementIndex)) {
            return false;
        }
        Span[Count] = element;
        Table[tableIndex] = ++Count;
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
        this->ForgetEntry(tableIndex, elementIndex, Span.Memory);
        Span[elementIndex] = Span[Count];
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
        oldSpan = std::exchange(Span, newSpan);
        Count = std::min(Count, Span.Length());
        oldSpan.CopyTo(0, Span, 0, Count);
        oldTableSpan = this->ReplaceTable(newTableSpan, Span.Memory);
    }
    void Resize(int newSize, Memory::BufferPool& pool) {
        if (pool.GetCapacityForCount<T>(newSize) == Span.Length()) {
            return;
        }
        Memory::Buffer<T> oldSpan;
        Memory::Buffer<int> oldTable;
        const Memory::Buffer<T> newSpan = pool.TakeAtLeast<T>(newSize);
        Resize(newSpan, this->TakeTable(newSpan.Length(), pool), oldSpan, oldTable);
        pool.Return(oldSpan);
        pool.Return(oldTable);
    }
    void Dispose(Memory::BufferPool& pool) {
        pool.Return(Span);
        pool.Return(Table);
    }
};

template <class TKey, class TValue, IEqualityComparerRef<TKey> TEqualityComparer>
struct QuickDictionary : Details::ProbedTable<TKey, TEqualityComparer> {
    using ProbedTable = Details::ProbedTable<TKey, TEqualityComparer>;
    using ProbedTable::Count, ProbedTable::Table;

    Memory::Buffer<TKey> Keys;
    Memory::Buffer<TValue> Values;  // at least as long as Keys

    QuickDictionary() = default;
    // The table must be all zero and its length a power of two.
    QuickDictionary(const Memory::Buffer<TKey>& initialKeySpan, const Memory::Buffer<TValue>& initialValueSpan,
                    const Memory::Buffer<int>& initialTableSpan, const TEqualityComparer& comparer = {},
                    int tablePowerOffset = 2)
        : ProbedTable(initialTableSpan, comparer, tablePowerOffset), Keys(initialKeySpan), Values(initialValueSpan) {}
    QuickDictionary(int initialCapacity, int tableSizePower, Memory::BufferPool& pool,
                    const TEqualityComparer& comparer = {})
        : QuickDictionary(pool.TakeAtLeast<TKey>(initialCapacity), {}, {}, comparer, tableSizePower) {
        Values = pool.TakeAtLeast<TValue>(Keys.Length());
        this->ReplaceTable(this->TakeTable(Keys.Length(), pool), Keys.Memory);
    }
    QuickDictionary(int initialCapacity, Memory::BufferPool& pool) : QuickDictionary(initialCapacity, 2, pool) {}

    bool GetTableIndices(const TKey& key, int& tableIndex, int& elementIndex) const {
        tableIndex = this->HomeSlot(key);
        return this->FindFrom(tableIndex, key, Keys.Memory, elementIndex);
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
            indices[i] = this->HomeSlot(keyAt(i));
            __builtin_prefetch(Table.Memory + indices[i]);
        }
        for (int i = 0; i < count; ++i) {
            const int likelyEntry = Table.Memory[indices[i]] - 1;
            __builtin_prefetch(Keys.Memory + likelyEntry);
            __builtin_prefetch(Values.Memory + likelyEntry);
        }
        for (int i = 0; i < count; ++i) {
            int tableIndex = indices[i];
            this->FindFrom(tableIndex, keyAt(i), Keys.Memory, indices[i]);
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
        Table[tableIndex] = ++Count;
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
        this->ForgetEntry(tableIndex, elementIndex, Keys.Memory);
        Keys[elementIndex] = Keys[Count];
        Values[elementIndex] = Values[Count];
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
        oldKeySpan = std::exchange(Keys, newKeySpan);
        oldValueSpan = std::exchange(Values, newValueSpan);
        Count = std::min(Count, Keys.Length());
        oldKeySpan.CopyTo(0, Keys, 0, Count);
        oldValueSpan.CopyTo(0, Values, 0, Count);
        oldTableSpan = this->ReplaceTable(newTableSpan, Keys.Memory);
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
        Resize(newKeys, newValues, this->TakeTable(newKeys.Length(), pool), oldKeys, oldValues, oldTable);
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
        pool.Return(Table);
    }
};

}  // namespace TorvekUtilities::Collections
