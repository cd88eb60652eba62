/*
 * Scans all vertices of each lane's hull for the one with the largest dot product along that
 * lane's direction.
 */
#include "physics/collision/SupportFinders.h"

namespace TorvekPhysics::CollisionDetection {

// Four vertices at a time; of equals, the first bundle and then the lowest lane win.
Vector3Wide ConvexHullSupportFinder::ComputeLocalSupport(const ConvexHullWide& shape, const Vector3Wide& direction,
                                                         int4 terminatedLanes) {
    Vector3Wide support{};
    for (int slot = 0; slot < 4; ++slot) {
        // A negative mask marks a finished lane, whose support stays zero.
        if (terminatedLanes[slot] < 0) continue;
        const auto& points = shape.Hulls[std::size_t(slot)].Points;
        const Vector3Wide along = Rebroadcast(direction, slot);
        float4 best = Dot(points[0], along);
        // Bundle 0 is the first best, so a hull needs at least one.
        int4 bestBundles{};
        for (int i = 1; i < points.Length(); ++i) {
            const float4 candidate = Dot(points[i], along);
            const int4 isFurther = candidate > best;
            best = isFurther ? candidate : best;
            bestBundles = isFurther ? Splat(i) : bestBundles;
        }
        int lane = 0;
        for (int i = 1; i < 4; ++i) {
            if (best[i] > best[lane]) lane = i;
        }
        // The winning lane also tells which bundle its best vertex came from.
        CopySlot(points[bestBundles[lane]], lane, support, slot);
    }
    return support;
}

}  // namespace TorvekPhysics::CollisionDetection
