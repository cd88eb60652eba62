/*
 * Turns a clip's description into a sound buffer when one is first asked for, and keeps it for
 * later calls.
 */
#include "engine/sound/AudioClip.h"

#include "engine/sound/SoundVoice.h"

namespace Pendra::Engine {

AudioClip::AudioClip() = default;
AudioClip::AudioClip(SoundDescription description) : description(std::move(description)) {}
AudioClip::~AudioClip() = default;

const std::shared_ptr<SoundBuffer>& AudioClip::Buffer() const {
    // A buffer that is no longer usable is replaced too, with samples worked out anew.
    if (!buffer || !buffer->IsUsable()) buffer = std::make_shared<SoundBuffer>(Samples(), rate);
    return buffer;
}

}  // namespace Pendra::Engine
