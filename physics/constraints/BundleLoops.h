// The solver's loops over the bundles of a type batch, written once for every constraint type and lane vector.
#pragma once

#include "physics/constraints/TypeProcessor.h"
#include "physics/core/BodyBundles.h"
#include "physics/core/FallbackBatch.h"

namespace TorvekPhysics::Constraints {

// Functions says how the type is solved: its `BodyCount`; the bundles `PrestepData<Float>`,
// `AccumulatedImpulses<Float>` and `Projection<Float>`, made of lane vectors only; and `Prestep`, `WarmStart`, `Solve`
// and, for contacts, `IncrementallyUpdateContactData` on them. A `Prestep` that begins with the bodies' poses gets
// them; contacts need none. Storage is in bundles of four; with more lanes several bundles are solved at once, which
// changes no bit, since no two constraints of a batch share a body.
template <class Functions, class Float>
class BundleLoops final : public SolveLoops {
    static constexpr int bodyCount = Functions::BodyCount;
    // How many stored bundles of four fill one lane vector: one for four lanes, two for eight,
    // four for sixteen. The loops over bundles step by it, while bundle indices and ranges are
    // counted in bundles of four whatever the width.
    static constexpr int bundlesAtOnce = LaneCount<Float> / 4;
    static_assert(bundlesAtOnce <= MaximumBundlesAtOnce);

    template <class Lanes>
    using PrestepData = typename Functions::template PrestepData<Lanes>;
    template <class Lanes>
    using AccumulatedImpulses = typename Functions::template AccumulatedImpulses<Lanes>;
    using Projection = typename Functions::template Projection<Float>;
    using Velocities = BodyVelocitiesOf<Float>[bodyCount];
    using Inertias = BodyInertiasOf<Float>[bodyCount];
    using Poses = RigidPosesOf<Float>[bodyCount];

public:
    // Gathers the bodies' inertias and lets the private Prestep fill the projection that WarmStart
    // and SolveIteration read, so it must run before them. A range has to start at a multiple of
    // bundlesAtOnce, and a group that begins before the end is handled whole: with sixteen lanes,
    // the range from 0 to 5 covers the groups at 0 and 4, and the second one spans bundles 4 to 7.
    void Prestep(TypeBatch& typeBatch, const SolverBodies& bodies, float dt, int startBundle,
                 int exclusiveEndBundle) const override {
        // dt must not be zero, since its inverse goes into the projection.
        const float inverseDt = 1.0f / dt;
        for (int bundle = startBundle; bundle < exclusiveEndBundle; bundle += bundlesAtOnce) {
            const Lanes lanes(typeBatch, bundle);
            Inertias inertias;
            lanes.Gather(bodies.Inertias, inertias);
            Prestep(typeBatch, bundle, bodies, lanes, inertias, dt, inverseDt);
        }
    }

    // Applies the impulses accumulated so far to the velocities, so that the iterations start from
    // them. The impulses are read and not changed. The velocities are a local copy, and the bodies
    // see the result when it is scattered.
    void WarmStart(TypeBatch& typeBatch, const SolverBodies& bodies, int startBundle,
                   int exclusiveEndBundle) const override {
        for (int bundle = startBundle; bundle < exclusiveEndBundle; bundle += bundlesAtOnce) {
            const Lanes lanes(typeBatch, bundle);
            Velocities velocities;
            lanes.Gather(bodies.Velocities, velocities);
            Functions::WarmStart(ProjectionOf(typeBatch, bundle),
                                 Load<AccumulatedImpulses>(typeBatch.AccumulatedImpulses, bundle), velocities);
            lanes.Scatter(velocities, bodies.Velocities);
        }
    }

    bool SolveIteration(TypeBatch& typeBatch, const SolverBodies& bodies, int startBundle,
                        int exclusiveEndBundle) const override {
        // With more than four lanes no comparison is made and the answer is true, even for an
        // empty range. With four lanes it starts as false and turns true once a solve changes an
        // impulse in a lane that is in use.
        bool changed = bundlesAtOnce > 1;
        for (int bundle = startBundle; bundle < exclusiveEndBundle; bundle += bundlesAtOnce) {
            const Lanes lanes(typeBatch, bundle);
            Velocities velocities;
            lanes.Gather(bodies.Velocities, velocities);
            auto impulses = Load<AccumulatedImpulses>(typeBatch.AccumulatedImpulses, bundle);
            // Solve changes the impulses in place, so the comparison needs a copy taken before it.
            const auto impulsesBefore = impulses;
            Functions::Solve(ProjectionOf(typeBatch, bundle), impulses, velocities);
            if constexpr (bundlesAtOnce == 1) changed |= lanes.AnyDiffers(impulses, impulsesBefore);
            // The next iteration loads what is stored here, which is how the impulses accumulate.
            Store<AccumulatedImpulses>(impulses, typeBatch.AccumulatedImpulses, bundle);
            lanes.Scatter(velocities, bodies.Velocities);
        }
        return changed;
    }

    // Differs from Prestep in scaling the inertias by body before the projection is built from
    // them. Whatever a type's Prestep keeps of the inertias is then scaled too, so the Jacobi warm
    // start and solve need no scaling of their own.
    void JacobiPrestep(TypeBatch& typeBatch, const SolverBodies& bodies, const FallbackBatch& jacobiBatch, float dt,
                       int startBundle, int exclusiveEndBundle) const override {
        const float inverseDt = 1.0f / dt;
        for (int bundle = startBundle; bundle < exclusiveEndBundle; bundle += bundlesAtOnce) {
            const Lanes lanes(typeBatch, bundle);
            Inertias inertias;
            lanes.Gather(bodies.Inertias, inertias);
            for (int body = 0; body < bodyCount; ++body) {
                Float scale;
                for (int lane = 0; lane < LaneCount<Float>; ++lane) {
                    // The scale is looked up for one body at a time, so the lanes are filled
                    // singly. Lanes without a constraint repeat the first one's body, so their
                    // index can be looked up as well.
                    scale[lane] = jacobiBatch.GetJacobiScaleForBody(lanes.BodyIndex(body, lane));
                }
                // Inverse inertia and inverse mass get the same scale, so that turning and moving
                // respond in the same proportion. A scale of 3 makes an inverse mass of 0.5 into
                // 1.5, as if the body had a third of its mass in this constraint.
                inertias[body].InverseInertiaTensor = inertias[body].InverseInertiaTensor * scale;
                inertias[body].InverseMass *= scale;
            }
            Prestep(typeBatch, bundle, bodies, lanes, inertias, dt, inverseDt);
        }
    }

    // Computes velocities as WarmStart does but leaves the bodies as they are: the outcome goes to
    // results, in a place of its own for each constraint and body. Constraints that share a body
    // would otherwise overwrite one another's velocities.
    void JacobiWarmStart(TypeBatch& typeBatch, const SolverBodies& bodies, const FallbackTypeBatchResults& results,
                         int startBundle, int exclusiveEndBundle) const override {
        for (int bundle = startBundle; bundle < exclusiveEndBundle; bundle += bundlesAtOnce) {
            const Lanes lanes(typeBatch, bundle);
            Velocities velocities;
            lanes.Gather(bodies.Velocities, velocities);
            Functions::WarmStart(ProjectionOf(typeBatch, bundle),
                                 Load<AccumulatedImpulses>(typeBatch.AccumulatedImpulses, bundle), velocities);
            Store(velocities, results, bundle);
        }
    }

    // Each group starts from the velocities that the bodies hold, not from what another group has
    // just worked out, so the order of the groups does not matter. Unlike SolveIteration, it
    // doesn't report whether anything changed.
    void JacobiSolveIteration(TypeBatch& typeBatch, const SolverBodies& bodies, const FallbackTypeBatchResults& results,
                              int startBundle, int exclusiveEndBundle) const override {
        for (int bundle = startBundle; bundle < exclusiveEndBundle; bundle += bundlesAtOnce) {
            const Lanes lanes(typeBatch, bundle);
            Velocities velocities;
            lanes.Gather(bodies.Velocities, velocities);
            auto impulses = Load<AccumulatedImpulses>(typeBatch.AccumulatedImpulses, bundle);
            Functions::Solve(ProjectionOf(typeBatch, bundle), impulses, velocities);
            // The impulses belong to one constraint alone, so they go straight back to the type
            // batch; the velocities are what has to be kept apart.
            Store<AccumulatedImpulses>(impulses, typeBatch.AccumulatedImpulses, bundle);
            Store(velocities, results, bundle);
        }
    }

    void IncrementallyUpdateContactData(TypeBatch& typeBatch, const SolverBodies& bodies, float dt, int startBundle,
                                        int exclusiveEndBundle) const override {
        // Decided when compiling: for a type whose Functions have no such method the loop is left
        // out and the call does nothing.
        if constexpr (requires { &Functions::template IncrementallyUpdateContactData<Float>; }) {
            for (int bundle = startBundle; bundle < exclusiveEndBundle; bundle += bundlesAtOnce) {
                const Lanes lanes(typeBatch, bundle);
                Velocities velocities;
                lanes.Gather(bodies.Velocities, velocities);
                auto prestep = Load<PrestepData>(typeBatch.PrestepData, bundle);
                Functions::IncrementallyUpdateContactData(dt, velocities, prestep);
                // The velocities are only read here. The projection isn't touched either, so the
                // new prestep data takes effect when a Prestep runs again.
                Store<PrestepData>(prestep, typeBatch.PrestepData, bundle);
            }
        }
    }

private:
    // The constraints that are solved at once, one a lane. Lanes without a constraint borrow the body of the first, so
    // that reading needs no branches; they are not written back.
    class Lanes {
    public:
        // The group must hold at least one constraint, because lane 0 supplies the body for the
        // empty lanes. With 10 constraints and eight lanes, bundle 0 has a count of 10 and is
        // full; bundle 2 has a count of 10 - 8 = 2, and its lanes 2 to 7 repeat lane 0.
        [[gnu::always_inline]] Lanes(const TypeBatch& typeBatch, int bundle)
            : count(typeBatch.ConstraintCount - 4 * bundle) {
            assert(bundle % bundlesAtOnce == 0);
            const auto* const stored =
                reinterpret_cast<const int4*>(typeBatch.BodyReferences.Memory) + bundle * bodyCount;
            for (int body = 0; body < bodyCount; ++body) {
                for (int i = 0; i < bundlesAtOnce; ++i) {
                    // References are stored bundle by bundle, with four indices for each body in
                    // turn. With two bodies and eight lanes, stored[1] and stored[3] are joined
                    // into bodies[1].
                    std::memcpy(reinterpret_cast<int4*>(&bodies[body]) + i, stored + body + i * bodyCount, 16);
                }
            }
            if (count < LaneCount<Float>) [[unlikely]] {
                for (IntOf<Float>& body : bodies) {
                    for (int lane = count; lane < LaneCount<Float>; ++lane) body[lane] = body[0];
                }
            }
        }

        int Count() const { return std::min(count, LaneCount<Float>); }
        int BodyIndex(int body, int lane) const { return bodies[body][lane]; }

        [[gnu::always_inline]] void Gather(const BodyInertia* records, Inertias& inertias) const {
            for (int body = 0; body < bodyCount; ++body) inertias[body] = GatherInertias<Float>(records, bodies[body]);
        }
        [[gnu::always_inline]] void Gather(const BodyVelocity* records, Velocities& velocities) const {
            for (int body = 0; body < bodyCount; ++body) {
                velocities[body] = GatherVelocities<Float>(records, bodies[body]);
            }
        }
        [[gnu::always_inline]] void Gather(const RigidPose* records, Poses& poses) const {
            for (int body = 0; body < bodyCount; ++body) poses[body] = GatherPoses<Float>(records, bodies[body]);
        }
        [[gnu::always_inline]] void Scatter(const Velocities& velocities, BodyVelocity* records) const {
            for (int body = 0; body < bodyCount; ++body) {
                if (count >= LaneCount<Float>) [[likely]] {
                    ScatterVelocities(velocities[body], records, bodies[body], LaneCount<Float>);
                } else {
                    // The true count matters here: an empty lane names the same body as lane 0,
                    // and writing it would replace the velocity just solved for the first
                    // constraint.
                    ScatterVelocities(velocities[body], records, bodies[body], count);
                }
            }
        }

        // Lanes without a constraint may hold what is not a number, and don't count.
        template <class Bundle>
        [[gnu::always_inline]] bool AnyDiffers(const Bundle& a, const Bundle& b) const {
            IntOf<Float> differs{};
            // Reads both bundles as plain arrays of lane vectors, so a bundle may hold nothing
            // else. A value that is not a number is unequal even to itself, so in a lane that is
            // in use it counts as a change.
            for (std::size_t value = 0; value < sizeof(Bundle) / sizeof(Float); ++value) {
                differs |= reinterpret_cast<const Float*>(&a)[value] != reinterpret_cast<const Float*>(&b)[value];
            }
            // The mask drops the empty lanes: two constraints in four lanes give (1 << 2) - 1 = 3,
            // which keeps bits 0 and 1.
            return (MaskBits(differs) & ((1 << Count()) - 1)) != 0;
        }

    private:
        IntOf<Float> bodies[bodyCount];
        // Constraints from the start of this group to the end of the type batch, which can be more
        // than there are lanes; Count() cuts it down.
        int count;
    };

    // The part that Prestep and JacobiPrestep share; they differ in the inertias they pass in. The
    // projection is filled in place in the type batch's buffer.
    [[gnu::always_inline]] static void Prestep(TypeBatch& typeBatch, int bundle, const SolverBodies& bodies,
                                               const Lanes& lanes, const Inertias& inertias, float dt,
                                               float inverseDt) {
        const auto prestep = Load<PrestepData>(typeBatch.PrestepData, bundle);
        Projection& projection = ProjectionOf(typeBatch, bundle);
        // Tests when compiling whether the type's Prestep accepts poses as its first argument. A
        // type that doesn't is spared the gathering of them.
        if constexpr (requires(const Poses& poses) {
                          Functions::Prestep(poses, inertias, prestep, dt, inverseDt, projection);
                      }) {
            Poses poses;
            lanes.Gather(bodies.Poses, poses);
            Functions::Prestep(poses, inertias, prestep, dt, inverseDt, projection);
        } else {
            Functions::Prestep(inertias, prestep, dt, inverseDt, projection);
        }
    }

    [[gnu::always_inline]] static Projection& ProjectionOf(TypeBatch& typeBatch, int bundle) {
        // Projections stay in the solver's own width and are not split into bundles of four, so
        // the loops that read one must have the same lane count as those that wrote it. With
        // sixteen lanes, bundle 8 is at entry 8 / 4 = 2.
        return reinterpret_cast<Projection*>(typeBatch.Projection.Memory)[bundle / bundlesAtOnce];
    }

    // Value k of a wide bundle holds value k of each of its bundles of four.
    template <template <class> class Bundle>
    [[gnu::always_inline]] static Bundle<Float> Load(const TorvekUtilities::Memory::RawBuffer& buffer, int index) {
        // The index counts bundles of four, and bundlesAtOnce of them are read from there on, so
        // the buffer must reach to the end of the whole group even if its last bundles hold no
        // constraint.
        const auto* const bundles = reinterpret_cast<const Bundle<float4>*>(buffer.Memory) + index;
        Bundle<Float> joined;
        for (std::size_t value = 0; value < sizeof(Bundle<float4>) / 16; ++value) {
            for (int i = 0; i < bundlesAtOnce; ++i) {
                // With eight lanes, value 3 of the second bundle (i = 1) moves from byte 3 * 16 =
                // 48 of that bundle to byte (3 * 2 + 1) * 16 = 112 of the joined one.
                std::memcpy(reinterpret_cast<std::byte*>(&joined) + (value * bundlesAtOnce + std::size_t(i)) * 16,
                            reinterpret_cast<const std::byte*>(bundles + i) + value * 16, 16);
            }
        }
        return joined;
    }
    template <template <class> class Bundle>
    [[gnu::always_inline]] static void Store(const Bundle<Float>& joined, Bundle<float4>* bundles) {
        // The exact inverse of Load, with the same offsets on the other side. Empty lanes are
        // written too, so their stored values mean nothing.
        for (std::size_t value = 0; value < sizeof(Bundle<float4>) / 16; ++value) {
            for (int i = 0; i < bundlesAtOnce; ++i) {
                std::memcpy(reinterpret_cast<std::byte*>(bundles + i) + value * 16,
                            reinterpret_cast<const std::byte*>(&joined) + (value * bundlesAtOnce + std::size_t(i)) * 16,
                            16);
            }
        }
    }
    template <template <class> class Bundle>
    [[gnu::always_inline]] static void Store(const Bundle<Float>& source,
                                             const TorvekUtilities::Memory::RawBuffer& buffer, int index) {
        Store<Bundle>(source, reinterpret_cast<Bundle<float4>*>(buffer.Memory) + index);
    }
    [[gnu::always_inline]] static void Store(const Velocities& velocities, const FallbackTypeBatchResults& results,
                                             int bundle) {
        // Each body of the constraint has a buffer of its own in the results. It is laid out in
        // bundles of four, so its readers need not know how many lanes the solver used.
        for (int body = 0; body < bodyCount; ++body) {
            Store<BodyVelocitiesOf>(velocities[body], results.GetVelocitiesForBody(body).Memory + bundle);
        }
    }
};

// For descriptions whose numbers stand in the order of their bundle: number k goes into the constraint's lane of the
// bundle's value k.
template <class Bundle, class Description>
void WriteLane(const Description& description, const TorvekUtilities::Memory::RawBuffer& buffer, int bundleIndex,
               int lane) {
    // Checks that the sizes agree, four bundle floats to one of the description, but can't check
    // the order. Moving a member in one of the two types means moving it in the other.
    static_assert(sizeof(Bundle) == 4 * sizeof(Description));
    const auto* const source = reinterpret_cast<const float*>(&description);
    // The bundle index is turned into bytes first, and the lane, from 0 to 3, is then added in
    // floats. In lane 2, number k = 3 lands at float 4 * 3 + 2 = 14 of the bundle.
    auto* const target = reinterpret_cast<float*>(buffer.Memory + bundleIndex * int(sizeof(Bundle))) + lane;
    for (std::size_t k = 0; k < sizeof(Description) / sizeof(float); ++k) target[4 * k] = source[k];
}

// Sizes are counted in lane vectors, which is the same as floats for one constraint. The
// accumulated impulses of a convex contact with four points come to 2 + 4 + 1 = 7.
template <class Functions>
constexpr BundleLayout LayoutOf() {
    return {Functions::BodyCount, sizeof(typename Functions::template PrestepData<float4>) / sizeof(float4),
            sizeof(typename Functions::template AccumulatedImpulses<float4>) / sizeof(float4),
            sizeof(typename Functions::template Projection<float4>) / sizeof(float4)};
}

}  // namespace TorvekPhysics::Constraints
