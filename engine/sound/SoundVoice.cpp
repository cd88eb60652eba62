/*
 * Keeps the OpenAL buffers and sources behind clips that are played. Both classes hold a reference
 * to the line of the device they were made on; once it has ended, they leave the library alone,
 * since their names died with its context. A voice shares its buffer, which therefore lives at
 * least as long as the voice.
 */
#include "engine/sound/SoundVoice.h"

#include <AL/al.h>
#include <AL/alext.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <vector>

namespace Pendra::Engine {

// --- Buffers

SoundBuffer::SoundBuffer(std::span<const float> samples, int rate) : line(&SoundDevice::Current().Line()) {
    std::vector<std::int16_t> numbers;
    numbers.reserve(samples.size());
    for (const float sample : samples) {
        // Without the clamp a sample beyond 1 would not fit into 16 bits.
        numbers.push_back(static_cast<std::int16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)));
    }
    alGenBuffers(1, &name);
    alBufferData(name, AL_FORMAT_MONO16, numbers.data(), static_cast<ALsizei>(numbers.size() * 2), rate);
}

SoundBuffer::~SoundBuffer() {
    if (line) alDeleteBuffers(1, &name);
}

// --- Voices

SoundVoice::SoundVoice(std::shared_ptr<SoundBuffer> buffer, bool loops, const Hearing& hearing)
    : line(&SoundDevice::Current().Line()), buffer(std::move(buffer)) {
    // Clears an older error, which would else be taken for a failure to get a source.
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) source = 0;
    if (!IsUsable()) return;
    // The parameter of the same name has been moved from and is empty.
    alSourcei(source, AL_BUFFER, static_cast<ALint>(this->buffer->Name()));
    // Directions are already as the listener hears them, so the position must not be taken as one
    // in the scene.
    alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    SetLoops(loops);
    Set(hearing);
    alSourcePlay(source);
}

SoundVoice::~SoundVoice() {
    // The source goes before the buffer is released, because OpenAL doesn't delete a buffer that a
    // source still uses.
    if (IsUsable()) alDeleteSources(1, &source);
}

void SoundVoice::Set(const Hearing& hearing) {
    if (!IsUsable()) return;
    alSourcef(source, AL_GAIN, std::max(hearing.gain, 0.0f));
    alSourcef(source, AL_PITCH, std::clamp(hearing.pitch, 0.01f, 100.0f));
    // The library takes the spread from a ball around the source: seen from outside it covers up to half of all
    // directions, and from inside the more the nearer its middle is.
    constexpr float pi = std::numbers::pi_v<float>;
    const float spread = std::clamp(hearing.spread, 0.0f, 360.0f) * pi / 180;
    // A spread of 60 degrees gives distance 1 and radius 0.5; 270 degrees gives distance 0.5 and
    // radius 1.
    const float distance = spread <= pi ? 1 : std::max((2 * pi - spread) / pi, 0.0001f);
    alSourcef(source, AL_SOURCE_RADIUS, spread <= pi ? std::sin(spread / 2) : 1);
    const float3 place = hearing.direction * distance;
    alSource3f(source, AL_POSITION, place.x, place.y, -place.z);  // the library looks along negative Z
}

void SoundVoice::SetLoops(bool loops) {
    if (IsUsable()) alSourcei(source, AL_LOOPING, loops);
}
void SoundVoice::Pause() {
    if (IsUsable()) alSourcePause(source);
}
// For a paused source; one that is playing or has stopped would begin anew.
void SoundVoice::Resume() {
    if (IsUsable()) alSourcePlay(source);
}

bool SoundVoice::HasEnded() const {
    // A voice that got no source, or lost its device, counts as ended, so nobody waits for it.
    if (!IsUsable()) return true;
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

float SoundVoice::Seconds() const {
    float seconds = 0;
    if (IsUsable()) alGetSourcef(source, AL_SEC_OFFSET, &seconds);
    return seconds;
}
void SoundVoice::SetSeconds(float seconds) {
    if (IsUsable()) alSourcef(source, AL_SEC_OFFSET, seconds);
}

}  // namespace Pendra::Engine
