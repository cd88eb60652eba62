// What the sound library holds for the game. Only the files of this folder use it.
#pragma once

#include <memory>
#include <span>

#include "engine/sound/SoundDevice.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

// The samples of a clip on the current device.
class SoundBuffer {
public:
    SoundBuffer(std::span<const float> samples, int rate);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;

    // Not once its sound card is gone.
    bool IsUsable() const { return line != nullptr; }
    unsigned Name() const { return name; }

private:
    Ref<const Referable> line;
    unsigned name = 0;
};

// One clip that is being played.
class SoundVoice {
public:
    // How it sounds to the listener.
    struct Hearing {
        float gain = 1, pitch = 1;
        float3 direction{};  // of length one: X right, Y up, Z forward
        float spread = 360;  // the angle from which it seems to come; 360 is all around
    };

    // Begins to play. There is nothing to hear when too many sounds play already.
    SoundVoice(std::shared_ptr<SoundBuffer> buffer, bool loops, const Hearing& hearing);
    ~SoundVoice();
    SoundVoice(const SoundVoice&) = delete;

    void Set(const Hearing& hearing);
    void SetLoops(bool loops);
    void Pause();
    void Resume();
    bool HasEnded() const;

    float Seconds() const;  // from the clip's beginning
    void SetSeconds(float seconds);

private:
    bool IsUsable() const { return source != 0 && line; }

    Ref<const Referable> line;
    std::shared_ptr<SoundBuffer> buffer;
    unsigned source = 0;
};

}  // namespace Pendra::Engine
