// References to objects that somebody else owns: a Ref reads as null once its object is destroyed.
#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>

namespace Pendra {

template <class T>
class Ref;

// Base of every object that others keep a Ref to, or whose handlers listen to events. A copy is an object of its own:
// references to the original do not follow it.
class Referable {
public:
    Referable() = default;
    Referable(const Referable&) {}
    Referable& operator=(const Referable&) { return *this; }
    virtual ~Referable() { EndRefs(); }

    // Whether EndRefs was called: the object only waits for its memory to be freed.
    bool RefsEnded() const { return life == &ended; }

protected:
    // From now on every Ref to this object reads as null, new ones too. The destructor does it as its last step;
    // an owner that frees memory later, or whose destructors must not be seen at work, does it before.
    void EndRefs();

private:
    template <class T>
    friend class Ref;

    // Counts the objects that used this place; a Ref holds while the count is the one that it noted.
    // Places are reused and never freed, so that a Ref may outlive everything and is copied like a number.
    using Life = std::atomic<std::uint64_t>;

    static constinit Life ended;

    [[noreturn]] static void FailAsNull();

    const Life& GetLife() const { return life ? *life : BeginLife(); }
    const Life& BeginLife() const;

    mutable Life* life = nullptr;  // none before the first Ref
};

// Refers to a T without owning it. T may be incomplete, and may be an interface that does not derive from Referable
// as long as the object does. Refs are equal when they read as the same object or both as null.
template <class T>
class Ref {
public:
    constexpr Ref() = default;
    constexpr Ref(std::nullptr_t) {}

    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(U* object) {
        if (object) {
            Refer(object, ReferableOf(*object));
        }
    }

    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : object(other.Get()), life(other.life), noted(other.noted) {}

    T* Get() const { return life->load(std::memory_order_relaxed) == noted ? object : nullptr; }
    // Using a null reference throws: a mistake ends one hook, not the game.
    T* operator->() const { return Used(); }
    T& operator*() const { return *Used(); }
    explicit operator bool() const { return Get() != nullptr; }

    template <class U>
    bool operator==(const Ref<U>& other) const {
        return Get() == other.Get();
    }
    template <class U>
        requires std::convertible_to<U*, const volatile void*>
    bool operator==(U* other) const {
        return Get() == other;
    }
    bool operator==(std::nullptr_t) const { return Get() == nullptr; }

private:
    template <class U>
    friend class Ref;

    template <class U>
    static const Referable& ReferableOf(const U& object) {
        if constexpr (std::convertible_to<const U*, const Referable*>) {
            return object;
        } else {
            return dynamic_cast<const Referable&>(object);
        }
    }

    T* Used() const {
        T* used = Get();
        if (!used) [[unlikely]] {
            Referable::FailAsNull();
        }
        return used;
    }

    void Refer(T* target, const Referable& referable) {
        if (!referable.RefsEnded()) {
            object = target;
            life = &referable.GetLife();
            noted = life->load(std::memory_order_relaxed);
        }
    }

    T* object = nullptr;
    const Referable::Life* life = &Referable::ended;
    std::uint64_t noted = 0;
};

template <class T>
Ref(T*) -> Ref<T>;

}  // namespace Pendra
