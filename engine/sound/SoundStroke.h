// Plays one stroke of a part (SoundParts.h).
#pragma once

#include <cstdint>
#include <vector>

#include "engine/sound/SoundParts.h"

namespace Pendra::Engine {

// Numbers that seem random and are the same in every run.
class Noise {
public:
    explicit Noise(std::uint32_t seed) : state((seed * 2654435761u) | 1) {}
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

class SoundPlayer {
public:
    // A loop takes what reaches beyond its end at its beginning.
    SoundPlayer(const SoundPart& part, std::vector<float>& out, float rate, bool isLoop);

    // Adds it to what is there.
    void Play(float start, float length, float pitch, float volume, Noise noise) const;

private:
    float SwayAt(float seconds) const;
    float EdgeAt(std::size_t sample, std::size_t count) const;
    void Add(std::size_t place, float value) const;

    const SoundPart& part;
    std::vector<float>& out;
    float rate;
    float attackStep, releaseStep;
    bool isLoop;
};

}  // namespace Pendra::Engine
