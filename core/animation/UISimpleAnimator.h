// Lets a widget swing from its place to another and back.
#pragma once

#include "engine/Component.h"
#include "math/Vectors.h"

namespace Pendra::Utilities {

class UISimpleAnimator : public Engine::Component {
public:
    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"endPositionOffset", &UISimpleAnimator::endPositionOffset},
                                   Field{"speed", &UISimpleAnimator::speed});
    }

private:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

    float2 endPositionOffset{};
    float speed = 1;  // there and back in pi / speed seconds
    float2 startPosition{};
};

}  // namespace Pendra::Utilities
