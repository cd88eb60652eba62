// Turns the manifold of each touching pair into its contact constraint. A pair keeps its constraint, and the impulses
// of its contacts, for as long as it touches.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "physics/collision/ContactManifold.h"
#include "physics/collision/PairCache.h"
#include "physics/constraints/SpringSettings.h"

namespace TorvekPhysics {

class Bodies;
class IslandAwakener;
class Solver;

// What a test found for a pair, and how the pair rubs.
template <class TManifold>
struct PairContacts {
    CollidablePair Pair{};
    const TManifold* Manifold = nullptr;
    PairMaterialProperties Material{};
};

class PairConstraints {
public:
    PairConstraints(Bodies& bodies, Solver& solver, PairCache& pairCache, IslandAwakener& awakener);
    ~PairConstraints();

    // Workers are numbered from 0. Their pools outlive this object and are used by nobody else during an update.
    void AddWorker(BufferPool& workerPool);

    // A step begins: each pair has to be found anew.
    void Prepare() { pairCache.Prepare(); }

    // Several workers may update at once, each pair by one of them. Without contacts, or without a dynamic body, a
    // pair has no constraint. For both kinds of manifold; many pairs at once are faster than one by one.
    template <class Manifold>
    void Update(int workerIndex, std::span<const PairContacts<Manifold>> pairs);

    // The step's last word, on one thread: pairs that no longer touch lose their constraints, new ones get theirs, and
    // islands that new ones reach wake.
    // Deterministic means that the result does not depend on which worker found which pair.
    void Flush(bool deterministic);

    void Dispose();

private:
    struct Worker;
    // What a pair has from the steps before; nothing when it did not touch.
    struct KnownConstraint;

    template <class Manifold>
    void Update(Worker& worker, const PairContacts<Manifold>& pair, const KnownConstraint& known);
    template <class Constraint, class Manifold>
    void UpdateAs(Worker& worker, const PairContacts<Manifold>& pair, const KnownConstraint& known);
    void AwakenTouchedIslands();
    template <class Constraint>
    void AddPending(bool deterministic);

    BufferPool& pool;
    Bodies& bodies;
    Solver& solver;
    PairCache& pairCache;
    IslandAwakener& awakener;
    std::vector<std::unique_ptr<Worker>> workers;
};

// The impulse that each new contact starts with. A contact that is known by its feature id keeps its impulse; what the
// vanished ones held is shared out among the new ones. Used impulses are zeroed.
void RedistributeImpulses(int oldContactCount, const std::int32_t* oldFeatureIds, float* oldImpulses,
                          int newContactCount, const std::int32_t* newFeatureIds, float* newImpulses);

}  // namespace TorvekPhysics
