/*
 * Computes one stroke sample by sample and adds it to the caller's buffer. Play() sums decaying
 * oscillators, or takes noise where the part has no tones, sends the sum through the filters and
 * multiplies it by the decay, the sway and the edges. Oscillators and filters live only as long as
 * one call, so strokes don't disturb each other. The player keeps references to the part and the
 * buffer, and both must outlive it.
 */
#include "engine/sound/SoundStroke.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Pendra::Engine {
namespace {

constexpr float fullTurn = 2 * std::numbers::pi_v<float>;
constexpr float inaudible = 1e-4f;

// Takes away 12 decibels an octave above or below its frequency (a state-variable filter in trapezoidal form).
class PassFilter {
public:
    void Tune(float frequency, float rate) {
        // The tangent grows without bound towards half the sampling rate, so the frequency stops
        // at 0.45 of the rate.
        g = std::tan(std::numbers::pi_v<float> * std::min(frequency / rate, 0.45f));
        a = 1 / (1 + g * (g + damping));
    }
    // Both move the filter on by one sample, so one filter serves either as low or as high; Play()
    // has two.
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
    // x is the sine and y the cosine, so a tone begins at zero. Tune() changes only the turn for
    // each sample and not the point, so a glide doesn't click.
    float x = 0, y = 1, turnX = 1, turnY = 0;
    float ratio, level, fade;

    Oscillator(const SoundTone& tone, float rate)
        : ratio(tone.ratio), level(tone.volume), fade(tone.decay > 0 ? std::exp(-1 / (tone.decay * rate)) : 1) {}

    // Above half the sampling rate there are no tones.
    void Tune(float radiansPerSample) {
        const float turn = radiansPerSample * ratio;
        // The level doesn't come back: Play() removes the tone at its next step, even if the pitch
        // glides down again.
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

}  // namespace

SoundPlayer::SoundPlayer(const SoundPart& part, std::vector<float>& out, float rate, bool isLoop)
    : part(part),
      out(out),
      rate(rate),
      attackStep(1 / (part.attack * rate)),
      releaseStep(1 / (part.release * rate)),
      isLoop(isLoop) {}

void SoundPlayer::Play(float start, float length, float pitch, float volume, Noise noise) const {
    auto first = static_cast<std::size_t>(start * rate);
    if (isLoop) first %= out.size();
    if (first >= out.size()) return;
    const auto count = static_cast<std::size_t>(length * rate);
    // The glide keeps its interval when a stroke or note has another pitch than the part: from 440
    // to 220 in the part means from 880 to 440 here.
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
            // Noise has no oscillators from the beginning, so their absence ends only a part that
            // has tones.
            if (level < inaudible || (oscillators.empty() && !part.tones.empty())) return;
            if (i == 0 || endPitch != pitch) {
                // Equal times give equal intervals: halfway from 440 to 1760 hertz it is at 880.
                const float now = fullTurn * pitch * std::pow(endPitch / pitch, progress) / rate;
                for (Oscillator& tone : oscillators) tone.Tune(now);
            }
            // Counted from the clip's beginning and not the stroke's, so all strokes of a part
            // sway together.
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

float SoundPlayer::SwayAt(float seconds) const {
    if (part.swayPeriod <= 0) return 1;
    return 1 - part.swayDepth * (0.5f + 0.5f * std::cos(fullTurn * seconds / part.swayPeriod));
}

// Grows and fades so that the power of two parts that take turns stays the same.
float SoundPlayer::EdgeAt(std::size_t sample, std::size_t count) const {
    // The first and the last sample are zero. In a stroke shorter than attack and release together
    // the smaller edge wins, and full volume may not be reached. The count must be at least one,
    // or the subtraction wraps round.
    const float edge =
        std::min(static_cast<float>(sample) * attackStep, static_cast<float>(count - 1 - sample) * releaseStep);
    if (edge >= 1) return 1;
    // The sine of a quarter turn.
    const float square = edge * edge;
    // Halfway it gives 0.7071, whose square is a half: one part fading out and another growing
    // over the same time add up to the same power.
    return edge * (1.5707963f - square * (0.6459641f - square * 0.0796926f + square * square * 0.0046818f));
}

// A stroke may be longer than the whole loop, so one subtraction may not be enough.
void SoundPlayer::Add(std::size_t place, float value) const {
    while (isLoop && place >= out.size()) place -= out.size();
    if (place < out.size()) out[place] += value;
}

}  // namespace Pendra::Engine
