/*
 * Hands the engine's registry the component types of play, physics export and debugging. Only
 * types that scenes can hold are listed, not bases such as ShapeExporter, and a new component has
 * to join a list here with its header included above.
 */
#include "golf/gameplay/GameplayContent.h"

#include "core/bounds/BoundsGroup.h"
#include "engine/ComponentRegistry.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/rendering/TrailRenderer.h"
#include "golf/gameplay/GolfBall.h"
#include "golf/gameplay/GolfHole.h"
#include "golf/gameplay/HolePlanting.h"
#include "golf/gameplay/PhysicsGridDebugRaycaster.h"
#include "golf/gameplay/PhysicsLevelExporter.h"
#include "golf/gameplay/PhysicsSystem.h"
#include "golf/gameplay/SpawnPointManager.h"
#include "golf/gameplay/UIDebugMaterial.h"

namespace Pendra::Puttwave {

void RegisterGameplayContent() {
    using namespace Physics;
    Engine::ComponentRegistry::Register<GolfBall, GolfHole, HolePlanting, HoleTerrain, SpawnPointManager>();
    Engine::ComponentRegistry::Register<BoxShapeExporter, CapsuleShapeExporter, FoliageExporter, PhysicsLevelExporter,
                                        PhysicsLevelSurfaceExporter, PhysicsSystem, SphereShapeExporter,
                                        XZExporterObjectFilter, Debug::PhysicsGridDebugRaycaster>();
    Engine::ComponentRegistry::Register<Debugging::UIDebugMaterial>();
}

}  // namespace Pendra::Puttwave
