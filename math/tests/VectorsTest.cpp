/*
 * Pins down what lane-wise Min and Max do with values that are not numbers and with zeros of
 * opposite sign, and in which order Euler angles turn a vector.
 */
#include <gtest/gtest.h>

#include <limits>

#include "math/Quaternion.h"

namespace {

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();

TEST(Lanes, MinimumAndMaximumPassOverWhatIsNotANumber) {
    const float4 x{1, notANumber, 3, notANumber};
    const float4 y{2, 5, notANumber, notANumber};
    // Adding 1 to the first lane lifts the minimum 1 to the maximum 2, so the same expectations
    // serve both.
    for (const float4 result : {Min(x, y) + float4{1, 0, 0, 0}, Max(x, y)}) {
        EXPECT_EQ(result[0], 2);
        EXPECT_EQ(result[1], 5);
        EXPECT_EQ(result[2], 3);
        EXPECT_TRUE(std::isnan(result[3]));
    }
}

// A tie between the zeros must fall the same way on every processor.
template <class Float>
void ExpectTheSecondOfEqualOperands() {
    const Float plus = Splat<Float>(0.0f), minus = Splat<Float>(-0.0f);
    for (int lane = 0; lane < LaneCount<Float>; ++lane) {
        // -0 == 0 holds, so only the sign bit tells which operand was returned.
        EXPECT_FALSE(std::signbit(Min(minus, plus)[lane]));
        EXPECT_FALSE(std::signbit(Max(minus, plus)[lane]));
        EXPECT_TRUE(std::signbit(Min(plus, minus)[lane]));
        EXPECT_TRUE(std::signbit(Max(plus, minus)[lane]));
    }
}
TEST(Lanes, MinimumAndMaximumOfEqualOperandsAreTheSecond) {
    ExpectTheSecondOfEqualOperands<float4>();
    ExpectTheSecondOfEqualOperands<float8>();
    ExpectTheSecondOfEqualOperands<float16>();
}

TEST(Quaternion, EulerTurnsApplyZThenXThenY) {
    // Turned about X first, up becomes forward, and about Y forward becomes right. In the other
    // order Y leaves up alone and X ends at forward, with x = 0.
    const float3 turned = Rotate(EulerDegrees({90, 90, 0}), {0, 1, 0});
    EXPECT_NEAR(turned.x, 1, 1e-6f);
    EXPECT_NEAR(turned.y, 0, 1e-6f);
    EXPECT_NEAR(turned.z, 0, 1e-6f);
}

}  // namespace
