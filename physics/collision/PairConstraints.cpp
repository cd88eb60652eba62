/*
 * Turns contact manifolds into solver constraints in two phases. In Update, workers look up
 * batches of pairs in the PairCache; a constraint whose type still fits is rewritten in place,
 * while new pairs and changes of type are queued in the worker's own lists, so that the mapping
 * keeps its shape while workers run. Flush then removes stale pairs, wakes islands and applies the
 * queues on one thread. Prepare has to come before a step's updates, and Flush after the last of
 * them.
 */
#include "physics/collision/PairConstraints.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "physics/constraints/ContactConstraints.h"
#include "physics/core/Bodies.h"
#include "physics/core/IslandAwakener.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

using namespace Constraints::Contact;

namespace {

// A constraint that the solver gets when all workers are done.
template <class Constraint>
struct PendingConstraint {
    CollidablePair Pair{};
    ConstraintHandle Replaced{-1};  // the pair's constraint, if it has one already, is of another type
    std::int32_t FeatureIds[Constraint::ContactCount]{};
    // Filled for a change of type; for a new pair they stay zero and AddPending does not read
    // them.
    float Impulses[Constraint::ContactCount]{};
    Constraint Description{};

    // B decides first, then A: B 2 with A 9 sorts before B 3 with A 1.
    std::uint64_t SortKey() const { return std::uint64_t(Pair.B.Packed) << 32 | Pair.A.Packed; }
};

template <class... Constraints>
struct PendingConstraintsOf {
    std::tuple<QuickList<PendingConstraint<Constraints>>...> Lists;

    template <class Constraint>
    QuickList<PendingConstraint<Constraint>>& Of() {
        // Lookup by type compiles just when the type occurs once in the tuple, so whatever type
        // Update can choose must be listed in PendingConstraints.
        return std::get<QuickList<PendingConstraint<Constraint>>>(Lists);
    }
    // Calls action.template operator()<Constraint>() for each type, in the order of their ids.
    template <class Action>
    static void ForEachType(const Action& action) {
        (action.template operator()<Constraints>(), ...);
    }
};

using PendingConstraints =
    PendingConstraintsOf<Contact1OneBody, Contact2OneBody, Contact3OneBody, Contact4OneBody, Contact1, Contact2,
                         Contact3, Contact4, Contact2NonconvexOneBody, Contact3NonconvexOneBody,
                         Contact4NonconvexOneBody, Contact2Nonconvex, Contact3Nonconvex, Contact4Nonconvex>;

// Contacts that share a normal make a convex constraint.
template <class Manifold, int BodyCount, int ContactCount>
using ConstraintFor =
    std::conditional_t<Manifold::Convex || ContactCount == 1, ConvexContactConstraint<BodyCount, ContactCount>,
                       NonconvexContactConstraint<BodyCount, ContactCount>>;

// Where the contacts' penetration impulses lie among the accumulated impulses of a constraint: two tangent impulses
// come before those of a convex type, and before each one of the others.
class PenetrationImpulses {
public:
    explicit PenetrationImpulses(const ConstraintReference& constraint) {
        const int type = constraint.TypeBatch().TypeId;
        const bool convex = type < 8;
        // Ids 0 to 3 and 4 to 7 stand for one to four contacts, 8 to 10 and 15 to 17 for two to
        // four: 9 gives 9 - 6 = 3, and 16 gives 16 - 13 = 3.
        ContactCount = convex ? (type & 3) + 1 : type < 15 ? type - 6 : type - 13;
        vectorsBetween = convex ? 1 : 3;
        const int vectorsPerBundle = convex ? ContactCount + 3 : ContactCount * 3;
        const int index = constraint.IndexInTypeBatch;
        // Four constraints share a bundle, and each vector holds one float for each of them. With
        // three convex contacts, index 6 is lane 2 of bundle 1: 4 * (1 * 6 + 2) + 2 = 34, and the
        // next contact is at 38. With three nonconvex contacts it is 4 * (1 * 9 + 2) + 2 = 46, and
        // the next is at 58.
        first = reinterpret_cast<float*>(constraint.TypeBatch().AccumulatedImpulses.Memory) +
                4 * ((index >> 2) * vectorsPerBundle + 2) + (index & 3);
    }

    // Refers straight into the solver's memory, so a write changes the constraint itself.
    float& operator[](int contact) const { return first[4 * vectorsBetween * contact]; }

    int ContactCount;

private:
    float* first;
    int vectorsBetween;
};

template <class Constraint>
Constraint Describe(const ConvexContactManifold& manifold, const PairMaterialProperties& material) {
    Constraint description;
    for (int i = 0; i < Constraint::ContactCount; ++i) {
        description.Contacts[i] = {manifold.Contacts[i].Offset, manifold.Contacts[i].Depth};
    }
    description.CopyManifoldWideProperties(manifold.OffsetB, manifold.Normal, material);
    return description;
}

template <class Constraint>
Constraint Describe(const NonconvexContactManifold& manifold, const PairMaterialProperties& material) {
    Constraint description;
    // ConstraintFor picks a convex type for a single contact, so the contact's own normal becomes
    // that of the constraint.
    if constexpr (Constraint::ContactCount == 1) {
        description.Contacts[0] = {manifold.Contacts[0].Offset, manifold.Contacts[0].Depth};
        description.CopyManifoldWideProperties(manifold.OffsetB, manifold.Contacts[0].Normal, material);
    } else {
        for (int i = 0; i < Constraint::ContactCount; ++i) {
            const NonconvexContact& contact = manifold.Contacts[i];
            description.Contacts[i] = {contact.Offset, contact.Normal, contact.Depth};
        }
        description.CopyManifoldWideProperties(manifold.OffsetB, material);
    }
    return description;
}

// Then each contact keeps its impulse where it is.
template <int ContactCount>
bool AreSameContacts(const std::int32_t* before, const std::int32_t (&now)[ContactCount]) {
    // Both must have the same number of contacts, which the caller ensures by comparing types
    // first. Order counts: {5, 7} against {7, 5} is false, as the impulses have to change places.
    // So does a repeated id: {5, 5} is false even against itself.
    bool same = true;
    for (int i = 0; i < ContactCount; ++i) {
        same &= before[i] == now[i];
        for (int k = 0; k < i; ++k) same &= now[i] != now[k];
    }
    return same;
}

void PrefetchPrestepData(const Solver& solver, const ConstraintReference& constraint) {
    const TypeBatch& typeBatch = constraint.TypeBatch();
    const int bundleSize = solver.GetTypeProcessor(typeBatch.TypeId).Layout().PrestepData * 16;
    const std::byte* const bundle = typeBatch.PrestepData.Memory + (constraint.IndexInTypeBatch >> 2) * bundleSize;
    // The whole bundle is fetched for writing, one cache line of 64 bytes at a time: 160 bytes
    // take three requests, at 0, 64 and 128.
    for (int offset = 0; offset < bundleSize; offset += 64) __builtin_prefetch(bundle + offset, 1);
}

}  // namespace

// Old ids {1, 2, 3} with impulses {4, 6, 2} and new ids {2, 8, 9}: 2 takes its 6, which leaves {4,
// 0, 2}. The remaining 6 is split between 8 and 9, so the result is {6, 3, 3} and the sum stays
// 12.
void RedistributeImpulses(int oldContactCount, const std::int32_t* oldFeatureIds, float* oldImpulses,
                          int newContactCount, const std::int32_t* newFeatureIds, float* newImpulses) {
    int unmatchedCount = 0;
    for (int i = 0; i < newContactCount; ++i) {
        const std::int32_t* const end = oldFeatureIds + oldContactCount;
        const std::int32_t* const match = std::find(oldFeatureIds, end, newFeatureIds[i]);
        if (match == end) {
            // Marks a contact that waits for its share. This works because the impulses handed in
            // are not negative.
            newImpulses[i] = -1;
            ++unmatchedCount;
        } else {
            // Zeroing the slot keeps a matched impulse out of the sum below. A repeated new id
            // finds the same slot again and gets 0.
            newImpulses[i] = std::exchange(oldImpulses[match - oldFeatureIds], 0.0f);
        }
    }
    // Without a new contact to take it, what the vanished ones held is dropped. The return also
    // keeps the division below from dividing by zero.
    if (unmatchedCount == 0) return;
    float left = 0;
    for (int i = 0; i < oldContactCount; ++i) left += oldImpulses[i];
    for (int i = 0; i < newContactCount; ++i) {
        if (newImpulses[i] < 0) newImpulses[i] = left / float(unmatchedCount);
    }
}

// Each worker queues into its own lists and grows them from its own pool, so queueing needs no
// lock.
struct PairConstraints::Worker {
    BufferPool& Pool;
    PendingConstraints Pending{};
};

// A null Cache means that the pair has no constraint, and Constraint is then not to be used. Cache
// points into the mapping's values, so it holds only while nothing is added to or removed from the
// mapping.
struct PairConstraints::KnownConstraint {
    ConstraintCache* Cache = nullptr;
    ConstraintReference Constraint;
};

// The bodies' pool serves the temporary lists of Flush; the queues take their memory from the
// workers' pools.
PairConstraints::PairConstraints(Bodies& bodies, Solver& solver, PairCache& pairCache, IslandAwakener& awakener)
    : pool(bodies.Pool), bodies(bodies), solver(solver), pairCache(pairCache), awakener(awakener) {}

// Defined here because the vector's unique_ptrs need the complete Worker to delete it.
PairConstraints::~PairConstraints() = default;

void PairConstraints::AddWorker(BufferPool& workerPool) {
    workers.push_back(std::make_unique<Worker>(workerPool));
}

template <class Manifold>
void PairConstraints::Update(int workerIndex, std::span<const PairContacts<Manifold>> pairs) {
    // Each stage asks for the memory that the next one needs.
    constexpr std::size_t mostAtOnce = 32;
    // The batch size bounds the arrays on the stack: 70 pairs go through as 32, 32 and 6.
    for (; !pairs.empty(); pairs = pairs.subspan(std::min(mostAtOnce, pairs.size()))) {
        const int count = int(std::min(mostAtOnce, pairs.size()));
        int indices[mostAtOnce];
        KnownConstraint known[mostAtOnce];
        pairCache.Mapping.IndicesOf(
            count, [&](int i) -> const CollidablePair& { return pairs[std::size_t(i)].Pair; }, indices);
        for (int i = 0; i < count; ++i) {
            if (indices[i] < 0) continue;
            known[i].Cache = &pairCache.Refresh(indices[i]);
            // This computes the address without reading the entry. The next loop reads it, when
            // the requests for the whole batch are under way.
            __builtin_prefetch(&solver.HandleToConstraint[known[i].Cache->ConstraintHandle.Value]);
        }
        for (int i = 0; i < count; ++i) {
            if (!known[i].Cache) continue;
            known[i].Constraint = solver.GetConstraintReference(known[i].Cache->ConstraintHandle);
            PrefetchPrestepData(solver, known[i].Constraint);
        }
        for (int i = 0; i < count; ++i) Update(*workers[std::size_t(workerIndex)], pairs[std::size_t(i)], known[i]);
    }
}

// The template's body is in this source file, so each kind of manifold that callers use needs an
// instantiation here.
template void PairConstraints::Update(int, std::span<const PairContacts<ConvexContactManifold>>);
template void PairConstraints::Update(int, std::span<const PairContacts<NonconvexContactManifold>>);

template <class Manifold>
void PairConstraints::Update(Worker& worker, const PairContacts<Manifold>& pair, const KnownConstraint& known) {
    // Turns the body and contact counts known at run time into template arguments, so that
    // UpdateAs works with fixed sizes.
    const auto update = [&]<int BodyCount>() {
        switch (pair.Manifold->Count) {
            case 1:
                return UpdateAs<ConstraintFor<Manifold, BodyCount, 1>>(worker, pair, known);
            case 2:
                return UpdateAs<ConstraintFor<Manifold, BodyCount, 2>>(worker, pair, known);
            case 3:
                return UpdateAs<ConstraintFor<Manifold, BodyCount, 3>>(worker, pair, known);
            case 4:
                return UpdateAs<ConstraintFor<Manifold, BodyCount, 4>>(worker, pair, known);
        }
    };
    const CollidableMobility a = pair.Pair.A.Mobility(), b = pair.Pair.B.Mobility();
    if (a != CollidableMobility::Dynamic && b != CollidableMobility::Dynamic) return;
    // A static collidable has to stand as B, since a constraint with one body is given A's handle
    // alone.
    if (b == CollidableMobility::Static) {
        update.template operator()<1>();
    } else {
        update.template operator()<2>();
    }
}

// There are three ways through: a new pair is queued, a constraint of the same type is rewritten
// at once, and one of another type is queued along with its handle and redistributed impulses.
template <class Constraint, class Manifold>
void PairConstraints::UpdateAs(Worker& worker, const PairContacts<Manifold>& pair, const KnownConstraint& known) {
    const Manifold& manifold = *pair.Manifold;
    constexpr int contactCount = Constraint::ContactCount;
    std::int32_t featureIds[contactCount];
    for (int i = 0; i < contactCount; ++i) featureIds[i] = manifold.Contacts[i].FeatureId;

    const auto addPending = [&](ConstraintHandle replaced) -> PendingConstraint<Constraint>& {
        // The reference holds until the next Allocate on this list, which may move the elements,
        // so callers use it at once.
        PendingConstraint<Constraint>& pending = worker.Pending.Of<Constraint>().Allocate(worker.Pool);
        pending = {pair.Pair, replaced, {}, {}, Describe<Constraint>(manifold, pair.Material)};
        std::copy_n(featureIds, contactCount, pending.FeatureIds);
        return pending;
    };
    const auto& [cache, constraint] = known;
    if (!cache) {
        addPending({-1});
        return;
    }

    const bool sameType = constraint.TypeBatch().TypeId == Constraint::ConstraintTypeId;
    if (sameType) {
        // Offsets and depths change even when the contacts stay the same, so the description is
        // written in any case.
        solver.ApplyDescriptionWithoutWaking(constraint, Describe<Constraint>(manifold, pair.Material));
        if (AreSameContacts(cache->FeatureIds, featureIds)) return;
    }

    const PenetrationImpulses impulses(constraint);
    float oldImpulses[4], newImpulses[contactCount];
    // Copied out first, because with the same type the new impulses go back into these very slots,
    // perhaps in another order. Four are enough for the types listed in PendingConstraints.
    for (int i = 0; i < impulses.ContactCount; ++i) oldImpulses[i] = impulses[i];
    RedistributeImpulses(impulses.ContactCount, cache->FeatureIds, oldImpulses, contactCount, featureIds, newImpulses);
    // Must follow the redistribution, which reads the old ids. For a change of type the cache is
    // thereby up to date before the solver is, and AddPending leaves it alone.
    std::copy_n(featureIds, contactCount, cache->FeatureIds);
    if (sameType) {
        for (int i = 0; i < contactCount; ++i) impulses[i] = newImpulses[i];
    } else {
        // The old constraint has no fitting slots for these, so they wait until Flush has changed
        // its type.
        std::copy_n(newImpulses, contactCount, addPending(cache->ConstraintHandle).Impulses);
    }
}

// The order matters. Stale pairs go first, while the freshness flags still match the mapping;
// pairs that come back from sleeping sets or are added have no flag yet. Islands wake before
// constraints are attached to their bodies.
void PairConstraints::Flush(bool deterministic) {
    pairCache.RemoveStalePairs([&](ConstraintHandle handle) { solver.Remove(handle); });
    AwakenTouchedIslands();
    PendingConstraints::ForEachType([&]<class Constraint>() { AddPending<Constraint>(deterministic); });
}

// Their bodies stay as near to sleep as they were: a faint touch does not keep them up.
void PairConstraints::AwakenTouchedIslands() {
    QuickList<int> touched;
    PendingConstraints::ForEachType([&]<class Constraint>() {
        if constexpr (Constraint::BodyCount == 2) {
            for (const auto& worker : workers) {
                for (const auto& pending : worker->Pending.Of<Constraint>()) {
                    for (const CollidableReference body : {pending.Pair.A, pending.Pair.B}) {
                        // Set 0 holds the awake bodies. A sleeping set is listed once for each
                        // pending body found in it, so it can occur several times.
                        const int set = bodies.HandleToLocation[body.RawHandleValue()].SetIndex;
                        if (set > 0) touched.Add(set, pool);
                    }
                }
            }
        }
    });
    awakener.AwakenSets({touched.begin(), std::size_t(touched.Count)}, false);
    touched.Dispose(pool);
}

template <class Constraint>
void PairConstraints::AddPending(bool deterministic) {
    const auto add = [&](const PendingConstraint<Constraint>& pending) {
        // The handle survives the change of type, so the pair's entries in the cache stay valid.
        // The reference is fetched after ChangeType, since type batch and index depend on the
        // type.
        if (pending.Replaced.Value >= 0) {
            solver.ChangeType(pending.Replaced, Constraint::ConstraintTypeId);
            const ConstraintReference constraint = solver.GetConstraintReference(pending.Replaced);
            solver.ApplyDescriptionWithoutWaking(constraint, pending.Description);
            const PenetrationImpulses impulses(constraint);
            for (int i = 0; i < Constraint::ContactCount; ++i) impulses[i] = pending.Impulses[i];
            return;
        }
        const BodyHandle handles[]{pending.Pair.A.BodyHandle(), pending.Pair.B.BodyHandle()};
        // The pair can enter the cache only after this, as the solver hands out the handle here.
        ConstraintCache cache{solver.Add(std::span(handles, Constraint::BodyCount), pending.Description)};
        std::copy_n(pending.FeatureIds, Constraint::ContactCount, cache.FeatureIds);
        pairCache.Add(pending.Pair, cache);
    };

    if (!deterministic) {
        for (const auto& worker : workers) {
            for (const auto& pending : worker->Pending.Of<Constraint>()) add(pending);
            // Keeps the list's memory for the next step.
            worker->Pending.Of<Constraint>().Count = 0;
        }
        return;
    }
    QuickList<const PendingConstraint<Constraint>*> inOrder;
    for (const auto& worker : workers) {
        // Pointers are sorted instead of the larger records. They stay valid although Count is
        // zeroed below, because the elements remain in place and nothing is queued until the loop
        // has added them.
        for (const auto& pending : worker->Pending.Of<Constraint>()) inOrder.Add(&pending, pool);
        worker->Pending.Of<Constraint>().Count = 0;
    }
    // Each pair is queued once, so no two keys are equal and the order is the same whichever
    // worker found a pair. Sorting is per type; the types themselves follow in the fixed order of
    // ForEachType.
    std::sort(inOrder.begin(), inOrder.end(), [](const auto* a, const auto* b) { return a->SortKey() < b->SortKey(); });
    for (const auto* pending : inOrder) add(*pending);
    inOrder.Dispose(pool);
}

void PairConstraints::Dispose() {
    for (const auto& worker : workers) {
        // Each list goes back to the pool it grew from, so the workers' pools must still exist
        // here.
        PendingConstraints::ForEachType(
            [&]<class Constraint>() { worker->Pending.Of<Constraint>().Dispose(worker->Pool); });
    }
}

}  // namespace TorvekPhysics
