// A sound that sources play. Files describe it by its parts (SoundParts.h).
#pragma once

#include <memory>
#include <vector>

#include "engine/DataAsset.h"
#include "engine/sound/SoundParts.h"

namespace Pendra::Engine {

class SoundBuffer;

class AudioClip : public DataAsset {
public:
    static constexpr int rate = 44100;  // samples per second

    AudioClip();
    explicit AudioClip(SoundDescription description);
    ~AudioClip() override;

    float Length() const { return description.seconds; }  // in seconds
    // From -1 to 1.
    std::vector<float> Samples() const { return description.Samples(rate); }

    // The clip as the sound device keeps it; made at the first call. For voices.
    const std::shared_ptr<SoundBuffer>& Buffer() const;

private:
    SoundDescription description;
    mutable std::shared_ptr<SoundBuffer> buffer;
};

}  // namespace Pendra::Engine
