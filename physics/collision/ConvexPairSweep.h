// The sweep of two convex shapes.
#pragma once

#include "physics/collision/ConvexShape.h"
#include "physics/collision/DistanceTesters.h"
#include "physics/collision/SweepTask.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

// How far apart the two shapes would be at four poses.
class IPairSampler {
public:
    // Each lane is one moment of the same pair. The offset runs from A's shape to B's, and
    // ClosestA comes back measured from A's shape, since the search adds A's position to it
    // afterwards.
    virtual PairDistances Test(const Vector3Wide& offsetB, const QuaternionWide& orientationA,
                               const QuaternionWide& orientationB) const = 0;

protected:
    // Not virtual, so protected: nobody can delete a sampler through this interface.
    ~IPairSampler() = default;
};

// Narrows the time in which the shapes can first touch, four moments at a time. Never reports a contact too late.
std::optional<SweepHit> SweepConvexPair(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                        const AngularExpansionData& expansionA, const AngularExpansionData& expansionB,
                                        const IPairSampler& sampler, const SweepSettings& settings);

// Only the sampler depends on the pair of types; the search sees it through the interface and is
// not a template itself.
template <IConvexShape ShapeA, IConvexShape ShapeB, class PairDistanceTester>
class ConvexPairSweepTask final : public SweepTask {
public:
    ConvexPairSweepTask() : SweepTask(ShapeA::TypeId, ShapeB::TypeId) {}

protected:
    std::optional<SweepHit> PreorderedTypeSweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                                const SweepSettings& settings) const override {
        // The casts rest on the order given to the constructor: a.Data has to point to a ShapeA
        // and b.Data to a ShapeB, and nothing here checks it.
        const auto& shapeA = *static_cast<const ShapeA*>(a.Data);
        const auto& shapeB = *static_cast<const ShapeB*>(b.Data);
        // The search keeps a reference to the sampler. This temporary lives until the whole call
        // has returned, which is long enough.
        return SweepConvexPair(a, b, offsetB, shapeA.ComputeAngularExpansionData(),
                               shapeB.ComputeAngularExpansionData(), Sampler(shapeA, shapeB), settings);
    }
    // Two convex shapes have no children to choose among, so filter and context go unread.
    std::optional<SweepHit> PreorderedTypeSweep(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                                const SweepSettings& settings, ISweepFilter&,
                                                const SweepContext&) const override {
        return PreorderedTypeSweep(a, b, offsetB, settings);
    }

private:
    using ShapeWideA = typename ShapeA::template Wide<float4>;
    using ShapeWideB = typename ShapeB::template Wide<float4>;
    static_assert(IPairDistanceTester<PairDistanceTester, ShapeWideA, ShapeWideB>);

    class Sampler final : public IPairSampler {
    public:
        Sampler(const ShapeA& shapeA, const ShapeB& shapeB) {
            // All lanes get the same shape, because they differ in time and not in pair.
            a.Broadcast(shapeA);
            b.Broadcast(shapeB);
        }
        PairDistances Test(const Vector3Wide& offsetB, const QuaternionWide& orientationA,
                           const QuaternionWide& orientationB) const override {
            return PairDistanceTester::Test(a, b, offsetB, orientationA, orientationB, int4{});
        }

    private:
        ShapeWideA a;
        ShapeWideB b;
    };
};

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
