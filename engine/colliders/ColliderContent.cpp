/*
 * Enters MeshCollider in the component registry, once RegisterColliderContent is called.
 */
#include "engine/colliders/ColliderContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/colliders/MeshCollider.h"

namespace Pendra::Engine {

void RegisterColliderContent() {
    ComponentRegistry::Register<MeshCollider>();
}

}  // namespace Pendra::Engine
