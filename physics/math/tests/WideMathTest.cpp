#include <gtest/gtest.h>

#include "physics/math/Symmetric4x4Wide.h"
#include "physics/math/Symmetric5x5Wide.h"
#include "physics/math/Symmetric6x6Wide.h"

using namespace TorvekUtilities;

namespace {

// Fused code would give 5.96e-8.
TEST(WideMath, ProductsAreRoundedBeforeTheyAreAdded) {
    const float k = 1.000244140625f;
    EXPECT_EQ(Dot(Broadcast(float3{k, -k, 0}), Broadcast(float3{k, k, 0}))[0], 0);
}

}  // namespace
