// Built for processors with AVX-512: whoever takes a loop from here asks the processor first.
#include "physics/constraints/ContactLoops.h"

namespace TorvekPhysics::Constraints::Contact {

#if defined(__AVX512F__)
constinit const ContactLoops SixteenLaneLoops = MakeContactLoops<float16>();
#else
constinit const ContactLoops SixteenLaneLoops{};
#endif

}  // namespace TorvekPhysics::Constraints::Contact
