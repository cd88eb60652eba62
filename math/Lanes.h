// Four or eight lanes at once: float4, int4 and their like are compiler vectors, so +, -, *, / and comparisons work
// by lane and take a plain number on either side. A comparison yields a mask of -1 (true) and 0 (false) in each lane,
// and `mask ? a : b` chooses by lane.
//
// Everything here is always inlined: code compiled for different instruction sets then never shares a copy.
#pragma once

#include <array>
#include <bit>
#include <cmath>
#include <concepts>
#include <cstdint>

#if defined(__AVX2__)
#include <immintrin.h>
#elif defined(__SSE4_1__)
#include <smmintrin.h>  // a twentieth of the other's text, in every source file
#elif defined(__aarch64__)
#include <arm_neon.h>
#endif

using float4 = float __attribute__((vector_size(16)));
using int4 = std::int32_t __attribute__((vector_size(16)));
using uint4 = std::uint32_t __attribute__((vector_size(16)));

// Two bundles of four side by side.
using float8 = float __attribute__((vector_size(32)));
using int8 = std::int32_t __attribute__((vector_size(32)));
// And four.
using float16 = float __attribute__((vector_size(64)));
using int16 = std::int32_t __attribute__((vector_size(64)));

template <class Lanes>
concept FloatLanes = std::same_as<Lanes, float4> || std::same_as<Lanes, float8> || std::same_as<Lanes, float16>;
template <class Lanes>
concept IntLanes = std::same_as<Lanes, int4> || std::same_as<Lanes, int8> || std::same_as<Lanes, int16>;

// The mask, or the integers, that go with a float vector.
template <FloatLanes Float>
using IntOf = decltype(Float{} < Float{});

template <class Lanes>
inline constexpr int LaneCount = sizeof(Lanes) / 4;

constexpr float4 Splat(float value) {
    return float4{value, value, value, value};
}
constexpr int4 Splat(std::int32_t value) {
    return int4{value, value, value, value};
}
// In code that serves both widths: Splat<Float>(0.5f).
template <class Lanes, class Number>
[[gnu::always_inline]] constexpr Lanes Splat(Number value) {
    if constexpr (LaneCount<Lanes> == 4) {
        return Lanes{value, value, value, value};
    } else if constexpr (LaneCount<Lanes> == 8) {
        return Lanes{value, value, value, value, value, value, value, value};
    } else {
        return Lanes{value, value, value, value, value, value, value, value,
                     value, value, value, value, value, value, value, value};
    }
}

[[gnu::always_inline]] inline float4 LowHalf(float8 value) {
    return __builtin_shufflevector(value, value, 0, 1, 2, 3);
}
[[gnu::always_inline]] inline float4 HighHalf(float8 value) {
    return __builtin_shufflevector(value, value, 4, 5, 6, 7);
}
[[gnu::always_inline]] inline float8 Join(float4 low, float4 high) {
    return __builtin_shufflevector(low, high, 0, 1, 2, 3, 4, 5, 6, 7);
}
[[gnu::always_inline]] inline float8 LowHalf(float16 value) {
    return __builtin_shufflevector(value, value, 0, 1, 2, 3, 4, 5, 6, 7);
}
[[gnu::always_inline]] inline float8 HighHalf(float16 value) {
    return __builtin_shufflevector(value, value, 8, 9, 10, 11, 12, 13, 14, 15);
}
[[gnu::always_inline]] inline float16 Join(float8 low, float8 high) {
    return __builtin_shufflevector(low, high, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15);
}

// The bits of one kind of lane read as another.
template <FloatLanes Float>
[[gnu::always_inline]] inline IntOf<Float> AsInt(Float value) {
    return std::bit_cast<IntOf<Float>>(value);
}
[[gnu::always_inline]] inline float4 AsFloat(int4 value) {
    return std::bit_cast<float4>(value);
}
[[gnu::always_inline]] inline float8 AsFloat(int8 value) {
    return std::bit_cast<float8>(value);
}
[[gnu::always_inline]] inline float16 AsFloat(int16 value) {
    return std::bit_cast<float16>(value);
}

// Towards zero. What no integer can hold has no defined result, so it is clamped before.
template <FloatLanes Float>
[[gnu::always_inline]] inline IntOf<Float> ToInt(Float value) {
    return __builtin_convertvector(value, IntOf<Float>);
}
[[gnu::always_inline]] inline float4 ToFloat(int4 value) {
    return __builtin_convertvector(value, float4);
}
[[gnu::always_inline]] inline float8 ToFloat(int8 value) {
    return __builtin_convertvector(value, float8);
}

// x where it is the lower (higher) one, else y, also where either is not a number: a single instruction.
template <FloatLanes Float>
[[gnu::always_inline]] inline Float LowerElseSecond(Float x, Float y) {
#if defined(__SSE4_1__)
    if constexpr (LaneCount<Float> == 4) return _mm_min_ps(x, y);
#endif
#if defined(__AVX__)
    if constexpr (LaneCount<Float> == 8) return _mm256_min_ps(x, y);
#endif
#if defined(__AVX512F__)
    if constexpr (LaneCount<Float> == 16) return _mm512_min_ps(x, y);
#endif
    return x < y ? x : y;
}
template <FloatLanes Float>
[[gnu::always_inline]] inline Float HigherElseSecond(Float x, Float y) {
#if defined(__SSE4_1__)
    if constexpr (LaneCount<Float> == 4) return _mm_max_ps(x, y);
#endif
#if defined(__AVX__)
    if constexpr (LaneCount<Float> == 8) return _mm256_max_ps(x, y);
#endif
#if defined(__AVX512F__)
    if constexpr (LaneCount<Float> == 16) return _mm512_max_ps(x, y);
#endif
    return x > y ? x : y;
}

// Where one operand is not a number the result is the other; equal operands give y. Cheapest with a constant as y.
template <FloatLanes Float>
[[gnu::always_inline]] inline Float Min(Float x, Float y) {
    return y != y ? x : LowerElseSecond(x, y);
}
template <FloatLanes Float>
[[gnu::always_inline]] inline Float Max(Float x, Float y) {
    return y != y ? x : HigherElseSecond(x, y);
}
template <IntLanes Int>
[[gnu::always_inline]] inline Int Min(Int x, Int y) {
    return x < y ? x : y;
}
template <IntLanes Int>
[[gnu::always_inline]] inline Int Max(Int x, Int y) {
    return x > y ? x : y;
}

// The sign bit alone changes, so these also hold for zeros and for what is not a number.
template <FloatLanes Float>
[[gnu::always_inline]] inline Float Abs(Float value) {
    return AsFloat(AsInt(value) & 0x7fffffff);
}
template <FloatLanes Float>
[[gnu::always_inline]] inline Float ConditionallyNegate(IntOf<Float> shouldNegate, Float value) {
    return AsFloat(AsInt(value) ^ (shouldNegate & INT32_MIN));
}

[[gnu::always_inline]] inline float4 Sqrt(float4 value) {
#if defined(__SSE4_1__)
    return _mm_sqrt_ps(value);
#else
    return float4{std::sqrt(value[0]), std::sqrt(value[1]), std::sqrt(value[2]), std::sqrt(value[3])};
#endif
}
[[gnu::always_inline]] inline float8 Sqrt(float8 value) {
#if defined(__AVX__)
    return _mm256_sqrt_ps(value);
#else
    return Join(Sqrt(LowHalf(value)), Sqrt(HighHalf(value)));
#endif
}
[[gnu::always_inline]] inline float16 Sqrt(float16 value) {
#if defined(__AVX512F__)
    return _mm512_maskz_sqrt_ps(0xffff, value);  // g++ 12 warns of its own header for the plain form
#else
    return Join(Sqrt(LowHalf(value)), Sqrt(HighHalf(value)));
#endif
}

// Towards minus infinity.
[[gnu::always_inline]] inline float4 Floor(float4 value) {
#if defined(__SSE4_1__)
    return _mm_floor_ps(value);
#else
    return float4{std::floor(value[0]), std::floor(value[1]), std::floor(value[2]), std::floor(value[3])};
#endif
}
[[gnu::always_inline]] inline float8 Floor(float8 value) {
    return Join(Floor(LowHalf(value)), Floor(HighHalf(value)));
}

// One bit for each lane whose mask is set, lane 0 lowest.
[[gnu::always_inline]] inline int MaskBits(int4 mask) {
#if defined(__SSE4_1__)
    return _mm_movemask_ps(std::bit_cast<__m128>(mask));
#elif defined(__aarch64__)
    return vaddvq_s32(std::bit_cast<int32x4_t>(mask & int4{1, 2, 4, 8}));
#else
    return (mask[0] < 0 ? 1 : 0) | (mask[1] < 0 ? 2 : 0) | (mask[2] < 0 ? 4 : 0) | (mask[3] < 0 ? 8 : 0);
#endif
}
[[gnu::always_inline]] inline int MaskBits(int8 mask) {
    return MaskBits(__builtin_shufflevector(mask, mask, 0, 1, 2, 3)) |
           MaskBits(__builtin_shufflevector(mask, mask, 4, 5, 6, 7)) << 4;
}
[[gnu::always_inline]] inline int MaskBits(int16 mask) {
    return MaskBits(__builtin_shufflevector(mask, mask, 0, 1, 2, 3, 4, 5, 6, 7)) |
           MaskBits(__builtin_shufflevector(mask, mask, 8, 9, 10, 11, 12, 13, 14, 15)) << 8;
}

template <IntLanes Int>
[[gnu::always_inline]] inline bool Any(Int mask) {
    return MaskBits(mask) != 0;
}
template <IntLanes Int>
[[gnu::always_inline]] inline bool All(Int mask) {
    return MaskBits(mask) == (1 << LaneCount<Int>)-1;
}

// Byte i of the result is byte order[i] of the value; the order is aligned like the value.
[[gnu::always_inline]] inline int4 ShuffleBytes(int4 value, const std::uint8_t* order) {
#if defined(__SSE4_1__)
    return std::bit_cast<int4>(
        _mm_shuffle_epi8(std::bit_cast<__m128i>(value), _mm_load_si128(reinterpret_cast<const __m128i*>(order))));
#elif defined(__aarch64__)
    return std::bit_cast<int4>(vqtbl1q_u8(std::bit_cast<uint8x16_t>(value), vld1q_u8(order)));
#else
    const auto from = std::bit_cast<std::array<std::uint8_t, 16>>(value);
    std::array<std::uint8_t, 16> to;
    for (int i = 0; i < 16; ++i) to[i] = from[order[i]];
    return std::bit_cast<int4>(to);
#endif
}

// The lanes whose bit is set move to the front, in their order; what follows them means nothing.
[[gnu::always_inline]] inline int4 MoveToFront(int4 value, int maskBits) {
    struct Places {
        std::uint8_t bytes[16][16] = {};

        constexpr Places() {
            for (int mask = 0; mask < 16; ++mask) {
                for (int lane = 0, place = 0; lane < 4; ++lane) {
                    for (int byte = 0; (mask >> lane & 1) != 0 && byte < 4; ++byte) {
                        bytes[mask][place++] = static_cast<std::uint8_t>(4 * lane + byte);
                    }
                }
            }
        }
    };
    alignas(16) static constexpr Places places;
    return ShuffleBytes(value, places.bytes[maskBits]);
}

// Lane i of row j becomes lane j of row i: four records of four numbers turn into four vectors by lane, and back.
[[gnu::always_inline]] inline void Transpose(float4& a, float4& b, float4& c, float4& d) {
    const float4 lowAB = __builtin_shufflevector(a, b, 0, 4, 1, 5);
    const float4 lowCD = __builtin_shufflevector(c, d, 0, 4, 1, 5);
    const float4 highAB = __builtin_shufflevector(a, b, 2, 6, 3, 7);
    const float4 highCD = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    a = __builtin_shufflevector(lowAB, lowCD, 0, 1, 4, 5);
    b = __builtin_shufflevector(lowAB, lowCD, 2, 3, 6, 7);
    c = __builtin_shufflevector(highAB, highCD, 0, 1, 4, 5);
    d = __builtin_shufflevector(highAB, highCD, 2, 3, 6, 7);
}
// Each half of eight lanes by itself.
[[gnu::always_inline]] inline void Transpose(float8& a, float8& b, float8& c, float8& d) {
    const float8 lowAB = __builtin_shufflevector(a, b, 0, 8, 1, 9, 4, 12, 5, 13);
    const float8 lowCD = __builtin_shufflevector(c, d, 0, 8, 1, 9, 4, 12, 5, 13);
    const float8 highAB = __builtin_shufflevector(a, b, 2, 10, 3, 11, 6, 14, 7, 15);
    const float8 highCD = __builtin_shufflevector(c, d, 2, 10, 3, 11, 6, 14, 7, 15);
    a = __builtin_shufflevector(lowAB, lowCD, 0, 1, 8, 9, 4, 5, 12, 13);
    b = __builtin_shufflevector(lowAB, lowCD, 2, 3, 10, 11, 6, 7, 14, 15);
    c = __builtin_shufflevector(highAB, highCD, 0, 1, 8, 9, 4, 5, 12, 13);
    d = __builtin_shufflevector(highAB, highCD, 2, 3, 10, 11, 6, 7, 14, 15);
}
// Each quarter of sixteen lanes by itself.
[[gnu::always_inline]] inline void Transpose(float16& a, float16& b, float16& c, float16& d) {
    const float16 lowAB = __builtin_shufflevector(a, b, 0, 16, 1, 17, 4, 20, 5, 21, 8, 24, 9, 25, 12, 28, 13, 29);
    const float16 lowCD = __builtin_shufflevector(c, d, 0, 16, 1, 17, 4, 20, 5, 21, 8, 24, 9, 25, 12, 28, 13, 29);
    const float16 highAB = __builtin_shufflevector(a, b, 2, 18, 3, 19, 6, 22, 7, 23, 10, 26, 11, 27, 14, 30, 15, 31);
    const float16 highCD = __builtin_shufflevector(c, d, 2, 18, 3, 19, 6, 22, 7, 23, 10, 26, 11, 27, 14, 30, 15, 31);
    a = __builtin_shufflevector(lowAB, lowCD, 0, 1, 16, 17, 4, 5, 20, 21, 8, 9, 24, 25, 12, 13, 28, 29);
    b = __builtin_shufflevector(lowAB, lowCD, 2, 3, 18, 19, 6, 7, 22, 23, 10, 11, 26, 27, 14, 15, 30, 31);
    c = __builtin_shufflevector(highAB, highCD, 0, 1, 16, 17, 4, 5, 20, 21, 8, 9, 24, 25, 12, 13, 28, 29);
    d = __builtin_shufflevector(highAB, highCD, 2, 3, 18, 19, 6, 7, 22, 23, 10, 11, 26, 27, 14, 15, 30, 31);
}
