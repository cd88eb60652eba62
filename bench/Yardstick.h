// The yard: a fixed amount of work on this machine at this moment. Costs told in yards can be compared between machines
// and hours.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <vector>

#include "math/Lanes.h"

namespace Yardstick {

// Milliseconds from a clock that is never set back. Its starting point is arbitrary, so only
// differences between two calls mean something.
inline double Now() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Four-lane arithmetic over scattered memory, shaped like a contact solver.
struct YardBody {
    // Gather and Scatter address the two arrays as eight floats in a row: words 0 to 3 are
    // velocity, 4 to 7 spin. Word 5 is spin[1], so the order and size of these fields must stay.
    float velocity[4], spin[4];
};
// Four constraints side by side, one in each lane; a and b are the indices of the bodies that each
// joins.
struct YardRows {
    std::int32_t a[4], b[4];
    float4 normal[3], armA[3], armB[3], mass, bias, impulse;
};

inline float4 Gather(const std::vector<YardBody>& bodies, const std::int32_t* index, int word) {
    const auto at = [&](int lane) { return reinterpret_cast<const float*>(&bodies[std::size_t(index[lane])])[word]; };
    return float4{at(0), at(1), at(2), at(3)};
}

// Adds lane by lane, so that when two lanes name the same body both changes count.
inline void Scatter(std::vector<YardBody>& bodies, const std::int32_t* index, int word, float4 change) {
    for (int lane = 0; lane < 4; ++lane) {
        reinterpret_cast<float*>(&bodies[std::size_t(index[lane])])[word] += change[lane];
    }
}

// Bundles run one after another and each reads what those before it wrote, so their order is part
// of the result.
inline void SolveYard(std::vector<YardBody>& bodies, std::vector<YardRows>& constraints) {
    for (YardRows& row : constraints) {
        float4 closing = row.bias;
        for (int axis = 0; axis < 3; ++axis) {
            closing += row.normal[axis] * (Gather(bodies, row.b, axis) - Gather(bodies, row.a, axis)) +
                       row.armB[axis] * Gather(bodies, row.b, 4 + axis) -
                       row.armA[axis] * Gather(bodies, row.a, 4 + axis);
        }
        const float4 wanted = row.impulse - closing * row.mass;
        // Chosen for each lane: an impulse may push but not pull.
        const float4 clamped = wanted > 0 ? wanted : float4{};
        const float4 change = (clamped - row.impulse) * 0.25f;
        // Half the impulse is kept while a quarter of the difference is applied. From 0 with 1
        // wanted, the bodies get 0.25 and 0.5 is stored.
        row.impulse = clamped * 0.5f;
        for (int axis = 0; axis < 3; ++axis) {
            Scatter(bodies, row.a, axis, -row.normal[axis] * change);
            Scatter(bodies, row.b, axis, row.normal[axis] * change);
            Scatter(bodies, row.a, 4 + axis, -row.armA[axis] * change);
            Scatter(bodies, row.b, 4 + axis, row.armB[axis] * change);
        }
    }
}

// Times 25 rounds of 54 passes over 5000 bundles and returns the median round. The fixed seed
// gives the same bodies and constraints on each call; rounds go on from the state that the last
// one left.
inline double MillisecondsPerYard() {
    constexpr int bodyCount = 5000, bundleCount = 5000, passes = 54;
    std::uint32_t seed = 12345;
    const auto next = [&] { return seed = seed * 1664525u + 1013904223u; };
    // The upper 24 bits fit a float exactly, which gives values from -0.5 up to but not including
    // 0.5.
    const auto unit = [&] { return float(next() >> 8) / float(1 << 24) - 0.5f; };
    std::vector<YardBody> bodies(bodyCount);
    for (YardBody& body : bodies) {
        for (int i = 0; i < 4; ++i) body.velocity[i] = unit(), body.spin[i] = unit();
    }
    std::vector<YardRows> constraints(bundleCount);
    for (int i = 0; i < bundleCount; ++i) {
        for (int lane = 0; lane < 4; ++lane) {
            YardRows& row = constraints[std::size_t(i)];
            // Steps of 7 scatter the bodies over memory: the first bundle takes 0, 7, 14 and 21.
            // The other body lies 1 to 300 places further, wrapping at the end, so a constraint
            // never joins a body to itself.
            row.a[lane] = (i * 4 + lane) * 7 % bodyCount;
            row.b[lane] = (row.a[lane] + 1 + int(next() >> 8) % 300) % bodyCount;
            for (int axis = 0; axis < 3; ++axis) {
                row.normal[axis][lane] = unit(), row.armA[axis][lane] = unit(), row.armB[axis][lane] = unit();
            }
            row.mass[lane] = 0.3f, row.bias[lane] = unit() * 0.01f, row.impulse[lane] = 0;
        }
    }
    std::vector<double> yards;
    for (int round = 0; round < 25; ++round) {
        const double start = Now();
        for (int pass = 0; pass < passes; ++pass) SolveYard(bodies, constraints);
        yards.push_back(Now() - start);
    }
    // Index 12 is the middle of 25, so a few rounds disturbed by other work on the machine don't
    // shift the result.
    std::nth_element(yards.begin(), yards.begin() + 12, yards.end());
    return yards[12];
}

}  // namespace Yardstick
