/*
 * Makes one line for each place of a grid in Awake, then reuses those lines whenever the rays are
 * cast. Casting needs a PhysicsSystem instance that already has its physics.
 */
#include "golf/gameplay/PhysicsGridDebugRaycaster.h"

#include "engine/GameObject.h"
#include "golf/gameplay/PhysicsSystem.h"

namespace Pendra::Physics::Debug {

void PhysicsGridDebugRaycaster::Awake() {
    // The grid starts at this object and stops one step short of its far edge: a size of 10 with 4
    // places gives 0, 2.5, 5 and 7.5.
    const float2 step = size / float2{static_cast<float>(xAmount), static_cast<float>(zAmount)};
    for (int z = 0; z < zAmount; ++z) {
        for (int x = 0; x < xAmount; ++x) {
            Engine::LineRenderer& line = Engine::Instantiate(*lineRendererPrefab, &Transform());
            line.GameObject().SetName("[" + std::to_string(lineRenderers.size()) + "] Line Renderer");
            line.Transform().SetLocalPosition({step.x * static_cast<float>(x), 0, step.y * static_cast<float>(z)});
            line.SetPositionCount(2);
            lineRenderers.push_back(&line);
        }
    }
}

void PhysicsGridDebugRaycaster::RaycastGrid() {
    const GolfPhysics& physics = *PhysicsSystem::Instance()->GolfPhysics();
    const float3 direction{0, castUpwards ? 1.0f : -1.0f, 0};
    for (const Ref<Engine::LineRenderer>& line : lineRenderers) {
        // Read anew at each cast, so the rays follow this object when it is moved.
        const float3 origin = line->Transform().Position();
        const auto hit = physics.Raycast(origin, direction, castSize);
        line->SetPosition(0, origin);
        // A miss is drawn at the ray's full length.
        line->SetPosition(1, hit ? hit->position : origin + direction * castSize);
        line->SetColorGradient({.colorKeys = {{hit ? hitColor : missColor}}});
    }
}

}  // namespace Pendra::Physics::Debug
