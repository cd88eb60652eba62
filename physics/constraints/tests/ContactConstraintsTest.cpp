/*
 * Tests contact constraints from the bottom up: first single rows and helpers on hand-made wide
 * values, then whole type batches run through the solver loops. ContactWorld carries the second
 * half: Add appends bodies with one constraint and writes its description into the batch, then
 * Solve runs prestep, warm start and iterations over all bundles. Random input comes from fixed
 * seeds, so loops of different widths can be compared bit by bit.
 */
#include "physics/constraints/ContactConstraints.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <vector>

#include "physics/collision/tests/Fingerprint.h"
#include "physics/constraints/ContactFunctions.h"
#include "physics/constraints/ContactLoops.h"
#include "physics/constraints/InequalityHelpers.h"

namespace TorvekPhysics::Constraints::Contact {
namespace {

constexpr float dt = 1.0f / 60;

template <class Vector>
Vector3Wide Wide(Vector v) {
    return Broadcast(float3(v));
}

// The six numbers are the lower triangle of a symmetric tensor, row by row, so the diagonal takes
// places 0, 2 and 5. An equal diagonal stays the same under rotation, so ContactWorld can pass it
// on as a world-space inertia.
BodyInertia Inertia(float inverseMass, float inverseTensor) {
    BodyInertia inertia;
    inertia.InverseMass = inverseMass;
    inertia.InverseInertiaTensor = {inverseTensor, 0, inverseTensor, 0, 0, inverseTensor};
    return inertia;
}

BodyInertias WideInertia(float inverseMass, float inverseTensor) {
    const float4 tensor = Splat(inverseTensor), zero{};
    return {{tensor, zero, tensor, zero, zero, tensor}, Splat(inverseMass)};
}

// The step stays at 1/60 and only the frequency varies. At 30 the angular frequency is 188.4956;
// times dt plus twice the damping ratio that is 5.1416, and 188.4956 / 5.1416 = 36.661. Mass scale
// and softness add up to 1 but for rounding.
TEST(SpringSettings, BecomeSofterOverLongerSteps) {
    struct {
        float frequency, positionErrorToVelocity, effectiveMassScale, softness;
    } const cases[] = {{30, 36.660927f, 0.9417004f, 0.0582995f}, {60, 45.512817f, 0.9811479f, 0.0188520f}};
    for (const auto& expected : cases) {
        const SpringSettings settings(expected.frequency, 1);
        const SpringSettingsWide wide{Splat(settings.AngularFrequency), Splat(settings.TwiceDampingRatio)};
        const Springiness<float4> springiness = wide.ComputeSpringiness(dt);
        EXPECT_FLOAT_EQ(springiness.PositionErrorToVelocity[2], expected.positionErrorToVelocity);
        EXPECT_FLOAT_EQ(springiness.EffectiveMassCFMScale[2], expected.effectiveMassScale);
        EXPECT_NEAR(springiness.SoftnessImpulseScale[2], expected.softness, 1e-7f);
    }
}

// X cross normal gives Y in each case, as (0, 1, 0) x (0, 0, 1) = (1, 0, 0). Reversing the normal
// reverses X and leaves Y.
TEST(TangentBasis, IsOrthonormalAndKeepsItsSigns) {
    struct {
        float3 normal, x, y;
    } const cases[] = {
        {{0, 0, 1}, {0, 1, 0}, {1, 0, 0}}, {{0, 0, -1}, {0, -1, 0}, {1, 0, 0}}, {{0, 1, 0}, {0, 0, -1}, {1, 0, 0}}};
    for (const auto& [normal, x, y] : cases) {
        const auto basis = BuildOrthonormalBasis(Wide(normal));
        EXPECT_EQ(ReadFirst(basis.X), x);
        EXPECT_EQ(ReadFirst(basis.Y), y);
    }
}

// The expected bias is the least of depth x 60, depth x 36.66 and the recovery velocity 2:
// min(-0.6, -0.3666, 2) = -0.6 for the gap, min(60, 36.66, 2) = 2 for depth 1. Only a speed along
// the normal below the bias is raised to it, so -0.5 stays and -1 becomes -0.6.
TEST(PenetrationLimit, PushesOnlyWhatWouldSinkIn) {
    const Springiness<float4> rigid{Splat(36.66f), Splat(1.0f), Splat(0.0f)};
    struct {
        float depth, approach, bias, speedAfter;
    } const cases[] = {
        {-0.01f, 0.5f, -0.6f, -0.5f},  // closes less than the gap
        {-0.01f, 1.0f, -0.6f, -0.6f},  // loses only the excess
        {1, 0, 2, 2},                  // pushed out no faster than the recovery velocity
    };
    for (const auto& [depth, approach, bias, speedAfter] : cases) {
        const BodyInertias inertias[1] = {WideInertia(1, 0)};
        const Vector3Wide normal = Wide(float3{0, 1, 0}), offsets[1] = {Wide(float3{0, -1, 0})};
        PenetrationLimit<1, float4> row;
        row.Prestep(inertias, offsets, normal, Splat(depth), rigid, Splat(2.0f), 60);
        EXPECT_NEAR(row.BiasVelocity[0], bias, 1e-6f);

        BodyVelocities velocities[1] = {{Wide(float3{0, -approach, 0}), Wide(float3{})}};
        float4 impulse{};
        row.Solve(inertias, normal, rigid.SoftnessImpulseScale, impulse, velocities);
        EXPECT_NEAR(velocities[0].Linear.Y[0], speedAfter, 1e-6f);
    }
}

// The row must drop the spoiled total to 0 and take back the 3 it held, which at inverse mass 1
// gives the body -3. Otherwise the bad value would be kept and come back with the next warm start.
TEST(PenetrationLimit, ForgetsAnImpulseThatIsNotANumber) {
    const BodyInertias inertias[1] = {WideInertia(1, 0)};
    PenetrationLimit<1, float4> row{};
    row.EffectiveMass = Splat(1.0f);
    row.BiasVelocity = Splat(NAN);
    BodyVelocities velocities[1] = {{Wide(float3{}), Wide(float3{})}};
    float4 impulse = Splat(3.0f);
    row.Solve(inertias, Wide(float3{0, 1, 0}), float4{}, impulse, velocities);
    EXPECT_EQ(impulse[0], 0);
    EXPECT_EQ(velocities[0].Linear.Y[0], -3);
}

// The first argument receives the new total, the second the part really applied. From a total of
// 1, an impulse of -3 would lead to -2, so the total stops at 0 and the impulse becomes -1.
TEST(InequalityHelpers, NeverPull) {
    float4 accumulated = Splat(1.0f), impulse{-3, -0.5f, 2, NAN};
    InequalityHelpers::ClampPositive(accumulated, impulse);
    const float expected[4][2] = {{0, -1}, {0.5f, -0.5f}, {3, 2}, {0, -1}};
    for (int lane = 0; lane < 4; ++lane) {
        EXPECT_EQ(accumulated[lane], expected[lane][0]);
        EXPECT_EQ(impulse[lane], expected[lane][1]);
    }
}

// (3, 4) has length 5, so a limit of 1 scales both parts by 1/5; limiting each axis by itself
// would give (1, 1) and turn the direction.
TEST(TangentFriction, IsShortenedAsAWhole) {
    // Bodies at rest and no impulse wanted: what is kept of (3, 4) is the limit's length in the same direction.
    struct {
        float maximum;
        float x, y;
    } const cases[] = {{1, 0.6f, 0.8f}, {10, 3, 4}, {0, 0, 0}};
    for (const auto& [maximum, x, y] : cases) {
        const BodyInertias inertias[1] = {WideInertia(0, 0)};
        const TangentFriction<1, float4> row{{Wide(float3{})}, {Splat(1.0f), float4{}, Splat(1.0f)}};
        BodyVelocities velocities[1] = {{Wide(float3{}), Wide(float3{})}};
        TorvekUtilities::Vector2Wide impulse{Splat(3.0f), Splat(4.0f)};
        row.Solve(inertias, Wide(float3{0, 1, 0}), Splat(maximum), impulse, velocities);
        EXPECT_FLOAT_EQ(impulse.X[1], x);
        EXPECT_FLOAT_EQ(impulse.Y[1], y);
    }
}

// A depth of exactly 0 counts as touching. When nothing touches, the mean runs over all contacts,
// (1 + 10 + 4) / 3 = 5, so no count of zero is divided by.
TEST(FrictionCenter, IsTheMeanOfTheContactsThatTouch) {
    const auto centerX = [](float depth0, float depth1, float depth2) {
        const ConvexContactOf<float4> contacts[3] = {{Wide(float3{1, 0, 0}), Splat(depth0)},
                                                     {Wide(float3{10, 0, 0}), Splat(depth1)},
                                                     {Wide(float3{4, 0, 0}), Splat(depth2)}};
        return ConvexContactFunctions<2, 3>::FrictionCenter(contacts).X[0];
    };
    EXPECT_FLOAT_EQ(centerX(0.1f, -0.2f, 0.3f), 2.5f);
    EXPECT_FLOAT_EQ(centerX(-0.1f, 0, -0.3f), 10);
    EXPECT_FLOAT_EQ(centerX(-0.1f, -0.2f, -0.3f), 5);
}

// A type batch with its bodies, solved by one width of loops.
template <class Constraint>
struct ContactWorld {
    BufferPool pool;
    TypeBatch batch;
    std::vector<RigidPose> poses;
    std::vector<BodyInertia> inertias;
    std::vector<BodyVelocity> velocities;

    ContactWorld() { Constraint::TypeProcessor().Initialize(batch, 4, pool); }
    ~ContactWorld() { batch.Dispose(pool); }

    // Each constraint gets bodies of its own, so no two lanes write the same body. Body a has
    // inverse mass 1 and b has 1/2; one-body types drop b.
    void Add(const Constraint& constraint, BodyVelocity a, BodyVelocity b = {}) {
        int bodies[2] = {int(velocities.size()), int(velocities.size()) + 1};
        const BodyVelocity added[2] = {a, b};
        for (int i = 0; i < Constraint::BodyCount; ++i) {
            velocities.push_back(added[i]);
            inertias.push_back(Inertia(1.0f / float(1 + i), 2.5f));
            poses.emplace_back();
        }
        // The handle is the count before the call and so equals the new index. Index 6 goes to
        // bundle 6 >> 2 = 1, lane 6 & 3 = 2.
        const int index = Constraint::TypeProcessor().Allocate(batch, {batch.ConstraintCount}, bodies, pool);
        constraint.ApplyDescription(batch, index >> 2, index & 3);
    }
    // Call it after the last Add: the pointers are taken here, and a growing vector moves its
    // elements.
    void Solve(const SolveLoops& loops, int iterations = 8) {
        const SolverBodies bodies{poses.data(), inertias.data(), velocities.data()};
        const int end = batch.BundleCount();
        loops.Prestep(batch, bodies, dt, 0, end);
        loops.WarmStart(batch, bodies, 0, end);
        for (int i = 0; i < iterations; ++i) loops.SolveIteration(batch, bodies, 0, end);
    }
};

template <class Constraint>
Constraint RandomConstraint(std::mt19937& random) {
    std::uniform_real_distribution<float> unit(-1, 1);
    // Braces evaluate from left to right, so x, y and z take their random numbers in the same
    // order with every compiler.
    const auto vector = [&] { return float3{unit(random), unit(random), unit(random)}; };
    Constraint constraint;
    const PairMaterialProperties material{0.5f, 2, SpringSettings(30, 1)};
    constexpr bool convex = requires { constraint.Normal; };
    // Drawn ahead of the call below, because the order in which a call evaluates its arguments is
    // open and the normal draws numbers too.
    const float3 offsetB = vector();
    if constexpr (convex) {
        constraint.CopyManifoldWideProperties(offsetB, Normalize(vector()), material);
    } else {
        constraint.CopyManifoldWideProperties(offsetB, material);
    }
    for (auto& contact : constraint.Contacts) {
        contact.OffsetA = vector();
        // Between -0.02 and 0.02, so that both touching and separated contacts can occur.
        contact.PenetrationDepth = unit(random) * 0.02f;
        if constexpr (!convex) contact.Normal = Normalize(vector());
    }
    return constraint;
}

template <class Constraint>
class ContactLoopsTest : public testing::Test {};
using AllContacts = testing::Types<Contact1OneBody, Contact2OneBody, Contact3OneBody, Contact4OneBody, Contact1,
                                   Contact2, Contact3, Contact4, Contact2NonconvexOneBody, Contact3NonconvexOneBody,
                                   Contact4NonconvexOneBody, Contact2Nonconvex, Contact3Nonconvex, Contact4Nonconvex>;
TYPED_TEST_SUITE(ContactLoopsTest, AllContacts);

// 21 constraints fill one group of sixteen lanes and leave a part of the next empty.
template <class Constraint>
std::vector<BodyVelocity> SolveRandomContacts(const SolveLoops& loops) {
    // Six bundles in all, the last with a single lane in use. The seed is set anew in each call,
    // so every choice of loops starts from the same constraints and velocities.
    std::mt19937 random(7);
    std::uniform_real_distribution<float> speed(-2, 2);
    ContactWorld<Constraint> world;
    for (int i = 0; i < 21; ++i) {
        const auto constraint = RandomConstraint<Constraint>(random);
        const BodyVelocity a({speed(random), speed(random), 0}), b({0, speed(random), speed(random)});
        world.Add(constraint, a, b);
    }
    world.Solve(loops);
    return world.velocities;
}

// memcmp tells even 0 from -0, but would accept equal bits that are not a number; hence the look
// at a finite value first.
TYPED_TEST(ContactLoopsTest, GiveTheSameBitsInEveryWidth) {
    const auto solved = SolveRandomContacts<TypeParam>;
    const std::vector<BodyVelocity> expected = solved(*FourLaneLoops[TypeParam::ConstraintTypeId]);
    EXPECT_TRUE(std::isfinite(expected.back().Linear.x));
#if defined(__x86_64__)
    for (const auto& [loops, supported] : {std::pair(&EightLaneLoops, __builtin_cpu_supports("avx2")),
                                           std::pair(&SixteenLaneLoops, __builtin_cpu_supports("avx512bw"))}) {
        // Loops built for instructions that the processor lacks would crash the test.
        if (!supported) continue;
        const std::vector<BodyVelocity> wide = solved(*(*loops)[TypeParam::ConstraintTypeId]);
        EXPECT_EQ(std::memcmp(wide.data(), expected.data(), expected.size() * sizeof(BodyVelocity)), 0);
    }
#endif
}

// The number comes from one build; all others must arrive at it.
TEST(SameBits, OfTheContactSolver) {
    // The lambda unpacks the type list and the comma fold runs it from left to right, so a change
    // to AllContacts or its order changes what enters the fingerprint.
    Fingerprint fingerprint;
    [&]<class... Constraints>(testing::Types<Constraints...>) {
        const auto add = [&](const std::vector<BodyVelocity>& velocities) {
            for (const BodyVelocity& velocity : velocities) fingerprint.Add(velocity);
        };
        (add(SolveRandomContacts<Constraints>(*FourLaneLoops[Constraints::ConstraintTypeId])), ...);
    }(AllContacts());
    EXPECT_EQ(fingerprint.Value(), 3231002581907052185u);
}

// Convex types take three rows for the manifold and one for each contact, 7 for four contacts; the
// others take three for each contact, 12 for four.
TYPED_TEST(ContactLoopsTest, HaveTheTypeIdThatTellsTheBodies) {
    constexpr int typeId = TypeParam::ConstraintTypeId;
    EXPECT_EQ(IsOneBodyContact(typeId), TypeParam::BodyCount == 1);
    EXPECT_EQ(TypeParam::TypeProcessor().BodiesPerConstraint(), TypeParam::BodyCount);
    constexpr bool convex = requires(TypeParam constraint) { constraint.Normal; };
    EXPECT_EQ(TypeParam::TypeProcessor().ConstrainedDegreesOfFreedom(),
              convex ? 3 + TypeParam::ContactCount : 3 * TypeParam::ContactCount);
}

// All four lanes are first filled with default constraints, since an unused lane may hold anything
// and could not be compared with zero.
TEST(ContactDescription, WritesItsOwnLane) {
    ContactWorld<Contact2Nonconvex> world;
    Contact2Nonconvex constraint;
    constraint.CopyManifoldWideProperties({1, 2, 3}, {0.5f, 2, SpringSettings(30, 1)});
    constraint.Contacts[1] = {{4, 5, 6}, {0, 0, 1}, 0.25f};
    for (int i = 0; i < 4; ++i) world.Add(Contact2Nonconvex{}, {}, {});
    constraint.ApplyDescription(world.batch, 0, 2);

    const auto& bundle = *reinterpret_cast<const Contact2Nonconvex::PrestepData*>(world.batch.PrestepData.Memory);
    EXPECT_EQ(ReadSlot(bundle.OffsetB, 2), (float3{1, 2, 3}));
    EXPECT_EQ(ReadSlot(bundle.Contacts[1].Offset, 2), (float3{4, 5, 6}));
    EXPECT_EQ(ReadSlot(bundle.Contacts[1].Normal, 2), (float3{0, 0, 1}));
    EXPECT_EQ(bundle.Contacts[1].Depth[2], 0.25f);
    EXPECT_EQ(bundle.MaterialProperties.MaximumRecoveryVelocity[2], 2);
    for (const int other : {0, 1, 3}) EXPECT_EQ(ReadSlot(bundle.Contacts[1].Offset, other), float3{});
}

// Bit 0 of i chooses the sign of x and bit 1 that of z: i = 2 gives the corner (-0.5, -0.5, 0.5).
Contact4OneBody BoxOnFloor(float friction) {
    Contact4OneBody contact;
    contact.CopyManifoldWideProperties({}, {0, 1, 0}, {friction, 2, SpringSettings(30, 1)});
    for (int i = 0; i < 4; ++i) contact.Contacts[i].OffsetA = {i & 1 ? 0.5f : -0.5f, -0.5f, i & 2 ? 0.5f : -0.5f};
    return contact;
}

// Stopping a fall at speed 1 takes a normal impulse of about 1, so friction 0.5 allows about 0.5,
// far more than the slide of 0.05 needs. Friction 0 must leave the slide as it is.
TEST(ConvexContact, StopsASlidingBodyOnlyWithFriction) {
    ContactWorld<Contact4OneBody> world;
    for (const float friction : {0.0f, 0.5f}) world.Add(BoxOnFloor(friction), BodyVelocity({0.05f, -1, 0}));
    world.Solve(Contact4OneBody::TypeProcessor().Loops(world.batch), 30);
    EXPECT_NEAR(world.velocities[0].Linear.y, 0, 0.05f);  // the spring gives way a little
    EXPECT_FLOAT_EQ(world.velocities[0].Linear.x, 0.05f);
    EXPECT_NEAR(world.velocities[1].Linear.x, 0, 0.005f);
}

// With a second body that nothing can move, two bodies do what one body does against a static.
TEST(ConvexContact, TreatsAnImmovableBodyAsAStatic) {
    std::mt19937 random(3);
    const auto one = RandomConstraint<Contact3OneBody>(random);
    Contact3 two;
    // The material must repeat that of RandomConstraint for the results to agree. The offset is
    // free, as the second body neither moves nor turns.
    two.CopyManifoldWideProperties({1, 2, 3}, one.Normal, {0.5f, 2, SpringSettings(30, 1)});
    std::copy(std::begin(one.Contacts), std::end(one.Contacts), two.Contacts);

    const BodyVelocity falling({1, -3, 2}, {0.5f, 0, 1});
    ContactWorld<Contact3OneBody> against;
    against.Add(one, falling);
    // The table goes by type id: 2 is Contact3OneBody, 6 below is Contact3.
    against.Solve(*FourLaneLoops[2]);
    ContactWorld<Contact3> with;
    with.Add(two, falling);
    // Has to follow Add, which writes an inverse mass of 1/2 for this body.
    with.inertias[1] = {};
    with.Solve(*FourLaneLoops[6]);
    EXPECT_EQ(with.velocities[0].Linear, against.velocities[0].Linear);
    EXPECT_EQ(with.velocities[0].Angular, against.velocities[0].Angular);
    EXPECT_EQ(with.velocities[1].Linear, float3{});
}

TEST(IncrementalContactUpdate, MovesDepthsOnWithTheBodies) {
    ContactWorld<Contact2> world;
    Contact2 contact;
    contact.CopyManifoldWideProperties({0, -1, 0}, {0, 1, 0}, {});
    contact.Contacts[0] = {{1, 0, 0}, 0.5f};
    contact.Contacts[1] = {{-1, 0, 0}, 0.5f};
    // A rises at 2 and turns its first contact up at 1; B rises at 1.
    world.Add(contact, BodyVelocity({0, 2, 0}, {0, 0, 1}), BodyVelocity({0, 1, 0}));
    const SolverBodies bodies{world.poses.data(), world.inertias.data(), world.velocities.data()};
    Contact2::TypeProcessor().Loops(world.batch).IncrementallyUpdateContactData(world.batch, bodies, 0.1f, 0, 1);

    const auto& bundle = *reinterpret_cast<const Contact2::PrestepData*>(world.batch.PrestepData.Memory);
    // At this contact A rises at 2 + 1 = 3 and B at 1, so the depth loses (3 - 1) x 0.1 = 0.2. At
    // the other contact the turn takes 1 away from A, both rise at 1 and the depth stays.
    EXPECT_FLOAT_EQ(bundle.Contacts[0].Depth[0], 0.3f);
    EXPECT_FLOAT_EQ(bundle.Contacts[1].Depth[0], 0.5f);
}

}  // namespace
}  // namespace TorvekPhysics::Constraints::Contact
