// What this program was built for.
#pragma once

namespace Pendra::Utilities {

// What players get. Other builds are for developers and testers.
#ifdef NDEBUG
inline constexpr bool isReleaseBuild = true;
#else
inline constexpr bool isReleaseBuild = false;
#endif

}  // namespace Pendra::Utilities
