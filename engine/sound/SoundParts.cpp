/*
 * Turns a description of a sound into samples. Samples() lets each part add its strokes or its
 * melody to one buffer through a SoundPlayer, and then works on the whole: the room, the fade at
 * the end, and last the loudness, so that `peak` holds whatever came before. Fault() and the
 * melody read notes with the same function, but a note that can't be read is played as a rest, so
 * whoever wants to hear of it asks Fault() first.
 */
#include "engine/sound/SoundParts.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

#include "engine/sound/SoundRoom.h"
#include "engine/sound/SoundStroke.h"

namespace Pendra::Engine {
namespace {

struct Note {
    float pitch = 0;  // 0 for a rest
    float beats = 1;
};

// "Bb4:1.5", or nothing if it can't be read.
std::optional<Note> NoteOf(std::string_view text) {
    Note note;
    if (const std::size_t colon = text.find(':'); colon != text.npos) {
        const char* end = text.data() + text.size();
        const auto read = std::from_chars(text.data() + colon + 1, end, note.beats);
        // Written as a negation so that NaN, which from_chars can read, is refused too.
        if (read.ec != std::errc() || read.ptr != end || !(note.beats > 0 && note.beats < 1000)) return {};
        text = text.substr(0, colon);
    }
    if (text == ".") return note;
    // The place in this text is the number of semitones above C; the gaps stand for the black
    // keys. Bb4 gives 11 - 1 - 9 = 1 semitone above A4, so 440 * 2^(1/12), about 466 hertz.
    constexpr std::string_view names = "C D EF G A B";
    const std::size_t step = text.empty() || text[0] == ' ' ? names.npos : names.find(text[0]);
    const bool isSharp = text.size() == 3 && text[1] == '#', isFlat = text.size() == 3 && text[1] == 'b';
    const char octave = text.empty() ? ' ' : text.back();
    if (step == names.npos || (text.size() != 2 && !isSharp && !isFlat) || octave < '0' || octave > '8') return {};
    const int fromA4 = static_cast<int>(step) + isSharp - isFlat - 9 + 12 * (octave - '4');
    note.pitch = 440 * std::exp2(static_cast<float>(fromA4) / 12);
    return note;
}

std::vector<std::string_view> Words(std::string_view text) {
    std::vector<std::string_view> words;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(' '), text.size());
        if (end > 0) words.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return words;
}

void PlayMelody(const SoundPart& part, const SoundPlayer& player, std::uint32_t seed) {
    const std::vector<std::string_view> words = Words(part.melody);
    float beats = 0;
    for (std::size_t i = 0; i < words.size() * static_cast<std::size_t>(part.repeats); ++i) {
        const Note note = NoteOf(words[i % words.size()]).value_or(Note{});
        if (note.pitch > 0) {
            // A length given by the part changes how long a note sounds, not when the next one
            // begins.
            const float length = part.length.value_or(note.beats * part.beat);
            player.Play(part.start + beats * part.beat, length, note.pitch, part.volume, Noise(++seed));
        }
        beats += note.beats;
    }
}

void PlayStrokes(const SoundPart& part, const SoundPlayer& player, float end, std::uint32_t seed) {
    Noise chance(seed + 7919);
    const auto varied = [&](float value) { return value * std::exp2(part.variation * chance.Next()); };
    for (int i = 0; i < part.repeats; ++i) {
        // The root crowds the strokes towards the beginning: where it is taken of 0.25 the delay
        // is half of `over`, so about three quarters of the strokes fall into the first half.
        const float delay = part.repeats > 1 ? part.over * (1 - std::sqrt(0.5f + 0.5f * chance.Next())) : 0;
        const float pitch = varied(part.pitch), volume = varied(part.volume);
        // The delay isn't taken off the length; the player drops what reaches beyond the end, or
        // wraps it round in a loop.
        player.Play(part.start + delay, part.length.value_or(end - part.start), pitch, volume, Noise(++seed));
    }
}

// What still sounds at the end would break off with a click.
void FadeOut(std::vector<float>& samples, float count) {
    const std::size_t faded = std::min(samples.size(), static_cast<std::size_t>(count));
    for (std::size_t i = 0; i < faded; ++i) samples[samples.size() - 1 - i] *= static_cast<float>(i) / count;
}

}  // namespace

std::string SoundDescription::Fault() const {
    for (const SoundPart& part : parts) {
        for (const std::string_view word : Words(part.melody)) {
            if (!NoteOf(word)) return "has a note that can't be read: " + std::string(word);
        }
        if (!part.length && part.start >= seconds) return "has a part that starts after its end";
    }
    return {};
}

std::vector<float> SoundDescription::Samples(int rate) const {
    const auto perSecond = static_cast<float>(rate);
    std::vector<float> samples(static_cast<std::size_t>(seconds * perSecond));
    std::uint32_t seed = 1;
    for (const SoundPart& part : parts) {
        const SoundPlayer player(part, samples, perSecond, isLoop);
        // Strokes count up from here by one, and files allow 10000 of them, so no two parts share
        // the noise of a stroke. Another order of the parts gives other noise.
        seed += 10000;
        part.melody.empty() ? PlayStrokes(part, player, seconds, seed) : PlayMelody(part, player, seed);
    }
    if (room > 0) AddRoom(samples, room, perSecond, isLoop);
    if (!isLoop) FadeOut(samples, perSecond / 100);

    float loudest = 0;
    for (const float sample : samples) loudest = std::max(loudest, std::abs(sample));
    // Silence has nothing to scale and would divide by zero.
    if (loudest > 0) {
        for (float& sample : samples) sample *= peak / loudest;
    }
    return samples;
}

}  // namespace Pendra::Engine
