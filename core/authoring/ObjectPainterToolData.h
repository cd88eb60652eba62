// How scenery is scattered over the ground: a configuration of the object painter, and what chance makes of it.
#pragma once

#include <string>
#include <vector>

#include "core/records/RangedValue.h"
#include "engine/DataAsset.h"
#include "engine/GameObject.h"
#include "engine/animation/AnimationCurve.h"

namespace Pendra::ObjectPainter {

// Holds a switch, a fixed value and a range for most properties, and hands out finished values
// through its getters. Callers that need one value twice must keep the result, since a second call
// can differ.
class ObjectPainterToolData : public Engine::DataAsset {
public:
    using Range = Utilities::RangedValue<float>;

    // Serves as the factor when the global scale isn't random, and as both ends of its default
    // range, so turning the switch on alone changes no size.
    static constexpr float defaultGlobalScale = 1;

    const std::string& ConfigurationName() const { return configurationName; }
    const std::vector<Ref<Engine::GameObject>>& ObjectTemplates() const { return objectTemplates; }
    // Only reported here: Rotation() doesn't take the ground into account, so the caller has to
    // combine the two.
    bool RotateToNormal() const { return rotateToNormal; }  // of the ground

    // Each call draws anew what is random.
    quaternion Rotation() const;
    // A random axis replaces the fixed scale of that axis, while the global factor multiplies
    // whatever came out.
    float3 Scale() const;
    float VerticalOffset() const;
    float SpawnDistance() const;  // least distance from the last object
    // Zero on all axes unless spread is enabled, whatever the switches of the single axes say.
    float3 Spread() const;

    // The strings are the names by which fields are set from outside, as the tests do, so renaming
    // one means changing its users too.
    static constexpr auto Fields() {
        using This = ObjectPainterToolData;
        return FieldsOf<DataAsset>(
            Field{"configurationName", &This::configurationName}, Field{"objectTemplates", &This::objectTemplates},
            Field{"randomizeVerticalOffset", &This::randomizeVerticalOffset},
            Field{"verticalOffset", &This::verticalOffset}, Field{"verticalOffsetRange", &This::verticalOffsetRange},
            Field{"rotateToNormal", &This::rotateToNormal}, Field{"randomizeXRotation", &This::randomizeXRotation},
            Field{"randomizeYRotation", &This::randomizeYRotation},
            Field{"randomizeZRotation", &This::randomizeZRotation}, Field{"rotation", &This::rotation},
            Field{"xRotationRange", &This::xRotationRange}, Field{"yRotationRange", &This::yRotationRange},
            Field{"zRotationRange", &This::zRotationRange}, Field{"randomizeXScale", &This::randomizeXScale},
            Field{"randomizeYScale", &This::randomizeYScale}, Field{"randomizeZScale", &This::randomizeZScale},
            Field{"scale", &This::scale}, Field{"xScaleRange", &This::xScaleRange},
            Field{"yScaleRange", &This::yScaleRange}, Field{"zScaleRange", &This::zScaleRange},
            Field{"shouldRandomizeGlobalScale", &This::shouldRandomizeGlobalScale},
            Field{"globalScaleMultiplierRange", &This::globalScaleMultiplierRange},
            Field{"randomizeSpawnDistance", &This::randomizeSpawnDistance},
            Field{"spawnDistance", &This::spawnDistance}, Field{"spawnDistanceRange", &This::spawnDistanceRange},
            Field{"enableSpread", &This::enableSpread}, Field{"randomizeXSpread", &This::randomizeXSpread},
            Field{"randomizeYSpread", &This::randomizeYSpread}, Field{"randomizeZSpread", &This::randomizeZSpread},
            Field{"xSpreadRange", &This::xSpreadRange}, Field{"ySpreadRange", &This::ySpreadRange},
            Field{"zSpreadRange", &This::zSpreadRange});
    }

private:
    std::string configurationName = "Default";
    std::vector<Ref<Engine::GameObject>> objectTemplates;

    bool randomizeVerticalOffset = false;
    float verticalOffset = 0;
    // Takes the place of the fixed offset and isn't added to it: with an offset of 2 and the
    // switch on, the result still lies between -0.5 and 0.5.
    Range verticalOffsetRange{-0.5f, 0.5f};

    bool rotateToNormal = false;
    // Only the turn about the vertical axis is random by default, so objects stay upright but face
    // different ways.
    bool randomizeXRotation = false, randomizeYRotation = true, randomizeZRotation = false;
    float3 rotation{};  // degrees
    Range xRotationRange{-180, 180}, yRotationRange{-180, 180}, zRotationRange{-180, 180};

    bool randomizeXScale = false, randomizeYScale = false, randomizeZScale = false;
    float3 scale{1, 1, 1};
    // Both ends are 1, so a switch for an axis shows no effect until its range is widened.
    Range xScaleRange{1, 1}, yScaleRange{1, 1}, zScaleRange{1, 1};
    bool shouldRandomizeGlobalScale = false;
    Range globalScaleMultiplierRange{defaultGlobalScale, defaultGlobalScale};

    bool randomizeSpawnDistance = false;
    float spawnDistance = 0.1f;
    Range spawnDistanceRange{0.1f, 1};

    bool enableSpread = false;
    // These work only together with enableSpread, and at least one must be on for an object to
    // move.
    bool randomizeXSpread = false, randomizeYSpread = false, randomizeZSpread = false;
    Range xSpreadRange{-1, 1}, ySpreadRange{-1, 1}, zSpreadRange{-1, 1};
};

// The curve's value at a share of its length: 0 is its first key and 1 its last.
float EvaluateClamped(const Engine::AnimationCurve& curve, float value);

}  // namespace Pendra::ObjectPainter
