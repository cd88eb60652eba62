// Rays as trees of boxes want them.
#pragma once

#include "physics/core/RayData.h"

namespace TorvekPhysics::Trees {

// The distance to a plane across an axis is plane * InverseDirection - OriginOverDirection: one step per axis.
struct alignas(32) TreeRay {
    float3 OriginOverDirection{};
    float MaximumT = 0;  // in lengths of the direction; a hit shortens it
    float3 InverseDirection{};

    static TreeRay CreateFrom(float3 origin, float3 direction, float maximumT);
    static TreeRay CreateFrom(float3 origin, float3 direction, float maximumT, int id, RayData& rayData) {
        rayData = {origin, id, direction};
        return CreateFrom(origin, direction, maximumT);
    }
};

// What the distances to planes may be off by, as a share of them and of OriginOverDirection. Boxes count as so much
// longer, so that no ray slips between two of them or past a flat one.
inline constexpr float DistanceError = 1.2e-7f;

// A direction along a plane counts as leaving it very slowly, so that no division by zero arises.
inline TreeRay TreeRay::CreateFrom(float3 origin, float3 direction, float maximumT) {
    const auto inverse = [](float component) {
        constexpr float smallest = 1e-15f;
        const float magnitude = std::abs(component);
        return (component < 0 ? -1.0f : 1.0f) / (magnitude >= smallest ? magnitude : smallest);
    };
    const float3 inverseDirection{inverse(direction.x), inverse(direction.y), inverse(direction.z)};
    return {origin * inverseDirection, maximumT, inverseDirection};
}

}  // namespace TorvekPhysics::Trees
