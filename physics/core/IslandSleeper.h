// Takes resting bodies out of the active sets, where they cost nothing until something wakes them. They sleep by
// islands: bodies that constraints connect, all of which are ready to sleep.
#pragma once

#include "physics/core/Handles.h"
#include "physics/math/IdPool.h"
#include "physics/math/IndexSet.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

class Bodies;
class BroadPhase;
class PairCache;
class Solver;
struct ConstraintSet;

class IslandSleeper {
public:
    // What one update does, as fractions of the active bodies; at least one of each. An island is never cut, so the
    // last one may go beyond.
    float TestedFractionPerFrame = 0.01f;  // bodies whose islands are looked at, others in each update
    float TargetSleptFraction = 0.005f;
    float TargetTraversedFraction = 0.01f;

    IslandSleeper(Bodies& bodies, Solver& solver, BroadPhase& broadPhase, PairCache& pairCache);
    IslandSleeper(const IslandSleeper&) = delete;
    IslandSleeper& operator=(const IslandSleeper&) = delete;

    void Update();
    // Puts an active body's island to sleep, ready or not.
    void Sleep(int bodyIndex);

    // Each island has one index in the sets of bodies, constraints and pairs. The awakener gives it back.
    void ReturnSetId(int id);

    void Clear();
    void Dispose();

private:
    bool FindIsland(int startBodyIndex, bool forceSleep);
    void SleepIsland();
    void SleepConstraints(int setIndex);
    void CopyConstraints(ConstraintSet& sleeping);
    void SleepBodies(int setIndex);
    void EnsureSetsCapacity(int setsCapacity);

    Bodies& bodies;
    Solver& solver;
    BroadPhase& broadPhase;
    PairCache& pairCache;
    TorvekUtilities::Memory::BufferPool& pool;
    TorvekUtilities::Memory::IdPool setIdPool;
    int scheduleOffset = 0;  // where the next update starts to look

    // The island at hand.
    TorvekUtilities::Collections::QuickList<int> islandBodyIndices;
    TorvekUtilities::Collections::QuickList<ConstraintHandle> islandConstraints;
    TorvekUtilities::Collections::IndexSet consideredBodies, consideredConstraints;
};

}  // namespace TorvekPhysics
