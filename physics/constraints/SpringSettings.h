// How soft a constraint is, and what the solver's rows make of it.
#pragma once

#include "math/Lanes.h"

namespace TorvekPhysics::Constraints {

struct SpringSettings {
    float AngularFrequency = 0;  // radians per second
    float TwiceDampingRatio = 0;

    constexpr SpringSettings() = default;
    // The frequency in hertz; a damping ratio of 1 comes to rest without swinging.
    constexpr SpringSettings(float frequency, float dampingRatio)
        : AngularFrequency(frequency * 6.2831855f), TwiceDampingRatio(dampingRatio + dampingRatio) {}

    constexpr bool operator==(const SpringSettings&) const = default;
};

// What a spring comes to over one step.
template <class Float>
struct Springiness {
    Float PositionErrorToVelocity;
    Float EffectiveMassCFMScale;
    Float SoftnessImpulseScale;
};

template <class Float>
struct SpringSettingsOf {
    Float AngularFrequency, TwiceDampingRatio;

    // An implicitly integrated spring: it stays stable however stiff it is for the step.
    [[gnu::always_inline]] Springiness<Float> ComputeSpringiness(float dt) const {
        const Float angularFrequencyDt = AngularFrequency * dt;
        const Float stiffness = angularFrequencyDt + TwiceDampingRatio;
        const Float extra = 1.0f / (angularFrequencyDt * stiffness);
        const Float effectiveMassCFMScale = 1.0f / (1.0f + extra);
        return {AngularFrequency / stiffness, effectiveMassCFMScale, extra * effectiveMassCFMScale};
    }
};
using SpringSettingsWide = SpringSettingsOf<float4>;

}  // namespace TorvekPhysics::Constraints

namespace TorvekPhysics {

// How a pair of touching collidables rubs and gives way.
struct PairMaterialProperties {
    float FrictionCoefficient = 0;
    float MaximumRecoveryVelocity = 0;  // overlap is pushed out no faster
    Constraints::SpringSettings SpringSettings{};
};

}  // namespace TorvekPhysics
