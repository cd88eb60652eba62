/*
 * Gathers triangles into one list of vertices and one of indices, and cuts the indices into runs
 * that share material, texture and clip rectangle.
 */
#include "engine/rendering/FlatBatch.h"

namespace Pendra::Engine {

void FlatBatch::Clear() {
    vertices.clear();
    indices.clear();
    runs.clear();
}

void FlatBatch::Add(std::span<const FlatVertex> corners, std::span<const std::uint16_t> triangles,
                    const Material& material, Ref<Texture> texture, std::optional<ClipRectangle> clip) {
    // Only the last run is compared. Joining an earlier one would change the order of drawing, and
    // with it what covers what.
    if (runs.empty() || runs.back().material != &material || runs.back().texture != texture ||
        runs.back().clip != clip) {
        runs.push_back({&material, texture, clip, indices.size(), 0});
    }
    const auto first = static_cast<std::uint32_t>(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    // Indices count from the start of the batch: a second quad after four vertices becomes 4, 5,
    // 6, 4, 6, 7.
    for (const std::uint16_t corner : triangles) indices.push_back(first + corner);
    runs.back().indexCount += triangles.size();
}

void FlatBatch::AddQuad(std::span<const FlatVertex, 4> corners, const Material& material, Ref<Texture> texture,
                        std::optional<ClipRectangle> clip) {
    constexpr std::uint16_t triangles[] = {0, 1, 2, 0, 2, 3};
    Add(corners, triangles, material, texture, clip);
}

}  // namespace Pendra::Engine
