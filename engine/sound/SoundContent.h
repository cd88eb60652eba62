// Lets files name the components and data assets of this folder.
#pragma once

namespace Pendra::Engine {

void RegisterSoundContent();

}  // namespace Pendra::Engine
