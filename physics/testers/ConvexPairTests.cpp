#include "physics/testers/ConvexPairTestsOf.h"

namespace TorvekPhysics::CollisionDetection {

const ConvexPairTests& GetConvexPairTestsInFourLanes() {
    return ConvexPairTestsOf<float4>;
}

}  // namespace TorvekPhysics::CollisionDetection
