// Four lanes at once: float4, int4 and uint4 are compiler vectors, so +, -, *, / and comparisons work by lane.
// A comparison yields a mask of -1 (true) and 0 (false) in each lane, and `mask ? a : b` chooses by lane.
#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

#if defined(__SSE4_1__)
#include <smmintrin.h>
#endif

using float4 = float __attribute__((vector_size(16)));
using int4 = std::int32_t __attribute__((vector_size(16)));
using uint4 = std::uint32_t __attribute__((vector_size(16)));

constexpr float4 Splat(float value) {
    return float4{value, value, value, value};
}
constexpr int4 Splat(std::int32_t value) {
    return int4{value, value, value, value};
}

// The bits of one kind of lane read as another.
inline int4 AsInt(float4 value) {
    return std::bit_cast<int4>(value);
}
inline float4 AsFloat(int4 value) {
    return std::bit_cast<float4>(value);
}

inline int4 ToInt(float4 value) {
    return __builtin_convertvector(value, int4);
}  // towards zero
inline float4 ToFloat(int4 value) {
    return __builtin_convertvector(value, float4);
}

// Where one operand is not a number the result is the other; equal operands give y.
inline float4 Min(float4 x, float4 y) {
    return ((x < y) | (y != y)) ? x : y;
}
inline float4 Max(float4 x, float4 y) {
    return ((x > y) | (y != y)) ? x : y;
}
inline int4 Min(int4 x, int4 y) {
    return x < y ? x : y;
}
inline int4 Max(int4 x, int4 y) {
    return x > y ? x : y;
}

inline float4 Abs(float4 value) {
    return AsFloat(AsInt(value) & 0x7fffffff);
}

inline float4 Sqrt(float4 value) {
#if defined(__SSE4_1__)
    return _mm_sqrt_ps(value);
#else
    return float4{std::sqrt(value[0]), std::sqrt(value[1]), std::sqrt(value[2]), std::sqrt(value[3])};
#endif
}

// One bit for each lane whose mask is set, lane 0 lowest.
inline int MaskBits(int4 mask) {
#if defined(__SSE4_1__)
    return _mm_movemask_ps(std::bit_cast<__m128>(mask));
#else
    return (mask[0] < 0 ? 1 : 0) | (mask[1] < 0 ? 2 : 0) | (mask[2] < 0 ? 4 : 0) | (mask[3] < 0 ? 8 : 0);
#endif
}

inline bool Any(int4 mask) {
    return MaskBits(mask) != 0;
}
inline bool All(int4 mask) {
    return MaskBits(mask) == 15;
}
