// Contact constraints: what the narrow phase describes, and the bundles in which the solver keeps it.
// Offsets are measured from body A's centre, and `OffsetB` is B's centre less A's. Normals have unit length and point
// from B, or from the static surface, towards A. A depth is negative while the surfaces are still apart.
#pragma once

#include <string_view>
#include <type_traits>

#include "math/Vectors.h"
#include "physics/constraints/SpringSettings.h"
#include "physics/constraints/TypeProcessor.h"
#include "physics/math/Vector2Wide.h"

namespace TorvekPhysics::Constraints::Contact {

// Contact constraints have the type ids below this one.
inline constexpr int ContactTypeIdCount = 22;

// Whether a contact constraint holds a body against a static.
constexpr bool IsOneBodyContact(int contactTypeId) {
    return contactTypeId < 4 || (contactTypeId >= 8 && contactTypeId < 15);
}

// A constraint on one body has no second one to be offset from.
struct NoOffset {};
template <int BodyCount, class Vector>
using OffsetToB = std::conditional_t<BodyCount == 2, Vector, NoOffset>;

template <class Float>
struct MaterialPropertiesOf {
    Float FrictionCoefficient;
    SpringSettingsOf<Float> SpringSettings;
    Float MaximumRecoveryVelocity;
};

// The names that descriptions have by their counts of bodies and contacts.
inline constexpr std::string_view ConvexNames[2][4] = {
    {"Contact1OneBody", "Contact2OneBody", "Contact3OneBody", "Contact4OneBody"},
    {"Contact1", "Contact2", "Contact3", "Contact4"}};
inline constexpr std::string_view NonconvexNames[2][3] = {
    {"Contact2NonconvexOneBody", "Contact3NonconvexOneBody", "Contact4NonconvexOneBody"},
    {"Contact2Nonconvex", "Contact3Nonconvex", "Contact4Nonconvex"}};

// ---- Convex: the contacts share one normal ----

template <class Float>
struct ConvexContactOf {
    Vector3Of<Float> OffsetA;
    Float Depth;
};

template <int BodyCount, int ContactCount, class Float = float4>
struct ConvexPrestepData {
    ConvexContactOf<Float> Contacts[ContactCount];
    [[no_unique_address]] OffsetToB<BodyCount, Vector3Of<Float>> OffsetB;
    Vector3Of<Float> Normal;
    MaterialPropertiesOf<Float> MaterialProperties;
};

// The tangent impulse is told in the basis that BuildOrthonormalBasis makes of the normal.
template <int ContactCount, class Float = float4>
struct ConvexAccumulatedImpulses {
    Vector2Of<Float> Tangent;
    Float Penetration[ContactCount];
    Float Twist;
};

struct ConstraintContactData {
    float3 OffsetA{};
    float PenetrationDepth = 0;
};

template <int TBodyCount, int TContactCount>
struct ConvexContactConstraint {
    static constexpr int BodyCount = TBodyCount;
    static constexpr int ContactCount = TContactCount;
    static constexpr int ConstraintTypeId = (BodyCount == 1 ? 0 : 4) + ContactCount - 1;
    static constexpr std::string_view Name = ConvexNames[BodyCount - 1][ContactCount - 1];

    using PrestepData = ConvexPrestepData<BodyCount, ContactCount>;
    using AccumulatedImpulses = ConvexAccumulatedImpulses<ContactCount>;

    ConstraintContactData Contacts[ContactCount]{};
    [[no_unique_address]] OffsetToB<BodyCount, float3> OffsetB{};
    float3 Normal{};
    float FrictionCoefficient = 0;
    Constraints::SpringSettings SpringSettings{};
    float MaximumRecoveryVelocity = 0;

    static const Constraints::TypeProcessor& TypeProcessor();

    // All but the contacts.
    void CopyManifoldWideProperties(float3 offsetB, float3 normal, const PairMaterialProperties& material) {
        if constexpr (BodyCount == 2) OffsetB = offsetB;
        Normal = normal;
        FrictionCoefficient = material.FrictionCoefficient;
        SpringSettings = material.SpringSettings;
        MaximumRecoveryVelocity = material.MaximumRecoveryVelocity;
    }
    // Writes one lane of a prestep bundle.
    void ApplyDescription(TypeBatch& batch, int bundleIndex, int innerIndex) const;
};

using Contact1OneBody = ConvexContactConstraint<1, 1>;
using Contact2OneBody = ConvexContactConstraint<1, 2>;
using Contact3OneBody = ConvexContactConstraint<1, 3>;
using Contact4OneBody = ConvexContactConstraint<1, 4>;
using Contact1 = ConvexContactConstraint<2, 1>;
using Contact2 = ConvexContactConstraint<2, 2>;
using Contact3 = ConvexContactConstraint<2, 3>;
using Contact4 = ConvexContactConstraint<2, 4>;

// ---- Nonconvex: each contact has a normal, a friction and an impulse of its own ----

template <class Float>
struct NonconvexContactOf {
    Vector3Of<Float> Offset;
    Float Depth;
    Vector3Of<Float> Normal;
};

template <int BodyCount, int ContactCount, class Float = float4>
struct NonconvexPrestepData {
    MaterialPropertiesOf<Float> MaterialProperties;
    [[no_unique_address]] OffsetToB<BodyCount, Vector3Of<Float>> OffsetB;
    NonconvexContactOf<Float> Contacts[ContactCount];
};

template <int ContactCount, class Float = float4>
struct NonconvexAccumulatedImpulses {
    struct ContactImpulses {
        Vector2Of<Float> Tangent;
        Float Penetration;
    } Contacts[ContactCount];
};

struct NonconvexConstraintContactData {
    float3 OffsetA{};
    float3 Normal{};
    float PenetrationDepth = 0;
};

template <int BodyCount>
struct NonconvexManifoldConstraintProperties {
    [[no_unique_address]] OffsetToB<BodyCount, float3> OffsetB{};
    float FrictionCoefficient = 0;
    Constraints::SpringSettings SpringSettings{};
    float MaximumRecoveryVelocity = 0;
};

template <int TBodyCount, int TContactCount>
struct NonconvexContactConstraint {
    static constexpr int BodyCount = TBodyCount;
    static constexpr int ContactCount = TContactCount;
    static constexpr int ConstraintTypeId = (BodyCount == 1 ? 8 : 15) + ContactCount - 2;
    static constexpr std::string_view Name = NonconvexNames[BodyCount - 1][ContactCount - 2];

    using PrestepData = NonconvexPrestepData<BodyCount, ContactCount>;
    using AccumulatedImpulses = NonconvexAccumulatedImpulses<ContactCount>;

    NonconvexManifoldConstraintProperties<BodyCount> Common{};
    NonconvexConstraintContactData Contacts[ContactCount]{};

    static const Constraints::TypeProcessor& TypeProcessor();

    void CopyManifoldWideProperties(float3 offsetB, const PairMaterialProperties& material) {
        if constexpr (BodyCount == 2) Common.OffsetB = offsetB;
        Common.FrictionCoefficient = material.FrictionCoefficient;
        Common.SpringSettings = material.SpringSettings;
        Common.MaximumRecoveryVelocity = material.MaximumRecoveryVelocity;
    }
    void ApplyDescription(TypeBatch& batch, int bundleIndex, int innerIndex) const;
};

using Contact2NonconvexOneBody = NonconvexContactConstraint<1, 2>;
using Contact3NonconvexOneBody = NonconvexContactConstraint<1, 3>;
using Contact4NonconvexOneBody = NonconvexContactConstraint<1, 4>;
using Contact2Nonconvex = NonconvexContactConstraint<2, 2>;
using Contact3Nonconvex = NonconvexContactConstraint<2, 3>;
using Contact4Nonconvex = NonconvexContactConstraint<2, 4>;

}  // namespace TorvekPhysics::Constraints::Contact
