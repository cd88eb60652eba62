// How the solver runs through its constraints in one step. Batches come one after the other, since their constraints
// share bodies; within a batch no two do, so its blocks run on any worker in any order with the same result.
#include <atomic>
#include <thread>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"
#include "physics/core/ThreadDispatcher.h"

namespace TorvekPhysics {

using Constraints::MaximumBundlesAtOnce;
using Constraints::SolveLoops;

namespace {

// With less to do, handing out work takes longer than doing it.
constexpr int minimumBundlesPerWorker = 16;

// Some bundles of one type batch.
struct WorkBlock {
    TypeBatch* Constraints;
    const SolveLoops* Loops;
    FallbackTypeBatchResults* Results;  // null outside the fallback batch
    int StartBundle, End;
};

struct BlockRange {
    int Start, End;
};

void SpinOnce(int& waitCount) {
    constexpr int spinsBeforeYielding = 200;
    if (++waitCount > spinsBeforeYielding) {
        std::this_thread::yield();
    } else {
#if defined(__x86_64__)
        _mm_pause();
#endif
    }
}

// Keeps workers together between stages. Each worker counts the stages for itself.
class Barrier {
public:
    explicit Barrier(int workerCount) : workerCount(workerCount) {}

    void Wait(int& stage) {
        const int target = workerCount * ++stage;
        if (arrived.fetch_add(1, std::memory_order_acq_rel) + 1 == target) return;
        for (int waitCount = 0; arrived.load(std::memory_order_acquire) < target;) SpinOnce(waitCount);
    }

private:
    const int workerCount;
    alignas(64) std::atomic<int> arrived = 0;
};

// Who takes which block: the claim word of a block counts how often it was run.
class Claims {
public:
    Claims() = default;
    Claims(int blockCount, BufferPool& pool) : words(pool.Take<std::int32_t>(blockCount)) {
        words.Clear(0, blockCount);
    }
    void Dispose(BufferPool& pool) { pool.Return(words); }

    // Runs every block of the range that nobody has taken in this round, counted from 0. A worker starts with its own
    // share, so that it meets the same bodies again in each round, and then helps out from the far end of the others'.
    template <class Run>
    void RunBlocks(BlockRange range, int round, int workerIndex, int workerCount, const Run& run) const {
        const int count = range.End - range.Start;
        const int ownStart = count * workerIndex / workerCount, ownEnd = count * (workerIndex + 1) / workerCount;
        const auto tryRun = [&](int block) {
            std::atomic_ref<std::int32_t> claim(words[range.Start + block]);
            std::int32_t expected = round;
            if (claim.load(std::memory_order_relaxed) == expected &&
                claim.compare_exchange_strong(expected, round + 1, std::memory_order_relaxed)) {
                run(range.Start + block);
            }
        };
        for (int block = ownStart; block < ownEnd; ++block) tryRun(block);
        for (int block = ownStart - 1; block >= 0; --block) tryRun(block);
        for (int block = count - 1; block >= ownEnd; --block) tryRun(block);
    }

private:
    Buffer<std::int32_t> words;
};

// Everything that the workers of one solve share.
class StagedSolve {
public:
    StagedSolve(Solver& solver, const SolverBodies& bodies, float dt, int workerCount)
        : solver(solver),
          bodies(bodies),
          dt(dt),
          workerCount(workerCount),
          barrier(workerCount),
          batches(solver.Pool().Take<BlockRange>(solver.ActiveSet().Batches.Count)) {
        BufferPool& pool = solver.Pool();
        if (solver.FallbackExists()) {
            results = FallbackBatch::AllocateResults(solver, pool, FallbackConstraints());
        }
        BuildWorkBlocks();
        constraintClaims = Claims(blocks.Count, pool);
        scatterClaims = Claims(workerCount, pool);
    }
    ~StagedSolve() {
        BufferPool& pool = solver.Pool();
        constraintClaims.Dispose(pool);
        scatterClaims.Dispose(pool);
        blocks.Dispose(pool);
        pool.Return(batches);
        if (solver.FallbackExists()) FallbackBatch::DisposeResults(pool, results);
    }
    StagedSolve(const StagedSolve&) = delete;
    StagedSolve& operator=(const StagedSolve&) = delete;

    // Every worker runs through the same stages.
    void Work(int workerIndex) {
        int stage = 0;
        constraintClaims.RunBlocks({0, blocks.Count}, 0, workerIndex, workerCount, [&](int i) {
            const WorkBlock& block = blocks[i];
            if (block.Results == nullptr) {
                block.Loops->Prestep(*block.Constraints, bodies, dt, block.StartBundle, block.End);
            } else {
                block.Loops->JacobiPrestep(*block.Constraints, bodies, solver.ActiveSet().Fallback, dt,
                                           block.StartBundle, block.End);
            }
        });
        barrier.Wait(stage);
        for (int iteration = 0; iteration <= solver.iterationCount; ++iteration) {
            for (int batch = 0; batch < batches.Length(); ++batch) {
                constraintClaims.RunBlocks(batches[batch], iteration + 1, workerIndex, workerCount,
                                           [&](int i) { Solve(blocks[i], iteration == 0); });
                barrier.Wait(stage);
            }
            if (solver.FallbackExists()) {
                scatterClaims.RunBlocks({0, workerCount}, iteration, workerIndex, workerCount,
                                        [&](int i) { ScatterFallback(i); });
                barrier.Wait(stage);
            }
        }
    }

private:
    ConstraintBatch& FallbackConstraints() const { return solver.ActiveSet().Batches[solver.FallbackBatchThreshold()]; }

    // Cuts each batch into some blocks for each worker, which evens out who is late.
    void BuildWorkBlocks() {
        constexpr int blocksPerWorker = 4;
        BufferPool& pool = solver.Pool();
        blocks = QuickList<WorkBlock>(64, pool);
        for (int i = 0; i < batches.Length(); ++i) {
            ConstraintBatch& batch = solver.ActiveSet().Batches[i];
            int bundleCount = 0;
            for (const TypeBatch& typeBatch : batch.TypeBatches) bundleCount += typeBatch.BundleCount();
            const int bundlesPerBlock =
                (bundleCount / (workerCount * blocksPerWorker) / MaximumBundlesAtOnce + 1) * MaximumBundlesAtOnce;

            batches[i].Start = blocks.Count;
            for (int k = 0; k < batch.TypeBatches.Count; ++k) {
                TypeBatch& typeBatch = batch.TypeBatches[k];
                for (int start = 0; start < typeBatch.BundleCount(); start += bundlesPerBlock) {
                    blocks.Add({&typeBatch, &solver.GetTypeProcessor(typeBatch.TypeId).Loops(typeBatch),
                                i == solver.FallbackBatchThreshold() ? &results[k] : nullptr, start,
                                std::min(start + bundlesPerBlock, typeBatch.BundleCount())},
                               pool);
                }
            }
            batches[i].End = blocks.Count;
        }
    }

    void Solve(const WorkBlock& block, bool warmStart) const {
        const auto& [constraints, loops, blockResults, start, end] = block;
        if (blockResults == nullptr && warmStart) {
            loops->WarmStart(*constraints, bodies, start, end);
        } else if (blockResults == nullptr) {
            loops->SolveIteration(*constraints, bodies, start, end);
        } else if (warmStart) {
            loops->JacobiWarmStart(*constraints, bodies, *blockResults, start, end);
        } else {
            loops->JacobiSolveIteration(*constraints, bodies, *blockResults, start, end);
        }
    }
    void ScatterFallback(int share) const {
        const FallbackBatch& fallback = solver.ActiveSet().Fallback;
        fallback.ScatterVelocities(solver.GetBodies(), solver, results, fallback.BodyCount() * share / workerCount,
                                   fallback.BodyCount() * (share + 1) / workerCount);
    }

    Solver& solver;
    const SolverBodies bodies;
    const float dt;
    const int workerCount;
    Barrier barrier;
    QuickList<WorkBlock> blocks;
    Buffer<BlockRange> batches;  // the blocks of each batch
    Buffer<FallbackTypeBatchResults> results;
    Claims constraintClaims, scatterClaims;
};

}  // namespace

SolverBodies Solver::ActiveBodies() const {
    const BodySet& set = bodies.ActiveSet();
    return {set.Poses.Memory, bodies.Inertias.Memory, set.Velocities.Memory};
}

void Solver::Solve(float dt, IThreadDispatcher* threadDispatcher) {
    const bool useWorkers = threadDispatcher != nullptr && threadDispatcher->ThreadCount() > 1 &&
                            ActiveSet().BundleCount() >= minimumBundlesPerWorker * threadDispatcher->ThreadCount();
    if (!useWorkers && !FallbackExists()) {
        SolveBatchByBatch(dt);
        return;
    }
    StagedSolve solve(*this, ActiveBodies(), dt, useWorkers ? threadDispatcher->ThreadCount() : 1);
    if (useWorkers) {
        threadDispatcher->DispatchWorkers([&](int workerIndex) { solve.Work(workerIndex); });
    } else {
        solve.Work(0);
    }
}

// The same stages without workers and without a fallback batch, and so with nothing to prepare.
void Solver::SolveBatchByBatch(float dt) {
    const SolverBodies active = ActiveBodies();
    const auto forEachTypeBatch = [&](const auto& run) {
        for (ConstraintBatch& batch : ActiveSet().Batches) {
            for (TypeBatch& typeBatch : batch.TypeBatches) {
                run(GetTypeProcessor(typeBatch.TypeId).Loops(typeBatch), typeBatch, typeBatch.BundleCount());
            }
        }
    };
    forEachTypeBatch([&](const SolveLoops& loops, TypeBatch& typeBatch, int bundles) {
        loops.Prestep(typeBatch, active, dt, 0, bundles);
    });
    forEachTypeBatch([&](const SolveLoops& loops, TypeBatch& typeBatch, int bundles) {
        loops.WarmStart(typeBatch, active, 0, bundles);
    });
    bool changed = true;
    for (int iteration = 0; iteration < iterationCount && changed; ++iteration) {
        changed = false;
        forEachTypeBatch([&](const SolveLoops& loops, TypeBatch& typeBatch, int bundles) {
            changed |= loops.SolveIteration(typeBatch, active, 0, bundles);
        });
    }
}

void Solver::IncrementallyUpdateContactData(float dt) {
    const SolverBodies active = ActiveBodies();
    for (ConstraintBatch& batch : ActiveSet().Batches) {
        for (TypeBatch& typeBatch : batch.TypeBatches) {
            GetTypeProcessor(typeBatch.TypeId)
                .Loops(typeBatch)
                .IncrementallyUpdateContactData(typeBatch, active, dt, 0, typeBatch.BundleCount());
        }
    }
}

}  // namespace TorvekPhysics
