// Many rays against one convex shape, four at a time.
#pragma once

#include <algorithm>

#include "physics/collision/Shapes.h"
#include "physics/core/RayBatcher.h"

namespace TorvekPhysics::WideRayTester {

// Hits are reported in the order of the rays. The last ones are tested one by one where that is cheaper.
template <IConvexShape TShape>
void Test(const TShape& shape, const RigidPose& pose, const Trees::RaySource& rays, IShapeRayHitHandler& hitHandler) {
    using TShapeWide = typename TShape::template Wide<float4>;
    // The handler gets the ray's own limit by reference, so what it writes there also holds for
    // later hits of that ray. Hits beyond the limit are dropped. The 0 is the child, as a convex
    // shape is its own child 0.
    const auto report = [&](int index, float t, float3 normal) {
        float& maximumT = rays.MaximumT(index);
        if (t <= maximumT) hitHandler.OnRayHit(rays.GetRay(index), maximumT, t, normal, 0);
    };

    int next = 0;
    if (rays.RayCount() >= TShapeWide::MinimumWideRayCount) {
        TShapeWide wide;
        wide.Broadcast(shape);
        const RigidPoses poses = Broadcast(pose);
        // With a minimum of 2, seven rays go as 4 and 3, while of five rays the last is left to
        // the loop below.
        while (rays.RayCount() - next >= TShapeWide::MinimumWideRayCount) {
            const int count = std::min(4, rays.RayCount() - next);
            RayWide bundle;
            for (int lane = 0; lane < 4; ++lane) {
                // Lanes past the last ray repeat it, so that no lane stays unset. Only the first
                // `count` lanes are read back, so the copies are not reported.
                const RayData& ray = rays.GetRay(next + std::min(lane, count - 1));
                WriteSlot(ray.Origin, lane, bundle.Origin);
                WriteSlot(ray.Direction, lane, bundle.Direction);
            }
            const RayHitsWide hits = wide.RayTest(poses, bundle);
            for (int lane = 0; lane < count; ++lane) {
                if (hits.Intersected[lane]) report(next + lane, hits.T[lane], ReadSlot(hits.Normal, lane));
            }
            next += count;
        }
    }
    for (; next < rays.RayCount(); ++next) {
        const RayData& ray = rays.GetRay(next);
        const std::optional<RayHit> hit = shape.RayTest(pose, ray.Origin, ray.Direction);
        if (hit) report(next, hit->T, hit->Normal);
    }
}

}  // namespace TorvekPhysics::WideRayTester
