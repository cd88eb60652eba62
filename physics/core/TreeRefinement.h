// Keeps a tree good while its leaves move, on several threads.
#pragma once

#include "physics/core/ThreadDispatcher.h"
#include "physics/core/Tree.h"

namespace TorvekPhysics::Trees {

// Does what Tree::RefitAndRefine does. The tree that comes out does not depend on which worker did what.
class RefitAndRefineMultithreadedContext {
public:
    void RefitAndRefine(Tree& tree, BufferPool& pool, IThreadDispatcher& threadDispatcher, int frameIndex,
                        float refineAggressivenessScale = 1, float cacheOptimizeAggressivenessScale = 1);
};

}  // namespace TorvekPhysics::Trees
