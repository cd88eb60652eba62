// Gives the lower levels of detail the baked light of the highest, so that an object looks the same from afar.
#pragma once

#include "engine/Component.h"

namespace Pendra::Graphics {

class LightmapLOD : public Engine::Component {
private:
    void Awake() override { RendererInfoTransfer(); }
    void RendererInfoTransfer();
};

}  // namespace Pendra::Graphics
