/*
 * Answers from the registered context's groups or from colliders by layer. A context that wakes
 * later replaces the earlier one, and one without groups holds no point.
 */
#include "core/bounds/BoundsSystem.h"

#include <algorithm>

#include "core/bounds/PolygonCollider.h"

namespace Pendra::Bounds {

void BoundsContext::Awake() {
    BoundsSystem::Instance()->SetBoundsContext(this);
}

bool BoundsContext::IsInBounds(float3 position) const {
    return std::ranges::any_of(boundsGroups, [&](const auto& group) { return group->IsInBounds(position); });
}

bool BoundsSystem::IsInBoundsPhysics(float3 position) const {
    return PolygonCollider::IsAnyAt(position, boundsLayer);
}

}  // namespace Pendra::Bounds
