// Lets files name the components of this folder.
#pragma once

namespace Pendra::Engine {

void RegisterCameraContent();

}  // namespace Pendra::Engine
