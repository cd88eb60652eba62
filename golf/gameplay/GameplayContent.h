// Makes this folder's components known to scene files.
#pragma once

namespace Pendra::Puttwave {

void RegisterGameplayContent();

}  // namespace Pendra::Puttwave
