/*
 * Compares an object's height with the height the view sees at its distance, and hides the
 * renderers of the levels that don't fit. ChooseAll has to run for each view before it is drawn,
 * as the flags on the renderers are shared by all views.
 */
#include "engine/rendering/DetailGroup.h"

#include "engine/Transform.h"
#include "engine/rendering/Quality.h"

namespace Pendra::Engine {

void DetailGroup::OnDisable() {
    ListedComponent::OnDisable();
    // ChooseAll visits enabled groups only, so a flag left set here would keep its renderer
    // hidden.
    for (const Level& level : levels) {
        for (const Ref<Renderer>& renderer : level.renderers) {
            if (renderer) renderer->hiddenByDetail = false;
        }
    }
}

std::size_t DetailGroup::LevelFor(const View& view) const {
    const float height = size * Transform().LossyScale().y * Quality::Level().detailBias;
    const float seen = 2 * view.HalfHeightAt(Distance(view.position, Transform().Position()));
    std::size_t level = 0;
    while (level < levels.size() && height < levels[level].screenHeight * seen) ++level;
    return level;
}

void DetailGroup::Show(std::size_t shown) {
    // A renderer may serve several levels: first all are hidden, then those of the level come back.
    for (const bool hidden : {true, false}) {
        for (std::size_t i = 0; i < levels.size(); ++i) {
            // If `shown` is the number of levels, no level matches and all stay hidden.
            if (!hidden && i != shown) continue;
            for (const Ref<Renderer>& renderer : levels[i].renderers) {
                if (renderer) renderer->hiddenByDetail = hidden;
            }
        }
    }
}

void DetailGroup::ChooseAll(const View& view) {
    for (DetailGroup* group : AllEnabled()) group->Show(group->LevelFor(view));
}

}  // namespace Pendra::Engine
