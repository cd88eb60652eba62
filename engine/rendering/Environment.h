// Sun, sky and haze: the light that everything in a scene shares.
#pragma once

#include "engine/rendering/Color.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

struct Environment {
    float3 towardsSun{0.45f, 0.75f, -0.5f};  // of any length
    Color sunColor{1, 0.95f, 0.84f};
    float sunIntensity = 1;
    float shadowStrength = 0.85f;

    Color zenithColor{0.2f, 0.5f, 0.93f};
    Color horizonColor{0.8f, 0.93f, 1};
    Color groundColor{0.42f, 0.5f, 0.36f};  // lights everything from below
    float skyIntensity = 1;                 // of the light that does not come from the sun
    float cloudCover = 0.45f;

    float hazeStart = 60, hazeEnd = 900;  // metres from the camera
};

// What holds where a scene says nothing else.
inline constexpr Environment brightDay;

}  // namespace Pendra::Engine
