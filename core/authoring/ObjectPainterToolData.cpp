/*
 * Turns a painter configuration into concrete values for one object. The getters pass a switch, a
 * range and a fixed value to Draw, which picks one of the two, so a range has no effect until its
 * switch is on.
 */
#include "core/authoring/ObjectPainterToolData.h"

#include "engine/Random.h"

namespace Pendra::ObjectPainter {
namespace {

float Draw(bool isRandom, const ObjectPainterToolData::Range& range, float fixed) {
    return isRandom ? Engine::Random::Between(range.min, range.max) : fixed;
}

}  // namespace

quaternion ObjectPainterToolData::Rotation() const {
    return EulerDegrees({Draw(randomizeXRotation, xRotationRange, rotation.x),
                         Draw(randomizeYRotation, yRotationRange, rotation.y),
                         Draw(randomizeZRotation, zRotationRange, rotation.z)});
}

float3 ObjectPainterToolData::Scale() const {
    const float3 drawn{Draw(randomizeXScale, xScaleRange, scale.x), Draw(randomizeYScale, yScaleRange, scale.y),
                       Draw(randomizeZScale, zScaleRange, scale.z)};
    // The axes are drawn first, then one common factor multiplies them, which keeps their
    // proportions: axes of 1, 1, 1 and a factor of 2.5 give 2.5, 2.5, 2.5.
    return drawn * Draw(shouldRandomizeGlobalScale, globalScaleMultiplierRange, defaultGlobalScale);
}

float ObjectPainterToolData::VerticalOffset() const {
    return Draw(randomizeVerticalOffset, verticalOffsetRange, verticalOffset);
}

float ObjectPainterToolData::SpawnDistance() const {
    return Draw(randomizeSpawnDistance, spawnDistanceRange, spawnDistance);
}

float3 ObjectPainterToolData::Spread() const {
    if (!enableSpread) {
        return {};
    }
    // An axis that isn't random has no fixed value to fall back on and stays at 0.
    return {Draw(randomizeXSpread, xSpreadRange, 0), Draw(randomizeYSpread, ySpreadRange, 0),
            Draw(randomizeZSpread, zSpreadRange, 0)};
}

float EvaluateClamped(const Engine::AnimationCurve& curve, float value) {
    return curve.keys.empty() ? 0 : curve.Evaluate(Lerp(curve.keys.front().time, curve.keys.back().time, value));
}

}  // namespace Pendra::ObjectPainter
