// Volumes that many sources share, such as those of the settings. Each has a name and is in decibels: 0 leaves a sound
// as it is, -6 halves it, -80 and below is silence.
#pragma once

#include <map>
#include <string>

#include "engine/DataAsset.h"

namespace Pendra::Engine {

// What a volume of so many decibels makes of a sound.
float GainOf(float decibels);

class AudioMixer : public DataAsset {
public:
    // False when it has no such volume.
    bool SetFloat(const std::string& name, float decibels);
    float GetFloat(const std::string& name) const;

    float Gain() const { return GainOf(GetFloat(masterVolume)); }

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"volumes", &AudioMixer::volumes},
                                   Field{"masterVolume", &AudioMixer::masterVolume}.Required());
    }

private:
    std::map<std::string, float> volumes;
    std::string masterVolume;  // the one that holds for all groups
};

// Sources that grow louder and quieter together.
class AudioMixerGroup : public DataAsset {
public:
    Ref<AudioMixer> Mixer() const { return mixer; }
    float Gain() const { return mixer ? mixer->Gain() * GainOf(mixer->GetFloat(volume)) : 1; }

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"mixer", &AudioMixerGroup::mixer}.Required(),
                                   Field{"volume", &AudioMixerGroup::volume}.Required());
    }

private:
    Ref<AudioMixer> mixer;
    std::string volume;
};

}  // namespace Pendra::Engine
