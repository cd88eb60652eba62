#include "physics/testers/ConvexPairTestsOf.h"

namespace TorvekPhysics::CollisionDetection {

const ConvexPairTests* GetConvexPairTestsInEightLanes() {
#if defined(__AVX2__)
    return &ConvexPairTestsOf<float8>;
#else
    return nullptr;
#endif
}

}  // namespace TorvekPhysics::CollisionDetection
