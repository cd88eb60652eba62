// One number for many bits, to compare what different builds compute.
#pragma once

#include <cstdint>
#include <cstring>

namespace TorvekPhysics {

// What is not a number may carry any payload and sign.
class Fingerprint {
public:
    template <class Bundle>
    void Add(const Bundle& bundle) {
        std::uint32_t words[sizeof(Bundle) / 4];
        std::memcpy(words, &bundle, sizeof bundle);
        for (std::uint32_t word : words) {
            if ((word & 0x7fffffff) > 0x7f800000) word = 0x7fc00000;
            value = (value ^ word) * 0x100000001b3;
        }
    }
    std::uint64_t Value() const { return value; }

private:
    std::uint64_t value = 0xcbf29ce484222325;
};

}  // namespace TorvekPhysics
