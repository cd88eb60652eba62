/*
 * Turns decibels into gains and looks up the named volumes of a mixer.
 */
#include "engine/sound/AudioMixer.h"

#include <cmath>

namespace Pendra::Engine {

float GainOf(float decibels) {
    // Twenty decibels are a factor of ten: -20 gives 0.1. The cut at -80 makes silence exact
    // instead of 0.0001.
    return decibels > -80 ? std::pow(10.0f, decibels / 20) : 0;
}

bool AudioMixer::SetFloat(const std::string& name, float decibels) {
    // Only changes volumes that exist, so a misspelt name adds none.
    const auto found = volumes.find(name);
    if (found == volumes.end()) return false;
    found->second = decibels;
    return true;
}

float AudioMixer::GetFloat(const std::string& name) const {
    const auto found = volumes.find(name);
    // An unknown name reads as 0 decibels, which leaves the sound as it is.
    return found == volumes.end() ? 0 : found->second;
}

}  // namespace Pendra::Engine
