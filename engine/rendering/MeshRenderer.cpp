/*
 * Offers the mesh for drawing where its object stands, unless there is nothing to draw.
 */
#include "engine/rendering/MeshRenderer.h"

#include "engine/Transform.h"

namespace Pendra::Engine {

void MeshRenderer::Collect(const View& /*view*/, std::vector<DrawItem>& items) {
    if (mesh && mesh->IndexCount() > 0) items.push_back(ItemOf(*mesh, Transform().LocalToWorld()));
}

}  // namespace Pendra::Engine
