#include "app/GameContent.h"

#include "engine/rendering/RenderingContent.h"

namespace Pendra::Puttwave {

void RegisterGameContent() {
    Engine::RegisterRenderingContent();
}

}  // namespace Pendra::Puttwave
