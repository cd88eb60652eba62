/*
 * Keeps a line's points, colours and widths, and turns them into a ribbon mesh when the line is
 * drawn. The setters just mark the line as changed, so several edits between two frames cost one
 * rebuild in Collect.
 */
#include "engine/rendering/LineRenderer.h"

#include <utility>

#include "engine/Transform.h"

namespace Pendra::Engine {

void LineRenderer::SetPositions(std::span<const float3> values) {
    positions.assign(values.begin(), values.end());
    changed = true;
}
void LineRenderer::SetPositionCount(int count) {
    positions.resize(static_cast<std::size_t>(count));
    changed = true;
}
void LineRenderer::SetPosition(int index, float3 value) {
    // The cast makes a negative index huge, so it throws std::out_of_range like one past the end.
    positions.at(static_cast<std::size_t>(index)) = value;
    changed = true;
}
void LineRenderer::SetColorGradient(Gradient value) {
    colors = std::move(value);
    changed = true;
}
void LineRenderer::SetWidths(float start, float end) {
    startWidth = start;
    endWidth = end;
    changed = true;
}
void LineRenderer::SetWidthMultiplier(float value) {
    // Or-ing keeps a change that is still waiting when the same value is set again.
    changed |= widthMultiplier != value;
    widthMultiplier = value;
}

void LineRenderer::Collect(const View& /*view*/, std::vector<DrawItem>& items) {
    if (std::exchange(changed, false)) {
        std::vector<float3> path = positions;
        if (loop && !path.empty()) path.push_back(path.front());
        BuildRibbon(path, {startWidth * widthMultiplier, endWidth * widthMultiplier, &colors}, mesh);
    }
    // Points in world space get the identity, or the object's placement would move them a second
    // time.
    if (mesh.IndexCount() > 0) items.push_back(ItemOf(mesh, useWorldSpace ? Matrix{} : Transform().LocalToWorld()));
}

const Engine::Material& LineRenderer::DefaultMaterial() const {
    static const Engine::Material line("Line");
    return line;
}

}  // namespace Pendra::Engine
