/*
 * Runs a dropdown whose list is filled only while it is open. Open copies the switched-off item
 * once for each option, and Close destroys the copies again; whether any exist is the open state
 * itself. A tap on a copy closes the list and then goes through SetValue, which updates the label
 * and tells the listeners.
 */
#include "engine/ui/DropdownWidget.h"

#include "engine/GameObject.h"
#include "engine/ui/Canvas.h"

namespace Pendra::Engine {

void DropdownWidget::Awake() {
    if (auto* button = GetComponent<ButtonWidget>()) button->OnClick.Add(this, &DropdownWidget::Toggle);
    if (backdrop) backdrop->OnClick.Add(this, &DropdownWidget::Close);
    list->GameObject().SetActive(false);
    item->GameObject().SetActive(false);
    Show();
}

void DropdownWidget::OnDisable() {
    Close();
}

void DropdownWidget::Show() {
    const bool isOption = value >= 0 && value < static_cast<int>(options.size());
    label->SetText(isOption ? options[static_cast<std::size_t>(value)] : "");
}

void DropdownWidget::SetValue(int newValue) {
    // With three options 7 becomes 2; with none the upper bound is held at 0, so the value is 0.
    newValue = std::clamp(newValue, 0, std::max(static_cast<int>(options.size()) - 1, 0));
    if (newValue == value) return;
    value = newValue;
    Show();
    OnValueChanged.Raise(value);
}

void DropdownWidget::SetOptions(std::vector<std::string> texts) {
    // Open copies carry texts and places of the old options, so they go first.
    Close();
    options = std::move(texts);
    value = std::clamp(value, 0, std::max(static_cast<int>(options.size()) - 1, 0));
    Show();
}

void DropdownWidget::AddOption(std::string text) {
    Close();
    options.push_back(std::move(text));
    Show();
}

bool DropdownWidget::IsOpen() const {
    return !copies.empty();
}

void DropdownWidget::Toggle() {
    IsOpen() ? Close() : Open();
}

void DropdownWidget::Open() {
    if (IsOpen() || options.empty()) return;
    list->GameObject().SetActive(true);
    for (int i = 0; i < static_cast<int>(options.size()); ++i) {
        ButtonWidget& copy = Instantiate(*item, item->Transform().Parent());
        copy.GameObject().SetActive(true);
        copy.GetComponentInChildren<TextWidget>()->SetText(options[static_cast<std::size_t>(i)]);
        // Closing first means that listeners of OnValueChanged find the list closed already.
        copy.OnClick.Add(this, [this, i] {
            Close();
            SetValue(i);
        });
        copies.emplace_back(&copy.GameObject());
    }
    KeepOnCanvas();
}

// The list hangs below, or stands above where there is no room for it.
void DropdownWidget::KeepOnCanvas() {
    const Engine::Canvas* canvas = list->Canvas();
    if (!canvas) return;
    list->SetAnchors({0, 0}, {1, 0});
    list->SetPivot({0.5f, 1});
    // Measured after hanging the list below, so every opening tries that side first, even if the
    // last one had to stand above.
    const float bottom = list->LocalToScreen(list->Rect().min).y;
    if (bottom >=
        canvas->GetComponent<RectTransform>()->LocalToScreen(canvas->GetComponent<RectTransform>()->Rect().min).y)
        return;
    list->SetAnchors({0, 1}, {1, 1});
    list->SetPivot({0.5f, 0});
}

void DropdownWidget::Close() {
    for (const Ref<Engine::GameObject>& copy : copies) Destroy(copy);
    copies.clear();
    // Close also runs from OnDisable, when the list may no longer exist.
    if (list) list->GameObject().SetActive(false);
}

}  // namespace Pendra::Engine
