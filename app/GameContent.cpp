#include "app/GameContent.h"

#include "core/CoreContent.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/ui/InterfaceContent.h"

namespace Pendra::Puttwave {

void RegisterGameContent() {
    Engine::RegisterRenderingContent();
    Engine::RegisterInterfaceContent();
    RegisterCoreContent();
}

}  // namespace Pendra::Puttwave
