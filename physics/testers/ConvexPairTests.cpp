/*
 * Holds the four-lane tests and picks, when asked, the widest table that is both built in and
 * supported by the processor.
 */
#include "physics/testers/ConvexPairTestsOf.h"

namespace TorvekPhysics::CollisionDetection {

constinit const ConvexPairTests FourLanePairTests = MakeConvexPairTests<float4>();

const ConvexPairTests& WidestPairTests() {
#if defined(__x86_64__)
    // A table that wasn't built in is all null, so one member, BoxBox, answers for the whole
    // table.
    if (SixteenLanePairTests.BoxBox && __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512vl") &&
        __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512bw")) {
        return SixteenLanePairTests;
    }
    if (EightLanePairTests.BoxBox && __builtin_cpu_supports("avx2")) return EightLanePairTests;
#endif
    return FourLanePairTests;
}

}  // namespace TorvekPhysics::CollisionDetection
