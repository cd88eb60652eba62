// The loops of all contact types, compiled once for each width of lane vector. Nothing but the tables crosses between
// code for different instruction sets.
#pragma once

#include <array>

#include "physics/constraints/BundleLoops.h"
#include "physics/constraints/ContactFunctions.h"

namespace TorvekPhysics::Constraints::Contact {

// By constraint type id; null for ids without a type, and all null where the instruction set isn't built in.
using ContactLoops = std::array<const SolveLoops*, ContactTypeIdCount>;

extern const ContactLoops FourLaneLoops;
extern const ContactLoops EightLaneLoops;    // for processors with AVX2
extern const ContactLoops SixteenLaneLoops;  // for processors with AVX-512

template <int BodyCount, int ContactCount>
ConvexContactFunctions<BodyCount, ContactCount> FunctionsOf(ConvexContactConstraint<BodyCount, ContactCount>);
template <int BodyCount, int ContactCount>
NonconvexContactFunctions<BodyCount, ContactCount> FunctionsOf(NonconvexContactConstraint<BodyCount, ContactCount>);

template <class Constraint, class Float>
inline constexpr BundleLoops<decltype(FunctionsOf(Constraint())), Float> LoopsOf{};

template <class Float, class... Constraints>
constexpr ContactLoops MakeLoops() {
    ContactLoops loops{};
    ((loops[Constraints::ConstraintTypeId] = &LoopsOf<Constraints, Float>), ...);
    return loops;
}
template <class Float>
constexpr ContactLoops MakeContactLoops() {
    return MakeLoops<Float, Contact1OneBody, Contact2OneBody, Contact3OneBody, Contact4OneBody, Contact1, Contact2,
                     Contact3, Contact4, Contact2NonconvexOneBody, Contact3NonconvexOneBody, Contact4NonconvexOneBody,
                     Contact2Nonconvex, Contact3Nonconvex, Contact4Nonconvex>();
}

}  // namespace TorvekPhysics::Constraints::Contact
