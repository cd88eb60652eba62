/*
 * Edits one line of text with the keyboard, one field at a time. BeginEdit makes a field the
 * edited one; from then on Update hands it the entered text and pressed keys, which Insert, Erase
 * and Press turn into changes of the text and of the place in it. Show brings the widgets in line
 * with that state, and PlaceCaret scrolls the line. Listeners are told after the state and the
 * widgets have changed.
 */
#include "engine/ui/InputFieldWidget.h"

#include <cmath>
#include <utility>

#include "engine/Clock.h"
#include "engine/GameObject.h"
#include "engine/input/Input.h"
#include "engine/rendering/Rendering.h"
#include "engine/ui/Utf8.h"

namespace Pendra::Engine {
namespace {

// Set by BeginEdit and emptied by EndEdit, together with the field's isEdited.
Ref<InputFieldWidget> edited;

void ShowKeyboard(bool shown) {
    if (Rendering* rendering = Rendering::Current()) rendering->Window().ShowKeyboard(shown);
}

}  // namespace

void InputFieldWidget::Awake() {
    textWidget->SetHasTags(false);
    Show();
}

void InputFieldWidget::OnDisable() {
    EndEdit();
}

void InputFieldWidget::SetText(std::string value) {
    // Takes out control characters such as line breaks. The cast matters: where char is signed,
    // the bytes of letters beyond ASCII are negative and would be erased too.
    std::erase_if(value, [](char byte) { return static_cast<unsigned char>(byte) < ' '; });
    if (value == text) return;
    text = std::move(value);
    place = text.size();
    Show();
    OnValueChanged.Raise(text);
}

void InputFieldWidget::SetInteractable(bool value) {
    interactable = value;
    if (!interactable) EndEdit();
}

// With null it ends the edit of whichever field has it.
void InputFieldWidget::LeaveAllBut(const InputFieldWidget* field) {
    if (edited && edited.Get() != field) edited->EndEdit();
}

void InputFieldWidget::BeginEdit() {
    if (isEdited || !interactable) return;
    // Must come before this field takes over, because the other one's EndEdit empties the shared
    // reference and hides the keyboard.
    LeaveAllBut(this);
    isEdited = true;
    edited = this;
    place = text.size();
    editedSince = Clock::UnscaledTime();
    ShowKeyboard(true);
    Show();
}

void InputFieldWidget::EndEdit() {
    // Clearing the flag first makes a second call do nothing, even one from a listener of
    // OnEndEdit, so the event is raised once for each edit.
    if (!std::exchange(isEdited, false)) return;
    edited = nullptr;
    ShowKeyboard(false);
    Show();
    OnEndEdit.Raise(text);
}

void InputFieldWidget::OnPointerDown(PointerEvent& event) {
    BeginEdit();
    const auto local = textWidget->RectTransform().ScreenToLocal(event.Position);
    if (isEdited && local) {
        // CharacterAt gets the distance from the line's left edge. The limit keeps the place
        // inside the text, where Insert needs it.
        place = std::min(textWidget->CharacterAt(local->x - textWidget->RectTransform().Rect().min.x), text.size());
        editedSince = Clock::UnscaledTime();
        PlaceCaret();
    }
}

void InputFieldWidget::Update() {
    if (!isEdited) return;
    if (!PointerInput::IsBlocked()) {
        for (const InputEvent& event : Input::Devices().Events()) {
            // Enter or a listener may have ended the edit in the middle of the list; the remaining
            // events are then left alone.
            if (!isEdited) return;
            if (event.kind == InputEvent::Kind::TextEntered) Insert(event.text);
            if (event.kind == InputEvent::Kind::KeyPressed) Press(event.key);
        }
    }
    // The caret shows for the first half of each second. Typing, moving and touching reset
    // editedSince, so it is visible right after them.
    const double phase = std::fmod(Clock::UnscaledTime() - editedSince, 1.0);
    if (caret) caret->SetColor({caret->Color().r, caret->Color().g, caret->Color().b, phase < 0.5 ? 1.0f : 0.0f});
}

void InputFieldWidget::Press(Key key) {
    switch (key) {
        case Key::Enter:
        case Key::Escape:
        case Key::Back:
            EndEdit();
            return;
        case Key::Backspace:
            Erase(PreviousCharacter(text, place), place);
            break;
        case Key::Delete: {
            // At the end of the text the stretch stays empty, and Erase returns without raising an
            // event.
            std::size_t end = place;
            if (place < text.size()) NextCharacter(text, end);
            Erase(place, end);
            break;
        }
        case Key::Left:
            place = PreviousCharacter(text, place);
            break;
        case Key::Right:
            if (place < text.size()) NextCharacter(text, place);
            break;
        case Key::Home:
            place = 0;
            break;
        case Key::End:
            place = text.size();
            break;
        default:
            return;
    }
    editedSince = Clock::UnscaledTime();
    PlaceCaret();
}

void InputFieldWidget::Insert(std::string_view typed) {
    // Without a limit there is room for every typed byte, and characters are never more than
    // bytes. With a limit of 10 and 8 characters present, 2 are left, so "abc" adds "ab".
    std::size_t room = characterLimit > 0 ? static_cast<std::size_t>(characterLimit) : typed.size() + text.size();
    // The inner minimum keeps the unsigned number from wrapping when the text is already longer
    // than the limit.
    room -= std::min(room, CountCharacters(text));
    std::string added;
    for (std::size_t at = 0; at < typed.size() && room > 0; --room) {
        const std::size_t begin = at;
        if (NextCharacter(typed, at) >= ' ') added += typed.substr(begin, at - begin);
    }
    if (added.empty()) return;
    text.insert(place, added);
    place += added.size();
    editedSince = Clock::UnscaledTime();
    Show();
    OnValueChanged.Raise(text);
}

void InputFieldWidget::Erase(std::size_t begin, std::size_t end) {
    if (begin == end) return;
    text.erase(begin, end - begin);
    place = begin;
    Show();
    OnValueChanged.Raise(text);
}

void InputFieldWidget::Show() {
    textWidget->SetText(text);
    if (placeholder) placeholder->GameObject().SetActive(text.empty() && !isEdited);
    if (caret) caret->GameObject().SetActive(isEdited);
    if (highlight) highlight->GameObject().SetActive(isEdited);
    PlaceCaret();
}

// A text that is too long moves under the mask so that the caret stays in sight.
void InputFieldWidget::PlaceCaret() {
    RectTransform& line = textWidget->RectTransform();
    const RectTransform* window = line.Parent();
    // Outside an edit the line goes back to its beginning.
    if (!isEdited || !window) {
        line.SetAnchoredPosition({0, line.AnchoredPosition().y});
        return;
    }
    const float x = textWidget->PlaceOfCharacter(place).x, room = window->Width() - 8;
    // Moves the line no further than needed. With room 100 and the caret at 250, a shift of 0
    // becomes -150; going back to 120 then makes it -120. The inner maximum keeps the bounds in
    // order when the window is narrower than 8.
    const float shift = std::clamp(line.AnchoredPosition().x, -x, std::max(room - x, -x));
    line.SetAnchoredPosition({std::min(shift, 0.0f), line.AnchoredPosition().y});
    if (caret) {
        RectTransform& mark = caret->RectTransform();
        // The mark is placed with the line's new shift, so this must follow the line's own move.
        mark.SetAnchoredPosition({x + line.AnchoredPosition().x, mark.AnchoredPosition().y});
    }
}

}  // namespace Pendra::Engine
