// What a walk through a tree has still to visit. It lies on the caller's frame; only trees far deeper than a tended
// one make it allocate.
#pragma once

#include <cstring>
#include <memory>

namespace TorvekPhysics::Trees {

template <class T, int InitialCapacity>
class GrowingStack {
public:
    GrowingStack() = default;
    GrowingStack(const GrowingStack&) = delete;
    GrowingStack& operator=(const GrowingStack&) = delete;

    void Push(const T& entry) {
        if (count == capacity) [[unlikely]] {
            Grow();
        }
        entries[count++] = entry;
    }
    // Makes room for so many calls of PushIf.
    void Reserve(int extra) {
        while (count + extra > capacity) [[unlikely]] {
            Grow();
        }
    }
    // Without a branch, for conditions that nobody can foresee.
    void PushIf(bool condition, const T& entry) {
        entries[count] = entry;
        count += condition;
    }
    bool TryPop(T& entry) {
        if (count == 0) {
            return false;
        }
        entry = entries[--count];
        return true;
    }

    // For callers that also use it as a list.
    int Count() const { return count; }
    void CutTo(int newCount) { count = newCount; }
    const T& operator[](int index) const { return entries[index]; }

private:
    [[gnu::noinline]] void Grow() {
        std::unique_ptr<T[]> larger(new T[static_cast<std::size_t>(capacity) * 2]);
        std::memcpy(larger.get(), entries, static_cast<std::size_t>(count) * sizeof(T));
        more = std::move(larger);
        entries = more.get();
        capacity *= 2;
    }

    T first[InitialCapacity];
    T* entries = first;
    int count = 0;
    int capacity = InitialCapacity;
    std::unique_ptr<T[]> more;
};

}  // namespace TorvekPhysics::Trees
