// How fast the physics engine's trees are. Compare figures of one run only.
#include <benchmark/benchmark.h>

#include <chrono>
#include <random>

#include "physics/core/RayBatcher.h"
#include "physics/core/TreeRefinement.h"

namespace TorvekPhysics::Trees {
namespace {

// Boxes as they lie in a heap, each turned a little and so with a box somewhat larger than itself.
struct Heap {
    BufferPool pool;
    // The tree takes its memory from the pool, so the pool must be declared before it.
    Tree tree{pool, 1};
    // A fixed seed gives the same heap in each run.
    std::mt19937 random{1};

    explicit Heap(int count) {
        std::uniform_real_distribution<float> jitter(-0.05f, 0.05f), size(0.5f, 0.65f);
        // A layer is at most 16 boxes wide, so larger heaps grow in height only: 5000 boxes make
        // 20 layers, and 50,000 make 196.
        const int width = std::min(16, static_cast<int>(std::cbrt(static_cast<float>(count))));
        for (int i = 0; i < count; ++i) {
            // x runs fastest, then z, then the layer: box 300 is at x 12, z 2 in layer 1.
            const float3 centre{static_cast<float>(i % width) * 1.1f + jitter(random),
                                static_cast<float>(i / (width * width)) + jitter(random),
                                static_cast<float>(i / width % width) * 1.1f + jitter(random)};
            // These are half widths, so a box is 1 to 1.3 wide while the places are 1.1 apart
            // sideways and 1 in height. Neighbours therefore often overlap, which gives the
            // queries pairs to find.
            const float3 extent{size(random), size(random), size(random)};
            tree.Add({centre - extent, centre + extent}, pool);
        }
        // Adding leaf by leaf leaves a tree shaped by the order of the boxes. These rounds refine
        // it before anything is measured.
        for (int frame = 0; frame < 60; ++frame) {
            tree.RefitAndRefine(pool, frame);
        }
    }
    // In a step of the engine, too, the workers have just moved the boxes when the tree is refitted.
    void Move(Pendra::Physics::GolfThreadDispatcher& dispatcher) {
        // Drawn once on the calling thread, since workers can't share the generator without a
        // race. Each worker seeds one of its own with this number plus its index.
        const unsigned frame = random();
        dispatcher.DispatchWorkers([&](int workerIndex) {
            const int count = dispatcher.ThreadCount();
            std::minstd_rand shift(frame + static_cast<unsigned>(workerIndex));
            // The remainder is 0 to 1000, so a step lies between -0.005 and 0.005.
            const auto step = [&] { return static_cast<float>(shift() % 1001) * 1e-5f - 0.005f; };
            // Each range ends where the next begins, so no leaf is left out or written by two
            // workers: 5000 leaves and 3 workers give 0 to 1666, 1666 to 3333 and 3333 to 5000.
            for (int i = tree.LeafCount() * workerIndex / count; i < tree.LeafCount() * (workerIndex + 1) / count;
                 ++i) {
                NodeChild& slot = tree.LeafSlot(i);
                const float3 offset{step(), step(), step()};
                // Both corners move by the same offset, so a box keeps its size. The boxes further
                // up the tree don't fit again until it is refitted.
                slot.Min += offset;
                slot.Max += offset;
            }
        });
    }
};

struct PairCounter {
    // Grows over all iterations, so the benchmarks divide it by their number to get the pairs of
    // one query.
    long count = 0;
    void Handle(int, int) { ++count; }
};

void SelfOverlaps(benchmark::State& state) {
    Heap heap(static_cast<int>(state.range(0)));
    PairCounter counter;
    for (auto _ : state) {
        heap.tree.GetSelfOverlaps(heap.pool, counter);
    }
    state.counters["pairs"] = static_cast<double>(counter.count) / static_cast<double>(state.iterations());
    // The inverted rate is the time for each pair: 20,000 pairs in a millisecond would show as 50
    // nanoseconds.
    state.counters["perPair"] = benchmark::Counter(static_cast<double>(counter.count),
                                                   benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(SelfOverlaps)->Arg(5000)->Arg(50000)->Arg(100000)->Unit(benchmark::kMicrosecond);

void OverlapsWithStatics(benchmark::State& state) {
    Heap heap(5000);
    Tree statics(heap.pool, 8);
    // A floor and four walls enclose the heap. The lowest boxes reach down to -0.45 or further and
    // so overlap the floor, whose top is at -0.4. The far walls begin at 17, where only some boxes
    // reach, as the outermost end between 16.95 and 17.2.
    statics.Add({{-100, -2, -100}, {100, -0.4f, 100}}, heap.pool);
    statics.Add({{-2, -2, -2}, {-0.4f, 50, 20}}, heap.pool);
    statics.Add({{-2, -2, -2}, {20, 50, -0.4f}}, heap.pool);
    statics.Add({{-2, -2, 17}, {20, 50, 20}}, heap.pool);
    statics.Add({{17, -2, -2}, {20, 50, 20}}, heap.pool);
    PairCounter counter;
    for (auto _ : state) {
        heap.tree.GetOverlaps(statics, counter);
    }
    state.counters["pairs"] = static_cast<double>(counter.count) / static_cast<double>(state.iterations());
}
BENCHMARK(OverlapsWithStatics)->Unit(benchmark::kMicrosecond);

// The first argument is the number of leaves, the second that of the workers; 0 is the caller alone.
void RefitAndRefine(benchmark::State& state) {
    Heap heap(static_cast<int>(state.range(0)));
    const int workers = static_cast<int>(state.range(1));
    // At least one thread is needed even when the caller refits alone, because Move runs on the
    // dispatcher as well.
    Pendra::Physics::GolfThreadDispatcher dispatcher(std::max(1, workers));
    RefitAndRefineMultithreadedContext context;
    int frame = 0;
    for (auto _ : state) {
        heap.Move(dispatcher);
        const auto start = std::chrono::steady_clock::now();
        // 0 takes the path without a dispatcher, while 1 goes through the multithreaded context
        // with one worker. The difference between the two is what the context itself costs.
        if (workers == 0) {
            heap.tree.RefitAndRefine(heap.pool, ++frame);
        } else {
            context.RefitAndRefine(heap.tree, heap.pool, dispatcher, ++frame);
        }
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
// With manual time the library counts what SetIterationTime is given and not its own clock, which
// would include the moving of the boxes.
BENCHMARK(RefitAndRefine)
    ->ArgsProduct({{5000, 50000, 100000}, {0, 1, 2, 3, 4, 8}})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

// Single rays arrive at TestLeaf one at a time, batches at RayTest with several rays for a leaf.
// Both count pairs of a ray and a leaf, so the hits of the two benchmarks can be compared. Neither
// shortens a ray, so a hit doesn't spare the leaves behind it.
struct RayCounter {
    long count = 0;
    void TestLeaf(int, const RayData&, float&) { ++count; }
    void RayTest(int, const RaySource& rays) { count += rays.RayCount(); }
};

// 2048 rays that fan out from one place, as a shot's preview casts them.
template <class CastAll>
void CastFan(benchmark::State& state, CastAll castAll) {
    Heap heap(static_cast<int>(state.range(0)));
    std::uniform_real_distribution<float> spread(-0.3f, 0.3f);
    std::vector<float3> directions(2048);
    for (float3& direction : directions) {
        // The rays start under the heap and rise by 1 for each unit of t, so with a limit of 60
        // they end at a height of 58. That is above the 20 layers of 5000 boxes, but well inside
        // the 391 layers of 100,000.
        direction = {spread(heap.random), 1, spread(heap.random)};
    }
    RayCounter counter;
    for (auto _ : state) {
        castAll(heap, directions, counter);
    }
    state.counters["hits"] = static_cast<double>(counter.count) / static_cast<double>(state.iterations());
}

void SingleRays(benchmark::State& state) {
    CastFan(state, [](Heap& heap, const std::vector<float3>& directions, RayCounter& counter) {
        for (const float3 direction : directions) {
            // Set anew for each ray, since it is passed on by reference and a handler may lower
            // it.
            float maximumT = 60;
            heap.tree.RayCast({8, -2, 8}, direction, maximumT, counter);
        }
    });
}
BENCHMARK(SingleRays)->Arg(5000)->Arg(100000)->Unit(benchmark::kMicrosecond);

void BatchedRays(benchmark::State& state) {
    CastFan(state, [](Heap& heap, const std::vector<float3>& directions, RayCounter& counter) {
        // Made within the timed call, so setting up the batcher is part of the cost.
        RayBatcher batcher(heap.pool, static_cast<int>(directions.size()), 32);
        for (const float3 direction : directions) {
            batcher.Add({8, -2, 8}, direction, 60, 0);
        }
        batcher.TestRays(heap.tree, counter);
    });
}
BENCHMARK(BatchedRays)->Arg(5000)->Arg(100000)->Unit(benchmark::kMicrosecond);

void BuildGround(benchmark::State& state) {
    BufferPool pool;
    const int side = static_cast<int>(state.range(0));
    Buffer<BoundingBox> boxes = pool.Take<BoundingBox>(2 * side * side);
    for (int i = 0; i < boxes.Length(); ++i) {
        // Two boxes in a row stand for the two triangles of one square and are equal: with a side
        // of 110, boxes 220 and 221 both lie at x 0, z 1.
        const float x = static_cast<float>(i / 2 % side), z = static_cast<float>(i / 2 / side);
        const float height = std::sin(x * 0.1f) + std::cos(z * 0.13f);
        boxes[i] = {{x, height, z}, {x + 1, height + 0.1f, z + 1}};
    }
    for (auto _ : state) {
        Tree tree(pool, boxes.Length());
        tree.SweepBuild(pool, boxes);
        // Gives the memory back to the pool for the next iteration to use; otherwise the pool
        // would grow with each one.
        tree.Dispose(pool);
    }
}
BENCHMARK(BuildGround)->Arg(110)->Unit(benchmark::kMillisecond);

// A ball's box on a ground of triangles.
void BoxOnGround(benchmark::State& state) {
    BufferPool pool;
    const int side = 110;
    Buffer<BoundingBox> boxes = pool.Take<BoundingBox>(2 * side * side);
    for (int i = 0; i < boxes.Length(); ++i) {
        const float x = static_cast<float>(i / 2 % side), z = static_cast<float>(i / 2 / side);
        boxes[i] = {{x, 0, z}, {x + 1, 0.1f, z + 1}};
    }
    Tree tree(pool, boxes.Length());
    tree.SweepBuild(pool, boxes);
    struct {
        int count = 0;
        // The count is above zero once it is raised, so the answer is true for each box.
        bool LoopBody(int) { return ++count != 0; }
    } counter;
    float x = 3;
    for (auto _ : state) {
        // The box wanders along one row of squares, so the queries don't repeat a single path
        // through the tree. It mostly lies within one square and meets two boxes, but four where
        // it crosses an edge, as from 3.99 to 4.09.
        x = x > 100 ? 3 : x + 0.11f;
        tree.GetOverlaps({x, -0.1f, 50.3f}, {x + 0.1f, 0.1f, 50.4f}, counter);
    }
    benchmark::DoNotOptimize(counter.count);
}
BENCHMARK(BoxOnGround);

}  // namespace
}  // namespace TorvekPhysics::Trees
