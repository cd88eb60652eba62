// Whether a place belongs to the play area of the loaded hole.
#pragma once

#include <vector>

#include "core/bounds/BoundsGroup.h"
#include "core/singletons/SingletonMonoBehaviour.h"
#include "engine/Layer.h"

namespace Pendra::Bounds {

// The polygons of one hole. It registers itself with the bounds system when it wakes.
class BoundsContext : public Engine::Component {
public:
    bool IsInBounds(float3 position) const;  // of any group

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"boundsGroups", &BoundsContext::boundsGroups}); }

private:
    void Awake() override;

    std::vector<Ref<BoundsGroup>> boundsGroups;
};

class BoundsSystem : public Utilities::SingletonMonoBehaviour<BoundsSystem> {
public:
    static constexpr int ExecutionOrder = -1000;  // awake before the contexts

    const Ref<Bounds::BoundsContext>& BoundsContext() const { return boundsContext; }
    void SetBoundsContext(Ref<Bounds::BoundsContext> context) { boundsContext = context; }

    // Throws while no hole has registered its bounds.
    bool IsInBounds(float3 position) const { return boundsContext->IsInBounds(position); }
    // By the colliders of the bounds layer instead.
    bool IsInBoundsPhysics(float3 position) const;

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(Field{"boundsLayer", &BoundsSystem::boundsLayer});
    }

private:
    Ref<Bounds::BoundsContext> boundsContext;
    Engine::LayerMask boundsLayer{Engine::Layer::Bounds};
};

}  // namespace Pendra::Bounds
