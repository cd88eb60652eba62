/*
 * Gives the menu's button and toggle their behaviour. Awake hooks the engine's click once, and the
 * click runs whatever action Initialize has stored, so a later Initialize needs no new hook. A
 * toggle hands the button an action of its own, which flips the state, reports it and repaints.
 */
#include "core/debugging/DebugWidgets.h"

#include "engine/ui/ButtonWidget.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Debugging {

const std::string& UIDebugSeparator::Text() const {
    return text->Text();
}

void UIDebugSeparator::SetText(std::string value) {
    text->SetText(std::move(value));
}

Engine::RectTransform& UIDebugSeparator::RectTransform() const {
    return Engine::RectTransform::Of(GameObject());
}

void UIDebugButton::Awake() {
    button->OnClick.Add(this, [this] {
        if (OnClick) {
            OnClick();
        }
    });
}

void UIDebugButton::Initialize(std::function<void()> onClick, std::function<bool()> isUsable) {
    OnClick = std::move(onClick);
    IsUsable = std::move(isUsable);
    Refresh();
}

void UIDebugButton::Refresh() {
    // The condition is asked only here, so a change in its answer shows at the next Refresh and
    // not before.
    button->SetInteractable(!IsUsable || IsUsable());
}

void UIDebugToggle::Initialize(std::function<void(bool)> onToggle, std::function<bool()> isUsable, bool startsOn) {
    OnToggle = std::move(onToggle);
    // Set before the base Initialize, which calls the virtual Refresh and so already paints the
    // color from isOn.
    isOn = startsOn;
    UIDebugButton::Initialize(
        [this] {
            isOn = !isOn;
            if (OnToggle) {
                OnToggle(isOn);
            }
            Refresh();
        },
        std::move(isUsable));
}

void UIDebugToggle::Refresh() {
    UIDebugButton::Refresh();
    if (auto* image = button->GetComponent<Engine::Graphic>()) {
        image->SetColor(isOn ? onColor : offColor);
    }
}

}  // namespace Pendra::Debugging
