/*
 * Registers the sandbox's component types in a single call, so a new component in this folder
 * needs its place in the list as well.
 */
#include "sandbox/SandboxContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/sound/AudioSource.h"
#include "sandbox/BallEffects.h"
#include "sandbox/PracticeRound.h"
#include "sandbox/ResearchRound.h"
#include "sandbox/SceneTour.h"
#include "sandbox/ShotAim.h"

namespace Pendra::RD {

void RegisterSandboxContent() {
    using namespace Oskrel;
    // BallCamera and RDPhysicsResearch are known here through ResearchRound.h, which includes
    // their headers.
    Engine::ComponentRegistry::Register<BallCamera, BallEffects, Puttwave::PracticeRound, RDPhysicsResearch,
                                        ResearchRound, SceneTour, ShotAim>();
}

}  // namespace Pendra::RD
