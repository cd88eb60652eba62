// Sine, cosine, tangent, arc cosine and powers with the same bits on every machine: two mathematics libraries may
// differ in the last one, and two players' balls must not. They are computed in double precision, from operations that
// every processor rounds alike, to within 1e-12. So all but a few results in a million are the nearest float.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

template <class T>
struct SineAndCosine {
    T sine, cosine;
};

// An angle as a whole count of quarter turns and a rest of at most half a quarter either way.
template <class Double>
struct QuarterTurns {
    Double count;
    SineAndCosine<Double> ofRest;
};

// Of an angle, or of one in each lane, from minus a million to a million radians.
template <class Double>
[[gnu::always_inline]] inline QuarterTurns<Double> InQuarterTurns(Double radians) {
    constexpr double roundToWhole = 6755399441055744.0;  // 1.5 * 2^52: nothing behind the point is left beside it
    constexpr double quarterTurn = 1.5707963267341256, quarterTurnRest = 6.077100506506192e-11;
    const Double count = (radians * 0.6366197723675814 + roundToWhole) - roundToWhole;
    const Double r = (radians - count * quarterTurn) - count * quarterTurnRest;
    const Double r2 = r * r;
    const Double sine =
        r *
        (1 + r2 * (-1.0 / 6 +
                   r2 * (1.0 / 120 +
                         r2 * (-1.0 / 5040 + r2 * (1.0 / 362880 + r2 * (-1.0 / 39916800 + r2 * (1.0 / 6227020800)))))));
    const Double cosine =
        1 + r2 * (-0.5 + r2 * (1.0 / 24 + r2 * (-1.0 / 720 +
                                                r2 * (1.0 / 40320 + r2 * (-1.0 / 3628800 + r2 * (1.0 / 479001600))))));
    return {count, {sine, cosine}};
}

inline SineAndCosine<double> SinCos(double radians) {
    if (!(std::abs(radians) <= 1e6)) {
        radians = std::remainder(radians, 2 * std::numbers::pi);  // exact, and so the same in every library
        if (std::isnan(radians)) return {radians, radians};
    }
    const auto [count, ofRest] = InQuarterTurns(radians);
    const auto [sine, cosine] = ofRest;
    switch (static_cast<int>(count) & 3) {
        case 0:
            return {sine, cosine};
        case 1:
            return {cosine, -sine};
        case 2:
            return {-sine, -cosine};
        default:
            return {-cosine, sine};
    }
}

inline float Sin(double radians) {
    return static_cast<float>(SinCos(radians).sine);
}
inline float Cos(double radians) {
    return static_cast<float>(SinCos(radians).cosine);
}
inline float Tan(double radians) {
    const auto [sine, cosine] = SinCos(radians);
    return static_cast<float>(sine / cosine);
}

// 1 + z/3 + z^2/5 + ... for z from -0.04 to 0.04: artanh x is x times the sum for x^2, arctan x that for -x^2.
inline double ArcTangentSeries(double z) {
    double sum = 1, power = 1;
    for (int odd = 3; odd <= 17; odd += 2) {
        power *= z;
        sum += power / odd;
    }
    return sum;
}

// Not a number for a cosine beyond -1 or 1.
inline float Acos(double cosine) {
    // tan^2(a/2) = (1 - cos a) / (1 + cos a). That part is halved, by tan(b/2) = tan b / (1 + sqrt(1 + tan^2 b)), until
    // the series holds. For cosines below zero arccos(-x) = pi - arccos x.
    const double magnitude = std::abs(cosine);
    double tangent = std::sqrt((1 - magnitude) / (1 + magnitude)), parts = 2;
    for (; tangent > 0.2; parts *= 2) {
        tangent /= 1 + std::sqrt(1 + tangent * tangent);
    }
    const double angle = parts * tangent * ArcTangentSeries(-tangent * tangent);
    return static_cast<float>(cosine < 0 ? std::numbers::pi - angle : angle);
}

inline double Log2(double x) {
    if (!(x > 0)) return x == 0 ? -std::numeric_limits<double>::infinity() : std::numeric_limits<double>::quiet_NaN();
    int exponent = 0;
    double m = std::frexp(x, &exponent);
    if (m < std::numbers::sqrt2 / 2) {
        m *= 2;
        --exponent;
    }
    const double t = (m - 1) / (m + 1);  // ln m = 2 artanh t
    return exponent + 2 * std::numbers::log2e * t * ArcTangentSeries(t * t);
}

// Of a finite base; not a number for one below zero.
inline float Pow(double base, double exponent) {
    if (exponent == 0) return 1;
    double power = exponent * Log2(base);
    if (std::isnan(power)) return std::numeric_limits<float>::quiet_NaN();
    power = std::clamp(power, -1000.0, 1000.0);  // far beyond the range of a float
    const double whole = std::round(power);
    const double x = (power - whole) * std::numbers::ln2;
    double sum = 1, term = 1;  // e^x = 1 + x + x^2/2! + x^3/3! + ...
    for (int n = 1; n <= 11; ++n) {
        term *= x / n;
        sum += term;
    }
    return static_cast<float>(std::ldexp(sum, static_cast<int>(whole)));
}
