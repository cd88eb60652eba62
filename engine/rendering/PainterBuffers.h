// What the painter keeps on the graphics processor. Only its own source files use it.
#pragma once

#include "engine/rendering/Painter.h"
#include "engine/rendering/ShadowCascades.h"

namespace Pendra::Engine {

// As content/shaders/Frame.glsl declares it.
struct FrameBlock {
    Matrix worldToClip, clipToWorld;
    Matrix worldToShadow[cascadeCount];
    Matrix worldToProjector;
    float4 viewer;  // position; seconds
    float4 viewerRight, viewerUp;
    float4 towardsSun;  // direction; strength of the shadows
    float4 sunLight, skyLight, groundLight;
    float4 zenith, horizon;  // of the sky; cloud cover in the last place of the zenith
    float4 haze;             // start; 1 / length; the shadows' far end; size of a shadow texel
    float4 subject;          // direction from the viewer; distance, or 0 for none
};

// The three rows of a placement: what an instance of a mesh, or a bone, takes on the graphics processor.
struct PlacementRows {
    float4 rows[3];

    explicit PlacementRows(const Matrix& m) {
        for (int i = 0; i < 3; ++i) rows[i] = {m.columns[0][i], m.columns[1][i], m.columns[2][i], m.columns[3][i]};
    }
};

struct Painter::Buffers {
    FrameBlock frame{};
    GpuObject frameBlock, boneBlock, instances, emptyVertexArray;
    GpuObject flatArray, flatVertices, flatIndices;
    GpuObject shadowMap, shadowTarget;
    std::uint32_t shadowMapSize = 0;
    Material sky{"Sky"}, shadowCaster{"ShadowCaster"}, picture{"Picture"};

    Items chosen, solid, thinned, crowd, water, transparent;
    std::vector<PlacementRows> rows;

    // Each makes what is missing, as after the graphics context was lost, and binds it.
    void Prepare();
    void PrepareShadowMap(std::uint32_t size);
    void PrepareFlat();

    void SendFrameBlock() const;
    void SendPlacements(const Items& items);
    void SendBones(std::span<const Matrix> bones) const;
    // The next call draws its instances from this item on.
    void DrawFrom(std::size_t firstItem) const;
};

}  // namespace Pendra::Engine
