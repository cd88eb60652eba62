#include "engine/rendering/Light.h"

#include "engine/Transform.h"

namespace Pendra::Engine {

Environment CurrentEnvironment() {
    Environment environment;
    if (const std::vector<Light*> lights = FindObjectsOfType<Light>(); !lights.empty()) {
        const Light& sun = *lights.back();
        environment.towardsSun = -sun.Transform().Forward();
        environment.sunColor = sun.Color;
        environment.sunIntensity = sun.Intensity;
        environment.shadowStrength = sun.ShadowStrength;
    }
    if (const std::vector<Sky*> skies = FindObjectsOfType<Sky>(); !skies.empty()) {
        const Sky& sky = *skies.back();
        environment.zenithColor = sky.Zenith;
        environment.horizonColor = sky.Horizon;
        environment.groundColor = sky.Ground;
        environment.skyIntensity = sky.Brightness;
        environment.cloudCover = sky.CloudCover;
        environment.hazeStart = sky.HazeStart;
        environment.hazeEnd = sky.HazeEnd;
    }
    return environment;
}

}  // namespace Pendra::Engine
