// Triangles on the screen's surface for the user interface: textured, tinted, clipped, drawn in the order given.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/rendering/Material.h"

namespace Pendra::Engine {

struct FlatVertex {
    float2 position{};    // in pixels from the lower left corner, unless the batch is drawn with another matrix
    float2 coordinate{};  // on the texture
    Color32 color{};
    float4 shape{}, detail{};  // for the shader: content/shaders/Interface.glsl tells what it makes of them
};

// Only what lies inside is drawn; in pixels of the target, from its lower left corner.
struct ClipRectangle {
    int x = 0, y = 0, width = 0, height = 0;

    bool operator==(const ClipRectangle&) const = default;
};

// Fill it anew for each frame, then hand it to Painter::DrawFlat. Neighbours with the same material, texture and clip
// rectangle become one draw call. Materials are read when the batch is drawn and must live until then.
class FlatBatch {
public:
    void Clear();
    // `triangles` holds places in `corners`. A texture replaces the material's main texture.
    void Add(std::span<const FlatVertex> corners, std::span<const std::uint16_t> triangles, const Material& material,
             Ref<Texture> texture = {}, std::optional<ClipRectangle> clip = {});
    // Corners in the order lower left, upper left, upper right, lower right.
    void AddQuad(std::span<const FlatVertex, 4> corners, const Material& material, Ref<Texture> texture = {},
                 std::optional<ClipRectangle> clip = {});

    std::size_t TriangleCount() const { return indices.size() / 3; }
    std::size_t DrawCallCount() const { return runs.size(); }

private:
    friend class Painter;

    struct Run {
        const Material* material;
        Ref<Texture> texture;
        std::optional<ClipRectangle> clip;
        std::size_t firstIndex, indexCount;
    };

    std::vector<FlatVertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<Run> runs;
};

}  // namespace Pendra::Engine
