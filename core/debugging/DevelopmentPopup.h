// A notice to developers about something that must not be overlooked. Players never see it.
#pragma once

#include <functional>
#include <string>

#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::Engine {
class ButtonWidget;
class TextWidget;
}  // namespace Pendra::Engine

namespace Pendra::Utilities {

class DevelopmentPopup : public SingletonMonoBehaviour<DevelopmentPopup> {
public:
    using Action = std::function<void()>;

    // Returns at once; whoever calls it goes on without waiting for a button. Without a text for the second button
    // there is only one. In the release build, and in a scene without the popup, nothing is shown.
    static void Show(const std::string& title, const std::string& description, const std::string& button1Text,
                     Action button1Action = {}, const std::string& button2Text = {}, Action button2Action = {},
                     bool hideOnAnyButtonPress = true);
    static void Hide();

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(
            Field{"popupObject", &DevelopmentPopup::popupObject}, Field{"popupTitle", &DevelopmentPopup::popupTitle},
            Field{"popupDescription", &DevelopmentPopup::popupDescription},
            Field{"button1Text", &DevelopmentPopup::button1Text}, Field{"button2Text", &DevelopmentPopup::button2Text},
            Field{"button1", &DevelopmentPopup::button1}, Field{"button2", &DevelopmentPopup::button2});
    }

private:
    void OnAwake() override;
    void Press(const Action& action);

    Ref<Engine::GameObject> popupObject;
    Ref<Engine::TextWidget> popupTitle, popupDescription, button1Text, button2Text;
    Ref<Engine::ButtonWidget> button1, button2;

    Action button1Action, button2Action;
    bool hideOnAnyButtonPress = true;
};

}  // namespace Pendra::Utilities
