// Makes this folder's components and data assets known to scene and asset files.
#pragma once

namespace Pendra::Puttwave {

void RegisterGolfDataContent();

}  // namespace Pendra::Puttwave
