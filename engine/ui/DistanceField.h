// Letters as distances to their outline, from which they can be drawn sharply at any size, with borders and shadows.
#pragma once

#include "engine/rendering/Image.h"

struct FT_Outline_;

namespace Pendra::Engine {

struct DistanceField {
    Image image;      // white; alpha is 0.5 on the outline, and 1 as many pixels inside as it is 0 outside
    float2 corner{};  // the lower left one, from the letter's origin, in pixels
};

// The outline is in 64ths of a pixel, as the text library gives it. Empty for one without area.
DistanceField MeasureDistances(FT_Outline_& outline, int reach);

}  // namespace Pendra::Engine
