/*
 * Starts from the bright day defaults and lays the light and the sky that were enabled last over
 * them.
 */
#include "engine/rendering/Light.h"

#include "engine/Transform.h"

namespace Pendra::Engine {

Environment CurrentEnvironment() {
    Environment environment = brightDay;
    if (!Light::AllEnabled().empty()) {
        const Light& sun = *Light::AllEnabled().back();
        // A light stores where it shines, the environment where the light comes from, hence the
        // minus.
        environment.towardsSun = -sun.Transform().Forward();
        environment.sunColor = sun.Color;
        environment.sunIntensity = sun.Intensity;
        environment.shadowStrength = sun.ShadowStrength;
    }
    // Looked up apart from the light, so a scene with just a sky keeps the default sun.
    if (!Sky::AllEnabled().empty()) {
        const Sky& sky = *Sky::AllEnabled().back();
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
