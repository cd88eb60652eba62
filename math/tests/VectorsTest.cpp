#include <gtest/gtest.h>

#include <limits>

#include "math/Quaternion.h"

namespace {

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();

TEST(Lanes, MinimumAndMaximumPassOverWhatIsNotANumber) {
    const float4 x{1, notANumber, 3, notANumber};
    const float4 y{2, 5, notANumber, notANumber};
    for (const float4 result : {Min(x, y) + float4{1, 0, 0, 0}, Max(x, y)}) {
        EXPECT_EQ(result[0], 2);
        EXPECT_EQ(result[1], 5);
        EXPECT_EQ(result[2], 3);
        EXPECT_TRUE(std::isnan(result[3]));
    }
}

TEST(Quaternion, EulerTurnsApplyZThenXThenY) {
    const float3 turned = Rotate(EulerDegrees({90, 90, 0}), {0, 1, 0});
    EXPECT_NEAR(turned.x, 1, 1e-6f);
    EXPECT_NEAR(turned.y, 0, 1e-6f);
    EXPECT_NEAR(turned.z, 0, 1e-6f);
}

}  // namespace
