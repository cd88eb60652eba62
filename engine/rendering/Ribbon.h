// A strip along a path that always shows its full width to the viewer: the shape of lines and trails.
#pragma once

#include <span>

#include "engine/rendering/Gradient.h"
#include "engine/rendering/Mesh.h"

namespace Pendra::Engine {

struct RibbonLook {
    float startWidth = 1, endWidth = 1;
    const Gradient* colors = nullptr;
};

// The texture coordinates run from 0 to 1 along the path and across it. The mesh is for the shader Line, which turns
// the strip to the viewer. Fewer than two different points leave it empty.
void BuildRibbon(std::span<const float3> path, const RibbonLook& look, Mesh& mesh);

}  // namespace Pendra::Engine
