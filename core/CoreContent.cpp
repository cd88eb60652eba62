#include "core/CoreContent.h"

#include "core/UISimpleAnimator.h"
#include "core/bounds/BoundsSystem.h"
#include "core/bounds/PolygonCollider.h"
#include "engine/ComponentRegistry.h"
#include "engine/rendering/LineRenderer.h"

namespace Pendra {

void RegisterCoreContent() {
    Engine::ComponentRegistry::Register<Bounds::BoundsContext, Bounds::BoundsGroup, Bounds::BoundsSystem,
                                        Bounds::PolygonCollider, Utilities::UISimpleAnimator>();
}

}  // namespace Pendra
