/*
 * Ties each contact description type to the loops that solve it, and copies descriptions into the
 * solver's bundles. The first request for a type's processor builds it from the type's layout and
 * two sets of loops, the widest that the machine can run and the four-lane ones, both found by
 * type id. A convex description is copied to its lane as it stands, while a nonconvex one is first
 * put into the order of its bundle.
 */
#include "physics/constraints/ContactConstraints.h"

#include "physics/constraints/ContactLoops.h"

namespace TorvekPhysics::Constraints::Contact {

// Initialised when compiling, so it is ready even if a processor is asked for while other globals
// are still being constructed.
constinit const ContactLoops FourLaneLoops = MakeContactLoops<float4>();

namespace {

const ContactLoops& WidestLoops() {
#if defined(__x86_64__)
    // Tried from widest to narrowest. A table whose first entry is null is passed over, and
    // sixteen lanes need all four of these instruction sets.
    if (SixteenLaneLoops[0] != nullptr && __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512vl") &&
        __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512bw")) {
        return SixteenLaneLoops;
    }
    if (EightLaneLoops[0] != nullptr && __builtin_cpu_supports("avx2")) return EightLaneLoops;
#endif
    return FourLaneLoops;
}

template <class Constraint>
const TypeProcessor& ProcessorOf() {
    constexpr int typeId = Constraint::ConstraintTypeId;
    // Built once for each constraint type, on the first call. FunctionsOf is named only for its
    // type and is not run.
    static const TypeProcessor processor(Constraint::Name, typeId, LayoutOf<decltype(FunctionsOf(Constraint()))>(),
                                         *WidestLoops()[typeId], *FourLaneLoops[typeId]);
    return processor;
}

}  // namespace

template <int TBodyCount, int TContactCount>
const Constraints::TypeProcessor& ConvexContactConstraint<TBodyCount, TContactCount>::TypeProcessor() {
    return ProcessorOf<ConvexContactConstraint>();
}

template <int TBodyCount, int TContactCount>
void ConvexContactConstraint<TBodyCount, TContactCount>::ApplyDescription(TypeBatch& batch, int bundleIndex,
                                                                          int innerIndex) const {
    WriteLane<PrestepData>(*this, batch.PrestepData, bundleIndex, innerIndex);
}

template <int TBodyCount, int TContactCount>
const Constraints::TypeProcessor& NonconvexContactConstraint<TBodyCount, TContactCount>::TypeProcessor() {
    return ProcessorOf<NonconvexContactConstraint>();
}

template <int TBodyCount, int TContactCount>
void NonconvexContactConstraint<TBodyCount, TContactCount>::ApplyDescription(TypeBatch& batch, int bundleIndex,
                                                                             int innerIndex) const {
    // In the order of the bundle, which is not that of the description.
    struct Lane {
        float FrictionCoefficient;
        Constraints::SpringSettings SpringSettings;
        float MaximumRecoveryVelocity;
        // Takes no room for one body, which keeps the size at what WriteLane checks.
        [[no_unique_address]] OffsetToB<BodyCount, float3> OffsetB;
        struct {
            float3 Offset;
            float Depth;
            float3 Normal;
        } Contacts[ContactCount];
    };
    Lane lane{Common.FrictionCoefficient, Common.SpringSettings, Common.MaximumRecoveryVelocity, Common.OffsetB, {}};
    for (int i = 0; i < ContactCount; ++i) {
        // The depth moves ahead of the normal here; the description has them the other way round.
        lane.Contacts[i] = {Contacts[i].OffsetA, Contacts[i].PenetrationDepth, Contacts[i].Normal};
    }
    WriteLane<PrestepData>(lane, batch.PrestepData, bundleIndex, innerIndex);
}

// The member definitions above are in this source file, so a combination of counts that isn't
// listed here would fail to link.
template struct ConvexContactConstraint<1, 1>;
template struct ConvexContactConstraint<1, 2>;
template struct ConvexContactConstraint<1, 3>;
template struct ConvexContactConstraint<1, 4>;
template struct ConvexContactConstraint<2, 1>;
template struct ConvexContactConstraint<2, 2>;
template struct ConvexContactConstraint<2, 3>;
template struct ConvexContactConstraint<2, 4>;
template struct NonconvexContactConstraint<1, 2>;
template struct NonconvexContactConstraint<1, 3>;
template struct NonconvexContactConstraint<1, 4>;
template struct NonconvexContactConstraint<2, 2>;
template struct NonconvexContactConstraint<2, 3>;
template struct NonconvexContactConstraint<2, 4>;

}  // namespace TorvekPhysics::Constraints::Contact
