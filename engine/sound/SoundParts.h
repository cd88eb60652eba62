// How files describe a sound: as struck or blown tones and bursts of noise, laid over one another.
//
//     {"AudioClip": {"seconds": 0.4, "parts": [
//         {"pitch": 880, "tones": [{"decay": 0.08}, {"ratio": 2.7, "volume": 0.3, "decay": 0.03}]},
//         {"highPass": 2000, "decay": 0.01, "volume": 0.4}]}}
//
// A part without tones is noise. Times are in seconds, pitches and filters in hertz.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Fields.h"

namespace Pendra::Engine {

// One of the pure tones that make the colour of a sound.
struct SoundTone {
    float ratio = 1;  // to the part's pitch
    float volume = 1;
    float decay = 0;  // after which a third is left; 0 keeps on

    static constexpr auto Fields() {
        return FieldsOf(Field{"ratio", &SoundTone::ratio}.Between(0.01, 100),
                        Field{"volume", &SoundTone::volume}.Between(0, 10),
                        Field{"decay", &SoundTone::decay}.Between(0, 100));
    }
};

struct SoundPart {
    std::vector<SoundTone> tones;
    float pitch = 440;
    std::optional<float> endPitch;  // to which it glides
    float volume = 1;

    float start = 0;
    std::optional<float> length;             // or else up to the clip's end
    float attack = 0.001f, release = 0.01f;  // it grows and fades over so long
    float decay = 0;

    std::optional<float> lowPass, endLowPass;  // what lies above is taken away
    std::optional<float> highPass;             // what lies below

    // The volume and the filter for high tones swell and sink, as gusts do.
    float swayPeriod = 0, swayDepth = 0;

    // So many times, at random moments within so many seconds, ever rarer, each a little different.
    int repeats = 1;
    float over = 0;
    float variation = 0;

    // Notes instead of the pitch, each a beat long or as many as follow a colon: "C4 E4:0.5 . Bb4:2"; a dot is a rest.
    // They are played `repeats` times, one after the other.
    std::string melody;
    float beat = 0.5f;

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"tones", &SoundPart::tones}, Field{"pitch", &SoundPart::pitch}.Between(1, 20000),
            Field{"endPitch", &SoundPart::endPitch}.Between(1, 20000),
            Field{"volume", &SoundPart::volume}.Between(0, 10), Field{"start", &SoundPart::start}.Between(0, 600),
            Field{"length", &SoundPart::length}.Between(0.001, 600),
            Field{"attack", &SoundPart::attack}.Between(0.0005, 600),
            Field{"release", &SoundPart::release}.Between(0.0005, 600),
            Field{"decay", &SoundPart::decay}.Between(0, 100), Field{"lowPass", &SoundPart::lowPass}.Between(10, 20000),
            Field{"endLowPass", &SoundPart::endLowPass}.Between(10, 20000),
            Field{"highPass", &SoundPart::highPass}.Between(10, 20000),
            Field{"swayPeriod", &SoundPart::swayPeriod}.Between(0, 600),
            Field{"swayDepth", &SoundPart::swayDepth}.Between(0, 1),
            Field{"repeats", &SoundPart::repeats}.Between(1, 10000), Field{"over", &SoundPart::over}.Between(0, 600),
            Field{"variation", &SoundPart::variation}.Between(0, 1), Field{"melody", &SoundPart::melody},
            Field{"beat", &SoundPart::beat}.Between(0.01, 60));
    }
};

struct SoundDescription {
    float seconds = 1;
    std::vector<SoundPart> parts;
    float peak = 0.8f;    // how far the loudest sample reaches
    float room = 0;       // how much of the sound comes back from around, from 0 to 1
    bool isLoop = false;  // what reaches beyond the end goes on at the beginning

    // Empty when everything in it can be played.
    std::string Fault() const;
    // The same on every device.
    std::vector<float> Samples(int rate) const;

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"seconds", &SoundDescription::seconds}.Between(0.01, 600),
            Field{"parts", &SoundDescription::parts}.Required(), Field{"peak", &SoundDescription::peak}.Between(0, 1),
            Field{"room", &SoundDescription::room}.Between(0, 1), Field{"isLoop", &SoundDescription::isLoop});
    }
};

}  // namespace Pendra::Engine
