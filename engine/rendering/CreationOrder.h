// Sorts objects by when they were made: unlike an address it is the same in every run. A copy is a new object.
#pragma once

#include <cstdint>

namespace Pendra::Engine {

class CreationOrder {
public:
    CreationOrder() = default;
    CreationOrder(const CreationOrder&) {}
    CreationOrder& operator=(const CreationOrder&) { return *this; }

    std::uint32_t Number() const { return number; }

private:
    static inline std::uint32_t count = 0;
    std::uint32_t number = ++count;
};

}  // namespace Pendra::Engine
