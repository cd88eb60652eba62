#include "core/graphics/LightmapLOD.h"

#include "engine/rendering/DetailGroup.h"

namespace Pendra::Graphics {

// Only levels of a single renderer can be matched with one another.
void LightmapLOD::RendererInfoTransfer() {
    const auto* group = GetComponentInChildren<Engine::DetailGroup>();
    if (!group || group->Levels().empty() || group->Levels().front().renderers.size() != 1) {
        return;
    }
    const Ref<Engine::Renderer> best = group->Levels().front().renderers.front();
    for (const auto& level : group->Levels()) {
        if (level.renderers.size() == 1 && level.renderers.front()) {
            level.renderers.front()->BakedLighting = best->BakedLighting;
        }
    }
}

}  // namespace Pendra::Graphics
