/*
 * Fills one shared popup with a notice and runs the action of the button that is pressed. Show
 * stores the actions and makes the popup visible last; Press, hooked once in OnAwake, reads them
 * at the moment of the click. There is no queue, so a second Show replaces the first notice.
 */
#include "core/debugging/DevelopmentPopup.h"

#include "core/debugging/Build.h"
#include "engine/GameObject.h"
#include "engine/Log.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Utilities {

void DevelopmentPopup::OnAwake() {
    button1->OnClick.Add(this, [this] { Press(button1Action); });
    button2->OnClick.Add(this, [this] { Press(button2Action); });
}

void DevelopmentPopup::Show(const std::string& title, const std::string& description, const std::string& button1Text,
                            Action button1Action, const std::string& button2Text, Action button2Action,
                            bool hideOnAnyButtonPress) {
    if (isReleaseBuild) {
        return;
    }
    // Logged before the popup is looked for, so a scene without one still leaves a trace.
    Engine::LogWarning(title + ": " + description);
    if (const auto popup = Instance()) {
        popup->popupTitle->SetText(title);
        popup->popupDescription->SetText(description);
        popup->button1Text->SetText(button1Text);
        popup->button2Text->SetText(button2Text);
        popup->button2->GameObject().SetActive(!button2Text.empty());
        popup->button1Action = std::move(button1Action);
        popup->button2Action = std::move(button2Action);
        popup->hideOnAnyButtonPress = hideOnAnyButtonPress;
        popup->popupObject->SetActive(true);
    }
}

void DevelopmentPopup::Hide() {
    if (InstanceExists()) {
        Instance()->popupObject->SetActive(false);
    }
}

void DevelopmentPopup::Press(const Action& action) {
    // The argument refers to a member that a Show within the action would overwrite while it runs.
    const Action pressed = action;  // it may show the next notice
    if (hideOnAnyButtonPress) {
        // Hidden before the action runs; the other way round, a notice shown by the action would
        // vanish at once.
        popupObject->SetActive(false);
    }
    if (pressed) {
        pressed();
    }
}

}  // namespace Pendra::Utilities
