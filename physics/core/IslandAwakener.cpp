/*
 * Moves whole sleeping sets of bodies, constraints and pairs back into set 0 and hands their ids
 * back to the sleeper. In each set the bodies go first, because sleeping constraints and fallback
 * references name them by handle and need their new active indices. Static tree leaves turn into
 * active ones along with the bodies. An id is returned last, when nothing lies under it any more.
 */
#include "physics/core/IslandAwakener.h"

#include <algorithm>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/PairCache.h"
#include "physics/core/Bodies.h"
#include "physics/core/IslandSleeper.h"
#include "physics/core/PoseIntegration.h"
#include "physics/core/Solver.h"
#include "physics/core/Statics.h"

namespace TorvekPhysics {

void IslandAwakener::AwakenSets(std::span<const int> setIndices, bool resetActivityStates) {
    if (std::all_of(setIndices.begin(), setIndices.end(), [](int set) { return set < 1; })) return;
    // Workers may have found the islands in any order.
    QuickList<int> sorted(int(setIndices.size()), bodies.Pool);
    // The span may point into HandleToLocation, as the one from AwakenBody does, and AwakenBodies
    // overwrites those entries; hence the copy.
    for (const int set : setIndices) sorted.AddUnsafely(set);
    std::sort(sorted.begin(), sorted.end());
    int awakened = 0;
    for (const int set : sorted) {
        // Sorted, {3, 0, 3, 2} becomes 0, 2, 3, 3, of which 2 and the first 3 pass.
        if (set <= awakened) continue;
        awakened = set;
        AwakenBodies(set, resetActivityStates);
        if (solver.Sets[set].Allocated()) {
            AwakenConstraints(set);
            pairCache.AwakenSet(set);
        }
        sleeper.ReturnSetId(set);
    }
    sorted.Dispose(bodies.Pool);
}

void IslandAwakener::AwakenBody(BodyHandle bodyHandle) {
    AwakenSets({&bodies.HandleToLocation[bodyHandle.Value].SetIndex, 1});
}

void IslandAwakener::AwakenBodies(int setIndex, bool resetActivityStates) {
    BodySet& sleeping = bodies.Sets[setIndex];
    BodySet& active = bodies.ActiveSet();
    const int start = active.Count;
    bodies.EnsureCapacity(start + sleeping.Count);
    for (int i = 0; i < sleeping.Count; ++i) {
        const int index = active.Count++;
        active.CopyFrom(index, sleeping, i);
        bodies.HandleToLocation[active.IndexToHandle[index].Value] = {0, index};
        const BodyInertia& local = active.LocalInertias[index];
        bodies.Inertias[index] = local;
        bodies.Inertias[index].InverseInertiaTensor =
            PoseIntegration::RotateInverseInertia(local.InverseInertiaTensor, active.Poses[index].Orientation);
        if (resetActivityStates) {
            active.Activity[index].TimestepsUnderThresholdCount = 0;
            active.Activity[index].SleepCandidate = false;
        }
    }
    sleeping.DisposeBuffers(bodies.Pool);
    sleeping = {};
    // With 10 active bodies and 3 woken ones this visits 10 to 12. A removal may move the static
    // leaf of a body still waiting here, so each index is read only at its turn.
    for (int i = start; i < active.Count; ++i) AwakenCollidable(i);
}

// Its box moves from the static to the active tree.
void IslandAwakener::AwakenCollidable(int activeBodyIndex) {
    Collidable& collidable = bodies.ActiveSet().Collidables[activeBodyIndex];
    if (!collidable.Shape.Exists()) return;
    const int staticLeaf = collidable.BroadPhaseIndex;
    const Trees::NodeChild& leaf = broadPhase.GetStaticBounds(staticLeaf);
    // Reads the static leaf, so it must come before the removal.
    collidable.BroadPhaseIndex = broadPhase.AddActive(broadPhase.staticLeaves[staticLeaf], {leaf.Min, leaf.Max});
    CollidableReference movedLeaf;
    if (!broadPhase.RemoveStaticAt(staticLeaf, movedLeaf)) return;
    // Another leaf has filled the hole and its owner must learn the new index. Sleeping bodies
    // share this tree with statics, so either can be the owner.
    if (movedLeaf.Mobility() == CollidableMobility::Static) {
        statics.Collidables[statics.HandleToIndex[movedLeaf.RawHandleValue()]].BroadPhaseIndex = staticLeaf;
    } else {
        bodies.UpdateCollidableBroadPhaseIndex(movedLeaf.BodyHandle(), staticLeaf);
    }
}

void IslandAwakener::AwakenConstraints(int setIndex) {
    ConstraintSet& sleeping = solver.Sets[setIndex];
    for (int batch = 0; batch < sleeping.Batches.Count; ++batch) {
        // Constraints keep their batch number, so those that were apart for sharing a body stay
        // apart.
        if (batch == solver.ActiveSet().Batches.Count) solver.AddBatch();
        for (const TypeBatch& typeBatch : sleeping.Batches[batch].TypeBatches) {
            solver.GetTypeProcessor(typeBatch.TypeId).CopySleepingToActive(typeBatch, batch, bodies, solver);
        }
    }
    // Sleeping references go by body handle, active ones by body index.
    solver.ActiveSet().Fallback.TakeFrom(sleeping.Fallback, bodies, bodies.Pool);
    sleeping.Dispose(bodies.Pool);
}

}  // namespace TorvekPhysics
