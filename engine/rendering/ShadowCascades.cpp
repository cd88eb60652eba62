#include "engine/rendering/ShadowCascades.h"

#include <algorithm>
#include <cmath>

#include "engine/rendering/Quality.h"

namespace Pendra::Engine {

namespace {

constexpr float casterReach = 150;  // metres towards the sun from which shadows still fall into view

// Where the sun looks from to cover what lies around a point, moved in whole texels so that edges don't crawl.
Matrix ShadowProjection(float3 towardsSun, float3 center, float radius, std::uint32_t texels) {
    const float3 forward = -towardsSun;
    const float3 right = NormalizeOr(Cross(float3{0, 1, 0}, forward), {1, 0, 0});
    const float3 up = Cross(forward, right);
    const float texel = 2 * radius / static_cast<float>(texels);
    const auto snapped = [texel](float value) { return std::floor(value / texel) * texel; };
    const float3 origin =
        right * snapped(Dot(center, right)) + up * snapped(Dot(center, up)) + forward * Dot(center, forward);
    const Matrix sunToWorld{{{right.x, right.y, right.z, 0},
                             {up.x, up.y, up.z, 0},
                             {forward.x, forward.y, forward.z, 0},
                             {origin.x, origin.y, origin.z, 1}}};
    return Orthographic(radius, radius, -radius - casterReach, radius) * InverseOfPlacement(sunToWorld);
}

}  // namespace

// The ground lies near height zero: who looks at it from high above sees its shadows too. In steps, so that their edges
// don't crawl with each change of the height.
float ShadowReach(float3 viewer) {
    const float least = Quality::Level().shadowDistance;
    float reach = least;
    while (reach < std::min(4 * viewer.y, 6 * least)) reach *= 1.25f;
    return reach;
}

std::array<Matrix, cascadeCount> ShadowCascades(const View& view, float3 towardsSun, std::uint32_t texels) {
    // How far the view reaches does not count, or else shadows would change where a picture takes the place of the
    // distance.
    const float reach = ShadowReach(view.position), ends[cascadeCount] = {reach / 6, reach};
    const float3 forward = Rotate(view.rotation, {0, 0, 1});
    const float aspect = view.Aspect(), diagonal = std::sqrt(1 + aspect * aspect);
    std::array<Matrix, cascadeCount> cascades;
    for (int cascade = 0; cascade < cascadeCount; ++cascade) {
        const float end = ends[cascade], middle = end * 0.5f;
        const float radius = Length(float2{end - middle, view.HalfHeightAt(end) * diagonal});
        cascades[cascade] = ShadowProjection(towardsSun, view.position + forward * middle, radius, texels);
    }
    return cascades;
}

Matrix ToShadowMap(int cascade) {
    const float width = 0.5f / cascadeCount;
    return {{{width, 0, 0, 0},
             {0, 0.5f, 0, 0},
             {0, 0, 0.5f, 0},
             {width * static_cast<float>(1 + 2 * cascade), 0.5f, 0.5f, 1}}};
}

}  // namespace Pendra::Engine
