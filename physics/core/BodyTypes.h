// What a body is made of. Poses, velocities and inertias are records of 32 bytes, so that four of them are
// gathered into lanes with aligned loads and transposes.
#pragma once

#include "math/Quaternion.h"
#include "physics/collision/CollidableReference.h"
#include "physics/core/Handles.h"
#include "physics/math/Symmetric3x3.h"

namespace TorvekPhysics {

struct alignas(32) RigidPose {
    float3 Position{};
    float padding = 0;
    quaternion Orientation{};

    RigidPose() = default;
    explicit RigidPose(float3 position, quaternion orientation = {}) : Position(position), Orientation(orientation) {}
};

struct alignas(32) BodyVelocity {
    float3 Linear{};
    float linearPadding = 0;
    float3 Angular{};  // radians per second about the world's axes
    float angularPadding = 0;

    BodyVelocity() = default;
    explicit BodyVelocity(float3 linear, float3 angular = {}) : Linear(linear), Angular(angular) {}
};

// All zero means kinematic: nothing but its own velocity moves the body.
struct alignas(32) BodyInertia {
    TorvekUtilities::Symmetric3x3 InverseInertiaTensor{};
    float InverseMass = 0;
    float padding = 0;
};

static_assert(sizeof(RigidPose) == 32 && sizeof(BodyVelocity) == 32 && sizeof(BodyInertia) == 32);

// Set 0 holds the active bodies, every other set one sleeping island. A handle that no body owns has (-1, -1).
struct BodyLocation {
    std::int32_t SetIndex = -1;
    std::int32_t Index = -1;

    constexpr bool operator==(const BodyLocation&) const = default;
};

struct BodyActivity {
    float SleepThreshold = 0;
    std::uint8_t MinimumTimestepsUnderThreshold = 0;
    std::uint8_t TimestepsUnderThresholdCount = 0;
    bool SleepCandidate = false;
};

struct BodyActivityDescription {
    float SleepThreshold = 0;
    std::uint8_t MinimumTimestepCountUnderThreshold = 0;
};

struct Collidable {
    ContinuousDetectionSettings Continuity{};
    TypedIndex Shape{};
    float SpeculativeMargin = 0;
    std::int32_t BroadPhaseIndex = -1;  // leaf in the active tree, or in the static tree while asleep
};

struct BodyConstraintReference {
    ConstraintHandle ConnectingConstraintHandle{};
    std::int32_t BodyIndexInConstraint = 0;
};

struct BodyDescription {
    RigidPose Pose{};
    BodyInertia LocalInertia{};
    BodyVelocity Velocity{};
    CollidableDescription Collidable{};
    BodyActivityDescription Activity{};

    static BodyDescription CreateDynamic(float3 position, const BodyInertia& inertia,
                                         const CollidableDescription& collidable,
                                         const BodyActivityDescription& activity) {
        return {RigidPose(position), inertia, {}, collidable, activity};
    }
};

}  // namespace TorvekPhysics
