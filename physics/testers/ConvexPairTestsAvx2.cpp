// Built for processors with AVX2: whoever takes a test from here asks the processor first.
#include "physics/testers/ConvexPairTestsOf.h"

namespace TorvekPhysics::CollisionDetection {

#if defined(__AVX2__)
constinit const ConvexPairTests EightLanePairTests = MakeConvexPairTests<float8>();
#else
constinit const ConvexPairTests EightLanePairTests{};
#endif

}  // namespace TorvekPhysics::CollisionDetection
