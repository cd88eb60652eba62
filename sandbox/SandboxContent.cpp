#include "sandbox/SandboxContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/rendering/LineRenderer.h"
#include "sandbox/ResearchRound.h"
#include "sandbox/ShotAim.h"

namespace Pendra::RD {

void RegisterSandboxContent() {
    using namespace Oskrel;
    Engine::ComponentRegistry::Register<BallCamera, RDPhysicsResearch, ResearchRound, ShotAim>();
}

}  // namespace Pendra::RD
