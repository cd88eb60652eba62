/*
 * Checks the wide vectors, rotations and symmetric matrices against narrow functions, known
 * results and plain matrix arithmetic in double. Random inputs come from one generator with a
 * fixed seed, shared by the tests of this program, so the values a test sees depend on which tests
 * ran before it. Matrix results are expanded by the Full overloads from lane 0, then compared
 * entry by entry with Product and Transposed. Where exact bits are promised, the tests compare for
 * equality; elsewhere they allow a tolerance.
 */
#include <gtest/gtest.h>

#include <bit>
#include <limits>
#include <random>

#include "physics/math/Symmetric4x4Wide.h"
#include "physics/math/Symmetric5x5Wide.h"
#include "physics/math/Symmetric6x6Wide.h"
#include "physics/math/Text.h"

using namespace TorvekUtilities;

namespace {

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();

std::mt19937 random_(3);

// The distribution is made anew for each number, so the generator is the only state carried from
// call to call.
float RandomNumber() {
    return std::normal_distribution<float>()(random_);
}
float3 RandomVector() {
    return {RandomNumber(), RandomNumber(), RandomNumber()};
}
// Four normally distributed components have no preferred direction, so normalizing them gives
// evenly spread rotations.
quaternion RandomRotation() {
    return Normalize(quaternion{RandomNumber(), RandomNumber(), RandomNumber(), RandomNumber()});
}
// Sees the object as a plain run of floats, so Wide must consist of nothing but float lanes. All
// lanes get different numbers.
template <class Wide>
void FillWithRandomNumbers(Wide& wide) {
    for (std::size_t i = 0; i < sizeof wide / 4; ++i) reinterpret_cast<float*>(&wide)[i] = RandomNumber();
}

void ExpectNear(float3 actual, float3 expected, float tolerance = 1e-5f) {
    EXPECT_NEAR(actual.x, expected.x, tolerance);
    EXPECT_NEAR(actual.y, expected.y, tolerance);
    EXPECT_NEAR(actual.z, expected.z, tolerance);
}
// Compares components, not the rotations they stand for: q and -q turn alike but fail here, so
// expected values must have the right sign.
void ExpectNear(quaternion actual, quaternion expected, float tolerance = 1e-6f) {
    ExpectNear(float3{actual.x, actual.y, actual.z}, float3{expected.x, expected.y, expected.z}, tolerance);
    EXPECT_NEAR(actual.w, expected.w, tolerance);
}

// Fused code would give 5.96e-8.
TEST(WideMath, ProductsAreRoundedBeforeTheyAreAdded) {
    // k is 1 + 2^-12, whose exact square is 1 + 2^-11 + 2^-24. Rounding to float drops the last
    // term in both products, so they cancel exactly; a fused operation would keep it in one of
    // them.
    const float k = 1.000244140625f;
    EXPECT_EQ(Dot(Broadcast(float3{k, -k, 0}), Broadcast(float3{k, k, 0}))[0], 0);
}

TEST(WideMath, ALaneWithoutLengthSpoilsNoOther) {
    Vector3Wide v = Broadcast(float3{0, 3, 4});
    // Lane 2 alone loses its length; the others must still give (0, 3, 4) / 5.
    WriteSlot({0, 0, 0}, 2, v);
    const Vector3Wide unit = Normalize(v);
    for (int lane : {0, 1, 3}) ExpectNear(ReadSlot(unit, lane), {0, 0.6f, 0.8f}, 1e-7f);
    EXPECT_TRUE(std::isnan(unit.X[2]));
}

TEST(WideMath, ElementsLieInLanesOfBundles) {
    const auto at = [](int index) {
        const auto [bundle, lane] = BundleIndexing::GetBundleIndices(index);
        return std::pair(bundle, lane);
    };
    EXPECT_EQ(at(5), std::pair(1, 1));
    // Indices are rounded down, not towards zero: -1 is bundle -1, lane 3, since -1 * 4 + 3 = -1.
    EXPECT_EQ(at(-1), std::pair(-1, 3));
    EXPECT_EQ(BundleIndexing::GetBundleCount(0), 0);
    EXPECT_EQ(BundleIndexing::GetBundleCount(4), 1);
    // Counts are rounded up, as a fifth element needs a second bundle.
    EXPECT_EQ(BundleIndexing::GetBundleCount(5), 2);
}

TEST(WideMath, LanesAreCopiedAndClearedBitByBit) {
    // The bits of a NaN that carries a payload. NaN differs from itself and -0.0 equals 0.0, so
    // the checks below compare them as integers.
    const int payload = 0x7fc12345;
    Vector3Wide source = Broadcast(float3{1, 2, 3}), target = Broadcast(float3{-1, -2, -3});
    WriteSlot({-0.0f, std::bit_cast<float>(payload), 7}, 1, source);
    GatherScatter::CopyLane(source, 1, target, 3);
    EXPECT_EQ(std::bit_cast<int>(target.X[3]), std::bit_cast<int>(-0.0f));
    EXPECT_EQ(std::bit_cast<int>(target.Y[3]), payload);
    EXPECT_EQ(target.Z[3], 7);
    for (int lane : {0, 1, 2}) EXPECT_EQ(ReadSlot(target, lane), (float3{-1, -2, -3}));

    GatherScatter::ClearLane(target, 0);
    EXPECT_EQ(ReadSlot(target, 0), float3{});
    EXPECT_EQ(ReadSlot(target, 1), (float3{-1, -2, -3}));
}

TEST(WideMath, EightLanesGiveTheBitsOfTwiceFour) {
    Matrix3x3Wide a, b;
    FillWithRandomNumbers(a);
    FillWithRandomNumbers(b);
    // Written once for any width, so four and eight lanes run the same steps. It mixes roots,
    // products, minima and rounding to cover several kinds of operation.
    const auto compute = []<class Float>(const Matrix3x3Of<Float>& m) {
        const auto turned = Transform(Normalize(m.X), Normalize(QuaternionOf<Float>{m.Y.X, m.Y.Y, m.Y.Z, m.Z.X}));
        return Matrix3x3Of<Float>{Min(turned, m.Y), Cross(m.X, Abs(m.Z)), m.X * Floor(m.Z.Y)};
    };
    Matrix3x3Wide low, high;
    // Join puts a in the lower four lanes and b in the upper four, and Split undoes this, so low
    // belongs to a and high to b.
    GatherScatter::Split(compute(GatherScatter::Join(a, b)), low, high);
    const Matrix3x3Wide expectedLow = compute(a), expectedHigh = compute(b);
    // Comparing memory also catches a zero of the wrong sign, which == would let pass.
    EXPECT_EQ(std::memcmp(&low, &expectedLow, sizeof low), 0);
    EXPECT_EQ(std::memcmp(&high, &expectedHigh, sizeof high), 0);
}

TEST(WideRotation, TurnsLikeTheNarrowOne) {
    const quaternion a = RandomRotation(), b = RandomRotation();
    const float3 v = RandomVector();
    const QuaternionWide wideA = Broadcast(a), wideB = Broadcast(b);
    // Demands equality, not nearness, so the wide and narrow versions must round in the same way.
    // A reordered sum in one of them can fail here.
    EXPECT_EQ(ReadSlot(Transform(Broadcast(v), wideA), 1), Rotate(a, v));
    EXPECT_EQ(ReadSlot(Concatenate(wideA, wideB), 2), Concatenate(a, b));

    // Concatenate applies its first argument first: turning by a and then by b is the same as
    // turning by the combined rotation.
    ExpectNear(ReadFirst(Transform(Broadcast(v), Concatenate(wideA, wideB))), Rotate(b, Rotate(a, v)));
    ExpectNear(ReadFirst(Transform(Transform(Broadcast(v), wideA), Conjugate(wideA))), v);
    ExpectNear(ReadFirst(Transform(Broadcast(v), Matrix3x3Wide::CreateFromQuaternion(wideA))), Rotate(a, v));
    // The components are the sine and cosine of half the angle: 0.7071 stands for 45 degrees, so
    // this quarter turn about z takes x to y.
    ExpectNear(Rotate({0, 0, 0.70710678f, 0.70710678f}, {1, 0, 0}), {0, 1, 0});
}

TEST(WideRotation, LeadsFromOneDirectionToTheOther) {
    // Opposite directions leave the axis open, as any perpendicular one would do. The expected
    // values fix which one is chosen, including its sign.
    const struct {
        float3 From, To;
        quaternion Expected;
    } cases[] = {
        {{0, 1, 0}, {0, 1, 0}, {0, 0, 0, 1}},
        {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0, 0}},
        {{0, 0, 1}, {0, 0, -1}, {-1, 0, 0, 0}},
        {{0, 1, 0}, {0, -1, 0}, {-1, 0, 0, 0}},
        {{1, 0, 0}, {0, 1, 0}, {0, 0, 0.70710678f, 0.70710678f}},
    };
    for (const auto& [from, to, expected] : cases) {
        ExpectNear(ReadFirst(GetQuaternionBetweenNormalizedVectors(Broadcast(from), Broadcast(to))), expected);
    }
}

TEST(WideRotation, HasAnAxisAndAnApproximateAngle) {
    // A rotation by zero has no axis, so x is expected as a substitute. With w negative the whole
    // quaternion is flipped, which is the same rotation, and the axis comes out as +z. The last
    // angle is really 1.5708; 1.7002 is what the approximation gives.
    const struct {
        quaternion Rotation;
        float3 Axis;
        float Angle;
    } cases[] = {
        {{0, 0, 0, 1}, {1, 0, 0}, 0},
        {{0, 0, 0, -1}, {1, 0, 0}, 0},
        {{1, 0, 0, 0}, {1, 0, 0}, 3.1415927f},
        {{0, 0, -0.70710678f, -0.70710678f}, {0, 0, 1}, 1.7002f},
    };
    for (const auto& [rotation, expectedAxis, expectedAngle] : cases) {
        const auto [axis, angle] = GetApproximateAxisAngleFromQuaternion(Broadcast(rotation));
        ExpectNear(ReadFirst(axis), expectedAxis);
        EXPECT_NEAR(angle[0], expectedAngle, 1e-4f);
    }
}

TEST(MathHelper, ApproximatesTheArcCosine) {
    // Inputs beyond -1 and 1 count as those bounds, and NaN gives 0. The value for 0.5 is 1.110721
    // where the true one is 1.0472, so the test fixes the approximation itself, not the arc
    // cosine.
    const float4 first = MathHelper::ApproximateAcos(float4{-1, -0.5f, 0, notANumber});
    const float4 second = MathHelper::ApproximateAcos(float4{0.5f, 1, 2, -2});
    const float expected[] = {3.1415927f, 2.030872f, 1.5707963f, 0, 1.110721f, 0, 0, 3.1415927f};
    for (int i = 0; i < 8; ++i) EXPECT_NEAR((i < 4 ? first : second)[i % 4], expected[i], 1e-6f) << i;
}

TEST(MathHelper, WrapsDifferencesOfAngles) {
    // The result is the second angle minus the first, brought into one turn: 4 - 0 becomes 4 -
    // 6.283185 = -2.283185, and -3 - 3 = -6 becomes 0.283185.
    const float4 difference = MathHelper::GetSignedAngleDifference(float4{0, 0, 3, 0}, float4{1, 4, -3, -3.5f});
    const float expected[] = {1, -2.283185f, 0.283186f, 2.783185f};
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(difference[i], expected[i], 2e-6f) << i;
    const float pi = 3.14159274f;
    // Both ends of the range give -pi, so it includes -pi and leaves out +pi.
    EXPECT_EQ(MathHelper::GetSignedAngleDifference(float4{}, float4{pi, -pi})[0], -pi);
    EXPECT_EQ(MathHelper::GetSignedAngleDifference(float4{}, float4{pi, -pi})[1], -pi);
}

// Any symmetric matrix as a full one, read from lane 0 through its products with unit vectors.
using FullMatrix = std::vector<std::vector<double>>;

// Only the lower triangle is stored; the entries above the diagonal are mirrored from it.
FullMatrix Full(const Symmetric3x3Wide& m) {
    return {{m.XX[0], m.YX[0], m.ZX[0]}, {m.YX[0], m.YY[0], m.ZY[0]}, {m.ZX[0], m.ZY[0], m.ZZ[0]}};
}
FullMatrix Full(const Symmetric2x2Wide& m) {
    return {{m.XX[0], m.YX[0]}, {m.YX[0], m.YY[0]}};
}
// X, Y and Z are the rows, which fits vectors multiplied from the left.
FullMatrix Full(const Matrix3x3Wide& m) {
    return {{m.X.X[0], m.X.Y[0], m.X.Z[0]}, {m.Y.X[0], m.Y.Y[0], m.Y.Z[0]}, {m.Z.X[0], m.Z.Y[0], m.Z.Z[0]}};
}
FullMatrix Full(const Matrix2x3Wide& m) {
    return {{m.X.X[0], m.X.Y[0], m.X.Z[0]}, {m.Y.X[0], m.Y.Y[0], m.Y.Z[0]}};
}
FullMatrix Full(const Symmetric4x4Wide& m) {
    return {{m.XX[0], m.YX[0], m.ZX[0], m.WX[0]},
            {m.YX[0], m.YY[0], m.ZY[0], m.WY[0]},
            {m.ZX[0], m.ZY[0], m.ZZ[0], m.WZ[0]},
            {m.WX[0], m.WY[0], m.WZ[0], m.WW[0]}};
}
FullMatrix Transposed(const FullMatrix& m) {
    FullMatrix result(m[0].size(), std::vector<double>(m.size()));
    for (std::size_t i = 0; i < m.size(); ++i) {
        for (std::size_t j = 0; j < m[0].size(); ++j) result[j][i] = m[i][j];
    }
    return result;
}
// The entries start at zero and are summed in double, so rounding here is small beside that of the
// float code under test. The columns of a must match the rows of b.
FullMatrix Product(const FullMatrix& a, const FullMatrix& b) {
    FullMatrix result(a.size(), std::vector<double>(b[0].size()));
    for (std::size_t i = 0; i < a.size(); ++i) {
        for (std::size_t j = 0; j < b[0].size(); ++j) {
            for (std::size_t k = 0; k < b.size(); ++k) result[i][j] += a[i][k] * b[k][j];
        }
    }
    return result;
}
// Puts a at the top left, below under it, its transpose to the right and d at the bottom right.
// With a 3x3, a 2x3 and a 2x2 block the result is 5x5; below needs as many rows as d and as many
// columns as a.
FullMatrix FromBlocks(const FullMatrix& a, const FullMatrix& below, const FullMatrix& d) {
    FullMatrix result = a;
    const FullMatrix right = Transposed(below);
    for (std::size_t i = 0; i < a.size(); ++i) result[i].insert(result[i].end(), right[i].begin(), right[i].end());
    for (std::size_t i = 0; i < d.size(); ++i) {
        result.push_back(below[i]);
        result.back().insert(result.back().end(), d[i].begin(), d[i].end());
    }
    return result;
}
FullMatrix Full(const Symmetric5x5Wide& m) {
    return FromBlocks(Full(m.A), Full(m.B), Full(m.D));
}
// B is stored as the block right of A here, while FromBlocks wants the one below, hence the
// transposition.
FullMatrix Full(const Symmetric6x6Wide& m) {
    return FromBlocks(Full(m.A), Transposed(Full(m.B)), Full(m.D));
}

void ExpectNear(const FullMatrix& actual, const FullMatrix& expected, double tolerance = 1e-4) {
    for (std::size_t i = 0; i < expected.size(); ++i) {
        for (std::size_t j = 0; j < expected[0].size(); ++j) {
            EXPECT_NEAR(actual[i][j], expected[i][j], tolerance) << i << ", " << j;
        }
    }
}
template <class Symmetric>
void ExpectInverse(const Symmetric& m) {
    const FullMatrix product = Product(Full(m), Full(Invert(m)));
    // Copied only for its size; every entry is overwritten.
    FullMatrix identity = product;
    for (std::size_t i = 0; i < identity.size(); ++i) {
        for (std::size_t j = 0; j < identity.size(); ++j) identity[i][j] = i == j;
    }
    ExpectNear(product, identity);
}

TEST(SymmetricMatrices, TimesTheirInversesGiveIdentity) {
    for (int i = 0; i < 100; ++i) {
        // A heavy diagonal keeps them well conditioned.
        Symmetric6x6Wide six;
        // Fills the off-diagonal entries too; the loop below then lifts the diagonals of A and D
        // to at least 9.
        FillWithRandomNumbers(six);
        for (Symmetric3x3Wide* block : {&six.A, &six.D}) {
            for (float4* entry : {&block->XX, &block->YY, &block->ZZ}) *entry = 9.0f + Abs(*entry);
        }
        const Symmetric2x2Wide two{six.D.XX, six.D.YX, six.D.YY};
        ExpectInverse(two);
        ExpectInverse(six.A);
        // The entries follow the lower triangle row by row, XX, YX, YY, ZX, ZY, ZZ, with the
        // fourth row last.
        ExpectInverse(Symmetric4x4Wide{six.A.XX, six.A.YX, six.A.YY, six.A.ZX, six.A.ZY, six.A.ZZ, six.B.X.X, six.B.X.Y,
                                       six.B.X.Z, six.D.XX});
        ExpectInverse(Symmetric5x5Wide{six.A, {six.B.X, six.B.Y}, two});
        ExpectInverse(six);
    }
}

TEST(SymmetricMatrices, ProductsMatchFullMatrices) {
    Symmetric3x3Wide m;
    Matrix3x3Wide a, b;
    Vector3Wide v;
    FillWithRandomNumbers(m), FillWithRandomNumbers(a), FillWithRandomNumbers(b), FillWithRandomNumbers(v);
    const FullMatrix fullM = Full(m), fullA = Full(a);
    const Matrix2x3Wide rows{a.X, a.Y};
    const FullMatrix fullRows = Full(rows), skew = Full(Matrix3x3Wide::CreateCrossProduct(v));

    ExpectNear(Full(Multiply(a, m)), Product(fullA, fullM));
    ExpectNear(Full(Multiply(m, a)), Product(fullM, fullA));
    ExpectNear(Full(Multiply(rows, m)), Product(fullRows, fullM));
    ExpectNear(Full(MatrixSandwich(rows, m)), Product(Product(fullRows, fullM), Transposed(fullRows)));
    ExpectNear(Full(SkewSandwich(v, m)), Product(Product(Transposed(skew), fullM), skew));
    // The second argument already holds m * a, so only the multiplication by the transpose of a is
    // left to complete. The result is stored as a symmetric matrix, so the two factors must come
    // from the same sandwich.
    ExpectNear(Full(Symmetric3x3Wide::CompleteMatrixSandwichTranspose(a, Multiply(m, a))),
               Product(Product(Transposed(fullA), fullM), fullA));
    // The mirrored case: a * m is given and the transpose of a is applied on the right.
    ExpectNear(Full(Symmetric3x3Wide::CompleteMatrixSandwichByTranspose(Multiply(a, m), a)),
               Product(Product(fullA, fullM), Transposed(fullA)));
    ExpectNear(Full(Symmetric3x3Wide::CompleteMatrixSandwich(rows, rows)), Product(Transposed(fullRows), fullRows));
    ExpectNear(Full(Symmetric2x2Wide::SandwichScale(rows, Splat(2.0f))),
               Product(fullRows, Transposed(Full(rows * Splat(2.0f)))));
    ExpectNear(Full(MultiplyByTranspose(a, b)), Product(fullA, Transposed(Full(b))));
    EXPECT_NEAR(VectorSandwich(v, m)[0], Dot(v, Transform(v, m))[0], 1e-5f);

    const Symmetric3x3 narrow{m.XX[0], m.YX[0], m.YY[0], m.ZX[0], m.ZY[0], m.ZZ[0]};
    // a is random and not a rotation, yet the product transpose(a) * m * a is defined for any
    // matrix, so it can be checked against the full one.
    const Symmetric3x3 turned = RotationSandwich(ReadFirst(a), narrow);
    EXPECT_NEAR(turned.ZY, Product(Product(Transposed(fullA), fullM), fullA)[2][1], 1e-4f);
}

// B lies below A in the one and right of A in the other.
TEST(SymmetricMatrices, BlocksLieWhereTheTypesSay) {
    const Vector3Wide first = Broadcast(float3{1, 0, 0}), row = Broadcast(float3{1, 2, 3});
    Symmetric6x6Wide six{};
    six.B.X = row;
    // A row vector times the full matrix meets B directly: (1, 0, 0) picks the first row, (1, 2,
    // 3).
    ExpectNear(ReadFirst(Transform(first, Vector3Wide{}, six).Last), {1, 2, 3});
    Symmetric5x5Wide five{};
    five.B.X = row;
    const auto last = Transform(first, Vector2Wide{}, five).Last;
    // Here B has two rows below A, so the vector meets its transpose: X is (1, 0, 0) dot (1, 2, 3)
    // = 1, and Y comes from the empty second row.
    EXPECT_EQ(last.X[0], 1);
    EXPECT_EQ(last.Y[0], 0);
}

TEST(NarrowMatrices, InverseOfARotationIsItsTranspose) {
    const Matrix3x3 rotation = Matrix3x3::CreateFromQuaternion(RandomRotation());
    const Matrix3x3 inverse = Invert(rotation), transpose = Transpose(rotation);
    ExpectNear(inverse.X, transpose.X);
    ExpectNear(inverse.Y, transpose.Y);
    ExpectNear(inverse.Z, transpose.Z);
    const float3 v = RandomVector(), w = RandomVector();
    // The vector stands on the left, so the matrix made from v gives w cross v; the other order
    // would flip the sign.
    ExpectNear(Transform(w, Matrix3x3::CreateCrossProduct(v)), Cross(w, v));
}

TEST(Text, ShowsAllLanes) {
    EXPECT_EQ(ToString(Vector2Wide{{1, 2, 3, 4.5f}, {}}), "<(1, 2, 3, 4.5), (0, 0, 0, 0)>");
    // The matrix prints its lower triangle, with one more entry in each row.
    EXPECT_EQ(ToString(Symmetric3x3{1, 2, 3, 4, 5, 6}), "x: 1, y: 2, 3, z: 4, 5, 6");
}

}  // namespace
