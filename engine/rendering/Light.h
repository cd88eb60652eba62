// The sun, and the sky that it stands in.
#pragma once

#include "engine/ListedComponent.h"
#include "engine/rendering/Environment.h"

namespace Pendra::Engine {

// Shines along the object's forward direction. A scene has one; of several, the one enabled last shines.
class Light : public ListedComponent<Light> {
public:
    Engine::Color Color{1, 0.95f, 0.84f};
    float Intensity = 1;
    float ShadowStrength = 0.85f;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"color", &Light::Color}, Field{"intensity", &Light::Intensity}.Between(0, 10),
                                   Field{"shadowStrength", &Light::ShadowStrength}.Between(0, 1));
    }
};

// Colours of the sky, and the haze in the distance.
class Sky : public ListedComponent<Sky> {
public:
    Color Zenith{0.2f, 0.5f, 0.93f};
    Color Horizon{0.8f, 0.93f, 1};
    Color Ground{0.42f, 0.5f, 0.36f};  // lights everything from below
    float Brightness = 1;
    float CloudCover = 0.45f;
    float HazeStart = 60, HazeEnd = 900;  // metres from the camera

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
