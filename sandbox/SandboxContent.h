// Makes this folder's components known to scene files.
#pragma once

namespace Pendra::RD {

void RegisterSandboxContent();

}  // namespace Pendra::RD
