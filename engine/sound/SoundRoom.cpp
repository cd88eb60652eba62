#include "engine/sound/SoundRoom.h"

#include <algorithm>

namespace Pendra::Engine {
namespace {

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

}  // namespace

void AddRoom(std::vector<float>& samples, float share, float rate, bool isLoop) {
    Echo echoes[] = {{{0.0297f, rate}}, {{0.0371f, rate}}, {{0.0411f, rate}}, {{0.0437f, rate}}};
    Diffuser diffusers[] = {{{0.005f, rate}}, {{0.0017f, rate}}};
    const auto next = [&](float sample) {
        float wet = 0;
        for (Echo& echo : echoes) wet += echo.Next(sample) / 4;
        for (Diffuser& diffuser : diffusers) wet = diffuser.Next(wet);
        return wet * share;
    };
    const std::size_t heard = isLoop ? std::min(samples.size(), static_cast<std::size_t>(2 * rate)) : 0;
    for (std::size_t i = samples.size() - heard; i < samples.size(); ++i) next(samples[i]);
    for (float& sample : samples) sample += next(sample);
}

}  // namespace Pendra::Engine
