/*
 * Keeps a button's pressed state and turns it, whenever ChangeLook is asked, into a scale and tint
 * worked out from the time since the last change, so it has no update of its own.
 */
#include "engine/ui/ButtonWidget.h"

#include "engine/Clock.h"
#include "engine/GameObject.h"
#include "engine/ui/RectTransform.h"

namespace Pendra::Engine {

void ButtonWidget::OnEnable() {
    RectTransform::Of(GameObject()).button = this;
}

void ButtonWidget::OnDisable() {
    pressed = false;
    // A negative time stands for no press or release yet, and ChangeLook then leaves scale and
    // tint alone.
    pressedSince = -1;
    if (auto* own = GetComponent<RectTransform>()) own->button = nullptr;
}

void ButtonWidget::Click() {
    if (interactable) OnClick.Raise();
}

void ButtonWidget::SetPressed(bool value) {
    if (value == pressed) return;
    pressed = value;
    pressedSince = Clock::UnscaledTime();
}

void ButtonWidget::ChangeLook(Brush::Surroundings& surroundings, float2 middle) const {
    if (!interactable) {
        surroundings.tint = surroundings.tint * disabledColor;
        surroundings.grey = std::max(surroundings.grey, disabledGrey);
        return;
    }
    if (pressedSince < 0) return;
    constexpr double pressTime = 0.05, releaseTime = 0.12;
    const auto progress =
        static_cast<float>(std::min((Clock::UnscaledTime() - pressedSince) / (pressed ? pressTime : releaseTime), 1.0));
    const float depth = pressed ? progress : 1 - progress;
    const float scale = Lerp(1.0f, pressedScale, depth);
    // The shift keeps the middle still: at scale 0.95 a middle of 100 lands on 95 + 5 = 100.
    const Placement2 aroundMiddle{{scale, 0}, {0, scale}, middle * (1 - scale)};
    surroundings.placement = surroundings.placement * aroundMiddle;
    surroundings.tint = surroundings.tint * Lerp(Color{}, pressedColor, depth);
}

}  // namespace Pendra::Engine
