#include "app/GameContent.h"

#include "core/CoreContent.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/ui/InterfaceContent.h"
#include "golf/data/GolfDataContent.h"
#include "golf/gameplay/GameplayContent.h"

namespace Pendra::Puttwave {

void RegisterGameContent() {
    Engine::RegisterRenderingContent();
    Engine::RegisterInterfaceContent();
    RegisterCoreContent();
    RegisterGolfDataContent();
    RegisterGameplayContent();
}

}  // namespace Pendra::Puttwave
