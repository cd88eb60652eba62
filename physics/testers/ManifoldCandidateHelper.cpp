/*
 * Reduces one pair's candidates to at most four contacts and writes them into that pair's lane.
 * Depths come first, because they decide which candidates are dropped and how the rest score. Each
 * later pick builds on the earlier ones, and the first two leave the list so that they can't be
 * picked again.
 */
#include "physics/testers/ManifoldCandidateHelper.h"

#include <cmath>

#include "physics/math/Vector3Wide.h"

namespace TorvekPhysics::CollisionDetection {

void ManifoldCandidateHelper::Reduce(std::span<ManifoldCandidateScalar> candidates, float3 faceNormalA,
                                     float3 localNormal, float3 faceCenterA, float3 faceCenterB, float3 tangentBX,
                                     float3 tangentBY, float epsilonScale, float minimumDepth,
                                     const Matrix3x3& rotationToWorld, float3 worldOffsetB, int slotIndex,
                                     Convex4ContactManifoldWide& manifoldWide) {
    int count = int(candidates.size());
    const auto at = [&](int index) -> ManifoldCandidateScalar& { return candidates[std::size_t(index)]; };
    // The last one moves into the hole.
    const auto take = [&](int index) {
        const ManifoldCandidateScalar taken = at(index);
        at(index) = at(--count);
        return taken;
    };
    // Scaled so that a dot product with it measures along the contact normal instead of A's face
    // normal: with 60 degrees between them, the factor is 2. The two must not be perpendicular.
    const float3 depthAxis = faceNormalA / Dot(faceNormalA, localNormal);
    const float baseDepth = Dot(faceCenterB - faceCenterA, depthAxis);
    const float depthAlongX = Dot(tangentBX, depthAxis), depthAlongY = Dot(tangentBY, depthAxis);
    // Runs backwards because `take` fills the hole with the last candidate, which by then has its
    // depth and has passed.
    for (int i = count - 1; i >= 0; --i) {
        at(i).Depth = baseDepth + depthAlongX * at(i).X + depthAlongY * at(i).Y;
        // Written as a negation so that a depth that is NaN is dropped too.
        if (!(at(i).Depth >= minimumDepth)) take(i);
    }

    const auto write = [&](const ManifoldCandidateScalar& candidate, int contact) {
        const float3 point = faceCenterB + candidate.X * tangentBX + candidate.Y * tangentBY;
        WriteSlot(Transform(point, rotationToWorld) + worldOffsetB, slotIndex, manifoldWide.OffsetA[contact]);
        manifoldWide.Depth[contact][slotIndex] = candidate.Depth;
        manifoldWide.FeatureId[contact][slotIndex] = candidate.FeatureId;
        // All bits set, as a lane comparison gives for true.
        manifoldWide.Exists[contact][slotIndex] = -1;
    };
    if (count <= 4) {
        for (int i = 0; i < count; ++i) write(at(i), i);
        return;
    }

    // The first with the highest score above `highest`, which becomes that score.
    const auto findHighest = [&](float& highest, const auto& scoreOf) {
        // Stays 0 when nothing beats `highest`, so callers must check the score before they trust
        // the index.
        int best = 0;
        for (int i = 0; i < count; ++i) {
            const float score = scoreOf(at(i));
            if (!(score > highest)) continue;
            highest = score;
            best = i;
        }
        return best;
    };
    float highestScore = -3.4028235e38f;
    const ManifoldCandidateScalar first = take(findHighest(highestScore, [&](const ManifoldCandidateScalar& candidate) {
        const float extremity = std::abs(candidate.X * 0.7946898f + candidate.Y * 0.6070158f) * 0.01f * epsilonScale;
        return candidate.Depth >= 0 ? candidate.Depth + extremity : candidate.Depth;
    }));
    write(first, 0);

    float distanceSquared = -1;
    // Starting from -1 lets even a candidate at distance 0 win, so `distanceSquared` is then a
    // real distance.
    const int farthest = findHighest(distanceSquared, [&](const ManifoldCandidateScalar& candidate) {
        const float x = candidate.X - first.X, y = candidate.Y - first.Y;
        return x * x + y * y;
    });
    // With an epsilonScale of 2, candidates less than 0.002 from the first count as the same
    // point, and one contact is enough.
    if (distanceSquared < epsilonScale * 1e-6f * epsilonScale) return;
    const ManifoldCandidateScalar second = take(farthest);
    write(second, 1);

    // The area's sign tells the side of the line. With first at (0, 0) and second at (1, 0), a
    // touching candidate at (0.5, 1) gives -1, so it scores 1 for side -1 and goes to slot 2.
    for (const int side : {-1, 1}) {
        float area = 0;
        const int widest = findHighest(area, [&](const ManifoldCandidateScalar& candidate) {
            const float signedArea =
                (candidate.X - first.X) * (second.Y - first.Y) - (candidate.Y - first.Y) * (second.X - first.X);
            return float(side) * (candidate.Depth < 0 ? signedArea * 0.25f : signedArea);
        });
        // For touching points, this asks for a distance from the line above a thousandth of the
        // line's length. An area still at 0 fails, so an empty side leaves its slot alone.
        if (area * area > distanceSquared * distanceSquared * 1e-6f) write(at(widest), side < 0 ? 2 : 3);
    }
}

}  // namespace TorvekPhysics::CollisionDetection
