// How contact constraints are solved, for any number of contacts and bodies and for any lane vector.
#pragma once

#include "physics/constraints/ContactConstraints.h"
#include "physics/constraints/ContactRows.h"

namespace TorvekPhysics::Constraints::Contact {

// A point given from A's centre, from the centre of each body.
template <int BodyCount, class Float, class Offset>
[[gnu::always_inline]] inline void OffsetsFromBodies(const Vector3Of<Float>& offsetA, const Offset& offsetB,
                                                     Vector3Of<Float> (&offsets)[BodyCount]) {
    offsets[0] = offsetA;
    // With B's centre 3 along an axis from A's and the contact at 1, the offsets are 1 from A and
    // 1 - 3 = -2 from B.
    if constexpr (BodyCount == 2) offsets[1] = offsetA - offsetB;
}

// One penetration limit a contact; friction is cheaper: the whole manifold slides and spins about a single point.
template <int TBodyCount, int TContactCount>
struct ConvexContactFunctions {
    static constexpr int BodyCount = TBodyCount;
    static constexpr int ContactCount = TContactCount;

    template <class Float>
    using PrestepData = ConvexPrestepData<BodyCount, ContactCount, Float>;
    template <class Float>
    using AccumulatedImpulses = ConvexAccumulatedImpulses<ContactCount, Float>;
    template <class Float>
    using Velocities = BodyVelocitiesOf<Float>[BodyCount];

    template <class Float>
    struct Projection {
        // Kept here so that warm starting and solving need not gather inertias again. In a Jacobi
        // batch these are the scaled ones.
        BodyInertiasOf<Float> Inertias[BodyCount];
        Float PremultipliedFrictionCoefficient;  // for the mean of the contacts' impulses
        Vector3Of<Float> Normal;
        TangentFriction<BodyCount, Float> Tangent;
        Float SoftnessImpulseScale;
        PenetrationLimit<BodyCount, Float> Penetration[ContactCount];
        Float LeverArms[ContactCount];  // from the friction centre to each contact
        TwistFriction<BodyCount, Float> Twist;
    };

    template <class Float>
    [[gnu::always_inline]] static void Prestep(const BodyInertiasOf<Float> (&inertias)[BodyCount],
                                               const PrestepData<Float>& prestep, float dt, float inverseDt,
                                               Projection<Float>& projection) {
        for (int body = 0; body < BodyCount; ++body) projection.Inertias[body] = inertias[body];
        // Dividing by the count here lets Solve multiply by a plain sum. With a coefficient of 0.8
        // and four contacts this is 0.2; impulses of 1, 2, 3 and 4 sum to 10 and give 2, which is
        // 0.8 times their mean of 2.5.
        projection.PremultipliedFrictionCoefficient =
            prestep.MaterialProperties.FrictionCoefficient * (1.0f / ContactCount);
        const Vector3Of<Float> normal = projection.Normal = prestep.Normal;

        Vector3Of<Float> offsets[BodyCount];
        // Sliding friction acts at this one point, so its offsets are worked out once, before the
        // same array is reused for the contacts one by one.
        const Vector3Of<Float> center = FrictionCenter(prestep.Contacts);
        OffsetsFromBodies(center, prestep.OffsetB, offsets);
        projection.Tangent.Prestep(inertias, offsets, normal);

        // The contacts share one spring setting, so its response to dt is computed once for the
        // manifold.
        const auto springiness = prestep.MaterialProperties.SpringSettings.ComputeSpringiness(dt);
        projection.SoftnessImpulseScale = springiness.SoftnessImpulseScale;
        for (int i = 0; i < ContactCount; ++i) {
            const ConvexContactOf<Float>& contact = prestep.Contacts[i];
            OffsetsFromBodies(contact.OffsetA, prestep.OffsetB, offsets);
            projection.Penetration[i].Prestep(inertias, offsets, normal, contact.Depth, springiness,
                                              prestep.MaterialProperties.MaximumRecoveryVelocity, inverseDt);
            // A single contact rubs over a patch that grows as it sinks in.
            projection.LeverArms[i] =
                ContactCount == 1 ? Max(contact.Depth, Float{}) : Distance(center, contact.OffsetA);
        }
        projection.Twist.Prestep(inertias, normal);
    }

    template <class Float>
    [[gnu::always_inline]] static void WarmStart(const Projection<Float>& projection,
                                                 const AccumulatedImpulses<Float>& impulses,
                                                 Velocities<Float>& velocities) {
        // Replays the stored impulses without clamping or changing them, in the order that Solve
        // uses: sliding, penetration, twist. The tangent impulse has to be expressed in the basis
        // made from the same normal.
        projection.Tangent.WarmStart(projection.Inertias, projection.Normal, impulses.Tangent, velocities);
        for (int i = 0; i < ContactCount; ++i) {
            projection.Penetration[i].ApplyImpulse(projection.Inertias, projection.Normal, impulses.Penetration[i],
                                                   velocities);
        }
        projection.Twist.ApplyImpulse(projection.Inertias, projection.Normal, impulses.Twist, velocities);
    }

    // The penetration rows come after sliding friction, so that they have the last word on sinking in.
    template <class Float>
    [[gnu::always_inline]] static void Solve(const Projection<Float>& projection, AccumulatedImpulses<Float>& impulses,
                                             Velocities<Float>& velocities) {
        // These are the penetration impulses from before this pass, from the warm start or the
        // last iteration, because the penetration rows are solved further down. Sliding friction
        // therefore follows the pressure one step late.
        Float pressure = impulses.Penetration[0];
        for (int i = 1; i < ContactCount; ++i) pressure += impulses.Penetration[i];
        projection.Tangent.Solve(projection.Inertias, projection.Normal,
                                 projection.PremultipliedFrictionCoefficient * pressure, impulses.Tangent, velocities);

        for (int i = 0; i < ContactCount; ++i) {
            // The rows share the velocities and change them in place, so each contact already sees
            // what the earlier ones did.
            projection.Penetration[i].Solve(projection.Inertias, projection.Normal, projection.SoftnessImpulseScale,
                                            impulses.Penetration[i], velocities);
        }
        // Twist friction does use the impulses solved just above. With a coefficient of 0.5 and
        // two contacts, impulses of 4 and 2 at arms of 1 make a torque of 6, and 0.25 * 6 = 1.5 is
        // passed on.
        Float torque = impulses.Penetration[0] * projection.LeverArms[0];
        for (int i = 1; i < ContactCount; ++i) torque += impulses.Penetration[i] * projection.LeverArms[i];
        projection.Twist.Solve(projection.Inertias, projection.Normal,
                               projection.PremultipliedFrictionCoefficient * torque, impulses.Twist, velocities);
    }

    template <class Float>
    [[gnu::always_inline]] static void IncrementallyUpdateContactData(float dt, const Velocities<Float>& velocities,
                                                                      PrestepData<Float>& prestep) {
        for (ConvexContactOf<Float>& contact : prestep.Contacts) {
            Vector3Of<Float> offsets[BodyCount];
            OffsetsFromBodies(contact.OffsetA, prestep.OffsetB, offsets);
            // Uses the bodies' current velocities to estimate how far the surfaces part within dt.
            // A depth of 0.02 and a separation of 0.03 leave -0.01, so the contact no longer
            // touches. Offsets and normal keep their old values, so this is an approximation
            // between two runs of contact detection.
            contact.Depth -= PenetrationLimit<BodyCount, Float>::Separation(dt, offsets, prestep.Normal, velocities);
        }
    }

    // The mean of the contacts that touch, or of all where none does.
    template <class Float>
    [[gnu::always_inline]] static Vector3Of<Float> FrictionCenter(
        const ConvexContactOf<Float> (&contacts)[ContactCount]) {
        if constexpr (ContactCount == 1) {
            // With one contact there is nothing to average, and the point is used whether it
            // touches or not.
            return contacts[0].OffsetA;
        } else {
            Float weights[ContactCount];
            Float sum{};
            for (int i = 0; i < ContactCount; ++i) {
                // A depth of exactly zero counts as touching. Depths of 0.01, -0.02, 0 and -0.1
                // give weights of 1, 0, 1 and 0, so the centre is midway between the first and
                // third contacts.
                weights[i] = contacts[i].Depth < 0 ? Float{} : Splat<Float>(1.0f);
                sum += weights[i];
            }
            // Decided lane by lane, as one constraint may touch while its neighbour doesn't. The
            // sum adds up zeros and ones, so comparing it with zero is exact.
            const auto noneTouches = sum == 0;
            // Replacing a zero sum avoids a division by zero. Four contacts that are all apart
            // then weigh 1 / 4 = 0.25 each.
            sum = noneTouches ? Splat<Float>(float(ContactCount)) : sum;
            for (Float& weight : weights) weight = (noneTouches ? Splat<Float>(1.0f) : weight) / sum;
            Vector3Of<Float> center = contacts[0].OffsetA * weights[0];
            for (int i = 1; i < ContactCount; ++i) center += contacts[i].OffsetA * weights[i];
            return center;
        }
    }
};

// Every contact limits penetration and sliding by itself.
template <int TBodyCount, int TContactCount>
struct NonconvexContactFunctions {
    static constexpr int BodyCount = TBodyCount;
    static constexpr int ContactCount = TContactCount;

    template <class Float>
    using PrestepData = NonconvexPrestepData<BodyCount, ContactCount, Float>;
    template <class Float>
    using AccumulatedImpulses = NonconvexAccumulatedImpulses<ContactCount, Float>;
    template <class Float>
    using Velocities = BodyVelocitiesOf<Float>[BodyCount];

    template <class Float>
    struct Projection {
        BodyInertiasOf<Float> Inertias[BodyCount];
        Float FrictionCoefficient;
        Float SoftnessImpulseScale;
        // Contacts may face different ways, so the normal and both rows are kept for each of them
        // instead of once for the manifold.
        struct ContactProjection {
            Vector3Of<Float> Normal;
            TangentFriction<BodyCount, Float> Tangent;
            PenetrationLimit<BodyCount, Float> Penetration;
        } Contacts[ContactCount];
    };

    template <class Float>
    [[gnu::always_inline]] static void Prestep(const BodyInertiasOf<Float> (&inertias)[BodyCount],
                                               const PrestepData<Float>& prestep, float dt, float inverseDt,
                                               Projection<Float>& projection) {
        for (int body = 0; body < BodyCount; ++body) projection.Inertias[body] = inertias[body];
        // Not divided by the number of contacts, unlike in the convex case, because each contact's
        // friction rests on its own impulse and not on a sum.
        projection.FrictionCoefficient = prestep.MaterialProperties.FrictionCoefficient;
        const auto springiness = prestep.MaterialProperties.SpringSettings.ComputeSpringiness(dt);
        projection.SoftnessImpulseScale = springiness.SoftnessImpulseScale;
        for (int i = 0; i < ContactCount; ++i) {
            const NonconvexContactOf<Float>& contact = prestep.Contacts[i];
            auto& target = projection.Contacts[i];
            Vector3Of<Float> offsets[BodyCount];
            // Sliding friction and penetration act at the same point here, so one set of offsets
            // serves both rows.
            OffsetsFromBodies(contact.Offset, prestep.OffsetB, offsets);
            target.Normal = contact.Normal;
            target.Tangent.Prestep(inertias, offsets, contact.Normal);
            target.Penetration.Prestep(inertias, offsets, contact.Normal, contact.Depth, springiness,
                                       prestep.MaterialProperties.MaximumRecoveryVelocity, inverseDt);
        }
    }

    template <class Float>
    [[gnu::always_inline]] static void WarmStart(const Projection<Float>& projection,
                                                 const AccumulatedImpulses<Float>& impulses,
                                                 Velocities<Float>& velocities) {
        // Goes through the contacts in the same order as Solve, sliding before penetration, and
        // leaves the stored impulses unchanged.
        for (int i = 0; i < ContactCount; ++i) {
            const auto& contact = projection.Contacts[i];
            contact.Tangent.WarmStart(projection.Inertias, contact.Normal, impulses.Contacts[i].Tangent, velocities);
            contact.Penetration.ApplyImpulse(projection.Inertias, contact.Normal, impulses.Contacts[i].Penetration,
                                             velocities);
        }
    }

    template <class Float>
    [[gnu::always_inline]] static void Solve(const Projection<Float>& projection, AccumulatedImpulses<Float>& impulses,
                                             Velocities<Float>& velocities) {
        for (int i = 0; i < ContactCount; ++i) {
            const auto& contact = projection.Contacts[i];
            auto& impulse = impulses.Contacts[i];
            // The friction uses this contact's penetration impulse as it was before the solve that
            // follows. An impulse of zero passes zero on, so a contact that carries no load gets
            // no friction in this pass.
            contact.Tangent.Solve(projection.Inertias, contact.Normal,
                                  projection.FrictionCoefficient * impulse.Penetration, impulse.Tangent, velocities);
            // Solved after this contact's friction, so that it corrects whatever approach the
            // friction has caused. Later contacts then start from the velocities left here.
            contact.Penetration.Solve(projection.Inertias, contact.Normal, projection.SoftnessImpulseScale,
                                      impulse.Penetration, velocities);
        }
    }

    template <class Float>
    [[gnu::always_inline]] static void IncrementallyUpdateContactData(float dt, const Velocities<Float>& velocities,
                                                                      PrestepData<Float>& prestep) {
        for (NonconvexContactOf<Float>& contact : prestep.Contacts) {
            Vector3Of<Float> offsets[BodyCount];
            OffsetsFromBodies(contact.Offset, prestep.OffsetB, offsets);
            // The separation is measured along the contact's own normal, so contacts of one
            // manifold may deepen and part at the same time. Only the depth changes.
            contact.Depth -= PenetrationLimit<BodyCount, Float>::Separation(dt, offsets, contact.Normal, velocities);
        }
    }
};

}  // namespace TorvekPhysics::Constraints::Contact
