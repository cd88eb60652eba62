#include "golf/physics/PhysicsLevelBounds.h"

#include <algorithm>

namespace Pendra::Physics {

// Counts the edges that a line from the point towards smaller X crosses. Where an edge crosses the point's Z is told
// by one fixed formula, since phones and the server must agree on every bit.
bool IsInPolygon(std::span<const float3> corners, float3 point) {
    bool isInside = false;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const float3 from = corners[i == 0 ? corners.size() - 1 : i - 1];
        const float3 to = corners[i];
        if ((to.z < point.z && from.z >= point.z) || (from.z < point.z && to.z >= point.z)) {
            const float height = from.z - to.z;
            const float multiple = (from.x - to.x) / height;
            const float constant = to.z * to.x / height + (to.x - to.z * from.x / height);
            isInside ^= point.z * multiple + constant < point.x;
        }
    }
    return isInside;
}

bool PhysicsLevelBounds::IsInBounds(float3 position) const {
    return std::ranges::any_of(boundsGroups, [&](const BoundsGroup& group) { return group.IsInBounds(position); });
}

}  // namespace Pendra::Physics
