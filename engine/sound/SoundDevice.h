// Where sounds come out. The game opens one beside its window; without one, or on a machine that has no sound card,
// everything plays as usual and nobody hears it.
#pragma once

#include <memory>
#include <vector>

#include "base/Ref.h"

namespace Pendra::Engine {

enum class SoundOutput { Speakers, None };

class SoundDevice final : public Referable {
public:
    explicit SoundDevice(SoundOutput output);
    ~SoundDevice() override;

    // The one that the game has opened, or a silent one.
    static SoundDevice& Current();

    bool IsAudible() const { return !isSilent; }
    // What a silent device would have played in the last frame: left and right by turns, from -1 to 1.
    const std::vector<float>& LastFrame() const { return lastFrame; }

private:
    bool OpenSpeakers();
    void OpenSilently();
    void PlayFrame();
    void PauseChanged(bool isPaused);
    void FocusChanged(bool hasFocus);

    struct Handles;
    std::unique_ptr<Handles> handles;
    bool isSilent = false;
    std::vector<float> lastFrame;
    double unplayed = 0;  // of a sample, left over from the last frame
};

}  // namespace Pendra::Engine
