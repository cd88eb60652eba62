// Makes an object a button: everything on it and below it gives way under the finger and turns pale when it can't be
// used.
#pragma once

#include "base/Event.h"
#include "engine/Component.h"
#include "engine/ui/Brush.h"

namespace Pendra::Engine {

class ButtonWidget : public Component {
public:
    // A tap, or a call of Click, while the button is interactable.
    Event<> OnClick;
    void Click();

    bool Interactable() const { return interactable; }
    void SetInteractable(bool value) { interactable = value; }

    // Whether a finger holds it down.
    void SetPressed(bool value);
    void ChangeLook(Brush::Surroundings& surroundings, float2 middle) const;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"interactable", &ButtonWidget::interactable},
                                   Field{"pressedScale", &ButtonWidget::pressedScale}.Between(0.1, 2),
                                   Field{"pressedColor", &ButtonWidget::pressedColor},
                                   Field{"disabledColor", &ButtonWidget::disabledColor},
                                   Field{"disabledGrey", &ButtonWidget::disabledGrey}.Between(0, 1));
    }

private:
    void OnEnable() override;
    void OnDisable() override;

    bool interactable = true;
    float pressedScale = 0.95f;
    Color pressedColor{0.88f, 0.9f, 0.93f, 1};
    Color disabledColor{0.93f, 0.95f, 0.98f, 1};
    float disabledGrey = 1;

    bool pressed = false;
    double pressedSince = -1;  // or released, in unscaled time
};

}  // namespace Pendra::Engine
