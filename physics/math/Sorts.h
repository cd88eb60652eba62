// Sorts over plain memory, in place. Keys may bring values along, which move with them. A comparer's Compare orders
// the keys (Comparers.h).
#pragma once

#include <utility>

#include "physics/math/BufferPool.h"
#include "physics/math/Comparers.h"

namespace TorvekUtilities::Collections {

namespace Details {

// Marks a sort of keys alone; hasValues then drops the code that would touch values at compile
// time.
struct NoValue {};

// Keys and their values as one sequence of elements.
template <class TKey, class TValue>
struct SortedSequence {
    // A copy held outside the arrays, so that its slot can be overwritten while other elements
    // shift.
    struct Element {
        TKey key;
        [[no_unique_address]] TValue value;
    };
    static constexpr bool hasValues = !std::is_same_v<TValue, NoValue>;

    // Both arrays share one index: the value of keys[i] is values[i]. Without values the second
    // pointer may be null, as nothing reads it.
    TKey* keys;
    TValue* values;

    Element operator[](int index) const {
        if constexpr (hasValues) {
            return {keys[index], values[index]};
        } else {
            return {keys[index], {}};
        }
    }
    void Set(int index, const Element& element) const {
        keys[index] = element.key;
        if constexpr (hasValues) {
            values[index] = element.value;
        }
    }
    void Swap(int a, int b) const {
        std::swap(keys[a], keys[b]);
        if constexpr (hasValues) {
            std::swap(values[a], values[b]);
        }
    }
};

// Holds one element out, shifts larger ones right and drops it into the hole. With keys 3 1 2, the
// 1 shifts the 3 and lands first; the 2 then shifts the 3 again and stops at the 1. A range with
// no or one element is left as it is.
template <class TKey, class TValue, IComparerRef<TKey> TComparer>
void InsertionSort(SortedSequence<TKey, TValue> elements, int start, int inclusiveEnd, const TComparer& comparer) {
    for (int i = start + 1; i <= inclusiveEnd; ++i) {
        const auto element = elements[i];
        int hole = i;
        // Strictly less: an equal key stops the shift, which is what keeps equal keys in their
        // order.
        for (; hole > start && comparer.Compare(element.key, elements.keys[hole - 1]) < 0; --hole) {
            elements.Set(hole, elements[hole - 1]);
        }
        if (hole != i) {
            elements.Set(hole, element);
        }
    }
}

// Never takes more than n log n steps, so it ends what unlucky pivots drag out.
template <class TKey, class TValue, IComparerRef<TKey> TComparer>
void HeapSort(SortedSequence<TKey, TValue> elements, int start, int inclusiveEnd, const TComparer& comparer) {
    // Restores the heap below parent, where no child may be larger than its parent. Positions
    // count from start, so the children of p are 2p + 1 and 2p + 2. The larger child moves up into
    // the hole until the held element fits.
    const auto sink = [&](int parent, int count) {
        const auto element = elements[start + parent];
        for (int child; (child = 2 * parent + 1) < count; parent = child) {
            if (child + 1 < count &&
                comparer.Compare(elements.keys[start + child], elements.keys[start + child + 1]) < 0) {
                ++child;
            }
            if (comparer.Compare(element.key, elements.keys[start + child]) >= 0) {
                break;
            }
            elements.Set(start + parent, elements[start + child]);
        }
        elements.Set(start + parent, element);
    };
    const int count = inclusiveEnd - start + 1;
    // Begins at the last position that has a child: with 5 elements that is 1, whose children are
    // 3 and 4. Going backwards, both subtrees are already heaps when their parent sinks.
    for (int parent = count / 2 - 1; parent >= 0; --parent) {
        sink(parent, count);
    }
    // The root is the largest key left; it goes behind the shrinking heap, and the element swapped
    // to the root sinks again.
    for (int last = count - 1; last > 0; --last) {
        elements.Swap(start, start + last);
        sink(0, last);
    }
}

// Returns the index of the median of the first, middle and last key. With 5, 9, 2 the first test
// fails, the larger of the others is 9, and 5 does not exceed it, so l is returned.
template <class TKey, IComparerRef<TKey> TComparer>
int FindMO3Index(const TKey* keys, int l, int r, const TComparer& comparer) {
    const int m = l + (r - l) / 2;
    if (comparer.Compare(keys[l], keys[m]) <= 0 && comparer.Compare(keys[l], keys[r]) <= 0) {
        return comparer.Compare(keys[m], keys[r]) > 0 ? r : m;
    }
    const int larger = comparer.Compare(keys[m], keys[r]) > 0 ? m : r;
    return comparer.Compare(keys[l], keys[larger]) > 0 ? larger : l;
}

// Partitions ranges of 32 or more elements and leaves shorter ones to the insertion sort. The
// depth is passed by value, so each side goes on with what its own path has left.
template <class TKey, class TValue, IComparerRef<TKey> TComparer>
void QuickSort(SortedSequence<TKey, TValue> elements, int l, int r, const TComparer& comparer, int allowedDepth) {
    constexpr int longestForInsertion = 31;
    while (r - l >= longestForInsertion) {
        if (allowedDepth-- == 0) {
            HeapSort(elements, l, r, comparer);
            return;
        }
        const int pivotIndex = FindMO3Index(elements.keys, l, r, comparer);
        const auto pivot = elements[pivotIndex];
        // The last element fills the pivot's place, which frees slot r until the pivot's final
        // place is known.
        elements.Set(pivotIndex, elements[r]);
        int i = l - 1, j = r;
        while (true) {
            // Needs no bound: as the pivot is a median of three, another of those keys is not less
            // than it and stops the first scan. Later the element just swapped to j does. A
            // comparer that contradicts itself would break this.
            while (comparer.Compare(elements.keys[++i], pivot.key) < 0) {
            }
            // Both scans stop at keys equal to the pivot. With all keys equal they meet in the
            // middle, so the split stays even.
            while (--j > i && comparer.Compare(pivot.key, elements.keys[j]) < 0) {
            }
            if (j <= i) {
                break;
            }
            elements.Swap(i, j);
        }
        // Here i holds a key not less than the pivot, so it may go to the right end, and the pivot
        // takes its final place between the sides.
        elements.Set(r, elements[i]);
        elements.Set(i, pivot);

        // Only the smaller side nests, so that the calls never go deep.
        if (i - l < r - i) {
            QuickSort(elements, l, i - 1, comparer, allowedDepth);
            l = i + 1;
        } else {
            QuickSort(elements, i + 1, r, comparer, allowedDepth);
            r = i - 1;
        }
    }
    InsertionSort(elements, l, r, comparer);
}

// The budget of partition rounds before the heap sort takes over. Callers pass r - l, one less
// than the number of keys.
inline int AllowedDepth(int count) {
    return 2 * Memory::SpanHelper::GetContainingPowerOf2(count);
}

}  // namespace Details

// Keeps equal keys in their order; for short ranges. Both ends belong to the range.
namespace InsertionSort {

template <class TKey, class TComparer>
void Sort(TKey* keys, int start, int inclusiveEnd, const TComparer& comparer) {
    Details::InsertionSort(Details::SortedSequence<TKey, Details::NoValue>{keys, nullptr}, start, inclusiveEnd,
                           comparer);
}
template <class TKey, class TValue, class TComparer>
void Sort(TKey* keys, TValue* values, int start, int inclusiveEnd, const TComparer& comparer) {
    Details::InsertionSort(Details::SortedSequence<TKey, TValue>{keys, values}, start, inclusiveEnd, comparer);
}

}  // namespace InsertionSort

// Does not keep equal keys in their order. Both ends belong to the range.
namespace QuickSort {

template <class TKey, class TComparer>
void Sort(TKey* keys, int l, int r, const TComparer& comparer) {
    Details::QuickSort(Details::SortedSequence<TKey, Details::NoValue>{keys, nullptr}, l, r, comparer,
                       Details::AllowedDepth(r - l));
}
template <class TKey, class TValue, class TComparer>
void Sort(TKey* keys, TValue* values, int l, int r, const TComparer& comparer) {
    Details::QuickSort(Details::SortedSequence<TKey, TValue>{keys, values}, l, r, comparer,
                       Details::AllowedDepth(r - l));
}

}  // namespace QuickSort

// Sorts integers from 0 to a known bound byte by byte, from the lowest; keeps equal keys in their order.
namespace LSBRadixSort {

// The sorted range lies at the same place in whichever buffers sortedKeys and sortedValues name afterwards: the
// input or the scratch ones.
template <class TValue>
void Sort(Memory::Buffer<int>& inputKeys, Memory::Buffer<TValue>& inputValues, Memory::Buffer<int>& scratchKeys,
          Memory::Buffer<TValue>& scratchValues, int startIndex, int count, int keysUpperBound,
          Memory::BufferPool& bufferPool, Memory::Buffer<int>& sortedKeys, Memory::Buffer<TValue>& sortedValues) {
    // The fewest bytes that hold the bound: 255 needs one, 256 two, 70000 three. Higher bytes of a
    // key are not looked at, so no key may exceed the bound.
    const int byteCount = keysUpperBound < 1 << 8 ? 1 : keysUpperBound < 1 << 16 ? 2 : keysUpperBound < 1 << 24 ? 3 : 4;
    Memory::Buffer<int> starts = bufferPool.Take<int>(byteCount * 256);
    starts.Clear(0, starts.Length());
    // One pass counts for all bytes, since reordering the keys does not change how often a byte
    // value occurs. Key 0x1234 counts in slot 0x34 and in slot 256 + 0x12.
    for (int i = startIndex; i < startIndex + count; ++i) {
        for (int byte = 0; byte < byteCount; ++byte) {
            ++starts[byte * 256 + (inputKeys[i] >> 8 * byte & 255)];
        }
    }

    // Written before the scratch buffers are read below, so the caller must not pass the same
    // variable as scratch and as sorted buffer.
    sortedKeys = inputKeys;
    sortedValues = inputValues;
    Memory::Buffer<int> targetKeys = scratchKeys;
    Memory::Buffer<TValue> targetValues = scratchValues;
    for (int byte = 0; byte < byteCount; ++byte) {
        int* const next = starts.GetPointer(byte * 256);
        int total = startIndex;
        for (int bucket = 0; bucket < 256; ++bucket) {
            // Turns each count into the first target index of its bucket. From startIndex 10,
            // counts 2, 0, 3 become 10, 12, 12.
            total += std::exchange(next[bucket], total);
        }
        // Must run upwards: keys with the same byte then keep the order that the lower bytes gave
        // them.
        for (int i = startIndex; i < startIndex + count; ++i) {
            const int target = next[sortedKeys[i] >> 8 * byte & 255]++;
            targetKeys[target] = sortedKeys[i];
            targetValues[target] = sortedValues[i];
        }
        // What was just written becomes the source of the next pass. After one or three passes the
        // result lies in the scratch buffers, after two or four in the input ones.
        std::swap(sortedKeys, targetKeys);
        std::swap(sortedValues, targetValues);
    }
    bufferPool.Return(starts);
}

}  // namespace LSBRadixSort

}  // namespace TorvekUtilities::Collections
