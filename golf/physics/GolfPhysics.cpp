/*
 * Passes shots and rays on to the main world and keeps the wind and the pace of the predictions
 * itself. A new configuration goes to both worlds, so that predicted and played shots keep to the
 * same values.
 */
#include "golf/physics/GolfPhysics.h"

#include <numbers>

#include "math/PortableMath.h"

namespace Pendra::Physics {

GolfPhysics::GolfPhysics(const GolfPhysicsConfiguration& configuration)
    : golfPhysicsWorld(configuration),
      golfPhysicsWorldPrediction(configuration),
      windRandomizer(static_cast<std::uint32_t>(configuration.windSeed)) {}

void GolfPhysics::Update() {
    for (int i = 0; i < Configuration().stepsPerUpdate; ++i) {
        golfPhysicsWorld.Update();
    }
}

void GolfPhysics::UpdatePrediction(std::int64_t currentFrame) {
    // With 3, the frames 0, 3 and 6 predict and those between do nothing. The setter keeps the
    // divisor at 1 or more.
    if (currentFrame % simulateEveryNthFrame == 0) {
        golfBallShotSimulator.Simulate(maxMillisecondsPerFrame);
    }
}

std::optional<GolfRayHit> GolfPhysics::Raycast(float3 position, float3 direction, float distance,
                                               const PhysicsMaterial* materialToIgnore) const {
    return golfPhysicsWorld.Raycast({.origin = position,
                                     .direction = direction,
                                     .distance = distance,
                                     .materialToIgnore = golfPhysicsWorld.GetMaterialIndex(materialToIgnore)});
}

void GolfPhysics::SetWind(float2 value) {
    wind = value;
    OnWindChange.Raise();
}

void GolfPhysics::RandomizeWind() {
    std::uniform_real_distribution<double> share(0, 1);
    const GolfPhysicsConfiguration& range = Configuration();
    // With the default range a share of 0.5 gives 0.2 + 0.5 * 1.8 = 1.1. The strength is drawn
    // before the angle; the other order would give another wind for the same seed.
    const float strength =
        range.windMinimumValue +
        static_cast<float>(share(windRandomizer) * (range.windMaximumValue - range.windMinimumValue));
    const double angle = share(windRandomizer) * 2 * std::numbers::pi;
    SetWind({strength * Sin(angle), strength * Cos(angle)});
}

void GolfPhysics::SetConfiguration(const GolfPhysicsConfiguration& value) {
    golfPhysicsWorld.SetConfiguration(value);
    golfPhysicsWorldPrediction.SetConfiguration(value);
}

}  // namespace Pendra::Physics
