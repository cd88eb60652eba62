// The rows that contact constraints are made of: one that keeps a contact from sinking in, two that resist sliding and
// one that resists spinning. Each is written once, for a body against a static or against a second body, and for any
// lane vector. Velocities and inertias come as one entry for each body; B takes every impulse in the other direction.
#pragma once

#include "physics/constraints/SpringSettings.h"
#include "physics/core/BodyBundles.h"
#include "physics/math/Symmetric2x2Wide.h"

namespace TorvekPhysics::Constraints::Contact {

template <class Float>
struct TangentBasis {
    Vector3Of<Float> X, Y;
};

// Impulses along the tangents are kept from step to step, so everybody builds the tangents this way.
template <class Float>
[[gnu::always_inline]] inline TangentBasis<Float> BuildOrthonormalBasis(const Vector3Of<Float>& normal) {
    const Float one = Splat<Float>(1.0f);
    const Float sign = normal.Z < 0 ? -one : one;
    const Float scale = -1.0f / (sign + normal.Z);
    const Float b = normal.X * normal.Y * scale;
    return {{b, sign + normal.Y * normal.Y * scale, -normal.Y},
            {1.0f + sign * (normal.X * normal.X) * scale, sign * b, -(sign * normal.X)}};
}

// Keeps one contact from sinking in: pushes along the normal, never pulls.
template <int BodyCount, class Float>
struct PenetrationLimit {
    using Vector3 = Vector3Of<Float>;
    using Velocities = BodyVelocitiesOf<Float>[BodyCount];
    using Inertias = BodyInertiasOf<Float>[BodyCount];

    Vector3 Angular[BodyCount];  // offset from A x normal, normal x offset from B
    Vector3 Turn[BodyCount];     // what a unit impulse adds to each body's angular velocity
    Float EffectiveMass;
    Float BiasVelocity;  // at which the surfaces are to part

    // While the surfaces are apart the bias lets them close the gap within the step and no more.
    [[gnu::always_inline]] void Prestep(const Inertias& inertias, const Vector3 (&offsets)[BodyCount],
                                        const Vector3& normal, Float depth, const Springiness<Float>& springiness,
                                        Float maximumRecoveryVelocity, float inverseDt) {
        Angular[0] = Cross(offsets[0], normal);
        Float inverseMass = inertias[0].InverseMass;
        if constexpr (BodyCount == 2) {
            Angular[1] = Cross(normal, offsets[1]);
            inverseMass += inertias[1].InverseMass;
        }
        for (int body = 0; body < BodyCount; ++body) {
            Turn[body] = Transform(Angular[body], inertias[body].InverseInertiaTensor);
            inverseMass += Dot(Angular[body], Turn[body]);
        }
        EffectiveMass = springiness.EffectiveMassCFMScale / inverseMass;
        BiasVelocity =
            Min(depth * inverseDt, Min(depth * springiness.PositionErrorToVelocity, maximumRecoveryVelocity));
    }

    [[gnu::always_inline]] void ApplyImpulse(const Inertias& inertias, const Vector3& normal, Float impulse,
                                             Velocities& velocities) const {
        velocities[0].Linear += normal * (impulse * inertias[0].InverseMass);
        if constexpr (BodyCount == 2) velocities[1].Linear -= normal * (impulse * inertias[1].InverseMass);
        for (int body = 0; body < BodyCount; ++body) velocities[body].Angular += Turn[body] * impulse;
    }

    [[gnu::always_inline]] void Solve(const Inertias& inertias, const Vector3& normal, Float softnessImpulseScale,
                                      Float& accumulatedImpulse, Velocities& velocities) const {
        Float velocity = Dot(normal, velocities[0].Linear) + Dot(Angular[0], velocities[0].Angular);
        if constexpr (BodyCount == 2) {
            velocity = velocity - Dot(normal, velocities[1].Linear) + Dot(Angular[1], velocities[1].Angular);
        }
        const Float wanted = accumulatedImpulse -
                             (accumulatedImpulse * softnessImpulseScale + (velocity - BiasVelocity) * EffectiveMass);
        const Float allowed = Max(wanted, Float{});
        ApplyImpulse(inertias, normal, allowed - accumulatedImpulse, velocities);
        accumulatedImpulse = allowed;
    }

    // The distance by which the contact point of A moves away from B's along the normal within dt.
    [[gnu::always_inline]] static Float Separation(float dt, const Vector3 (&offsets)[BodyCount], const Vector3& normal,
                                                   const Velocities& velocities) {
        Vector3 velocity = velocities[0].Linear + Cross(velocities[0].Angular, offsets[0]);
        if constexpr (BodyCount == 2) velocity -= velocities[1].Linear + Cross(velocities[1].Angular, offsets[1]);
        return Dot(velocity, normal) * dt;
    }
};

// Resists sliding at one point.
template <int BodyCount, class Float>
struct TangentFriction {
    using Vector3 = Vector3Of<Float>;
    using Velocities = BodyVelocitiesOf<Float>[BodyCount];
    using Inertias = BodyInertiasOf<Float>[BodyCount];

    Vector3 Offsets[BodyCount];  // of the point from each body's centre
    Symmetric2x2Of<Float> EffectiveMass;

    [[gnu::always_inline]] void Prestep(const Inertias& inertias, const Vector3 (&offsets)[BodyCount],
                                        const Vector3& normal) {
        const auto [x, y] = BuildOrthonormalBasis(normal);
        const Symmetric2x2Of<Float> tangents{Dot(x, x), Dot(x, y), Dot(y, y)};
        Symmetric2x2Of<Float> inverse = tangents * inertias[0].InverseMass;
        if constexpr (BodyCount == 2) inverse = inverse + tangents * inertias[1].InverseMass;
        for (int body = 0; body < BodyCount; ++body) {
            Offsets[body] = offsets[body];
            const Vector3 angularX = Cross(offsets[body], x), angularY = Cross(offsets[body], y);
            const Vector3 turnX = Transform(angularX, inertias[body].InverseInertiaTensor);
            const Vector3 turnY = Transform(angularY, inertias[body].InverseInertiaTensor);
            inverse = inverse + Symmetric2x2Of<Float>{Dot(angularX, turnX), Dot(angularX, turnY), Dot(angularY, turnY)};
        }
        EffectiveMass = Invert(inverse);
    }

    [[gnu::always_inline]] void WarmStart(const Inertias& inertias, const Vector3& normal,
                                          const Vector2Of<Float>& accumulatedImpulse, Velocities& velocities) const {
        ApplyImpulse(BuildOrthonormalBasis(normal), inertias, accumulatedImpulse, velocities);
    }

    // Friction may not exceed what the contact presses with (Coulomb's cone). The whole vector is shortened, not each
    // axis, so that a sliding body keeps its line.
    [[gnu::always_inline]] void Solve(const Inertias& inertias, const Vector3& normal, Float maximumImpulse,
                                      Vector2Of<Float>& accumulatedImpulse, Velocities& velocities) const {
        const TangentBasis<Float> tangents = BuildOrthonormalBasis(normal);
        Vector3 velocity = velocities[0].Linear + Cross(velocities[0].Angular, Offsets[0]);
        if constexpr (BodyCount == 2) velocity -= velocities[1].Linear + Cross(velocities[1].Angular, Offsets[1]);
        const Vector2Of<Float> slip{Dot(tangents.X, velocity), Dot(tangents.Y, velocity)};

        const Vector2Of<Float> wanted = accumulatedImpulse - Transform(slip, EffectiveMass);
        const Float length = Max(Length(wanted), Splat<Float>(1e-16f));
        const Vector2Of<Float> allowed = wanted * Min(maximumImpulse / length, Splat<Float>(1.0f));
        ApplyImpulse(tangents, inertias, allowed - accumulatedImpulse, velocities);
        accumulatedImpulse = allowed;
    }

private:
    [[gnu::always_inline]] void ApplyImpulse(const TangentBasis<Float>& tangents, const Inertias& inertias,
                                             const Vector2Of<Float>& tangentImpulse, Velocities& velocities) const {
        const Vector3 impulse = tangents.X * tangentImpulse.X + tangents.Y * tangentImpulse.Y;
        velocities[0].Linear += impulse * inertias[0].InverseMass;
        velocities[0].Angular += Transform(Cross(Offsets[0], impulse), inertias[0].InverseInertiaTensor);
        if constexpr (BodyCount == 2) {
            velocities[1].Linear -= impulse * inertias[1].InverseMass;
            velocities[1].Angular -= Transform(Cross(Offsets[1], impulse), inertias[1].InverseInertiaTensor);
        }
    }
};

// Resists spinning about the normal.
template <int BodyCount, class Float>
struct TwistFriction {
    using Vector3 = Vector3Of<Float>;
    using Velocities = BodyVelocitiesOf<Float>[BodyCount];
    using Inertias = BodyInertiasOf<Float>[BodyCount];

    Float EffectiveMass;  // 0 where neither body can turn about the normal

    [[gnu::always_inline]] void Prestep(const Inertias& inertias, const Vector3& normal) {
        Float inverse = VectorSandwich(normal, inertias[0].InverseInertiaTensor);
        if constexpr (BodyCount == 2) inverse += VectorSandwich(normal, inertias[1].InverseInertiaTensor);
        EffectiveMass = inverse == 0 ? Float{} : 1.0f / inverse;
    }

    [[gnu::always_inline]] static void ApplyImpulse(const Inertias& inertias, const Vector3& normal, Float impulse,
                                                    Velocities& velocities) {
        const Vector3 angular = normal * impulse;
        velocities[0].Angular += Transform(angular, inertias[0].InverseInertiaTensor);
        if constexpr (BodyCount == 2) velocities[1].Angular -= Transform(angular, inertias[1].InverseInertiaTensor);
    }

    [[gnu::always_inline]] void Solve(const Inertias& inertias, const Vector3& normal, Float maximumImpulse,
                                      Float& accumulatedImpulse, Velocities& velocities) const {
        Float spin = Dot(normal, velocities[0].Angular);
        if constexpr (BodyCount == 2) spin -= Dot(normal, velocities[1].Angular);
        const Float wanted = accumulatedImpulse - spin * EffectiveMass;
        const Float allowed = Min(Max(wanted, -maximumImpulse), maximumImpulse);
        ApplyImpulse(inertias, normal, allowed - accumulatedImpulse, velocities);
        accumulatedImpulse = allowed;
    }
};

}  // namespace TorvekPhysics::Constraints::Contact
