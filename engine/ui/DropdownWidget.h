// Shows the chosen one of several texts; a tap opens the list of all.
#pragma once

#include "base/Event.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Engine {

// Needs a button on its own object. The list is switched off while it is closed; one item in it, a button with a text,
// is copied for every option, and its backdrop closes the list when it is touched.
class DropdownWidget : public Component {
public:
    // The place in the options.
    int Value() const { return value; }
    void SetValue(int newValue);
    // Whenever the value has changed, by a tap or from code.
    Event<int> OnValueChanged;

    const std::vector<std::string>& Options() const { return options; }
    void SetOptions(std::vector<std::string> texts);
    void AddOption(std::string text);
    void ClearOptions() { SetOptions({}); }

    bool IsOpen() const;
    void Open();
    void Close();

    static constexpr auto Fields() {
        return FieldsOf<Component>(
            Field{"options", &DropdownWidget::options}, Field{"value", &DropdownWidget::value},
            Field{"label", &DropdownWidget::label}.Required(), Field{"list", &DropdownWidget::list}.Required(),
            Field{"item", &DropdownWidget::item}.Required(), Field{"backdrop", &DropdownWidget::backdrop});
    }

private:
    void Awake() override;
    void OnDisable() override;
    void Toggle();
    void Show();
    void KeepOnCanvas();

    std::vector<std::string> options;
    int value = 0;
    Ref<TextWidget> label;
    Ref<RectTransform> list;
    Ref<ButtonWidget> item;
    Ref<ButtonWidget> backdrop;
    std::vector<Ref<Engine::GameObject>> copies;
};

}  // namespace Pendra::Engine
