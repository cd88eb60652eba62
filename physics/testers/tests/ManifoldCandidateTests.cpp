/*
 * Holds the reduction of single candidates against the one that works on lanes. Random sets of
 * eight go through both, and the four slots of the results have to agree one by one. A second,
 * hand-made set shows which candidates fall out for their depth and that the rest keep their
 * order.
 */
#include "physics/testers/ManifoldCandidateHelper.h"

#include <gtest/gtest.h>

#include <random>

namespace TorvekPhysics::CollisionDetection {
namespace {

TEST(ManifoldCandidates, AreReducedAloneAsInLanes) {
    std::mt19937 random(3);
    const auto uniform = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    // The tilt gives the candidates different depths: over X and Z from -1 to 1 the height of A's
    // plane, 0.1 - 0.1 X - 0.05 Z, runs from -0.05 to 0.25.
    const float3 normal{0, -1, 0}, faceNormalA = Normalize(float3{0.1f, 1, 0.05f}), centerA{0, 0.1f, 0}, centerB{};
    const float3 x{1, 0, 0}, y{0, 0, 1};
    for (int round = 0; round < 200; ++round) {
        ManifoldCandidatesOf<float4, 8, 8> inLanes;
        std::vector<ManifoldCandidateScalar> alone;
        for (int i = 0; i < 8; ++i) {
            alone.push_back({uniform(-1, 1), uniform(-1, 1), i});
            inLanes.Add(Splat(alone[std::size_t(i)].X), Splat(alone[std::size_t(i)].Y), Splat(i), Splat(-1));
        }
        ManifoldCandidateOf<float4> expected[4];
        ManifoldCandidateHelper::Reduce(inLanes, Broadcast(faceNormalA), Broadcast(normal),
                                        Broadcast(centerA - centerB), Broadcast(x), Broadcast(y), Splat(1.0f),
                                        Splat(-0.5f), expected);
        // Must start zeroed, since the scalar form writes lane 2 only and lane 1 is checked for
        // zeros below.
        Convex4ContactManifoldWide manifold{};
        ManifoldCandidateHelper::Reduce(alone, faceNormalA, normal, centerA, centerB, x, y, 1, -0.5f,
                                        Matrix3x3::CreateFromQuaternion({}), {0, 7, 0}, 2, manifold);
        for (int i = 0; i < 4; ++i) {
            // Stops the test on a mismatch, as the values of a slot that only one side fills can't
            // be compared.
            ASSERT_EQ(manifold.Exists[i][2], expected[i].Exists[0]);
            EXPECT_EQ(manifold.Exists[i][1], 0) << "another lane was written";
            if (manifold.Exists[i][2] == 0) continue;
            EXPECT_EQ(manifold.FeatureId[i][2], expected[i].FeatureId[0]);
            EXPECT_NEAR(manifold.Depth[i][2], expected[i].Depth[0], 1e-6f);
            EXPECT_EQ(manifold.OffsetA[i].X[2], expected[i].X[0]);
            // Neither axis of the plane has a Y part, so the 7 of the passed offset remains.
            EXPECT_EQ(manifold.OffsetA[i].Y[2], 7);
        }
    }
}

TEST(ManifoldCandidates, AreAllKeptWhenFew) {
    ManifoldCandidateScalar candidates[]{{0, 0, 1}, {0, 0, 2}, {9, 0, 3}, {0, 0, 4}, {9, 0, 5}};
    Convex4ContactManifoldWide manifold{};
    // A's face falls away along X, so that the third and the fifth are far above it.
    ManifoldCandidateHelper::Reduce(candidates, Normalize(float3{1, 1, 0}), {0, -1, 0}, {}, {}, {1, 0, 0}, {0, 0, 1}, 1,
                                    0, Matrix3x3::CreateFromQuaternion({}), {}, 0, manifold);
    int ids[4];
    // An existing slot has all bits set and so keeps its id, while an empty one gives 0. That is
    // why the ids start at 1.
    for (int i = 0; i < 4; ++i) ids[i] = manifold.Exists[i][0] & manifold.FeatureId[i][0];
    EXPECT_EQ(std::vector(ids, ids + 4), (std::vector{1, 2, 4, 0}));
}

}  // namespace
}  // namespace TorvekPhysics::CollisionDetection
