// Two phones and a server play the same shot, so every compiler, instruction set and optimisation must give the same
// bits. The numbers here come from one build; all others must arrive at them.
#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Sphere.h"
#include "physics/collision/Triangle.h"
#include "physics/collision/tests/Fingerprint.h"
#include "physics/math/Symmetric4x4Wide.h"
#include "physics/math/Symmetric5x5Wide.h"
#include "physics/math/Symmetric6x6Wide.h"

using namespace TorvekPhysics;

namespace {

// Random numbers between -2 and 2 for a bundle of any kind.
template <class Bundle>
void Fill(Bundle& bundle, std::mt19937& random) {
    // The bundle is copied over as raw words, so it must be trivially copyable and hold nothing
    // but 32-bit floats.
    float words[sizeof(Bundle) / 4];
    // The standard fixes the output of mt19937 but not that of its distributions, so the scaling
    // is done by hand. Read as signed, a word of 2^30 becomes 1 and one of -2^31 becomes -2;
    // multiplying by a power of two rounds nothing.
    for (float& word : words) word = float(std::int32_t(random())) * 0x1p-30f;
    std::memcpy(&bundle, words, sizeof bundle);
}

TEST(SameBits, OfTheMathematics) {
    std::mt19937 random(11);
    Fingerprint fingerprint;
    for (int i = 0; i < 1000; ++i) {
        Symmetric6x6Wide m;
        Matrix3x3Wide a;
        QuaternionWide q;
        // The commas keep the order of the draws. Another order would give other numbers and
        // another fingerprint.
        Fill(m, random), Fill(a, random), Fill(q, random);
        q = Normalize(q);
        fingerprint.Add(Invert(m));
        // The smaller matrices are cut from the same numbers as m, so they use up no draws.
        fingerprint.Add(Invert(Symmetric5x5Wide{m.A, {a.X, a.Y}, {m.D.XX, m.D.YX, m.D.YY}}));
        fingerprint.Add(
            Invert(Symmetric4x4Wide{m.A.XX, m.A.YX, m.A.YY, m.A.ZX, m.A.ZY, m.A.ZZ, m.D.XX, m.D.YX, m.D.YY, m.D.ZZ}));
        fingerprint.Add(Transform(a.X, q));
        fingerprint.Add(TorvekUtilities::GetQuaternionBetweenNormalizedVectors(Normalize(a.X), Normalize(a.Y)));
        fingerprint.Add(TorvekUtilities::GetApproximateAxisAngleFromQuaternion(q));
        fingerprint.Add(SkewSandwich(a.Z, m.A));
        fingerprint.Add(MathHelper::GetSignedAngleDifference(a.X.X, a.X.Y));
        fingerprint.Add(Rotate(ReadFirst(q), ReadFirst(a.X)));
    }
    // This number depends on the seed, the count of rounds and the order of all calls above;
    // changing any of them calls for a new one.
    EXPECT_EQ(fingerprint.Value(), 9620201946370350918u);
}

template <class Wide>
void AddShape(Fingerprint& fingerprint, std::mt19937& random) {
    Wide shape;
    RigidPoses poses;
    RayWide rays;
    Fill(shape, random), Fill(poses, random), Fill(rays, random);
    poses.Orientation = Normalize(poses.Orientation);
    // Origins now reach from -10 to 10, while the shapes' own numbers stay within 2.
    rays.Origin *= Splat(5.0f);
    fingerprint.Add(shape.GetBounds(poses.Orientation));
    fingerprint.Add(shape.RayTest(poses, rays));
}

TEST(SameBits, OfTheShapes) {
    std::mt19937 random(12);
    Fingerprint fingerprint;
    for (int i = 0; i < 1000; ++i) {
        AddShape<SphereWide>(fingerprint, random);
        AddShape<CapsuleWide>(fingerprint, random);
        AddShape<BoxWide>(fingerprint, random);
        AddShape<TriangleWide>(fingerprint, random);
        AddShape<CylinderWide>(fingerprint, random);
    }
    EXPECT_EQ(fingerprint.Value(), 13486074956506399843u);
}

}  // namespace
