// Everything that the files under content/ may name.
#pragma once

namespace Pendra::Puttwave {

// Registers the components and data assets of all folders.
void RegisterGameContent();

}  // namespace Pendra::Puttwave
