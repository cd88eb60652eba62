// Points on curves and distances on the ground.
#pragma once

#include <algorithm>

#include "math/Vectors.h"

namespace Pendra::Utilities {

// As seen from above.
inline float FlatYDistance(float3 position1, float3 position2) {
    return Distance(float2{position1.x, position1.z}, float2{position2.x, position2.z});
}

// On the Bézier curve from the first position to the last; the time goes from 0 to 1.
constexpr float3 QuadraticLerp(float3 position1, float3 position2, float3 position3, float time) {
    const float t = std::clamp(time, 0.0f, 1.0f);
    return Lerp(Lerp(position1, position2, t), Lerp(position2, position3, t), t);
}
constexpr float3 CubicLerp(float3 position1, float3 position2, float3 position3, float3 position4, float time) {
    return Lerp(QuadraticLerp(position1, position2, position3, time),
                QuadraticLerp(position2, position3, position4, time), std::clamp(time, 0.0f, 1.0f));
}

}  // namespace Pendra::Utilities
