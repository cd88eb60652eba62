// The text library, opened once; for the source files that work with it.
#pragma once

struct FT_LibraryRec_;

namespace Pendra::Engine {

FT_LibraryRec_* FontLibrary();

}  // namespace Pendra::Engine
