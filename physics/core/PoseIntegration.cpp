/*
 * Advances poses by their velocities over a time step, turns inverse inertias into world space and
 * counts the steps a body has been at rest. IntegrateBundle does this for up to four bodies at
 * once, and the single-body overloads run the same lane code for orientations.
 * IntegrateAngularVelocity stands apart: it corrects a velocity for the change of orientation and
 * is not called by the bundle path. The sleep flag set here is what the island search reads.
 */
#include "physics/core/PoseIntegration.h"

#include <algorithm>

#include "math/PortableMath.h"
#include "physics/core/Bodies.h"

namespace TorvekPhysics::PoseIntegration {

namespace {

using double4 = double __attribute__((vector_size(32)));

// Angles from 0 to a million.
[[gnu::always_inline]] inline SineAndCosine<float4> SinCos(float4 angle) {
    // Reduced in double, because near a million neighbouring floats are 0.0625 apart and a
    // reduction in float would add large errors of its own.
    const auto [quarters, ofRest] = InQuarterTurns(__builtin_convertvector(angle, double4));
    const int4 quarter = __builtin_convertvector(quarters, int4);
    const float4 s = __builtin_convertvector(ofRest.sine, float4), c = __builtin_convertvector(ofRest.cosine, float4);
    // Odd quarters swap sine and cosine, and the bits of the quarter give the signs. One quarter
    // plus r gives (cos r, -sin r), two give (-sin r, -cos r), three give (-cos r, sin r).
    const int4 odd = (quarter & 1) != 0;
    return {ConditionallyNegate((quarter & 2) != 0, odd ? c : s),
            ConditionallyNegate(((quarter + 1) & 2) != 0, odd ? s : c)};
}

// The turn about the axis of the angular velocity, after the orientation.
[[gnu::always_inline]] inline QuaternionWide IntegrateLanes(const QuaternionWide& start, const Vector3Wide& angular,
                                                            float4 halfDt) {
    const float4 speed = Length(angular);
    const SineAndCosine<float4> half = SinCos(Min(speed * halfDt, Splat(1e6f)));
    // The axis is angular / speed, so this one factor also normalizes it. Angular (0, 0, 2) with
    // halfDt 0.25 has a half angle of 0.5, a factor of 0.24 and the turn (0, 0, 0.48, 0.88).
    const float4 s = half.sine / speed;
    const QuaternionWide end = Concatenate(start, {angular.X * s, angular.Y * s, angular.Z * s, half.cosine});
    // Dividing by the length keeps rounding errors from adding up over many steps.
    const float4 length = Sqrt(end.X * end.X + end.Y * end.Y + end.Z * end.Z + end.W * end.W);
    // A lane at rest has divided zero by zero above; the selection drops that result and returns
    // its start unchanged.
    const int4 turns = speed > 1e-15f;
    return {turns ? end.X / length : start.X, turns ? end.Y / length : start.Y, turns ? end.Z / length : start.Z,
            turns ? end.W / length : start.W};
}

// R S R' for the rotation R of a column vector, whose columns are the turned axes.
template <class Float>
[[gnu::always_inline]] inline Symmetric3x3Of<Float> RotateTensor(const Symmetric3x3Of<Float>& tensor,
                                                                 const QuaternionOf<Float>& orientation) {
    const auto axes = TorvekUtilities::Matrix3x3Of<Float>::CreateFromQuaternion(orientation);
    return Symmetric3x3Of<Float>::CompleteMatrixSandwichTranspose(axes, Multiply(tensor, axes));
}

}  // namespace

float3 Integrate(float3 position, float3 linearVelocity, float dt) {
    return position + linearVelocity * dt;
}

// Expects half the time step, whereas the overload for a single body takes the whole step and
// halves it itself.
QuaternionWide Integrate(const QuaternionWide& start, const Vector3Wide& angularVelocity, float4 halfDt) {
    return IntegrateLanes(start, angularVelocity, halfDt);
}

// Fills all lanes with the same body and reads one back, so a single body turns by the same
// arithmetic as one in a bundle.
quaternion Integrate(quaternion orientation, float3 angularVelocity, float dt) {
    return ReadFirst(IntegrateLanes(Broadcast(orientation), Broadcast(angularVelocity), Splat(dt * 0.5f)));
}

RigidPose Integrate(const RigidPose& pose, const BodyVelocity& velocity, float dt) {
    return RigidPose(Integrate(pose.Position, velocity.Linear, dt), Integrate(pose.Orientation, velocity.Angular, dt));
}

// Also right for a tensor that is not inverted, as IntegrateAngularVelocity uses it, since a
// rotation's inverse is its transpose.
Symmetric3x3 RotateInverseInertia(const Symmetric3x3& localInverseInertiaTensor, quaternion orientation) {
    return TorvekUtilities::RotationSandwich(Matrix3x3::CreateFromQuaternion(orientation), localInverseInertiaTensor);
}

// Energy equal to the threshold counts as rest. With a minimum of 32 the flag is set in the 32nd
// quiet step in a row, and one step above the threshold starts the count again.
void UpdateSleepCandidacy(float energy, BodyActivity& activity) {
    if (energy > activity.SleepThreshold) {
        activity.TimestepsUnderThresholdCount = 0;
        activity.SleepCandidate = false;
    } else if (++activity.TimestepsUnderThresholdCount >= activity.MinimumTimestepsUnderThreshold) {
        activity.SleepCandidate = true;
    }
}

float3 IntegrateAngularVelocity(AngularIntegrationMode mode, quaternion previousOrientation, quaternion orientation,
                                const BodyInertia& localInertia, const BodyInertia& inertia, float3 angularVelocity,
                                float dt) {
    // Must precede the inversion below, which a locked tensor does not allow.
    if (mode == AngularIntegrationMode::Nonconserving || Bodies::HasLockedInertia(localInertia.InverseInertiaTensor)) {
        return angularVelocity;
    }
    const Symmetric3x3 localTensor = Invert(localInertia.InverseInertiaTensor);
    if (mode == AngularIntegrationMode::ConserveMomentum) {
        // The momentum comes from the tensor at the old orientation and is turned back into a
        // velocity with the one at the new orientation. The caller must have updated inertia by
        // then.
        const float3 momentum = Transform(angularVelocity, RotateInverseInertia(localTensor, previousOrientation));
        return Transform(momentum, inertia.InverseInertiaTensor);
    }

    // In the body's own space w' = -I^-1 (w x I w). One Newton step of the implicit Euler formula stays stable for
    // thin and fast bodies: w' = w - M^-1 dt (w x L) with M = I + dt (skew(w) I - skew(L)).
    const float3 w = Rotate(Conjugate(orientation), angularVelocity);
    const float3 momentum = Transform(w, localTensor);
    const Matrix3x3 skewOfVelocity = Matrix3x3::CreateCrossProduct(w);
    const Matrix3x3 skewOfMomentum = Matrix3x3::CreateCrossProduct(momentum);
    const Matrix3x3 jacobian = (Multiply(skewOfVelocity, localTensor) - skewOfMomentum) * dt + localTensor;
    // If momentum and velocity are parallel, as for equal inertia about all axes, the cross
    // product is zero and the velocity stays.
    const float3 change = TransformTranspose(Cross(w, momentum) * dt, Invert(jacobian));
    return Rotate(orientation, w - change);
}

// Takes one to four bodies; with none, the last index would be -1.
void IntegrateBundle(const BodyRange& bodies, float dt) {
    // Lanes beyond the count repeat the last body and are not written.
    const auto lanes = [&](auto* records, auto&& action) {
        using Pointer =
            std::conditional_t<std::is_const_v<std::remove_pointer_t<decltype(records)>>, const void*, void*>;
        const int last = bodies.Count - 1;
        // Two bodies give the records 0, 1, 1, 1, so no lane reads past the end of the arrays.
        Pointer const pointers[4]{records, records + std::min(1, last), records + std::min(2, last),
                                  records + std::min(3, last)};
        return action(pointers);
    };
    const auto read = [&](const auto* records) {
        return lanes(records, [](const void* const(&r)[4]) { return Details::ReadRecords<float4>(r); });
    };
    const auto write = [&](const Details::Words<float4>& words, auto* records) {
        lanes(records, [&](void* const(&r)[4]) { Details::WriteRecords<float4>(words, r, bodies.Count); });
    };

    RigidPoses poses = Details::ToPoses(read(bodies.Poses));
    const BodyVelocities velocities = Details::ToVelocities(read(bodies.Velocities));
    const BodyInertias local = Details::ToInertias(read(bodies.LocalInertias));

    poses.Position += velocities.Linear * Splat(dt);
    poses.Orientation = IntegrateLanes(poses.Orientation, velocities.Angular, Splat(dt * 0.5f));
    write(Details::ToWords(poses), bodies.Poses);
    // Uses the orientation after the step, so the world tensor matches the pose just written. The
    // inverse mass passes through unchanged.
    write(
        Details::ToWords(BodyInertias{RotateTensor(local.InverseInertiaTensor, poses.Orientation), local.InverseMass}),
        bodies.Inertias);

    // Squared speeds without mass: speeds of 0.3 and 0.1 give 0.09 + 0.01 = 0.1.
    const float4 energy = LengthSquared(velocities.Linear) + LengthSquared(velocities.Angular);
    // Runs to the count, not to four, or the repeated lanes would advance the last body's counter
    // several times per step.
    for (int i = 0; i < bodies.Count; ++i) UpdateSleepCandidacy(energy[i], bodies.Activity[i]);
}

}  // namespace TorvekPhysics::PoseIntegration
