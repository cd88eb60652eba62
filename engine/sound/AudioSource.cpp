/*
 * Plays a clip through one voice that can be paused, and one-shots through voices of their own
 * beside it. HearingOf works out gain, pitch and direction from the source's settings, the mixer
 * group and the current listener. A voice gets these when it is made and again at each Refresh,
 * which also removes those that have ended. So Refresh has to run regularly for changes to be
 * heard.
 */
#include "engine/sound/AudioSource.h"

#include <algorithm>

#include "engine/GameObject.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/SoundVoice.h"

namespace Pendra::Engine {
namespace {

// Full up to the first distance, then evenly down to nothing.
float FadeOver(float distance, float from, float to) {
    if (distance <= from) return 1;
    // From 1 to 500, a distance of 250.5 gives 0.5. If the second distance isn't above the first,
    // whatever gets here is beyond both and yields 0, so nothing is divided by zero.
    return distance < to ? (to - distance) / (to - from) : 0;
}

SoundVoice::Hearing HearingOf(const AudioSource& source) {
    SoundVoice::Hearing hearing{.gain = source.Volume, .pitch = source.Pitch};
    if (source.Output) hearing.gain *= source.Output->Gain();
    if (source.SpatialBlend <= 0) return hearing;

    const AudioListener* listener = AudioListener::Current();
    // Stays 0 without a listener: a fully spatial source falls silent, a half spatial one keeps
    // half its gain.
    float fade = 0;
    if (listener) {
        const float3 way = source.Transform().Position() - listener->Transform().Position();
        fade = FadeOver(Length(way), source.MinDistance, source.MaxDistance);
        hearing.direction = listener->Transform().InverseTransformDirection(NormalizeOr(way, float3{}));
        // Twice the setting, as 180 has to become the full circle of 360. A source right at the
        // listener has no direction and keeps the default spread.
        if (hearing.direction != float3{}) hearing.spread = Lerp(360.0f, 2 * source.Spread, source.SpatialBlend);
    }
    hearing.gain *= Lerp(1.0f, fade, source.SpatialBlend);
    return hearing;
}

}  // namespace

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() = default;

void AudioSource::OnEnable() {
    ListedComponent::OnEnable();
    if (PlayOnAwake) Play();
}

void AudioSource::OnDisable() {
    ListedComponent::OnDisable();
    Stop();
}

void AudioSource::SetClip(Ref<const AudioClip> value) {
    Stop();
    clip = value;
}

void AudioSource::Play() {
    if (!clip || !IsActiveAndEnabled()) return;
    // Only a paused voice goes on. One that is still playing is replaced and begins anew.
    if (isPaused && voice) {
        voice->Resume();
    } else {
        voice = std::make_unique<SoundVoice>(clip->Buffer(), Loops, HearingOf(*this));
    }
    isPaused = false;
}

// Holds the clip only; one-shots play on.
void AudioSource::Pause() {
    if (!IsPlaying()) return;
    voice->Pause();
    isPaused = true;
}

void AudioSource::Stop() {
    voice.reset();
    isPaused = false;
    // So changing the clip or switching the source off cuts one-shots short as well.
    oneShots.clear();
}

bool AudioSource::IsPlaying() const {
    return voice && !isPaused && !voice->HasEnded();
}

float AudioSource::Time() const {
    return voice ? voice->Seconds() : 0;
}
void AudioSource::SetTime(float seconds) {
    if (voice) voice->SetSeconds(seconds);
}

void AudioSource::PlayOneShot(const AudioClip& sound, float volume) {
    if (!IsActiveAndEnabled()) return;
    SoundVoice::Hearing hearing = HearingOf(*this);
    hearing.gain *= volume;
    oneShots.push_back({std::make_unique<SoundVoice>(sound.Buffer(), false, hearing), volume});
}

void AudioSource::Refresh() {
    // A paused voice is kept, because Play needs it to resume.
    if (voice && !isPaused && voice->HasEnded()) {
        voice.reset();
        if (Loops) Play();  // only the end of a sound card ends a loop: it begins again on the next one
    }
    std::erase_if(oneShots, [](const OneShot& shot) { return shot.voice->HasEnded(); });
    if (!voice && oneShots.empty()) return;
    const SoundVoice::Hearing hearing = HearingOf(*this);
    if (voice) {
        voice->Set(hearing);
        voice->SetLoops(Loops);
    }
    for (const OneShot& shot : oneShots) {
        // A copy, so that the volume of one shot doesn't carry over to the next.
        SoundVoice::Hearing own = hearing;
        own.gain *= shot.volume;
        shot.voice->Set(own);
    }
}

}  // namespace Pendra::Engine
