/*
 * Draws a rectangle whose mesh is built when it is first collected and kept until the size
 * changes. The mesh holds no real shape: the shader needs the corner offsets that travel in the
 * normals.
 */
#include "engine/rendering/BillboardRenderer.h"

#include "engine/Transform.h"

namespace Pendra::Engine {

void BillboardRenderer::SetSize(float2 value) {
    size = value;
    // An empty mesh is the sign for Collect to build it anew with the new size.
    mesh.Clear();
}

void BillboardRenderer::Collect(const View& /*view*/, std::vector<DrawItem>& items) {
    if (mesh.IndexCount() == 0) {
        // All corners lie in the middle: the shader moves them apart in the viewer's plane.
        const float x = size.x / 2, y = size.y / 2;
        constexpr float3 middle[4] = {};
        const float3 corners[] = {{-x, -y, 0}, {-x, y, 0}, {x, y, 0}, {x, -y, 0}};
        constexpr float2 coordinates[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        constexpr std::uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
        mesh.SetPositions(middle);
        mesh.SetNormals(corners);
        mesh.SetTextureCoordinates(coordinates);
        mesh.SetTriangles(triangles);
        // Half the diagonal each way, about 0.71 for a size of 1 by 1, because the picture may
        // turn in any direction.
        mesh.SetBounds({{}, float3{1, 1, 1} * Length(float2{x, y})});
    }
    items.push_back(ItemOf(mesh, Transform().LocalToWorld()));
}

const Engine::Material& BillboardRenderer::DefaultMaterial() const {
    static const Engine::Material billboard("Billboard");
    return billboard;
}

}  // namespace Pendra::Engine
