// Brings sleeping islands back into the active sets, as they were when they fell asleep.
#pragma once

#include <span>

#include "physics/core/Handles.h"

namespace TorvekPhysics {

class Bodies;
class BroadPhase;
class IslandSleeper;
class PairCache;
class Solver;
class Statics;

class IslandAwakener {
public:
    IslandAwakener(Bodies& bodies, Statics& statics, Solver& solver, BroadPhase& broadPhase, PairCache& pairCache,
                   IslandSleeper& sleeper)
        : bodies(bodies),
          statics(statics),
          solver(solver),
          broadPhase(broadPhase),
          pairCache(pairCache),
          sleeper(sleeper) {}

    // The order and repetitions of the indices don't matter; 0 is the active set and stays as it is. Bodies whose
    // activity is not reset may sleep again at once, if nothing moves them.
    void AwakenSets(std::span<const int> setIndices, bool resetActivityStates = true);
    void AwakenBody(BodyHandle bodyHandle);

private:
    void AwakenBodies(int setIndex, bool resetActivityStates);
    void AwakenCollidable(int activeBodyIndex);
    void AwakenConstraints(int setIndex);

    Bodies& bodies;
    Statics& statics;
    Solver& solver;
    BroadPhase& broadPhase;
    PairCache& pairCache;
    IslandSleeper& sleeper;
};

}  // namespace TorvekPhysics
