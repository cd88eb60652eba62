// Tests the pairs whose boxes overlap and keeps their contact constraints. The application decides which pairs may
// touch and how they rub.
#pragma once

#include <atomic>
#include <limits>
#include <utility>

#include "physics/collision/BroadPhase.h"
#include "physics/collision/CollisionBatcher.h"
#include "physics/collision/MotionGuard.h"
#include "physics/collision/PairConstraints.h"
#include "physics/collision/PairSweeps.h"
#include "physics/core/Bodies.h"
#include "physics/core/PoseIntegration.h"
#include "physics/core/Statics.h"
#include "physics/core/ThreadDispatcher.h"

namespace TorvekPhysics {

// Drives one step's contact finding. Leaf pairs from the active and static trees go to a worker,
// which asks the application, looks up both collidables and queues them in its own batcher.
// Finished manifolds come back by pair id and go on to the pair constraints, which a later Flush
// hands to the solver. Pairs in continuous mode are swept first and, on an impact, tested at the
// poses they have there. The paths noted on the way feed the motion guard, so HoldBodies works
// from the DispatchOverlaps before it. Workers share the narrow phase but keep their own pool, ids
// and buffers.
class Simulation;

// The application's part, called on several workers at once with the index of the worker. `ConfigureContactManifold`
// may change the manifold and sets the material; false leaves the pair without contacts. The forms with children are
// for compounds and meshes, before their contacts are merged.
template <class T>
concept INarrowPhaseCallbacks = requires(T& callbacks, Simulation& simulation, int workerIndex, CollidableReference a,
                                         const CollidablePair& pair, int child, ConvexContactManifold& convex,
                                         NonconvexContactManifold& nonconvex, PairMaterialProperties& material) {
    // Called once, from the constructor of the narrow phase and on its own copy of the callbacks.
    callbacks.Initialize(simulation);
    { callbacks.AllowContactGeneration(workerIndex, a, a) } -> std::same_as<bool>;
    { callbacks.AllowContactGeneration(workerIndex, pair, child, child) } -> std::same_as<bool>;
    { callbacks.ConfigureContactManifold(workerIndex, pair, convex, material) } -> std::same_as<bool>;
    { callbacks.ConfigureContactManifold(workerIndex, pair, nonconvex, material) } -> std::same_as<bool>;
    // Nothing is asked of the return type, since the result is not used: a child's manifold can be
    // changed here, but refusing is left to the forms that return bool.
    callbacks.ConfigureContactManifold(workerIndex, pair, child, child, convex);
    callbacks.Dispose();
};

// Free of the callbacks' type, so that code which runs the steps need not be a template. Flush
// belongs after DispatchOverlaps, and HoldBodies reads what the last DispatchOverlaps noted.
class INarrowPhase {
public:
    virtual ~INarrowPhase() = default;

    // Before bodies move: keeps them out of statics where their contacts don't.
    virtual void HoldBodies(float dt) = 0;
    // Finds the pairs whose boxes overlap and tests them.
    virtual void DispatchOverlaps(float dt, IThreadDispatcher* threadDispatcher) = 0;
    // Gives the solver what the tests found.
    virtual void Flush(bool deterministic) = 0;
    // Between steps: every pair loses its constraint and impulses, as if nothing had touched.
    virtual void ForgetContacts() = 0;
    virtual void Dispose() = 0;
};

// What the narrow phase reads and, the solver, writes.
struct NarrowPhaseParts {
    // The types are written with their namespace because each member bears the name of its type,
    // which would otherwise change its meaning within the struct. These are references: copying
    // the struct copies no bodies or shapes, and everything named here must outlive the narrow
    // phase.
    TorvekPhysics::Bodies& Bodies;
    const TorvekPhysics::Statics& Statics;
    const TorvekPhysics::Shapes& Shapes;
    const TorvekPhysics::BroadPhase& BroadPhase;
    TorvekPhysics::Solver& Solver;
    TorvekPhysics::PairCache& PairCache;
    IslandAwakener& Awakener;
    const CollisionDetection::CollisionTaskRegistry& CollisionTaskRegistry;
    const CollisionDetection::SweepTaskRegistry& SweepTaskRegistry;
};

template <INarrowPhaseCallbacks TCallbacks>
class NarrowPhase final : public INarrowPhase {
public:
    // A copy of what the constructor was given. Changes to the caller's object afterwards don't
    // reach it.
    TCallbacks Callbacks;
    TorvekPhysics::PairConstraints PairConstraints;

    NarrowPhase(Simulation& simulation, const NarrowPhaseParts& parts, const TCallbacks& callbacks)
        : Callbacks(callbacks),
          PairConstraints(parts.Bodies, parts.Solver, parts.PairCache, parts.Awakener),
          parts(parts),
          motionGuard(parts.Bodies, parts.Statics, parts.BroadPhase,
                      {parts.Shapes, parts.SweepTaskRegistry, parts.BroadPhase.Pool}, guardFilter),
          selfTest(parts.BroadPhase.Pool),
          intertreeTest(parts.BroadPhase.Pool) {
        // Runs in the constructor's body, when all members stand but there are no overlap workers
        // yet; the first DispatchOverlaps makes them.
        Callbacks.Initialize(simulation);
    }

    void HoldBodies(float dt) override {
        // The paths only serve if they cover the bodies there are now. With 10 bodies tested and
        // an eleventh added, 10 != 11 and all are looked at. The same happens before the first
        // step and after ForgetContacts, as -1 equals no count.
        if (testedBodyCount == parts.Bodies.ActiveSet().Count) {
            for (const auto& worker : overlapWorkers) motionGuard.Watch(worker->BodyPaths, dt);
        } else {
            motionGuard.WatchAll();
        }
        // Once, after the paths of all workers are in: it sorts out bodies named by several
        // workers and clears the lists for the next step.
        motionGuard.HoldBodies(dt);
    }
    void DispatchOverlaps(float dt, IThreadDispatcher* threadDispatcher) override;
    void Flush(bool deterministic) override { PairConstraints.Flush(deterministic); }
    void ForgetContacts() override {
        // The noted paths belong to contacts that are about to go, so the next HoldBodies must not
        // rely on them.
        testedBodyCount = -1;
        // A step without any updates: Prepare begins it, and as no pair reports a touch in
        // between, Flush drops them all.
        PairConstraints.Prepare();
        PairConstraints.Flush(false);
    }
    void Dispose() override;

private:
    class OverlapWorker;

    // Takes pairs of leaves from the trees to a worker.
    struct OverlapHandler {
        OverlapWorker* Worker;
        Buffer<CollidableReference> LeavesA, LeavesB;

        // The leaf numbers only mean something in the array of the tree they came from, so LeavesA
        // and LeavesB must stand in the same order as the trees given to the test.
        void Handle(int leafA, int leafB) { Worker->HandleOverlap(LeavesA.Memory[leafA], LeavesB.Memory[leafB]); }
    };

    class GuardFilter final : public CollisionDetection::IPairFilter {
    public:
        explicit GuardFilter(TCallbacks& callbacks) : callbacks(callbacks) {}

        bool AllowPair(const CollidablePair& pair) override {
            // Worker 0 will do, because HoldBodies hands nothing out to other threads.
            return callbacks.AllowContactGeneration(0, pair.A, pair.B);
        }
        bool AllowChildren(const CollidablePair& pair, int childA, int childB) override {
            return callbacks.AllowContactGeneration(0, pair, childA, childB);
        }

    private:
        TCallbacks& callbacks;
    };

    const NarrowPhaseParts parts;
    // Holds a reference to the member Callbacks, and the guard holds one to this filter. So the
    // order of declaration matters, and the narrow phase must stay where it was built.
    GuardFilter guardFilter{Callbacks};
    CollisionDetection::MotionGuard motionGuard;
    int testedBodyCount = -1;  // in the last step; nobody has looked after bodies that came later
    // Held by pointer because handlers and batchers keep the worker's address, which must not
    // change when the vector grows.
    std::vector<std::unique_ptr<OverlapWorker>> overlapWorkers;   // kept from step to step
    std::vector<OverlapHandler> betweenActive, activeWithStatic;  // by worker
    Trees::MultithreadedSelfTest<OverlapHandler> selfTest;
    Trees::MultithreadedIntertreeTest<OverlapHandler> intertreeTest;
};

// Takes pairs from the trees to the batcher, and their manifolds from there to the pair's constraint.
template <INarrowPhaseCallbacks TCallbacks>
class NarrowPhase<TCallbacks>::OverlapWorker final : public CollisionDetection::CollisionCallbacks {
public:
    OverlapWorker(NarrowPhase& narrowPhase, int index)
        : narrowPhase(narrowPhase),
          index(index),
          batcher(Pool, narrowPhase.parts.Shapes, narrowPhase.parts.CollisionTaskRegistry, *this) {}

    // Declared before the batcher, the ids and the buffers, which take it or its memory as they
    // are built.
    BufferPool Pool;
    std::vector<CollisionDetection::BodyPath> BodyPaths;  // of this step

    void Prepare(float dt) { batcher.Dt = dt; }
    void HandleOverlap(CollidableReference a, CollidableReference b);
    void Flush() {
        // Completes the pairs still waiting, which need their ids and entries in `pairsInFlight`.
        // Only then may the ids be cleared.
        batcher.Flush();
        pairIds.Clear();  // compounds whose children were nowhere near never came back
    }
    void Dispose() {
        batcher.Dispose();
        pairIds.Dispose(Pool);
        Pool.Return(pairsInFlight);
        Pool.Return(impacts);
    }

private:
    using MovingCollidable = CollisionDetection::MovingCollidable;

    MovingCollidable Find(CollidableReference reference) const;
    // Accepts ids with or without the flag, so callbacks can pass on what the batcher gave them.
    CollidablePair GetCollidablePair(int pairId) const { return pairsInFlight[pairId & ~sweptPairFlag]; }

    void Add(const MovingCollidable& a, const MovingCollidable& b, float speculativeMargin, float maximumExpansion,
             int pairId) {
        // The offset leads from A to B. Swapping the two collidables without it would turn the
        // contacts around.
        batcher.Add(a.Collidable.Shape, b.Collidable.Shape, b.Pose.Position - a.Pose.Position, a.Pose.Orientation,
                    b.Pose.Orientation, a.Velocity, b.Velocity, speculativeMargin, maximumExpansion,
                    PairContinuation(pairId));
    }
    // The two as they stand where they first meet within the step, if they do.
    void AddContinuous(const MovingCollidable& a, const MovingCollidable& b, float speculativeMargin, int pairId);
    // Nothing for two that can't get further than the margin.
    std::optional<CollisionDetection::PairImpact> FindImpact(const MovingCollidable& a, const MovingCollidable& b,
                                                             float speculativeMargin, int pairId);
    float TurningSpeed(CollidableReference reference, const MovingCollidable& collidable) const;

    void OnPairsCompleted(std::span<CollisionDetection::ConvexPairResult> results) override {
        int count = 0;
        for (CollisionDetection::ConvexPairResult& result : results) {
            // `count` only moves on for pairs that touch, so the slot of one that doesn't is
            // written over by the next. With 33 touching pairs, 32 are sent on when the array is
            // full and the last one after the loop. The contacts point at manifolds in `results`
            // and must be used before this returns.
            count += Complete(result.Continuation.PairId, result.Manifold, touching[count]);
            if (count == int(std::size(touching))) Update(touching, std::exchange(count, 0));
        }
        Update(touching, count);
    }
    void OnPairCompleted(int pairId, NonconvexContactManifold& manifold) override {
        PairContacts<NonconvexContactManifold> touching;
        if (Complete(pairId, manifold, touching)) Update(&touching, 1);
    }
    bool AllowCollisionTesting(int pairId, int childA, int childB) override {
        // Asked by the batcher for children and, through the filter in FindImpact, by sweeps as
        // well. Both get the same answer from the application.
        return narrowPhase.Callbacks.AllowContactGeneration(index, GetCollidablePair(pairId), childA, childB);
    }
    void OnChildPairCompleted(int pairId, int childA, int childB, ConvexContactManifold& manifold) override {
        narrowPhase.Callbacks.ConfigureContactManifold(index, GetCollidablePair(pairId), childA, childB, manifold);
    }

    // False when the pair does not touch.
    template <class Manifold>
    bool Complete(int pairId, Manifold& manifold, PairContacts<Manifold>& contacts) {
        // Copied before the id goes back, since the next pair to take that id overwrites the
        // entry.
        contacts.Pair = GetCollidablePair(pairId);
        contacts.Manifold = &manifold;
        // A swept pair was tested at its poses on impact. Its manifold is brought back to the
        // start of the step before the application or the solver sees it.
        if (pairId & sweptPairFlag) [[unlikely]]
            impacts[pairId & ~sweptPairFlag].ReturnToStart(manifold);
        pairIds.Return(pairId & ~sweptPairFlag, Pool);
        // The application is asked even if the manifold is empty, so a refusal is noted before
        // there are contacts.
        if (!narrowPhase.Callbacks.ConfigureContactManifold(index, contacts.Pair, manifold, contacts.Material)) {
            // A pair ends on the worker that took it, so its path, if it has one, is in this list.
            // The mark keeps the guard from holding the body at a static the application lets it
            // pass.
            for (CollisionDetection::BodyPath& path : BodyPaths) path.IsIgnored |= path.Pair == contacts.Pair;
            return false;
        }
        return manifold.Count > 0;
    }
    template <class Manifold>
    void Update(const PairContacts<Manifold>* contacts, int count) {
        narrowPhase.PairConstraints.Update(index, std::span(contacts, std::size_t(count)));
    }

    // As the maximum expansion it sets no limit to how far boxes may grow along the motion.
    static constexpr float anywhere = std::numeric_limits<float>::max();
    // Travels with the id through the batcher: pair 5 becomes 1073741829, and masking gives 5
    // again. Plain ids must stay below this bit, and it has to be masked off before any use as an
    // index.
    static constexpr int sweptPairFlag = 1 << 30;  // in the ids of pairs that are tested where they first meet

    NarrowPhase& narrowPhase;
    const int index;
    CollisionDetection::CollisionBatcher batcher;
    TorvekUtilities::Memory::IdPool pairIds{32, Pool};
    Buffer<CollidablePair> pairsInFlight = Pool.TakeAtLeast<CollidablePair>(128);  // by pair id
    Buffer<CollisionDetection::PairImpact> impacts;                                // by pair id, of swept pairs
    PairContacts<ConvexContactManifold> touching[32];
};

template <INarrowPhaseCallbacks TCallbacks>
auto NarrowPhase<TCallbacks>::OverlapWorker::Find(CollidableReference reference) const -> MovingCollidable {
    // Static, so it is still there after the return, should the result only refer to it.
    static constexpr BodyVelocity atRest{};
    if (reference.Mobility() == CollidableMobility::Static) {
        const int place = narrowPhase.parts.Statics.HandleToIndex[reference.RawHandleValue()];
        return {narrowPhase.parts.Statics.Collidables[place], narrowPhase.parts.Statics.Poses[place], atRest};
    }
    // Goes by the body's set rather than the active one, because sleeping bodies are met in the
    // static tree.
    const BodyLocation location = narrowPhase.parts.Bodies.HandleToLocation[reference.RawHandleValue()];
    const BodySet& set = narrowPhase.parts.Bodies.Sets[location.SetIndex];
    return {set.Collidables[location.Index], set.Poses[location.Index], set.Velocities[location.Index]};
}

template <INarrowPhaseCallbacks TCallbacks>
void NarrowPhase<TCallbacks>::OverlapWorker::HandleOverlap(CollidableReference a, CollidableReference b) {
    // The order by which a pair is known from step to step.
    const bool aIsStatic = a.Mobility() == CollidableMobility::Static;
    const bool bIsStatic = b.Mobility() == CollidableMobility::Static;
    // Statics go second; of two others, the lower handle goes first. Bodies 7 and 3 become A = 3
    // and B = 7 whichever way the tree reports them, so the pair finds its old constraint and
    // impulses again.
    if (aIsStatic || (!bIsStatic && b.RawHandleValue() < a.RawHandleValue())) std::swap(a, b);
    if (!narrowPhase.Callbacks.AllowContactGeneration(index, a, b)) return;

    const MovingCollidable first = Find(a), second = Find(b);
    const float speculativeMargin = std::max(first.Collidable.SpeculativeMargin, second.Collidable.SpeculativeMargin);
    const int pairId = pairIds.Take();
    if (pairId >= pairsInFlight.Length()) Pool.ResizeToAtLeast(pairsInFlight, pairId + 1, pairsInFlight.Length());
    // Must be in place before the pair is swept or added, as the callbacks look it up by id.
    pairsInFlight[pairId] = {a, b};
    // The more demanding mode of the two decides, which rests on the order of the enumerators.
    // Discrete pairs expand their boxes by no more than the margin; the others have no such limit.
    switch (std::max(first.Collidable.Continuity.Mode, second.Collidable.Continuity.Mode)) {
        case ContinuousDetectionMode::Discrete:
            return Add(first, second, speculativeMargin, speculativeMargin, pairId);
        case ContinuousDetectionMode::Passive:
            return Add(first, second, speculativeMargin, anywhere, pairId);
        case ContinuousDetectionMode::Continuous:
            return AddContinuous(first, second, speculativeMargin, pairId);
    }
}

template <INarrowPhaseCallbacks TCallbacks>
void NarrowPhase<TCallbacks>::OverlapWorker::AddContinuous(const MovingCollidable& a, const MovingCollidable& b,
                                                           float speculativeMargin, int pairId) {
    const CollidablePair pair = pairsInFlight[pairId];
    const auto impact = FindImpact(a, b, speculativeMargin, pairId);
    // Only these pairs concern the guard, which holds bodies against statics. The path is noted
    // before the pair goes to the batcher, so that Complete can find and mark it. It counts as
    // free if no impact was found, also where the pair was too slow to be swept.
    if (pair.A.Mobility() == CollidableMobility::Dynamic && pair.B.Mobility() == CollidableMobility::Static) {
        const float3 from = a.Pose.Position;
        BodyPaths.push_back({pair, from, from + a.Velocity.Linear * batcher.Dt, !impact});
    }
    if (!impact) return Add(a, b, speculativeMargin, anywhere, pairId);

    // Grows only when a swept pair needs it, and keeps the impacts of pairs still in flight.
    if (pairId >= impacts.Length()) Pool.ResizeToAtLeast(impacts, pairId + 1, impacts.Length());
    impacts[pairId] = *impact;
    // Both move to the same moment, T, so they stand to each other as they will when they meet.
    // The velocities are passed on unchanged.
    const RigidPose poseA = PoseIntegration::Integrate(a.Pose, a.Velocity, impact->T);
    const RigidPose poseB = PoseIntegration::Integrate(b.Pose, b.Velocity, impact->T);
    Add({a.Collidable, poseA, a.Velocity}, {b.Collidable, poseB, b.Velocity}, impact->SpeculativeMargin, anywhere,
        pairId | sweptPairFlag);
}

// The furthest point of a collidable from its centre is within half the diagonal of its box.
template <INarrowPhaseCallbacks TCallbacks>
float NarrowPhase<TCallbacks>::OverlapWorker::TurningSpeed(CollidableReference reference,
                                                           const MovingCollidable& collidable) const {
    const float speed = Length(collidable.Velocity.Angular);
    // Also keeps statics out of what follows: they are at rest, and their handles would be looked
    // up in the table of bodies.
    if (speed == 0) return 0;
    const bool isAwake = narrowPhase.parts.Bodies.HandleToLocation[reference.RawHandleValue()].SetIndex == 0;
    const BroadPhase& broadPhase = narrowPhase.parts.BroadPhase;
    const int leaf = collidable.Collidable.BroadPhaseIndex;
    // The leaf index counts within one tree, so the body's set has to tell which. A box of 2 by 2
    // by 1 has a diagonal of 3; at 4 radians per second its furthest point moves at no more than
    // 1.5 * 4 = 6.
    const Trees::NodeChild& box = isAwake ? broadPhase.GetActiveBounds(leaf) : broadPhase.GetStaticBounds(leaf);
    return 0.5f * Length(box.Max - box.Min) * speed;
}

template <INarrowPhaseCallbacks TCallbacks>
std::optional<CollisionDetection::PairImpact> NarrowPhase<TCallbacks>::OverlapWorker::FindImpact(
    const MovingCollidable& a, const MovingCollidable& b, float speculativeMargin, int pairId) {
    const CollidablePair pair = pairsInFlight[pairId];
    // An upper bound for how fast any two points of the pair approach each other: the relative
    // linear speed plus what turning adds on either side.
    const float closingSpeed =
        Length(b.Velocity.Linear - a.Velocity.Linear) + TurningSpeed(pair.A, a) + TurningSpeed(pair.B, b);
    // With a step of 0.01 and a margin of 0.2, a closing speed of 10 covers 0.1 and needs no
    // sweep; at 50 it covers 0.5 and does.
    if (closingSpeed * batcher.Dt <= speculativeMargin) return std::nullopt;

    struct Filter final : CollisionDetection::ISweepFilter {
        OverlapWorker& Worker;
        const int PairId;

        Filter(OverlapWorker& worker, int pairId) : Worker(worker), PairId(pairId) {}
        bool AllowTest(int childA, int childB) override { return Worker.AllowCollisionTesting(PairId, childA, childB); }
    };
    Filter filter(*this, pairId);
    return CollisionDetection::FindImpact(a, b, speculativeMargin, closingSpeed, batcher.Dt, filter,
                                          {narrowPhase.parts.Shapes, narrowPhase.parts.SweepTaskRegistry, Pool});
}

template <INarrowPhaseCallbacks TCallbacks>
void NarrowPhase<TCallbacks>::DispatchOverlaps(float dt, IThreadDispatcher* threadDispatcher) {
    const int workerCount = threadDispatcher ? threadDispatcher->ThreadCount() : 1;
    while (int(overlapWorkers.size()) < workerCount) {
        overlapWorkers.push_back(std::make_unique<OverlapWorker>(*this, int(overlapWorkers.size())));
        // Adds workers to both in step, so one index means the same worker and pool in each.
        PairConstraints.AddWorker(overlapWorkers.back()->Pool);
    }
    PairConstraints.Prepare();
    testedBodyCount = parts.Bodies.ActiveSet().Count;
    // Clears workers that sit this step out too, because HoldBodies reads the paths of all of
    // them.
    for (const auto& worker : overlapWorkers) worker->BodyPaths.clear();

    const BroadPhase& broadPhase = parts.BroadPhase;
    // Filled anew in each step, so the handlers hold the leaf arrays the broad phase has now.
    betweenActive.clear();
    activeWithStatic.clear();
    for (int i = 0; i < workerCount; ++i) {
        overlapWorkers[i]->Prepare(dt);
        betweenActive.push_back({overlapWorkers[i].get(), broadPhase.activeLeaves, broadPhase.activeLeaves});
        activeWithStatic.push_back({overlapWorkers[i].get(), broadPhase.activeLeaves, broadPhase.staticLeaves});
    }
    if (!threadDispatcher) {
        broadPhase.ActiveTree.GetSelfOverlaps(broadPhase.Pool, betweenActive[0]);
        broadPhase.ActiveTree.GetOverlaps(broadPhase.StaticTree, activeWithStatic[0]);
        overlapWorkers[0]->Flush();
        return;
    }

    selfTest.PrepareJobs(broadPhase.ActiveTree, betweenActive, workerCount);
    intertreeTest.PrepareJobs(broadPhase.ActiveTree, broadPhase.StaticTree, activeWithStatic, workerCount);
    std::atomic<int> nextJob = 0;
    threadDispatcher->DispatchWorkers([&](int workerIndex) {
        selfTest.CopyLeaves();
        // Each worker draws the next job number from the shared counter, so no job runs twice. The
        // counter lives on this stack frame: the dispatch must not return before the workers are
        // done.
        for (int job = nextJob++; job < intertreeTest.JobCount(); job = nextJob++) {
            intertreeTest.ExecuteJob(job, workerIndex);
        }
        selfTest.ExecuteJobs(workerIndex);
        // After the worker's last job of both tests, since either may still add pairs to its
        // batcher.
        overlapWorkers[workerIndex]->Flush();
    });
    selfTest.CompleteSelfTest();
    intertreeTest.CompleteTest();
}

template <INarrowPhaseCallbacks TCallbacks>
void NarrowPhase<TCallbacks>::Dispose() {
    // Goes before the workers, whose pools it was given.
    PairConstraints.Dispose();
    for (const auto& worker : overlapWorkers) worker->Dispose();
    Callbacks.Dispose();
}

}  // namespace TorvekPhysics
