/*
 * Compares the portable functions with the standard library, checks special values and huge
 * angles, and folds the bits of many results into one number. One table of functions and ranges
 * feeds both the comparison and that number, so a changed row, range or order there also changes
 * what the last test expects. The random generators have fixed seeds, which makes a failure
 * repeatable.
 */
#include "math/PortableMath.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstdint>
#include <random>

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();

float DampingIn60thOfASecond(double kept) {
    return Pow(kept, 1 / 60.0f);
}
double LibraryDampingIn60thOfASecond(double kept) {
    return std::pow(kept, static_cast<double>(1 / 60.0f));
}

struct Function {
    const char* name;
    float (*ours)(double);
    double (*library)(double);
    double from, to;
};
// For e to the power, 88 is near the top: e^88 is about 1.7e38, while e^89 would exceed the
// largest float, 3.4e38.
const Function functions[]{
    {"sine", Sin, std::sin, -8, 8},
    {"cosine", Cos, std::cos, -8, 8},
    {"tangent", Tan, std::tan, -8, 8},
    {"sine of many turns", Sin, std::sin, -1e6, 1e6},
    {"cosine of many turns", Cos, std::cos, -1e6, 1e6},
    {"arc cosine", Acos, std::acos, -1, 1},
    {"arc cosine of small angles", Acos, std::acos, 0.9999, 1},
    {"damping", DampingIn60thOfASecond, LibraryDampingIn60thOfASecond, 0, 1},
    {"e to the power", [](double x) { return Pow(std::numbers::e, x); }, std::exp, -100, 88},
};

TEST(PortableMath, IsAsNearAsAFloatCanTell) {
    constexpr int count = 100000;
    std::mt19937 random(1);
    for (const auto& [name, ours, library, from, to] : functions) {
        int differing = 0;
        for (int i = 0; i < count; ++i) {
            // The share lies in [0, 1). Rounding x to float before the calls gives both functions
            // the same input.
            const auto x = static_cast<float>(from + (to - from) * (random() * 0x1p-32));
            const float result = ours(x), expected = static_cast<float>(library(x));
            if (result != expected) {
                ++differing;
                // One step from the expected value towards the result must land on it, so only a
                // neighbouring float is let through. Up to 5 such misses in 100000 are accepted.
                ASSERT_EQ(result, std::nextafter(expected, result)) << name << " " << x;
            }
        }
        EXPECT_LE(differing, 5) << name;
    }
}

TEST(PortableMath, HoldsAtTheEndsOfItsRanges) {
    // Since 0 == -0, the sign of a zero is copied onto 1 to be tested. 3.14159274f lies slightly
    // above half a turn, which is why its sine is negative and not 0.
    const struct {
        const char* what;
        float result, expected;
    } cases[]{
        {"sine of 0", Sin(0), 0},
        {"sine of -0", std::copysign(1.0f, Sin(-0.0)), -1},
        {"sine of half a turn", Sin(3.14159274f), -8.74227766e-8f},
        {"cosine of 0", Cos(0), 1},
        {"cosine of half a turn", Cos(3.14159274f), -1},
        {"tangent of -0", std::copysign(1.0f, Tan(-0.0)), -1},
        {"arc cosine of 1", Acos(1), 0},
        {"arc cosine of 0", Acos(0), 1.57079637f},
        {"arc cosine of -1", Acos(-1), 3.14159274f},
        {"0 to the power 0", Pow(0, 0), 1},
        {"0 to a power", Pow(0, 0.01f), 0},
        {"1 to a power", Pow(1, 0.01f), 1},
        {"any to the power 0", Pow(0.3f, 0), 1},
        {"a root", Pow(0.25, 0.5), 0.5f},
        {"the smallest float", Pow(2, -149), 0x1p-149f},
        {"nothing left", Pow(0.5, infinity), 0},
        {"no float is as high", Pow(2, 128), infinity},
    };
    for (const auto& [what, result, expected] : cases) {
        EXPECT_EQ(result, expected) << what;
    }
    for (const float result : {Sin(infinity), Cos(-infinity), Tan(notANumber), Acos(1.0000001f), Acos(notANumber),
                               Pow(-1, 0.5), Pow(notANumber, 1), Pow(0.5, notANumber)}) {
        EXPECT_TRUE(std::isnan(result));
    }
}

// Floats lie far apart there, but a ball may not fly off because somebody asked for a mad angle.
TEST(PortableMath, HoldsAnglesBeyondAMillion) {
    // Neighbouring floats are 64 apart here, over ten turns, but 1e9 is itself a float, so both
    // sides take the same angle.
    EXPECT_NEAR(Sin(1e9f), std::sin(1e9), 1e-6);
    EXPECT_NEAR(Cos(-1e9f), std::cos(1e9), 1e-6);
    // Only checks that the two results lie on the unit circle, not at which angle.
    EXPECT_NEAR(std::hypot(Sin(3e38f), Cos(3e38f)), 1, 1e-6);
}

// The number comes from one build, and every other must arrive at it.
TEST(PortableMath, HasTheSameBitsInEveryBuild) {
    std::mt19937 random(2);
    std::uint64_t bits = 0;
    // Multiplying before adding makes the order of the results count as well as their values. The
    // unsigned product wraps, which is well defined.
    const auto add = [&](double result) { bits = bits * 0x100000001b3 + std::bit_cast<std::uint64_t>(result); };
    for (int i = 0; i < 10000; ++i) {
        const double share = random() * 0x1p-32;
        const auto [sine, cosine] = SinCos(100 * share);
        add(sine), add(cosine), add(Log2(share));
        for (const Function& function : functions) {
            add(function.ours(function.from + (function.to - function.from) * share));
        }
    }
    EXPECT_EQ(bits, 4997751263581739771u);
}

}  // namespace
