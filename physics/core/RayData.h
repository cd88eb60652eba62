// A ray as its caller gave it.
#pragma once

#include <cstdint>

#include "math/Vectors.h"

namespace TorvekPhysics {

// A point on the ray is Origin + t Direction; the direction need not be of unit length.
struct RayData {
    float3 Origin{};
    std::int32_t Id = 0;
    float3 Direction{};
};

}  // namespace TorvekPhysics
