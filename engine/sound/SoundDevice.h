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

    // What voices and buffers belong to. It ends with the sound card that they were made for.
    const Referable& Line() const;

private:
    struct Connection;

    void Use(std::unique_ptr<Connection> next);
    void LookForCard();
    void PlayFrame();
    void PauseChanged(bool isPaused);
    void FocusChanged(bool hasFocus);

    std::unique_ptr<Connection> connection;
    bool isSilent = false;
    bool isCardLost = false;
    float secondsToNextLook = 0;
    std::vector<float> lastFrame;
    double unplayed = 0;  // of a sample, left over from the last frame
};

}  // namespace Pendra::Engine
