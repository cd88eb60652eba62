/*
 * Sets a widget's position in each frame from the one saved on enabling, so rounding errors do not
 * add up, and puts it back on disabling.
 */
#include "core/animation/UISimpleAnimator.h"

#include <cmath>

#include "core/time/TimeSystem.h"
#include "engine/ui/RectTransform.h"

namespace Pendra::Utilities {

using Engine::RectTransform;

void UISimpleAnimator::OnEnable() {
    startPosition = RectTransform::Of(GameObject()).AnchoredPosition();
}

void UISimpleAnimator::Update() {
    // Between 0 and 1: at speed 1, time pi / 2 gives the full offset and pi gives none.
    const auto share = static_cast<float>(std::abs(std::sin(Time::TimeSystem::Time() * speed)));
    RectTransform::Of(GameObject()).SetAnchoredPosition(startPosition + endPositionOffset * share);
}

void UISimpleAnimator::OnDisable() {
    RectTransform::Of(GameObject()).SetAnchoredPosition(startPosition);
}

}  // namespace Pendra::Utilities
