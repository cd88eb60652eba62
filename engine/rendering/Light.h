// The sun, and the sky that it stands in.
#pragma once

#include "engine/ListedComponent.h"
#include "engine/rendering/Environment.h"

namespace Pendra::Engine {

// Shines along the object's forward direction. A scene has one; of several, the one enabled last shines.
class Light : public ListedComponent<Light> {
public:
    Engine::Color Color = brightDay.sunColor;
    float Intensity = brightDay.sunIntensity;
    float ShadowStrength = brightDay.shadowStrength;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"color", &Light::Color}, Field{"intensity", &Light::Intensity}.Between(0, 10),
                                   Field{"shadowStrength", &Light::ShadowStrength}.Between(0, 1));
    }
};

// Colours of the sky, and the haze in the distance.
class Sky : public ListedComponent<Sky> {
public:
    Color Zenith = brightDay.zenithColor;
    Color Horizon = brightDay.horizonColor;
    Color Ground = brightDay.groundColor;  // lights everything from below
    float Brightness = brightDay.skyIntensity;
    float CloudCover = brightDay.cloudCover;
    float HazeStart = brightDay.hazeStart, HazeEnd = brightDay.hazeEnd;  // metres from the camera

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"zenith", &Sky::Zenith}, Field{"horizon", &Sky::Horizon},
                                   Field{"ground", &Sky::Ground}, Field{"brightness", &Sky::Brightness}.Between(0, 10),
                                   Field{"cloudCover", &Sky::CloudCover}.Between(0, 1),
                                   Field{"hazeStart", &Sky::HazeStart}, Field{"hazeEnd", &Sky::HazeEnd});
    }
};

// As the loaded scenes set it; a bright day where they say nothing.
Environment CurrentEnvironment();

}  // namespace Pendra::Engine
