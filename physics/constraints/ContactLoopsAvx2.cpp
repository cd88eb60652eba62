// Built for processors with AVX2: whoever takes a loop from here asks the processor first.
#include "physics/constraints/ContactLoops.h"

namespace TorvekPhysics::Constraints::Contact {

#if defined(__AVX2__)
constinit const ContactLoops EightLaneLoops = MakeContactLoops<float8>();
#else
constinit const ContactLoops EightLaneLoops{};
#endif

}  // namespace TorvekPhysics::Constraints::Contact
