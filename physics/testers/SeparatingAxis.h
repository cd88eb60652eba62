// What the tests of two flat-sided shapes share: the search for the axis of least overlap, and clipping.
#pragma once

#include "physics/math/Matrix3x3Wide.h"
#include "physics/math/Vector2Wide.h"

namespace TorvekPhysics::CollisionDetection {

inline constexpr float LargestFloat = 3.4028235e38f;

// The axis of least overlap among those tried so far. The first of equals stays.
template <class Float>
struct LeastOverlap {
    Float Depth = Splat<Float>(LargestFloat);
    Vector3Of<Float> Normal{};

    [[gnu::always_inline]] void Try(Float depth, const Vector3Of<Float>& normal) {
        const IntOf<Float> isLess = depth < Depth;
        Depth = isLess ? depth : Depth;
        Normal = ConditionalSelect(isLess, normal, Normal);
    }
};

// Empty where Min > Max.
template <class Float>
struct IntervalOf {
    Float Min, Max;

    [[gnu::always_inline]] IntervalOf Intersect(const IntervalOf& other) const {
        return {::Max(Min, other.Min), ::Min(Max, other.Max)};
    }
};

// Where a line stays between two parallel planes that lie at -halfWidth and +halfWidth: it begins at `start`, and a
// unit of its length goes `slope` far.
template <class Float>
[[gnu::always_inline]] inline IntervalOf<Float> ClipAgainstSlab(Float start, Float slope, Float inverseSlope,
                                                                Float halfWidth) {
    const Float toMin = -halfWidth - start, toMax = halfWidth - start;
    const Float t0 = toMin * inverseSlope, t1 = toMax * inverseSlope;
    const Float all = Splat<Float>(LargestFloat);
    const IntOf<Float> isCrossing = Abs(slope) > 1e-15f;
    const IntOf<Float> isWithin = toMin * toMax <= 0.0f;
    return {isCrossing ? ::Min(t0, t1) : (isWithin ? -all : all), isCrossing ? ::Max(t0, t1) : (isWithin ? all : -all)};
}

}  // namespace TorvekPhysics::CollisionDetection
