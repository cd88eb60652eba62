// How far a body's box must grow to hold the body wherever it can get to within a step.
#pragma once

#include "physics/core/BodyBundles.h"
#include "physics/math/MathHelper.h"

namespace TorvekPhysics::BoundingBoxHelpers {

// By how much a box grows at its lower and its upper corner.
template <class Vector>
struct Expansion {
    Vector Min, Max;  // not above and not below zero
};

// The furthest that a point at `maximumRadius` from the centre of a turn gets: the chord of the angle, which counts as
// pi/3 at most. 2 r^2 (1 - cos a) with the cosine's series up to the sixth order.
[[gnu::always_inline]] inline float4 GetAngularBoundsExpansion(float4 angularSpeed, float4 dt, float4 maximumRadius,
                                                               float4 maximumAngularExpansion) {
    const float4 angle = Min(angularSpeed * dt, Splat(1.0471976f));
    const float4 angle2 = angle * angle;
    const float4 angle4 = angle2 * angle2;
    const float4 angle6 = angle2 * angle4;
    const float4 cosineLessOne = (angle4 * (1.0f / 24) - angle2 * 0.5f) - angle6 * (1.0f / 720);
    const float4 chord = Sqrt((maximumRadius * (maximumRadius * -2.0f)) * cosineLessOne);
    return Min(maximumAngularExpansion, chord);
}

[[gnu::always_inline]] inline Expansion<Vector3Wide> GetBoundsExpansion(const Vector3Wide& linearVelocity,
                                                                        const Vector3Wide& angularVelocity, float dt,
                                                                        float4 maximumRadius,
                                                                        float4 maximumAngularExpansion) {
    const float4 angular =
        GetAngularBoundsExpansion(Length(angularVelocity), Splat(dt), maximumRadius, maximumAngularExpansion);
    const Vector3Wide displacement = linearVelocity * Splat(dt);
    const Vector3Wide zero{};
    return {Min(displacement, zero) - angular, Max(displacement, zero) + angular};
}

// `maximumExpansion` caps the growth on each side.
[[gnu::always_inline]] inline void ExpandBoundingBoxes(Vector3Wide& min, Vector3Wide& max,
                                                       const BodyVelocities& velocities, float dt, float4 maximumRadius,
                                                       float4 maximumAngularExpansion, float4 maximumExpansion) {
    const Expansion<Vector3Wide> expansion =
        GetBoundsExpansion(velocities.Linear, velocities.Angular, dt, maximumRadius, maximumAngularExpansion);
    min += Max(-maximumExpansion, expansion.Min);
    max += Min(maximumExpansion, expansion.Max);
}

// One body: the same in one lane.
inline Expansion<float3> GetBoundsExpansion(float3 linearVelocity, float3 angularVelocity, float dt,
                                            float maximumRadius, float maximumAngularExpansion,
                                            float maximumAllowedExpansion) {
    Vector3Wide min{}, max{};
    ExpandBoundingBoxes(min, max, {Broadcast(linearVelocity), Broadcast(angularVelocity)}, dt, Splat(maximumRadius),
                        Splat(maximumAngularExpansion), Splat(maximumAllowedExpansion));
    return {ReadFirst(min), ReadFirst(max)};
}
inline void ExpandBoundingBox(float3& min, float3& max, float3 linearVelocity, float3 angularVelocity, float dt,
                              float maximumRadius, float maximumAngularExpansion, float maximumAllowedExpansion) {
    const Expansion<float3> expansion = GetBoundsExpansion(linearVelocity, angularVelocity, dt, maximumRadius,
                                                           maximumAngularExpansion, maximumAllowedExpansion);
    min += expansion.Min;
    max += expansion.Max;
}

// Boxes of a shape of body A in the frame of body B, which may turn as well. `radiusA` is the distance of the shape
// from A's centre, `localPositionA` where A stands, `localRelativeLinearVelocityA` how A moves as B sees it.
inline void ExpandLocalBoundingBoxes(Vector3Wide& min, Vector3Wide& max, float4 radiusA,
                                     const Vector3Wide& localPositionA, const Vector3Wide& localRelativeLinearVelocityA,
                                     const Vector3Wide& angularVelocityA, const Vector3Wide& angularVelocityB, float dt,
                                     float4 maximumRadius, float4 maximumAngularExpansion,
                                     float4 maximumAllowedExpansion) {
    Expansion<Vector3Wide> expansion = GetBoundsExpansion(localRelativeLinearVelocityA, angularVelocityA, dt,
                                                          maximumRadius + radiusA, maximumAngularExpansion + radiusA);

    // As B turns, A goes round B, as far out as A can get within the step.
    const float4 turnOfB = LengthSquared(angularVelocityB);
    if (Any(turnOfB > 0.0f)) {
        const float4 furthest = Length(localPositionA) + Length(localRelativeLinearVelocityA) * dt;
        const float4 angular = GetAngularBoundsExpansion(Sqrt(turnOfB), Splat(dt), furthest + maximumRadius,
                                                         furthest + maximumAngularExpansion);
        expansion.Min = expansion.Min - angular;
        expansion.Max = expansion.Max + angular;
    }
    min += Max(-maximumAllowedExpansion, expansion.Min);
    max += Min(maximumAllowedExpansion, expansion.Max);
}

}  // namespace TorvekPhysics::BoundingBoxHelpers
