#include "engine/sound/SoundContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/DataAssetFiles.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioSource.h"

namespace Pendra {

// As SoundParts.h tells.
template <>
struct JsonForm<Engine::AudioClip> {
    static void Read(const JsonValue& json, Engine::AudioClip& clip) {
        Engine::SoundDescription description;
        ReadJson(json, description);
        if (const std::string fault = description.Fault(); !fault.empty()) json.Fail(fault);
        clip = Engine::AudioClip(std::move(description));
        clip.Buffer();  // now, while the game is loading, and not when a ball falls into the hole
    }
};

void Engine::RegisterSoundContent() {
    ComponentRegistry::Register<AudioListener, AudioSource>();
    RegisterDataAssets<AudioClip, AudioMixer, AudioMixerGroup>();
}

}  // namespace Pendra
