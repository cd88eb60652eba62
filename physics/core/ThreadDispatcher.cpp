#include "physics/core/ThreadDispatcher.h"

#include <utility>

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

namespace Pendra::Physics {

namespace {

void Relax() {
#if defined(__SSE2__)
    _mm_pause();
#elif defined(__aarch64__)
    asm volatile("yield");
#endif
}

// The stages of a step follow each other within microseconds, less than it takes to wake a sleeping thread: so a
// waiting thread stays awake for a moment before it sleeps.
template <class T>
void WaitWhile(const std::atomic<T>& value, T old) {
    for (int spin = 0; spin < 1000; ++spin) {
        if (value.load(std::memory_order_acquire) != old) {
            return;
        }
        Relax();
    }
    value.wait(old, std::memory_order_acquire);
}

}  // namespace

GolfThreadDispatcher::GolfThreadDispatcher(int threadCount)
    : threadCount(threadCount), bufferPools(new TorvekUtilities::Memory::BufferPool[std::size_t(threadCount)]) {
    workers.reserve(static_cast<std::size_t>(threadCount - 1));
    for (int i = 1; i < threadCount; ++i) {
        workers.emplace_back([this] { WorkerLoop(); });
    }
}

GolfThreadDispatcher::~GolfThreadDispatcher() {
    disposed.store(true, std::memory_order_relaxed);
    dispatchCount.fetch_add(1, std::memory_order_release);
    dispatchCount.notify_all();
    for (std::thread& worker : workers) {
        worker.join();
    }
}

void GolfThreadDispatcher::Dispatch(WorkerFunction function, void* body) {
    workerFunction = function;
    workerBody = body;
    if (!workers.empty()) {
        workerIndex.store(1, std::memory_order_relaxed);
        runningWorkers.store(threadCount - 1, std::memory_order_relaxed);
        dispatchCount.fetch_add(1, std::memory_order_release);
        dispatchCount.notify_all();
    }
    DispatchThread(0);
    for (int running; (running = runningWorkers.load(std::memory_order_acquire)) != 0;) {
        WaitWhile(runningWorkers, running);
    }
    if (failure) {
        std::rethrow_exception(std::exchange(failure, nullptr));
    }
}

// Every dispatch waits for every worker, so none can miss one.
void GolfThreadDispatcher::WorkerLoop() {
    for (unsigned seen = 0;; ++seen) {
        WaitWhile(dispatchCount, seen);
        if (disposed.load(std::memory_order_relaxed)) {
            return;
        }
        DispatchThread(workerIndex.fetch_add(1, std::memory_order_relaxed));
        if (runningWorkers.fetch_sub(1, std::memory_order_acq_rel) == 1) {
            runningWorkers.notify_one();
        }
    }
}

void GolfThreadDispatcher::DispatchThread(int index) {
    try {
        workerFunction(workerBody, index);
    } catch (...) {
        const std::lock_guard lock(failureMutex);
        if (!failure) {
            failure = std::current_exception();
        }
    }
}

}  // namespace Pendra::Physics
