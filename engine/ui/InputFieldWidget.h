// One line of text that the player types.
#pragma once

#include "base/Event.h"
#include "engine/ui/ImageWidget.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Engine {

enum class Key : std::uint16_t;

// Its parts are widgets below it: the typed text inside a mask, what stands there while nothing is typed, the mark
// where the next letter goes, and what shows that the field is being edited.
class InputFieldWidget final : public Component, public IPointerHandler {
public:
    const std::string& Text() const { return text; }
    void SetText(std::string value);

    TextWidget& TextComponent() const { return *textWidget; }
    Ref<TextWidget> Placeholder() const { return placeholder; }

    bool Interactable() const { return interactable; }
    void SetInteractable(bool value);

    // While it is being edited it gets what the keyboard sends.
    bool IsEdited() const { return isEdited; }
    void BeginEdit();
    // The player pressed enter or touched something else.
    void EndEdit();
    // Called with the final text, also when it did not change.
    Event<const std::string&> OnEndEdit;
    Event<const std::string&> OnValueChanged;

    static void LeaveAllBut(const InputFieldWidget* field);

    static constexpr auto Fields() {
        return FieldsOf<Component>(
            Field{"text", &InputFieldWidget::text}, Field{"textWidget", &InputFieldWidget::textWidget}.Required(),
            Field{"placeholder", &InputFieldWidget::placeholder}, Field{"caret", &InputFieldWidget::caret},
            Field{"highlight", &InputFieldWidget::highlight},
            Field{"characterLimit", &InputFieldWidget::characterLimit}.Between(0, 100000),
            Field{"interactable", &InputFieldWidget::interactable});
    }

private:
    void Awake() override;
    void OnDisable() override;
    void Update() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override {}

    void Press(Key key);
    void Insert(std::string_view typed);
    void Erase(std::size_t begin, std::size_t end);
    void Show();
    void PlaceCaret();

    std::string text;
    Ref<TextWidget> textWidget;
    Ref<TextWidget> placeholder;
    Ref<ImageWidget> caret;
    Ref<ImageWidget> highlight;
    int characterLimit = 0;  // 0 for none
    bool interactable = true;

    bool isEdited = false;
    std::size_t place = 0;  // in bytes, where the next letter goes
    double editedSince = 0;
};

}  // namespace Pendra::Engine
