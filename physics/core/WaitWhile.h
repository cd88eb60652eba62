// How the physics engine's threads wait for each other.
#pragma once

#include <atomic>

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

namespace TorvekPhysics {

// Returns once the value is no longer the old one; whoever changes it notifies. The stages of a step follow each other
// within microseconds, less than it takes to wake a sleeping thread: so a waiting thread stays awake for a moment. Then
// it sleeps, since the one it waits for may need its processor.
template <class T>
void WaitWhile(const std::atomic<T>& value, T old) {
    for (int spin = 0; spin < 1000; ++spin) {
        if (value.load(std::memory_order_acquire) != old) return;
#if defined(__SSE2__)
        _mm_pause();
#elif defined(__aarch64__)
        asm volatile("yield");
#endif
    }
    value.wait(old, std::memory_order_acquire);
}

}  // namespace TorvekPhysics
