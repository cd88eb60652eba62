// Lets files name the components and data assets of the application services.
#pragma once

namespace Pendra {

void RegisterCoreContent();

}  // namespace Pendra
