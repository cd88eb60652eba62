// Clipping one face against another finds more points than a manifold holds. Here the best four are chosen: the
// deepest, the one farthest from it, and on either side of the line through both the one that spans the most area.
#pragma once

#include <span>
#include <utility>

#include "physics/collision/ContactManifold.h"
#include "physics/math/Matrix3x3.h"

namespace TorvekPhysics::CollisionDetection {

// A point on B's face, as coordinates along the face's two unit tangents from its centre.
template <class Float>
struct ManifoldCandidateOf {
    Float X, Y;
    Float Depth;  // set by the reduction
    IntOf<Float> FeatureId;
    IntOf<Float> Exists;
};

// Candidates in the order in which they were found. Each has its place in all lanes, so that nothing is stored lane by
// lane; a lane takes the first `Limit` that exist in it.
template <class Float, int Places, int Limit>
struct ManifoldCandidatesOf {
    ManifoldCandidateOf<Float> Items[Places];
    IntOf<Float> Count{};
    int Used = 0;

    [[gnu::always_inline]] void Add(Float x, Float y, IntOf<Float> featureId, IntOf<Float> exists) {
        if constexpr (Places > Limit) exists &= Count < Limit;
        Items[Used++] = ManifoldCandidateOf<Float>{x, y, Float{}, featureId, exists};
        Count -= exists;
    }
    // Written out one after the other, so that candidates stay in registers.
    template <class Action>
    [[gnu::always_inline]] void ForEach(const Action& action) {
        [&]<std::size_t... Place>(std::index_sequence<Place...>)
            __attribute__((always_inline)) { (action(Items[Place]), ...); }(std::make_index_sequence<Places>());
    }
};

// One of a single pair's candidates, for testers that look at their pairs one by one.
struct ManifoldCandidateScalar {
    float X = 0, Y = 0;
    std::int32_t FeatureId = 0;
    float Depth = 0;  // set by the reduction
};

namespace ManifoldCandidateHelper {

// Depths are measured along the contact normal from the plane of A's face; only candidates deeper than `minimumDepth`
// become contacts.
template <class Float, int Places, int Limit>
[[gnu::always_inline]] inline void Reduce(ManifoldCandidatesOf<Float, Places, Limit>& candidates,
                                          const Vector3Of<Float>& faceNormalA, const Vector3Of<Float>& normal,
                                          const Vector3Of<Float>& faceCenterBToFaceCenterA,
                                          const Vector3Of<Float>& tangentBX, const Vector3Of<Float>& tangentBY,
                                          Float epsilonScale, Float minimumDepth,
                                          ManifoldCandidateOf<Float> (&contacts)[4]) {
    using Int = IntOf<Float>;
    const Float zero{};

    const Vector3Of<Float> depthAxis = faceNormalA * (1.0f / Dot(faceNormalA, normal));
    const Float baseDepth = Dot(faceCenterBToFaceCenterA, depthAxis);
    const Float depthAlongX = Dot(tangentBX, depthAxis), depthAlongY = Dot(tangentBY, depthAxis);
    candidates.ForEach([&](ManifoldCandidateOf<Float>& candidate) __attribute__((always_inline)) {
        candidate.Depth = candidate.X * depthAlongX + candidate.Y * depthAlongY - baseDepth;
        candidate.Exists &= candidate.Depth > minimumDepth;
    });

    const auto take = [](Int condition, const ManifoldCandidateOf<Float>& candidate,
                         ManifoldCandidateOf<Float>& contact) {
        contact.X = condition ? candidate.X : contact.X;
        contact.Y = condition ? candidate.Y : contact.Y;
        contact.Depth = condition ? candidate.Depth : contact.Depth;
        contact.FeatureId = condition ? candidate.FeatureId : contact.FeatureId;
    };
    for (auto& contact : contacts) contact = ManifoldCandidateOf<Float>{};

    // A little is added towards one slanted direction, so that equally deep corners don't take turns from step to step.
    constexpr float lowest = -3.4028235e38f;
    const Float extremityScale = epsilonScale * 0.01f;
    Float bestScore = Splat<Float>(lowest);
    candidates.ForEach([&](const ManifoldCandidateOf<Float>& candidate) __attribute__((always_inline)) {
        const Float extremity = Abs(candidate.X * 0.7946898f + candidate.Y * 0.6070158f) * extremityScale;
        const Float score = candidate.Depth + (candidate.Depth >= 0.0f ? extremity : zero);
        const Int isBetter = candidate.Exists & (score > bestScore);
        take(isBetter, candidate, contacts[0]);
        bestScore = isBetter ? score : bestScore;
    });
    contacts[0].Exists = bestScore > lowest;

    Float maximumDistanceSquared = zero;
    candidates.ForEach([&](const ManifoldCandidateOf<Float>& candidate) __attribute__((always_inline)) {
        const Float x = candidate.X - contacts[0].X, y = candidate.Y - contacts[0].Y;
        const Float distanceSquared = x * x + y * y;
        const Int isBetter = candidate.Exists & (distanceSquared > maximumDistanceSquared);
        take(isBetter, candidate, contacts[1]);
        maximumDistanceSquared = isBetter ? distanceSquared : maximumDistanceSquared;
    });
    contacts[1].Exists = maximumDistanceSquared > epsilonScale * epsilonScale * 1e-6f;

    // Points that don't touch yet weigh a quarter.
    const Float edgeX = contacts[1].X - contacts[0].X, edgeY = contacts[1].Y - contacts[0].Y;
    Float minimumArea = zero, maximumArea = zero;
    candidates.ForEach([&](const ManifoldCandidateOf<Float>& candidate) __attribute__((always_inline)) {
        const Float area = (candidate.X - contacts[0].X) * edgeY - (candidate.Y - contacts[0].Y) * edgeX;
        const Float weighted = candidate.Depth < 0.0f ? area * 0.25f : area;
        const Int isLess = candidate.Exists & (weighted < minimumArea);
        const Int isMore = candidate.Exists & (weighted > maximumArea);
        take(isLess, candidate, contacts[2]);
        take(isMore, candidate, contacts[3]);
        minimumArea = isLess ? weighted : minimumArea;
        maximumArea = isMore ? weighted : maximumArea;
    });
    const Float areaThreshold = maximumDistanceSquared * maximumDistanceSquared * 1e-6f;
    contacts[2].Exists = minimumArea * minimumArea > areaThreshold;
    contacts[3].Exists = maximumArea * maximumArea > areaThreshold;
}

// The same for one pair, straight into its lane of the manifold, whose points lie in the frame that `rotationToWorld`
// and `worldOffsetB` lead out of. Up to four candidates that are deep enough are all kept. The normal and the slots
// that are not used are left alone; the candidates change their order.
void Reduce(std::span<ManifoldCandidateScalar> candidates, float3 faceNormalA, float3 localNormal, float3 faceCenterA,
            float3 faceCenterB, float3 tangentBX, float3 tangentBY, float epsilonScale, float minimumDepth,
            const Matrix3x3& rotationToWorld, float3 worldOffsetB, int slotIndex,
            Convex4ContactManifoldWide& manifoldWide);

// Puts the chosen points of B's face where the contacts are measured from: A's centre, in the world's axes.
template <class Float>
[[gnu::always_inline]] inline void PlaceContacts(const ManifoldCandidateOf<Float> (&contacts)[4],
                                                 const Vector3Of<Float>& faceCenterB, const Vector3Of<Float>& tangentBX,
                                                 const Vector3Of<Float>& tangentBY,
                                                 ContactManifoldOf<4, Float>& manifold) {
    for (int i = 0; i < 4; ++i) {
        manifold.OffsetA[i] = faceCenterB + tangentBX * contacts[i].X + tangentBY * contacts[i].Y;
        manifold.Depth[i] = contacts[i].Depth;
        manifold.FeatureId[i] = contacts[i].FeatureId;
        manifold.Exists[i] = contacts[i].Exists;
    }
}

}  // namespace ManifoldCandidateHelper

}  // namespace TorvekPhysics::CollisionDetection
