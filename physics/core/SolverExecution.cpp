// How the solver runs through its constraints in one step. Batches come one after the other, since their constraints
// share bodies; within a batch no two do, so its blocks run on any worker in any order with the same result.
#include <atomic>

#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"
#include "physics/core/ThreadDispatcher.h"
#include "physics/core/WaitWhile.h"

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

// Keeps stages apart. What counts is that all blocks of a stage are done, not that all workers have come: one that
// the system has put aside holds nobody up, and catches up later.
class Progress {
public:
    void Add(int blockCount) {
        if (blockCount == 0) return;
        finishedBlocks.fetch_add(blockCount, std::memory_order_acq_rel);
        finishedBlocks.notify_all();
    }
    // The blocks of all stages so far.
    bool HasReached(int blockCount) const { return finishedBlocks.load(std::memory_order_acquire) >= blockCount; }
    void WaitFor(int blockCount) const {
        for (int finished; (finished = finishedBlocks.load(std::memory_order_acquire)) < blockCount;) {
            WaitWhile(finishedBlocks, finished);
        }
    }

private:
    alignas(64) std::atomic<int> finishedBlocks = 0;
};

// Who takes which block: the claim word of a block counts how often it was run.
class Claims {
public:
    Claims() = default;
    Claims(int blockCount, BufferPool& pool) : words(pool.Take<std::int32_t>(blockCount)) {
        words.Clear(0, blockCount);
    }
    void Dispose(BufferPool& pool) { pool.Return(words); }

    // Runs every block of the range that nobody has taken in this round, counted from 0, and returns how many they
    // were. A worker starts with its own share, so that it meets the same bodies again in each round, and then helps
    // out from the far end of the others'.
    template <class Run>
    int RunBlocks(BlockRange range, int round, int workerIndex, int workerCount, const Run& run) const {
        const int count = range.End - range.Start;
        int ranBlocks = 0;
        const int ownStart = count * workerIndex / workerCount, ownEnd = count * (workerIndex + 1) / workerCount;
        const auto tryRun = [&](int block) {
            std::atomic_ref<std::int32_t> claim(words[range.Start + block]);
            std::int32_t expected = round;
            if (claim.load(std::memory_order_relaxed) == expected &&
                claim.compare_exchange_strong(expected, round + 1, std::memory_order_relaxed)) {
                run(range.Start + block);
                ++ranBlocks;
            }
        };
        for (int block = ownStart; block < ownEnd; ++block) tryRun(block);
        for (int block = ownStart - 1; block >= 0; --block) tryRun(block);
        for (int block = count - 1; block >= ownEnd; --block) tryRun(block);
        return ranBlocks;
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
        int blocksSoFar = 0;
        const auto runStage = [&](const Claims& claims, BlockRange range, int round, const auto& run) {
            blocksSoFar += range.End - range.Start;
            if (progress.HasReached(blocksSoFar)) return;
            progress.Add(claims.RunBlocks(range, round, workerIndex, workerCount, run));
            progress.WaitFor(blocksSoFar);
        };
        for (int iteration = 0; iteration <= solver.iterationCount; ++iteration) {
            for (const BlockRange& batch : batches) {
                runStage(constraintClaims, batch, iteration, [&](int i) {
                    if (iteration == 0) {
                        Start(blocks[i]);
                    } else {
                        SolveIteration(blocks[i]);
                    }
                });
            }
            if (solver.FallbackExists()) {
                runStage(scatterClaims, {0, workerCount}, iteration, [&](int i) { ScatterFallback(i); });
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

    // What is prepared does not depend on velocities, so it need not wait for the batches before.
    void Start(const WorkBlock& block) const {
        const auto& [constraints, loops, blockResults, start, end] = block;
        if (blockResults == nullptr) {
            loops->Prestep(*constraints, bodies, dt, start, end);
            loops->WarmStart(*constraints, bodies, start, end);
        } else {
            loops->JacobiPrestep(*constraints, bodies, solver.ActiveSet().Fallback, dt, start, end);
            loops->JacobiWarmStart(*constraints, bodies, *blockResults, start, end);
        }
    }
    void SolveIteration(const WorkBlock& block) const {
        const auto& [constraints, loops, blockResults, start, end] = block;
        if (blockResults == nullptr) {
            loops->SolveIteration(*constraints, bodies, start, end);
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
    Progress progress;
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
