/*
 * Makes the contact constraints known to a solver, with one Register call for each type in a list.
 */
#include "physics/core/DefaultTypes.h"

#include "physics/constraints/ContactConstraints.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

namespace {

// The comma fold makes the calls from left to right, in the order of the list.
template <class... Constraints>
void Register(Solver& solver) {
    (solver.Register<Constraints>(), ...);
}

}  // namespace

void DefaultTypes::RegisterDefaults(Solver& solver) {
    using namespace Constraints::Contact;
    Register<Contact1OneBody, Contact2OneBody, Contact3OneBody, Contact4OneBody, Contact1, Contact2, Contact3, Contact4,
             Contact2NonconvexOneBody, Contact3NonconvexOneBody, Contact4NonconvexOneBody, Contact2Nonconvex,
             Contact3Nonconvex, Contact4Nonconvex>(solver);
}

}  // namespace TorvekPhysics
