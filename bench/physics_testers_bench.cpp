// What one pair of shapes costs to test, in each width of lanes. Compare figures of one run only.
#include <benchmark/benchmark.h>

#include <random>

#include "physics/collision/Box.h"
#include "physics/collision/Triangle.h"
#include "physics/testers/ConvexPairTests.h"

namespace TorvekPhysics::CollisionDetection {
namespace {

// Times the tests for pairs of convex shapes with four, eight and sixteen lanes. Each benchmark
// copies one pair 8192 times, and TestBatches gives the copies random places and turns and runs
// them through the chosen test, 32 at a time. That batch fills whole bundles in each width: eight
// of four lanes, four of eight or two of sixteen.
constexpr int batchSize = 32;

// A width is offered only up to the widest that the processor has. If that is eight lanes, widths
// is 2, and argument 2 marks the benchmark as skipped and returns null, on which the caller must
// stop.
const ConvexPairTests* TestsFor(benchmark::State& state) {
    const ConvexPairTests& widest = WidestPairTests();
    const ConvexPairTests* const byWidth[] = {&FourLanePairTests, &EightLanePairTests, &SixteenLanePairTests};
    const int widths = &widest == &SixteenLanePairTests ? 3 : &widest == &EightLanePairTests ? 2 : 1;
    if (state.range(0) < widths) return byWidth[state.range(0)];
    state.SkipWithError("this processor has no such lanes");
    return nullptr;
}

// Most pairs touch, each turned its own way.
template <class Pair>
void TestBatches(benchmark::State& state, std::vector<Pair> pairs, ConvexPairTest<Pair> ConvexPairTests::* test) {
    const ConvexPairTests* const tests = TestsFor(state);
    if (!tests) return;
    std::mt19937 random(1);
    std::uniform_real_distribution<float> unit(-1, 1);
    for (Pair& pair : pairs) {
        // The centres are 0.9 to 1.5 apart.
        pair.OffsetB = Normalize(float3{unit(random), unit(random), unit(random)}) * (1.2f + 0.3f * unit(random));
        // The fixed 1 keeps the length above zero, so it can be normalised, and limits the turn to
        // 120 degrees.
        pair.OrientationB = Normalize(quaternion{unit(random), unit(random), unit(random), 1});
        pair.SpeculativeMargin = 0.04f;
    }
    std::vector<ConvexPairResult> results(batchSize);
    std::size_t next = 0;
    for (auto _ : state) {
        (tests->*test)(&pairs[next], batchSize, results.data());
        benchmark::DoNotOptimize(results.data());
        // The number of pairs is a multiple of the batch, so a full batch is left at each start,
        // and after 256 batches it begins again.
        next = (next + batchSize) % pairs.size();
    }
    state.counters["perPair"] =
        benchmark::Counter(batchSize, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void BoxAgainstBox(benchmark::State& state) {
    const Box box(1, 1, 1);
    FliplessPair pair;
    pair.A = pair.B = &box;
    TestBatches(state, std::vector(256 * batchSize, pair), &ConvexPairTests::BoxBox);
}
// The arguments 0 to 2 are places in byWidth, not numbers of lanes.
BENCHMARK(BoxAgainstBox)->ArgName("width")->DenseRange(0, 2);

void SphereAgainstTriangle(benchmark::State& state) {
    const Triangle triangle{{-1, 0, -1}, {2, 0, -1}, {-1, 0, 2}};
    SphereIncludingPair pair;
    pair.A = Sphere{1};
    pair.B = &triangle;
    TestBatches(state, std::vector(256 * batchSize, pair), &ConvexPairTests::SphereTriangle);
}
BENCHMARK(SphereAgainstTriangle)->ArgName("width")->DenseRange(0, 2);

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection
