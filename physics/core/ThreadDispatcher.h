// How the physics engine spreads a stage of its step over threads, and the game's threads that do it.
#pragma once

#include <atomic>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include <type_traits>
#include <vector>

#include "physics/math/BufferPool.h"

namespace TorvekPhysics {

class IThreadDispatcher {
public:
    virtual ~IThreadDispatcher() = default;

    // Workers, the calling thread included.
    virtual int ThreadCount() const = 0;
    // The pool that only this worker uses during a dispatch.
    virtual TorvekUtilities::Memory::BufferPool& GetThreadMemoryPool(int workerIndex) = 0;

    // Calls workerBody(int workerIndex) once for each index, 0 on the calling thread, and returns when all are done.
    template <class WorkerBody>
    void DispatchWorkers(WorkerBody&& workerBody) {
        using Body = std::remove_reference_t<WorkerBody>;
        Dispatch([](void* body, int workerIndex) { (*static_cast<Body*>(body))(workerIndex); },
                 const_cast<void*>(static_cast<const void*>(std::addressof(workerBody))));
    }

protected:
    using WorkerFunction = void (*)(void* body, int workerIndex);
    virtual void Dispatch(WorkerFunction function, void* body) = 0;
};

}  // namespace TorvekPhysics

namespace Pendra::Physics {

// Threads that live as long as the dispatcher and sleep between dispatches. One thread at a time may dispatch, and a
// worker's body may not. On a busy machine a thread may wake late: then whoever is done first does its part as well.
// What a body throws leaves DispatchWorkers once all workers are done.
class GolfThreadDispatcher final : public TorvekPhysics::IThreadDispatcher {
public:
    explicit GolfThreadDispatcher(int threadCount);
    ~GolfThreadDispatcher() override;
    GolfThreadDispatcher(const GolfThreadDispatcher&) = delete;
    GolfThreadDispatcher& operator=(const GolfThreadDispatcher&) = delete;

    int ThreadCount() const override { return threadCount; }
    TorvekUtilities::Memory::BufferPool& GetThreadMemoryPool(int workerIndex) override {
        return bufferPools[static_cast<std::size_t>(workerIndex)];
    }

private:
    void Dispatch(WorkerFunction function, void* body) override;
    void WorkerLoop();
    bool TakeWorkerIndex(int& workerIndex);
    void DispatchThread(int workerIndex);

    const int threadCount;
    std::unique_ptr<TorvekUtilities::Memory::BufferPool[]> bufferPools;
    std::vector<std::thread> workers;

    WorkerFunction workerFunction = nullptr;
    void* workerBody = nullptr;
    std::mutex failureMutex;
    std::exception_ptr failure;

    alignas(64) std::atomic<std::uint32_t> dispatchCount = 0;  // workers wait for the next one
    std::atomic<bool> disposed = false;
    // The dispatch in the upper half, its next worker index in the lower: nobody takes a number from another dispatch.
    alignas(64) std::atomic<std::uint64_t> nextWorkerIndex = 0;
    alignas(64) std::atomic<int> unfinishedWorkers = 0;
};

}  // namespace Pendra::Physics
