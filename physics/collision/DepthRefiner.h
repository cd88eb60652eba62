// How deep any two convex shapes lie in each other, and along which normal: for testers without a formula for it.
#pragma once

#include "physics/collision/LeastDepthSearch.h"
#include "physics/collision/SupportFinders.h"

namespace TorvekPhysics::CollisionDetection {

// In A's frame.
struct RefinedDepth {
    float4 Depth;            // negative where the shapes are apart
    Vector3Wide Normal;      // of unit length, from A towards B
    Vector3Wide WitnessOnA;  // A's deepest point along the normal
};

template <ISupportFinder SupportFinderA, ISupportFinder SupportFinderB>
struct DepthRefiner {
    using ShapeWideA = typename SupportFinderA::ShapeWide;
    using ShapeWideB = typename SupportFinderB::ShapeWide;

    // The least depth of four pairs, each within `searchEpsilon`. One that turns out below the threshold is not refined
    // further. Inactive lanes hold nothing of use, and their shapes are not read.
    static RefinedDepth FindMinimumDepth(const ShapeWideA& a, const ShapeWideB& b, const Vector3Wide& localOffsetB,
                                         const Matrix3x3Wide& localOrientationB, const Vector3Wide& initialNormal,
                                         int4 inactiveLanes, float4 searchEpsilon, float4 minimumDepthThreshold,
                                         int maximumIterations = 50) {
        const float4 marginA = SupportFinderA::GetMargin(a), margins = marginA + SupportFinderB::GetMargin(b);
        const auto search = [&](int lane) {
            return LeastDepthSearch(ReadSlot(initialNormal, lane), searchEpsilon[lane],
                                    minimumDepthThreshold[lane] - margins[lane], maximumIterations);
        };
        LeastDepthSearch searches[]{search(0), search(1), search(2), search(3)};

        for (int4 done = inactiveLanes;;) {
            Vector3Wide direction{};
            for (int lane = 0; lane < 4; ++lane) {
                done[lane] |= searches[lane].IsDone() ? -1 : 0;
                WriteSlot(searches[lane].Direction(), lane, direction);
            }
            if (All(done)) break;
            const Vector3Wide onA = SupportFinderA::ComputeLocalSupport(a, direction, done);
            const Vector3Wide support =
                onA - (SupportFinderB::ComputeSupport(b, localOrientationB, -direction, done) + localOffsetB);
            for (int lane = 0; lane < 4; ++lane) {
                if (done[lane] == 0) searches[lane].Add(ReadSlot(support, lane), ReadSlot(onA, lane));
            }
        }

        RefinedDepth refined{};
        for (int lane = 0; lane < 4; ++lane) {
            refined.Depth[lane] = searches[lane].Depth + margins[lane];
            WriteSlot(searches[lane].Normal, lane, refined.Normal);
            WriteSlot(searches[lane].Witness, lane, refined.WitnessOnA);
        }
        refined.WitnessOnA += refined.Normal * marginA;
        return refined;
    }
};

}  // namespace TorvekPhysics::CollisionDetection
