// How the physics engine's threads wait for each other.
#pragma once

#include <atomic>
#include <chrono>

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

namespace TorvekPhysics {

// Returns once the value is no longer the old one; whoever changes it notifies. The stages of a step follow each other
// faster than a sleeping thread wakes, so a waiting thread stays awake for about as long as one of them takes. Then it
// sleeps, since the thread that it waits for may need its processor.
template <class T>
void WaitWhile(const std::atomic<T>& value, T old) {
    constexpr std::chrono::microseconds patience{50};
    const auto start = std::chrono::steady_clock::now();
    do {
        for (int spin = 0; spin < 100; ++spin) {
            if (value.load(std::memory_order_acquire) != old) return;
#if defined(__SSE2__)
            _mm_pause();
#elif defined(__aarch64__)
            asm volatile("yield");
#endif
        }
    } while (std::chrono::steady_clock::now() - start < patience);
    value.wait(old, std::memory_order_acquire);
}

}  // namespace TorvekPhysics
