// The sweep of a golf ball over its ground: the exact time of impact, in one walk down the mesh's tree.
#pragma once

#include "physics/collision/CompoundPairSweep.h"
#include "physics/collision/Sphere.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

// When a ball first touches a triangle from the front; nothing if it never does within the time, moves away, or is
// behind the triangle by then. All in one frame.
struct SphereTriangleImpact {
    float T;
    float3 Position;  // of the centre
    float3 Nearest;   // the triangle's point
};
std::optional<SphereTriangleImpact> FindImpact(const Triangle& triangle, float3 center, float3 velocity, float radius,
                                               float maximumT);

// A mesh that turns is left to the general sweep.
class SphereMeshSweepTask final : public CompoundPairSweepTask<Sphere, Mesh> {
protected:
    std::optional<SweepHit> PreorderedTypeSweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                                const SweepSettings& settings, ISweepFilter& filter,
                                                const SweepContext& context) const override;
};

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
