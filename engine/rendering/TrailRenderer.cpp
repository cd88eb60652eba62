/*
 * Drops a point whenever the object has moved far enough, removes points past their time, and in
 * Collect builds a ribbon through the rest.
 */
#include "engine/rendering/TrailRenderer.h"

#include "engine/Clock.h"
#include "engine/Transform.h"

namespace Pendra::Engine {

void TrailRenderer::OnDisable() {
    // An object enabled again elsewhere would otherwise draw a ribbon from its old place.
    Clear();
    Renderer::OnDisable();
}

void TrailRenderer::LateUpdate() {
    const double now = Clock::Time();
    while (!points.empty() && now - points.back().time > time) points.pop_back();
    const float3 position = Transform().Position();
    if (emitting && (points.empty() || Distance(points.front().position, position) >= minimumDistance)) {
        points.push_front({position, now});
    }
}

void TrailRenderer::Collect(const View& /*view*/, std::vector<DrawItem>& items) {
    if (points.empty()) return;
    std::vector<float3> path;
    // Starting at the object closes the gap to the newest point, which may lie up to the minimum
    // distance behind.
    if (emitting) path.push_back(Transform().Position());
    for (const Point& point : points) path.push_back(point.position);
    BuildRibbon(path, {startWidth, endWidth, &colors}, mesh);
    // The path is already in world positions, so the object's placement is not applied again.
    if (mesh.IndexCount() > 0) items.push_back(ItemOf(mesh, {}));
}

const Engine::Material& TrailRenderer::DefaultMaterial() const {
    static const Engine::Material line("Line");
    return line;
}

}  // namespace Pendra::Engine
