// What the developers' menu is made of.
#pragma once

#include <functional>
#include <string>

#include "engine/Component.h"
#include "engine/rendering/Color.h"

namespace Pendra::Engine {
class ButtonWidget;
class RectTransform;
class TextWidget;
}  // namespace Pendra::Engine

namespace Pendra::Debugging {

// A widget with a label.
class UIDebugSeparator : public Engine::Component {
public:
    const std::string& Text() const;
    void SetText(std::string value);
    Engine::RectTransform& RectTransform() const;

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"text", &UIDebugSeparator::text}); }

private:
    // Must be wired before Text or SetText is used, as both go straight through it.
    Ref<Engine::TextWidget> text;
};

class UIDebugButton : public UIDebugSeparator {
public:
    // Without `isUsable` it can always be used.
    void Initialize(std::function<void()> onClick, std::function<bool()> isUsable = {});
    // Virtual so that UIDebugButton::Initialize, which ends with it, also paints the color of a
    // toggle.
    virtual void Refresh();  // asks again whether it can be used

    static constexpr auto Fields() { return FieldsOf<UIDebugSeparator>(Field{"button", &UIDebugButton::button}); }

protected:
    // Kept as a member and looked up at the click, so it may be empty; the click then does
    // nothing.
    std::function<void()> OnClick;
    std::function<bool()> IsUsable;
    Ref<Engine::ButtonWidget> button;

private:
    void Awake() override;
};

class UIDebugToggle : public UIDebugButton {
public:
    // Hides the button's Initialize instead of overriding it, since the parameters differ. The
    // toggle therefore has to call the base one by its full name.
    void Initialize(std::function<void(bool)> onToggle, std::function<bool()> isUsable, bool isOn);
    void Refresh() override;

    static constexpr auto Fields() {
        return FieldsOf<UIDebugButton>(Field{"onColor", &UIDebugToggle::onColor},
                                       Field{"offColor", &UIDebugToggle::offColor});
    }

private:
    std::function<void(bool)> OnToggle;
    // Flipped before OnToggle hears of it, so the callback gets the new state.
    bool isOn = false;
    // Green and red unless the scene sets others; painted on the Graphic beside the button, if it
    // has one.
    Engine::Color onColor{0, 1, 0, 1}, offColor{1, 0, 0, 1};
};

}  // namespace Pendra::Debugging
