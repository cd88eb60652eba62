// Shows developers on which material the ball lies, right at the ball.
#pragma once

#include "engine/GameObject.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Debugging {

class UIDebugMaterial : public Engine::Component {
public:
    bool IsVisible() const { return GameObject().ActiveSelf(); }
    void SetIsVisible(bool visible) { GameObject().SetActive(visible); }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"canvasTransform", &UIDebugMaterial::canvasTransform},
                                   Field{"text", &UIDebugMaterial::text}, Field{"camera", &UIDebugMaterial::camera});
    }

private:
    void OnEnable() override { Update(); }
    void Update() override;

    Ref<Engine::Transform> canvasTransform;
    Ref<Engine::TextWidget> text;
    Ref<Engine::Camera> camera;  // none: the main one
};

}  // namespace Pendra::Debugging
