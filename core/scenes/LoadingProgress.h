// Fills a bar as far as the scenes are loaded. It sits on the bar's image.
#pragma once

#include "engine/Component.h"

namespace Pendra::Scenes {

class LoadingProgress : public Engine::Component {
private:
    void Update() override;
};

}  // namespace Pendra::Scenes
