// Base of plain objects, outside any scene, of which there is one.
#pragma once

#include <memory>

#include "base/Ref.h"

namespace Pendra::Utilities {

// class LoaderTimes : public Singleton<LoaderTimes>
template <class T>
class Singleton : public Referable {
public:
    // The object that was made last, or null. Nothing is made on demand.
    static T* Instance() { return static_cast<T*>(instance.Get()); }

    // A new instance in place of the old one, which ends if it was made here.
    static T& CreateInstance() {
        created = std::make_unique<T>();
        return *created;
    }

protected:
    Singleton() : Referable() { instance = this; }

private:
    static inline Ref<Singleton> instance;
    static inline std::unique_ptr<T> created;
};

}  // namespace Pendra::Utilities
