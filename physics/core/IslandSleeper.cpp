/*
 * Searches the active bodies for islands that are ready to rest and moves each one into a set of
 * its own. Update picks a few starting bodies, FindIsland gathers what is connected to them into
 * the two island lists, and SleepIsland moves the contents of those lists out of the active sets.
 * Constraints leave before bodies, since they are found and copied by active body index. One set
 * id serves bodies, constraints and pairs alike, and stays taken until the awakener returns it.
 */
#include "physics/core/IslandSleeper.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/PairCache.h"
#include "physics/core/Bodies.h"
#include "physics/core/Solver.h"

namespace TorvekPhysics {

namespace {

// Gives the constraints of one island their batches for the time when it sleeps, wherever they lie now.
class IslandScaffold {
public:
    // The index sets are sized for the active bodies, because AddConstraint is given active body
    // indices.
    IslandScaffold(const Solver& solver, int activeBodyCount, BufferPool& pool)
        : fallbackBatchThreshold(solver.FallbackBatchThreshold()),
          activeBodyCount(activeBodyCount),
          pool(pool),
          referencedBodyIndices(solver.ActiveSet().Batches.Count, pool) {}
    ~IslandScaffold() {
        for (IndexSet& bodies : referencedBodyIndices) bodies.Dispose(pool);
        referencedBodyIndices.Dispose(pool);
    }
    IslandScaffold(const IslandScaffold&) = delete;
    IslandScaffold& operator=(const IslandScaffold&) = delete;

    // The first batch in which no constraint holds one of the bodies. The fallback batch takes all that is left.
    int AddConstraint(std::span<const int> bodyIndices) {
        // First fit. With a threshold of 2, the constraints (1,2), (2,3) and (2,4) get batches 0,
        // 1 and 2: body 2 blocks both synchronized batches for the last one, which so falls to the
        // fallback batch.
        int batch = 0;
        while (batch < referencedBodyIndices.Count && !referencedBodyIndices[batch].CanFit(bodyIndices)) ++batch;
        // No index set is kept for the fallback batch, whose constraints may share bodies. This
        // test must therefore come before a new set is added.
        if (batch == fallbackBatchThreshold) return batch;
        if (batch == referencedBodyIndices.Count) referencedBodyIndices.Add(IndexSet(pool, activeBodyCount), pool);
        for (const int body : bodyIndices) referencedBodyIndices[batch].AddUnsafely(body);
        return batch;
    }

private:
    const int fallbackBatchThreshold;
    const int activeBodyCount;
    BufferPool& pool;
    QuickList<IndexSet> referencedBodyIndices;  // by synchronized batch
};

}  // namespace

IslandSleeper::IslandSleeper(Bodies& bodies, Solver& solver, BroadPhase& broadPhase, PairCache& pairCache)
    : bodies(bodies),
      solver(solver),
      broadPhase(broadPhase),
      pairCache(pairCache),
      pool(bodies.Pool),
      setIdPool(16, bodies.Pool),
      islandBodyIndices(64, bodies.Pool),
      islandConstraints(64, bodies.Pool) {
    setIdPool.Take();  // 0 is the active set
}

void IslandSleeper::Update() {
    const int count = bodies.ActiveSet().Count;
    // An empty active set would make the spacing and the remainder below divide by zero.
    if (count == 0) return;
    const auto shareOf = [&](float fraction) { return std::max(1, int(std::ceil(fraction * float(count)))); };
    const int startCount = std::max(1, int(TestedFractionPerFrame * float(count)));
    // For 250 bodies there are 2 starts, 125 apart. An offset of 7 tests bodies 7 and 132, and the
    // next update 8 and 133.
    const int spacing = count / startCount;

    // Islands that fall asleep move other bodies in memory.
    QuickList<BodyHandle> starts(startCount, pool);
    // The active set may have shrunk since the last update.
    if (scheduleOffset >= count) scheduleOffset = 0;
    for (int i = 0; i < startCount; ++i) {
        starts.AddUnsafely(bodies.ActiveSet().IndexToHandle[(scheduleOffset + i * spacing) % count]);
    }
    ++scheduleOffset;

    // Rounded up, unlike the number of starts: 250 bodies give targets of 3 traversed and 2 slept.
    // Both refer to the count before this update puts anything to sleep.
    const int targetTraversed = shareOf(TargetTraversedFraction), targetSlept = shareOf(TargetSleptFraction);
    int traversed = 0, slept = 0;
    for (const BodyHandle start : starts) {
        if (traversed >= targetTraversed || slept >= targetSlept) break;
        const BodyLocation location = bodies.HandleToLocation[start.Value];
        // The island of an earlier start may have taken this body along.
        if (location.SetIndex != 0) continue;
        const bool found = FindIsland(location.Index, false);
        // Failed searches count too, as they cost time. A start that is no candidate itself leaves
        // the list empty and adds nothing.
        traversed += islandBodyIndices.Count;
        if (!found) continue;
        slept += islandBodyIndices.Count;
        SleepIsland();
    }
    starts.Dispose(pool);
}

// The body must be in the active set. A forced search cannot fail, so its result is not looked at.
void IslandSleeper::Sleep(int bodyIndex) {
    FindIsland(bodyIndex, true);
    SleepIsland();
}

// False as soon as a body is not ready.
bool IslandSleeper::FindIsland(int startBodyIndex, bool forceSleep) {
    const BodySet& active = bodies.ActiveSet();
    // Undoes the marks of the previous search one by one, which costs as much as that island was
    // large, not as much as the world is. It works because the lists still hold the same values;
    // sleeping an island may reorder them but must not drop entries before this.
    for (const int body : islandBodyIndices) consideredBodies.Remove(body);
    for (const ConstraintHandle constraint : islandConstraints) consideredConstraints.Remove(constraint.Value);
    islandBodyIndices.Count = islandConstraints.Count = 0;

    // Tells whether the search may go on. A body met before passes without being added again,
    // which ends the walk around loops of constraints.
    const auto visit = [&](int body) {
        if (consideredBodies.Contains(body)) return true;
        if (!forceSleep && !active.Activity[body].SleepCandidate) return false;
        consideredBodies.Add(body, pool);
        islandBodyIndices.Add(body, pool);
        return true;
    };
    if (!visit(startBodyIndex)) return false;
    // The list is also the queue of a breadth-first walk: visit appends to it, and the bound is
    // read anew in each round.
    for (int i = 0; i < islandBodyIndices.Count; ++i) {
        for (const BodyConstraintReference& reference : active.Constraints[islandBodyIndices[i]]) {
            const ConstraintHandle constraint = reference.ConnectingConstraintHandle;
            // A constraint between two bodies turns up in the lists of both.
            if (consideredConstraints.Contains(constraint.Value)) continue;
            consideredConstraints.Add(constraint.Value, pool);
            islandConstraints.Add(constraint, pool);
            int connected[4];
            const int bodyCount = solver.EnumerateConnectedBodies(constraint, connected);
            // Stops at the first body that is not ready. The lists then hold part of an island,
            // which must not be put to sleep; the next search clears them.
            if (!std::all_of(connected, connected + bodyCount, visit)) return false;
        }
    }
    return true;
}

void IslandSleeper::SleepIsland() {
    const int setIndex = setIdPool.Take();
    // Must come before the steps below, which hold references to elements of these tables.
    EnsureSetsCapacity(setIndex + 1);
    // Without constraints the solver's set stays unallocated, which the awakener checks for.
    if (islandConstraints.Count > 0) SleepConstraints(setIndex);
    SleepBodies(setIndex);
}

void IslandSleeper::SleepConstraints(int setIndex) {
    // In the order in which they lie: then none needs a higher batch than it has now.
    const auto place = [&](ConstraintHandle handle) {
        const ConstraintLocation& location = solver.HandleToConstraint[handle.Value];
        return std::tuple(location.BatchIndex, location.TypeId, location.IndexInTypeBatch);
    };
    std::sort(islandConstraints.begin(), islandConstraints.end(),
              [&](ConstraintHandle a, ConstraintHandle b) { return place(a) < place(b); });

    ConstraintSet& sleeping = solver.Sets[setIndex] = ConstraintSet(pool, solver.ActiveSet().Batches.Count);
    // Copies from the active batches, so the constraints must still be there.
    CopyConstraints(sleeping);
    // From the last to the first, so that only constraints that stay move into the holes.
    for (int i = islandConstraints.Count - 1; i >= 0; --i) {
        // If an island had constraints 2 and 5 of a type batch and 2 went first, 5 itself might be
        // moved into the hole.
        const ConstraintLocation location = solver.HandleToConstraint[islandConstraints[i].Value];
        solver.RemoveFromBatch(islandConstraints[i], location.BatchIndex, location.TypeId, location.IndexInTypeBatch);
    }
    for (int batch = 0; batch < sleeping.Batches.Count; ++batch) {
        for (TypeBatch& typeBatch : sleeping.Batches[batch].TypeBatches) {
            pool.Return(typeBatch.Projection);  // nobody solves them here
            for (int i = 0; i < typeBatch.ConstraintCount; ++i) {
                // Written only now, because the removals above look up the active locations in the
                // same table.
                solver.HandleToConstraint[typeBatch.IndexToHandle[i].Value] = {setIndex, batch, typeBatch.TypeId, i};
            }
        }
    }
    pairCache.SleepPairs(setIndex, {islandConstraints.begin(), std::size_t(islandConstraints.Count)});
}

void IslandSleeper::CopyConstraints(ConstraintSet& sleeping) {
    IslandScaffold scaffold(solver, bodies.ActiveSet().Count, pool);
    for (const ConstraintHandle handle : islandConstraints) {
        const ConstraintReference source = solver.GetConstraintReference(handle);
        const Constraints::TypeProcessor& processor = solver.GetTypeProcessor(source.TypeBatch().TypeId);
        int connected[4];
        const std::size_t bodyCount = std::size_t(
            processor.EnumerateConnectedBodyIndices(source.TypeBatch(), source.IndexInTypeBatch, connected));
        BodyHandle handles[4];
        // Active indices change as soon as bodies leave, so the sleeping copy names its bodies by
        // handle.
        for (std::size_t i = 0; i < bodyCount; ++i) handles[i] = bodies.ActiveSet().IndexToHandle[connected[i]];

        const int batch = scaffold.AddConstraint({connected, bodyCount});
        // The scaffold opens batches one after another, so a new number is at most one past the
        // end and a single addition is enough.
        if (batch == sleeping.Batches.Count) sleeping.Batches.Add(ConstraintBatch(pool, 1), pool);
        TypeBatch& target = sleeping.Batches[batch].GetOrCreateTypeBatch(processor.TypeId(), processor, 4, pool);
        processor.CopyActiveToSleeping(source.TypeBatch(), source.IndexInTypeBatch, {handles, bodyCount}, target, pool);
        if (batch == solver.FallbackBatchThreshold()) {
            sleeping.Fallback.AllocateForInactive(handle, {handles, bodyCount}, pool);
        }
    }
}

void IslandSleeper::SleepBodies(int setIndex) {
    // Ascending order is what lets the loop below remove from the highest index down.
    std::sort(islandBodyIndices.begin(), islandBodyIndices.end());
    BodySet& sleeping = bodies.Sets[setIndex] = BodySet(islandBodyIndices.Count, pool);
    sleeping.Count = islandBodyIndices.Count;
    // From the last to the first, so that only bodies that stay awake move into the holes.
    for (int i = sleeping.Count - 1; i >= 0; --i) {
        sleeping.CopyFrom(i, bodies.ActiveSet(), islandBodyIndices[i]);
        Collidable& collidable = sleeping.Collidables[i];
        if (collidable.Shape.Exists()) {
            // Only the sleeping copy takes the static index. The active set's copy still names the
            // active leaf when the body is removed below.
            const Trees::NodeChild& leaf = broadPhase.GetActiveBounds(collidable.BroadPhaseIndex);
            collidable.BroadPhaseIndex =
                broadPhase.AddStatic(broadPhase.activeLeaves[collidable.BroadPhaseIndex], {leaf.Min, leaf.Max});
        }
        const BodyHandle handle = bodies.RemoveFromActiveSet(islandBodyIndices[i]);
        // The removal supplies the handle, and the location is overwritten after it.
        bodies.HandleToLocation[handle.Value] = {setIndex, i};
    }
}

// Set 5 needs a length of 6 in each of the three tables. Tables that are long enough are left
// alone.
void IslandSleeper::EnsureSetsCapacity(int setsCapacity) {
    if (bodies.Sets.Length() < setsCapacity) bodies.ResizeSetsCapacity(setsCapacity, bodies.Sets.Length());
    if (solver.Sets.Length() < setsCapacity) solver.ResizeSetsCapacity(setsCapacity, solver.Sets.Length());
    pairCache.EnsureSetsCapacity(setsCapacity);
}

// The next island may get this id, so its three sets must be empty by now.
void IslandSleeper::ReturnSetId(int id) {
    setIdPool.Return(id, pool);
}

// Frees the ids of sleeping islands as well, so their sets must not be in use any longer. The
// island lists and their marks still match each other and wait for the next search.
void IslandSleeper::Clear() {
    setIdPool.Clear();
    setIdPool.Take();
    scheduleOffset = 0;
}

void IslandSleeper::Dispose() {
    setIdPool.Dispose(pool);
    islandBodyIndices.Dispose(pool);
    islandConstraints.Dispose(pool);
    consideredBodies.Dispose(pool);
    consideredConstraints.Dispose(pool);
}

}  // namespace TorvekPhysics
