// What it costs to turn a body's inertia into the world and push it there, one body at a time, in four lanes and in
// eight. Compare figures of one run only.
#include <benchmark/benchmark.h>

#include <vector>

#include "physics/math/Symmetric3x3Wide.h"

namespace TorvekUtilities {
namespace {

// Times one small calculation on 1024 bodies: turn the inverse inertia into the world and add the
// angular velocity that comes from an impulse at an offset. One form of Push takes a single body,
// the other a bundle with a body in each lane, and all start from the same values. Each benchmark
// reports the same number of bodies, so their rates can be compared. The count must stay divisible
// by 8, or the bundles would hold fewer bodies than are reported.
constexpr int bodyCount = 1024;  // they fit into the nearest cache

struct NarrowBody {
    quaternion Orientation{0.5f, 0.5f, 0.5f, 0.5f};
    Symmetric3x3 InverseInertia{.XX = 1, .YY = 2, .ZZ = 3};
    float3 Offset{1, 2, 3}, Impulse{0.1f, 0.2f, 0.3f}, AngularVelocity{};
};
void Push(NarrowBody& body) {
    const Matrix3x3 orientation = Matrix3x3::CreateFromQuaternion(body.Orientation);
    const Symmetric3x3 inertia = RotationSandwich(orientation, body.InverseInertia);
    const float3 direction = Normalize(Cross(body.Offset, body.Impulse));
    // Only the velocity is written, so the inputs and the amount of work stay the same in each
    // iteration.
    body.AngularVelocity += Transform(direction, inertia);
}

template <class Float>
struct Bodies {
    QuaternionOf<Float> Orientation = Broadcast<Float>(quaternion{0.5f, 0.5f, 0.5f, 0.5f});
    // The lower triangle, row by row: the diagonal of 1, 2 and 3 is in the first, third and sixth
    // places, as in NarrowBody.
    Symmetric3x3Of<Float> InverseInertia{Splat<Float>(1.0f), Float{}, Splat<Float>(2.0f), Float{}, Float{},
                                         Splat<Float>(3.0f)};
    Vector3Of<Float> Offset = Broadcast<Float>(float3{1, 2, 3}), Impulse = Broadcast<Float>(float3{0.1f, 0.2f, 0.3f});
    Vector3Of<Float> AngularVelocity{};
};
// Must be inlined, so that the code for eight lanes is compiled with the AVX2 target of PushAll,
// its caller.
template <class Float>
[[gnu::always_inline]] inline void Push(Bodies<Float>& bodies) {
    const auto orientation = Matrix3x3Of<Float>::CreateFromQuaternion(bodies.Orientation);
    const auto inertia = Symmetric3x3Of<Float>::CompleteMatrixSandwichTranspose(
        orientation, Multiply(bodies.InverseInertia, orientation));
    const Vector3Of<Float> direction = Normalize(Cross(bodies.Offset, bodies.Impulse));
    bodies.AngularVelocity += Transform(direction, inertia);
}

void OneByOne(benchmark::State& state) {
    std::vector<NarrowBody> bodies(bodyCount);
    for (auto _ : state) {
        for (NarrowBody& body : bodies) Push(body);
        // Makes the compiler treat the results as read, so that it can't drop the loop.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * bodyCount);
}
void FourLanes(benchmark::State& state) {
    std::vector<Bodies<float4>> bodies(bodyCount / 4);
    for (auto _ : state) {
        for (Bodies<float4>& bundle : bodies) Push(bundle);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * bodyCount);
}
#if defined(__x86_64__)
// Only this function is built for AVX2, so the program still starts on processors without it. It
// may be called only after the check in EightLanes.
[[gnu::target("avx2")]] void PushAll(std::vector<Bodies<float8>>& bodies) {
    for (Bodies<float8>& bundle : bodies) Push(bundle);
}
void EightLanes(benchmark::State& state) {
    if (!__builtin_cpu_supports("avx2")) return state.SkipWithError("This processor has no AVX2.");
    std::vector<Bodies<float8>> bodies(bodyCount / 8);
    for (auto _ : state) {
        PushAll(bodies);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * bodyCount);
}
BENCHMARK(EightLanes);
#endif
BENCHMARK(FourLanes);
BENCHMARK(OneByOne);

}  // namespace
}  // namespace TorvekUtilities
