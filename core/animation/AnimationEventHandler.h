// Turns an event of an animation clip into a callback. Clips name it "InvokeAnimationEvent".
#pragma once

#include <functional>

#include "engine/animation/Animator.h"

namespace Pendra::Utilities {

class AnimationEventHandler : public Engine::Component, public Engine::ClipEventListener {
public:
    std::function<void()> OnAnimationEvent;

    void InvokeAnimationEvent() {
        if (OnAnimationEvent) {
            OnAnimationEvent();
        }
    }

private:
    void OnClipEvent(const std::string& name) override {
        if (name == "InvokeAnimationEvent") {
            InvokeAnimationEvent();
        }
    }
};

}  // namespace Pendra::Utilities
