// The triangles of a hole's ground, one surface for each kind. Players see them and the ball rolls on them.
#pragma once

#include "engine/rendering/Mesh.h"
#include "golf/data/ground/HoleGround.h"

namespace Pendra::Puttwave {

struct GroundSurface {
    Ref<GroundKind> kind;
    std::vector<float3> positions, normals;
    std::vector<Engine::Color32> colors;
    std::vector<std::uint32_t> triangles;
};

// Surfaces meet without gaps: their corners along a common edge lie at the same places. The rough comes first.
std::vector<GroundSurface> BuildGround(const HoleGround& ground);

}  // namespace Pendra::Puttwave
