#include "engine/sound/SoundParts.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <string_view>

namespace Pendra::Engine {
namespace {

constexpr float fullTurn = 2 * std::numbers::pi_v<float>;
constexpr float inaudible = 1e-4f;

// --- Notes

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
        if (read.ec != std::errc() || read.ptr != end || !(note.beats > 0 && note.beats < 1000)) return {};
        text = text.substr(0, colon);
    }
    if (text == ".") return note;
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

// --- Sources and filters

// Numbers that seem random and are the same in every run.
class Noise {
public:
    explicit Noise(std::uint32_t seed) : state(seed * 2654435761u + 1) {}
    // From -1 to 1.
    float Next() {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return static_cast<float>(static_cast<std::int32_t>(state)) * 0x1p-31f;
    }

private:
    std::uint32_t state;
};

// Takes away 12 decibels an octave above or below its frequency (a state-variable filter in trapezoidal form).
class PassFilter {
public:
    void Tune(float frequency, float rate) {
        g = std::tan(std::numbers::pi_v<float> * std::min(frequency / rate, 0.45f));
        a = 1 / (1 + g * (g + damping));
    }
    float Low(float input) { return Step(input).low; }
    float High(float input) { return Step(input).high; }

private:
    static constexpr float damping = 1.41421356f;
    struct Outputs {
        float low, high;
    };

    Outputs Step(float input) {
        const float high = (input - (g + damping) * band - low) * a;
        const float newBand = g * high + band, newLow = g * newBand + low;
        band = g * high + newBand;
        low = g * newBand + newLow;
        return {newLow, high};
    }

    float g = 0, a = 1, band = 0, low = 0;
};

// A tone as a point that runs round a circle.
struct Oscillator {
    float x = 0, y = 1, turnX = 1, turnY = 0;
    float ratio, level, fade;

    Oscillator(const SoundTone& tone, float rate)
        : ratio(tone.ratio), level(tone.volume), fade(tone.decay > 0 ? std::exp(-1 / (tone.decay * rate)) : 1) {}

    // Above half the sampling rate there are no tones.
    void Tune(float radiansPerSample) {
        const float turn = radiansPerSample * ratio;
        if (turn >= fullTurn / 2) level = 0;
        turnX = std::cos(turn);
        turnY = std::sin(turn);
    }
    float Next() {
        const float value = x * level;
        const float turned = x * turnX + y * turnY;
        y = y * turnX - x * turnY;
        x = turned;
        level *= fade;
        return value;
    }
};

// --- Mixing

// What one stroke of a part sounds like, written over what is there.
class Player {
public:
    Player(const SoundPart& part, std::vector<float>& out, float rate, bool isLoop)
        : part(part),
          out(out),
          rate(rate),
          attackStep(1 / (part.attack * rate)),
          releaseStep(1 / (part.release * rate)),
          isLoop(isLoop) {}

    void Play(float start, float length, float pitch, float volume, Noise noise) const {
        auto first = static_cast<std::size_t>(start * rate);
        if (isLoop) first %= out.size();
        if (first >= out.size()) return;
        const auto count = static_cast<std::size_t>(length * rate);
        const float endPitch = part.endPitch ? *part.endPitch * pitch / part.pitch : pitch;
        std::vector<Oscillator> oscillators;
        for (const SoundTone& tone : part.tones) oscillators.emplace_back(tone, rate);
        PassFilter low, high;
        if (part.highPass) high.Tune(*part.highPass, rate);
        const float fade = part.decay > 0 ? std::exp(-1 / (part.decay * rate)) : 1;
        float level = volume, sway = 1;

        constexpr std::size_t step = 32;  // samples between changes of pitch and filters
        for (std::size_t i = 0; i < count; ++i) {
            if (i % step == 0) {
                const float progress = static_cast<float>(i) / static_cast<float>(count);
                std::erase_if(oscillators, [](const Oscillator& tone) { return tone.level < inaudible; });
                if (level < inaudible || (oscillators.empty() && !part.tones.empty())) return;
                if (i == 0 || endPitch != pitch) {
                    const float now = fullTurn * pitch * std::pow(endPitch / pitch, progress) / rate;
                    for (Oscillator& tone : oscillators) tone.Tune(now);
                }
                sway = SwayAt(start + static_cast<float>(i) / rate);
                if (part.lowPass) {
                    const float to = part.endLowPass.value_or(*part.lowPass);
                    low.Tune(*part.lowPass * std::pow(to / *part.lowPass, progress) * sway, rate);
                }
            }
            float value = 0;
            for (Oscillator& oscillator : oscillators) value += oscillator.Next();
            if (part.tones.empty()) value = noise.Next();
            if (part.lowPass) value = low.Low(value);
            if (part.highPass) value = high.High(value);
            Add(first + i, value * level * sway * EdgeAt(i, count));
            level *= fade;
        }
    }

private:
    float SwayAt(float seconds) const {
        if (part.swayPeriod <= 0) return 1;
        return 1 - part.swayDepth * (0.5f + 0.5f * std::cos(fullTurn * seconds / part.swayPeriod));
    }

    // Grows and fades so that the power of two parts that take turns stays the same.
    float EdgeAt(std::size_t sample, std::size_t count) const {
        const float edge =
            std::min(static_cast<float>(sample) * attackStep, static_cast<float>(count - 1 - sample) * releaseStep);
        if (edge >= 1) return 1;
        // The sine of a quarter turn.
        const float square = edge * edge;
        return edge * (1.5707963f - square * (0.6459641f - square * 0.0796926f + square * square * 0.0046818f));
    }

    void Add(std::size_t place, float value) const {
        while (isLoop && place >= out.size()) place -= out.size();
        if (place < out.size()) out[place] += value;
    }

    const SoundPart& part;
    std::vector<float>& out;
    float rate;
    float attackStep, releaseStep;
    bool isLoop;
};

void AddPart(const SoundPart& part, std::vector<float>& out, float rate, bool isLoop, std::uint32_t seed) {
    const Player player(part, out, rate, isLoop);
    const float length = part.length.value_or(static_cast<float>(out.size()) / rate - part.start);
    if (!part.melody.empty()) {
        const std::vector<std::string_view> words = Words(part.melody);
        float beats = 0;
        for (std::size_t i = 0; i < words.size() * static_cast<std::size_t>(part.repeats); ++i) {
            const Note note = NoteOf(words[i % words.size()]).value_or(Note{});
            if (note.pitch > 0) {
                const float sounding = part.length.value_or(note.beats * part.beat);
                player.Play(part.start + beats * part.beat, sounding, note.pitch, part.volume, Noise(++seed));
            }
            beats += note.beats;
        }
        return;
    }
    Noise chance(seed + 7919);
    const auto varied = [&](float value) { return value * std::exp2(part.variation * chance.Next()); };
    for (int i = 0; i < part.repeats; ++i) {
        const float delay = part.repeats > 1 ? part.over * (1 - std::sqrt(0.5f + 0.5f * chance.Next())) : 0;
        const float pitch = varied(part.pitch), volume = varied(part.volume);
        player.Play(part.start + delay, length, pitch, volume, Noise(seed + static_cast<std::uint32_t>(i) * 31));
    }
}

// --- Rooms

// What went in so many seconds ago.
class Delay {
public:
    Delay(float seconds, float rate) : line(static_cast<std::size_t>(seconds * rate)) {}
    // The oldest value, whose place the next one takes.
    float& Next() {
        if (++place >= line.size()) place = 0;
        return line[place];
    }

private:
    std::vector<float> line;
    std::size_t place = 0;
};

// A path of the sound through the room that comes back again and again, each time duller.
struct Echo {
    Delay path;
    float dull = 0;

    float Next(float input) {
        float& cell = path.Next();
        const float output = cell;
        dull += 0.6f * (output - dull);
        cell = input + dull * 0.8f;
        return output;
    }
};

// Spreads what comes in over time without colouring it.
struct Diffuser {
    Delay path;

    float Next(float input) {
        float& cell = path.Next();
        const float output = cell - 0.5f * input;
        cell = input + 0.5f * output;
        return output;
    }
};

void AddRoom(std::vector<float>& samples, float share, float rate, bool isLoop) {
    Echo echoes[] = {{{0.0297f, rate}}, {{0.0371f, rate}}, {{0.0411f, rate}}, {{0.0437f, rate}}};
    Diffuser diffusers[] = {{{0.005f, rate}}, {{0.0017f, rate}}};
    const auto next = [&](float sample) {
        float wet = 0;
        for (Echo& echo : echoes) wet += echo.Next(sample) / 4;
        for (Diffuser& diffuser : diffusers) wet = diffuser.Next(wet);
        return wet * share;
    };
    // The end of a loop is still heard in its beginning.
    const std::size_t heard = isLoop ? std::min(samples.size(), static_cast<std::size_t>(2 * rate)) : 0;
    for (std::size_t i = samples.size() - heard; i < samples.size(); ++i) next(samples[i]);
    for (float& sample : samples) sample += next(sample);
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
    for (const SoundPart& part : parts) AddPart(part, samples, perSecond, isLoop, seed += 1000);
    if (room > 0) AddRoom(samples, room, perSecond, isLoop);
    if (!isLoop) FadeOut(samples, perSecond / 100);

    float loudest = 0;
    for (const float sample : samples) loudest = std::max(loudest, std::abs(sample));
    if (loudest > 0) {
        for (float& sample : samples) sample *= peak / loudest;
    }
    return samples;
}

}  // namespace Pendra::Engine
