// Turns its object slowly about the vertical axis, and with it whatever it carries: a camera that circles a green, a
// prize that is shown from all sides.
#pragma once

#include "engine/Component.h"

namespace Pendra::Engine {

class Turntable : public Component {
public:
    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"degreesPerSecond", &Turntable::degreesPerSecond});
    }

private:
    void Update() override;

    float degreesPerSecond = 6;
};

}  // namespace Pendra::Engine
