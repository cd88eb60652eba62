// Built for processors with AVX-512: whoever takes a test from here asks the processor first.
#include "physics/testers/ConvexPairTestsOf.h"

namespace TorvekPhysics::CollisionDetection {

#if defined(__AVX512F__)
constinit const ConvexPairTests SixteenLanePairTests = MakeConvexPairTests<float16>();
#else
constinit const ConvexPairTests SixteenLanePairTests{};
#endif

}  // namespace TorvekPhysics::CollisionDetection
