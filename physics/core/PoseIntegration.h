// How bodies move on with their velocities.
#pragma once

#include "physics/core/BodyBundles.h"

namespace TorvekPhysics {

// What turning does to the angular velocity of a body whose inertia is not the same about all axes.
enum class AngularIntegrationMode : std::int32_t {
    Nonconserving = 0,  // nothing: cheapest, and steady for fast spins
    ConserveMomentum = 1,
    ConserveMomentumWithGyroscopicTorque = 2,
};

namespace PoseIntegration {

float3 Integrate(float3 position, float3 linearVelocity, float dt);
// Turns about the world's axes. A body that spins at 1e-15 radians per second or less keeps its orientation.
quaternion Integrate(quaternion orientation, float3 angularVelocity, float dt);
QuaternionWide Integrate(const QuaternionWide& start, const Vector3Wide& angularVelocity, float4 halfDt);
RigidPose Integrate(const RigidPose& pose, const BodyVelocity& velocity, float dt);

// A tensor of the body's own space, as it lies in the world.
Symmetric3x3 RotateInverseInertia(const Symmetric3x3& localInverseInertiaTensor, quaternion orientation);

// Counts the steps in which the body moved less than its threshold.
void UpdateSleepCandidacy(float energy, BodyActivity& activity);

// The angular velocity after a step that turned the body from the previous to the present orientation. A body with
// locked inertia keeps its own.
float3 IntegrateAngularVelocity(AngularIntegrationMode mode, quaternion previousOrientation, quaternion orientation,
                                const BodyInertia& localInertia, const BodyInertia& inertia, float3 angularVelocity,
                                float dt);

// Bodies side by side, of which `Count` take part, 1 to 4.
struct BodyRange {
    RigidPose* Poses;
    const BodyVelocity* Velocities;
    const BodyInertia* LocalInertias;
    BodyActivity* Activity;
    BodyInertia* Inertias;  // receives the inertia in world space
    int Count;
};

// Poses, sleep counts and world inertias of up to four bodies; the velocities are those that the last solve left.
void IntegrateBundle(const BodyRange& bodies, float dt);

}  // namespace PoseIntegration

}  // namespace TorvekPhysics
