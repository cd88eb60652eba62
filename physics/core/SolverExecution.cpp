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

// What must be done before anybody goes on: the blocks of a batch in any order, or those of some small batches one
// after the other.
struct Stage {
    int StartBlock, EndBlock;
    bool InOrder;
};

// Shares out one stage after the other among the workers. Each has pieces of its own in every stage, so that it meets
// the same bodies again in each iteration, and then helps out with those of the others. What counts is that all pieces
// are done, not that all workers have come: one that the system has put aside holds nobody up, and catches up later.
class SharedWork {
public:
    SharedWork(int workerCount, BufferPool& pool) : workerCount(workerCount), shares(pool.Take<Share>(workerCount)) {
        shares.Clear(0, workerCount);
    }
    void Dispose(BufferPool& pool) { pool.Return(shares); }

    int PieceCount() const { return workerCount * piecesPerWorker; }

    // Calls run(piece) for what nobody has taken yet, and returns when all pieces are done. Stages count from 0.
    template <class Run>
    void RunStage(int stage, int workerIndex, const Run& run) {
        const int piecesSoFar = (stage + 1) * PieceCount();
        for (int i = 0; i < workerCount && finishedPieces.load(std::memory_order_acquire) < piecesSoFar; ++i) {
            const int owner = (workerIndex + i) % workerCount;
            int ranPieces = 0;
            for (int piece = 0; TakePiece(shares[owner], stage, piece); ++ranPieces) {
                run(owner * piecesPerWorker + piece);
            }
            if (ranPieces > 0 &&
                finishedPieces.fetch_add(ranPieces, std::memory_order_acq_rel) + ranPieces == piecesSoFar) {
                finishedPieces.notify_all();
            }
        }
        for (int finished; (finished = finishedPieces.load(std::memory_order_acquire)) < piecesSoFar;) {
            WaitWhile(finishedPieces, finished);
        }
    }

private:
    // More than one, which evens out who is late.
    static constexpr int piecesPerWorker = 4;

    // On a cache line of its own, since nearly always only its owner takes from it.
    struct alignas(64) Share {
        std::int32_t takenPieces;  // of all stages so far
    };

    static bool TakePiece(Share& share, int stage, int& piece) {
        const std::atomic_ref taken(share.takenPieces);
        std::int32_t next = taken.load(std::memory_order_relaxed);
        do {
            piece = next - stage * piecesPerWorker;
            if (piece >= piecesPerWorker) return false;
        } while (!taken.compare_exchange_weak(next, next + 1, std::memory_order_relaxed));
        return true;
    }

    const int workerCount;
    Buffer<Share> shares;
    alignas(64) std::atomic<std::int32_t> finishedPieces = 0;  // of all stages so far
};

// Everything that the workers of one solve share.
class StagedSolve {
public:
    StagedSolve(Solver& solver, const SolverBodies& bodies, float dt, int workerCount)
        : solver(solver), bodies(bodies), dt(dt), work(workerCount, solver.Pool()) {
        if (solver.FallbackExists()) {
            results = FallbackBatch::AllocateResults(solver, solver.Pool(), FallbackConstraints());
        }
        BuildStages();
    }
    ~StagedSolve() {
        BufferPool& pool = solver.Pool();
        work.Dispose(pool);
        blocks.Dispose(pool);
        stages.Dispose(pool);
        if (solver.FallbackExists()) FallbackBatch::DisposeResults(pool, results);
    }
    StagedSolve(const StagedSolve&) = delete;
    StagedSolve& operator=(const StagedSolve&) = delete;

    // Every worker runs through the same stages.
    void Work(int workerIndex) {
        int stageCount = 0;
        for (int iteration = 0; iteration <= solver.iterationCount; ++iteration) {
            for (const Stage& stage : stages) {
                work.RunStage(stageCount++, workerIndex, [&](int piece) { RunPiece(stage, piece, iteration == 0); });
            }
            if (solver.FallbackExists()) {
                work.RunStage(stageCount++, workerIndex, [&](int piece) { ScatterFallback(piece); });
            }
        }
    }

private:
    ConstraintBatch& FallbackConstraints() const { return solver.ActiveSet().Batches[solver.FallbackBatchThreshold()]; }

    void BuildStages() {
        // Less than this is done sooner by one worker than shared out.
        constexpr int fewBundles = 32;
        BufferPool& pool = solver.Pool();
        blocks = QuickList<WorkBlock>(64, pool);
        stages = QuickList<Stage>(16, pool);
        for (int i = 0; i < solver.ActiveSet().Batches.Count; ++i) {
            const ConstraintBatch& batch = solver.ActiveSet().Batches[i];
            int bundleCount = 0;
            for (const TypeBatch& typeBatch : batch.TypeBatches) bundleCount += typeBatch.BundleCount();

            const bool inOrder = bundleCount < fewBundles;
            if (!inOrder || stages.Count == 0 || !stages[stages.Count - 1].InOrder) {
                stages.Add({blocks.Count, blocks.Count, inOrder}, pool);
            }
            AddBlocks(batch, i == solver.FallbackBatchThreshold(),
                      inOrder ? fewBundles
                              : (bundleCount / work.PieceCount() / MaximumBundlesAtOnce + 1) * MaximumBundlesAtOnce);
            stages[stages.Count - 1].EndBlock = blocks.Count;
        }
    }
    void AddBlocks(const ConstraintBatch& batch, bool isFallback, int bundlesPerBlock) {
        for (int k = 0; k < batch.TypeBatches.Count; ++k) {
            TypeBatch& typeBatch = batch.TypeBatches[k];
            const SolveLoops& loops = solver.GetTypeProcessor(typeBatch.TypeId).Loops(typeBatch);
            for (int start = 0; start < typeBatch.BundleCount(); start += bundlesPerBlock) {
                const int end = std::min(start + bundlesPerBlock, typeBatch.BundleCount());
                blocks.Add({&typeBatch, &loops, isFallback ? &results[k] : nullptr, start, end}, solver.Pool());
            }
        }
    }

    void RunPiece(const Stage& stage, int piece, bool isFirst) const {
        const int count = stage.EndBlock - stage.StartBlock, pieces = stage.InOrder ? 1 : work.PieceCount();
        if (piece >= pieces) return;
        for (int i = count * piece / pieces; i < count * (piece + 1) / pieces; ++i) {
            const WorkBlock& block = blocks[stage.StartBlock + i];
            if (isFirst) {
                Start(block);
            } else {
                SolveIteration(block);
            }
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
    void ScatterFallback(int piece) const {
        const FallbackBatch& fallback = solver.ActiveSet().Fallback;
        fallback.ScatterVelocities(solver.GetBodies(), solver, results,
                                   fallback.BodyCount() * piece / work.PieceCount(),
                                   fallback.BodyCount() * (piece + 1) / work.PieceCount());
    }

    Solver& solver;
    const SolverBodies bodies;
    const float dt;
    SharedWork work;
    QuickList<WorkBlock> blocks;
    QuickList<Stage> stages;  // of one iteration
    Buffer<FallbackTypeBatchResults> results;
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
