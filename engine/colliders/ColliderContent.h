// Lets files name the components of this folder.
#pragma once

namespace Pendra::Engine {

void RegisterColliderContent();

}  // namespace Pendra::Engine
