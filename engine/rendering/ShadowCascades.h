// From where the sun looks at the land, to draw the shadows that a view sees.
#pragma once

#include <array>

#include "engine/rendering/View.h"

namespace Pendra::Engine {

// The first covers what is close in fine texels, the last everything.
inline constexpr int cascadeCount = 2;

// How far away shadows are still drawn, in metres.
float ShadowReach(float3 viewer);

// For each cascade, from the world to the cube between -1 and 1. `texels` is the length of its side in the shadow map.
std::array<Matrix, cascadeCount> ShadowCascades(const View& view, float3 towardsSun, std::uint32_t texels);

// From that cube to the cascade's part of the shadow map.
Matrix ToShadowMap(int cascade);

}  // namespace Pendra::Engine
