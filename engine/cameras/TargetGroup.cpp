/*
 * Averages the targets' positions by weight and measures the ball around the result. Radius starts
 * from where the object stands now, so it fits moved targets only after UpdateCenter.
 */
#include "engine/cameras/TargetGroup.h"

#include <algorithm>

namespace Pendra::Engine {

void TargetGroup::UpdateCenter() {
    float3 sum{};
    float weights = 0;
    for (const Target& each : Targets) {
        if (!each.target) continue;
        sum += each.target->Position() * each.weight;
        weights += each.weight;
    }
    if (weights > 0) Transform().SetPosition(sum / weights);
}

float TargetGroup::Radius() const {
    float radius = 0;
    for (const Target& each : Targets) {
        // Weightless targets don't pull the centre, and they don't widen the ball either.
        if (each.target && each.weight > 0) {
            radius = std::max(radius, Distance(Transform().Position(), each.target->Position()) + each.radius);
        }
    }
    return radius;
}

}  // namespace Pendra::Engine
