/*
 * Checks how the dispatcher runs one function on several workers: once per worker and dispatch,
 * with worker 0 on the calling thread, a memory pool for each worker, and exceptions passed back
 * to the caller. The checks after a dispatch rely on DispatchWorkers returning only when the
 * workers are done.
 */
#include "physics/core/ThreadDispatcher.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace Pendra::Physics {
namespace {

TEST(GolfThreadDispatcher, CallsTheBodyOnceForEachWorker) {
    for (const int threadCount : {1, 2, 8}) {
        GolfThreadDispatcher dispatcher(threadCount);
        std::vector<int> calls(static_cast<std::size_t>(threadCount));
        const std::thread::id caller = std::this_thread::get_id();
        for (int dispatch = 1; dispatch <= 500; ++dispatch) {
            dispatcher.DispatchWorkers([&](int workerIndex) {
                // Each worker writes only its own element, so no lock is needed.
                ++calls[static_cast<std::size_t>(workerIndex)];
                if (workerIndex == 0) {
                    EXPECT_EQ(std::this_thread::get_id(), caller);
                }
            });
            for (const int count : calls) {
                ASSERT_EQ(count, dispatch);
            }
        }
    }
}

TEST(GolfThreadDispatcher, GivesEachWorkerItsOwnPool) {
    GolfThreadDispatcher dispatcher(8);
    dispatcher.DispatchWorkers([&](int workerIndex) {
        auto& pool = dispatcher.GetThreadMemoryPool(workerIndex);
        // The workers do this at the same time without locks, which works only with separate
        // pools.
        for (int i = 0; i < 1000; ++i) {
            auto buffer = pool.Take<int>(100);
            buffer[0] = i;
            pool.Return(buffer);
        }
    });
    EXPECT_NE(&dispatcher.GetThreadMemoryPool(0), &dispatcher.GetThreadMemoryPool(1));
}

TEST(GolfThreadDispatcher, HandsAnErrorToTheCallerWhenAllAreDone) {
    GolfThreadDispatcher dispatcher(4);
    std::atomic<int> finished = 0;
    EXPECT_THROW(dispatcher.DispatchWorkers([&](int workerIndex) {
        if (workerIndex == 2) {
            throw std::out_of_range("no such buffer");
        }
        ++finished;
    }),
                 std::out_of_range);
    // The three others finish in spite of the error, and the dispatcher can be used again: 3 + 4 =
    // 7.
    EXPECT_EQ(finished, 3);
    dispatcher.DispatchWorkers([&](int) { ++finished; });
    EXPECT_EQ(finished, 7);
}

}  // namespace
}  // namespace Pendra::Physics
