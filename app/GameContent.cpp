/*
 * Gathers the registration functions of the engine, the core, the golf code and the sandbox into a
 * single call. The programs and tests make this call before they load a scene, template or data
 * asset, so that the types named there are known by then.
 */
#include "app/GameContent.h"

#include "core/CoreContent.h"
#include "engine/animation/AnimationContent.h"
#include "engine/cameras/CameraContent.h"
#include "engine/colliders/ColliderContent.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/sound/SoundContent.h"
#include "engine/ui/InterfaceContent.h"
#include "golf/data/GolfDataContent.h"
#include "golf/gameplay/GameplayContent.h"
#include "sandbox/SandboxContent.h"

namespace Pendra::Puttwave {

void RegisterGameContent() {
    Engine::RegisterAnimationContent();
    Engine::RegisterCameraContent();
    Engine::RegisterColliderContent();
    Engine::RegisterRenderingContent();
    Engine::RegisterSoundContent();
    Engine::RegisterInterfaceContent();
    RegisterCoreContent();
    RegisterGolfDataContent();
    RegisterGameplayContent();
    RD::RegisterSandboxContent();
}

}  // namespace Pendra::Puttwave
