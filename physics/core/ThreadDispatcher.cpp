/*
 * Runs one function for the indices 0 to threadCount - 1, on the calling thread and on workers
 * that sleep in between. Dispatch publishes the function and the index counter, raises
 * dispatchCount to wake the workers, and then takes indices itself until none is left. Index 0 is
 * the caller's and the others go to whoever takes them first, so the work gets done even if no
 * worker wakes.
 */
#include "physics/core/ThreadDispatcher.h"

#include <system_error>
#include <utility>

#include "physics/core/WaitWhile.h"

namespace Pendra::Physics {

using TorvekPhysics::WaitWhile;

GolfThreadDispatcher::GolfThreadDispatcher(int threadCount)
    : threadCount(threadCount), bufferPools(new TorvekUtilities::Memory::BufferPool[std::size_t(threadCount)]) {
    workers.reserve(static_cast<std::size_t>(threadCount - 1));
    try {
        for (int i = 1; i < threadCount; ++i) {
            workers.emplace_back([this] { WorkerLoop(); });
        }
    } catch (const std::system_error&) {
        // The system grants no more threads. Those that there are do the part of the others.
    }
}

GolfThreadDispatcher::~GolfThreadDispatcher() {
    disposed.store(true, std::memory_order_relaxed);
    // Comes after disposed is set, so a worker that sees the new count also sees that it must
    // leave.
    dispatchCount.fetch_add(1, std::memory_order_release);
    dispatchCount.notify_all();
    for (std::thread& worker : workers) {
        worker.join();
    }
}

void GolfThreadDispatcher::Dispatch(WorkerFunction function, void* body) {
    workerFunction = function;
    workerBody = body;
    unfinishedWorkers.store(threadCount, std::memory_order_relaxed);
    const std::uint32_t dispatch = dispatchCount.load(std::memory_order_relaxed) + 1;
    // Stored after function, body and count, since a worker still awake may take an index at once
    // and needs all three. Dispatch 3 gives 3 << 32 | 1.
    nextWorkerIndex.store(std::uint64_t{dispatch} << 32 | 1, std::memory_order_release);
    if (!workers.empty()) {
        dispatchCount.store(dispatch);  // seen before notify_all asks who sleeps, or one of them may sleep on
        dispatchCount.notify_all();
    }
    int workerIndex = 0;
    do {
        DispatchThread(workerIndex);
    } while (TakeWorkerIndex(workerIndex));
    for (int unfinished; (unfinished = unfinishedWorkers.load(std::memory_order_acquire)) != 0;) {
        WaitWhile(unfinishedWorkers, unfinished);
    }
    if (failure) {
        // Emptied here, or the next dispatch would throw it again.
        std::rethrow_exception(std::exchange(failure, nullptr));
    }
}

void GolfThreadDispatcher::WorkerLoop() {
    std::uint32_t seen = 0;
    while (true) {
        WaitWhile(dispatchCount, seen);
        seen = dispatchCount.load(std::memory_order_acquire);
        if (disposed.load(std::memory_order_relaxed)) {
            return;
        }
        for (int workerIndex = 0; TakeWorkerIndex(workerIndex);) {
            DispatchThread(workerIndex);
        }
    }
}

bool GolfThreadDispatcher::TakeWorkerIndex(int& workerIndex) {
    std::uint64_t next = nextWorkerIndex.load(std::memory_order_acquire);
    do {
        workerIndex = static_cast<int>(next & 0xFFFFFFFF);
        if (workerIndex >= threadCount) {
            // Leaves the counter alone, so latecomers cannot push the lower half into the upper.
            return false;
        }
    } while (!nextWorkerIndex.compare_exchange_weak(next, next + 1, std::memory_order_acq_rel));
    return true;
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
    // Counts down after a failure too, or Dispatch would wait forever.
    if (unfinishedWorkers.fetch_sub(1, std::memory_order_acq_rel) == 1) {
        unfinishedWorkers.notify_one();
    }
}

}  // namespace Pendra::Physics
