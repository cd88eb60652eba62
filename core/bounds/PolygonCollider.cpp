/*
 * Searches the enabled colliders and stops at the first match. The layer is checked first, which
 * spares the polygon test for the others.
 */
#include "core/bounds/PolygonCollider.h"

#include <algorithm>

#include "engine/GameObject.h"
#include "golf/physics/PhysicsLevelBounds.h"

namespace Pendra::Bounds {

bool PolygonCollider::IsAnyAt(float3 point, Engine::LayerMask layers) {
    return std::ranges::any_of(AllEnabled(), [&](const PolygonCollider* collider) {
        return layers.Has(collider->GameObject().Layer()) && Physics::IsInPolygon(collider->points, point);
    });
}

}  // namespace Pendra::Bounds
