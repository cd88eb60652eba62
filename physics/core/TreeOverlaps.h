// Finds the overlapping leaves of two trees, by one thread or split into jobs for many; included by Tree.h.
#pragma once

#include <span>

#include "physics/core/Tree.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics::Trees {

// A child of a node in tree A and one in tree B that overlap.
struct ChildPair {
    const NodeChild *a, *b;
};

// Walks down two trees wherever their boxes overlap, A before B, to the pairs with no more than so many leaves
// together: visit(pair).
template <class Visit>
void VisitOverlaps(const Tree& treeA, const Tree& treeB, const ChildPair& start, int maximumLeafCount, Visit visit) {
    GrowingStack<ChildPair, 256> pairs;
    const auto push = [&](const NodeChild& a, const NodeChild& b) {
        pairs.PushIf(Overlap(BoxLanes::Load(a), BoxLanes::Load(b)), {&a, &b});
    };
    pairs.Push(start);
    for (ChildPair pair; pairs.TryPop(pair);) {
        const NodeChild &a = *pair.a, &b = *pair.b;
        if (a.LeafCount + b.LeafCount <= maximumLeafCount) {
            visit(pair);
            continue;
        }
        pairs.Reserve(4);
        if (a.Index < 0) {
            const Node& nodeB = treeB.Nodes.Memory[b.Index];
            push(a, nodeB.B);
            push(a, nodeB.A);
        } else if (b.Index < 0) {
            const Node& nodeA = treeA.Nodes.Memory[a.Index];
            push(nodeA.B, b);
            push(nodeA.A, b);
        } else {
            const Node &nodeA = treeA.Nodes.Memory[a.Index], &nodeB = treeB.Nodes.Memory[b.Index];
            push(nodeA.B, nodeB.B);
            push(nodeA.B, nodeB.A);
            push(nodeA.A, nodeB.B);
            push(nodeA.A, nodeB.A);
        }
    }
}

template <IOverlapHandler Handler>
void HandleOverlaps(const Tree& treeA, const Tree& treeB, const ChildPair& start, Handler& handler) {
    VisitOverlaps(treeA, treeB, start, 2, [&](const ChildPair& leaves) {
        handler.Handle(Tree::Encode(leaves.a->Index), Tree::Encode(leaves.b->Index));
    });
}

template <IOverlapHandler Handler>
void Tree::GetOverlaps(const Tree& treeB, Handler& handler) const {
    const NodeChild a = WholeTree(), b = treeB.WholeTree();
    if (leafCount > 0 && treeB.leafCount > 0 && Overlap(BoxLanes::Load(a), BoxLanes::Load(b))) {
        HandleOverlaps(*this, treeB, {&a, &b}, handler);
    }
}

// Splits the search into jobs. Between PrepareJobs and CompleteTest the trees stand still, and workers execute the
// jobs in any order, each once; together they find what treeA.GetOverlaps(treeB) finds.
template <IOverlapHandler Handler>
class MultithreadedIntertreeTest {
public:
    explicit MultithreadedIntertreeTest(BufferPool& pool) : pool(pool) {}

    // One handler for each worker.
    void PrepareJobs(const Tree& firstTree, const Tree& secondTree, std::span<Handler> workersHandlers,
                     int threadCount) {
        treeA = firstTree;
        treeB = secondTree;
        wholeA = treeA.WholeTree();
        wholeB = treeB.WholeTree();
        handlers = workersHandlers;
        if (treeA.LeafCount() == 0 || treeB.LeafCount() == 0 ||
            !Overlap(BoxLanes::Load(wholeA), BoxLanes::Load(wholeB))) {
            return;
        }
        jobs = {4 * threadCount, pool};
        const int leavesPerJob = std::max(64, (treeA.LeafCount() + treeB.LeafCount()) * 2 / (3 * threadCount));
        VisitOverlaps(treeA, treeB, {&wholeA, &wholeB}, leavesPerJob,
                      [this](const ChildPair& pair) { jobs.Add(pair, pool); });
    }
    int JobCount() const { return jobs.Count; }
    void ExecuteJob(int jobIndex, int workerIndex) {
        HandleOverlaps(treeA, treeB, jobs[jobIndex], handlers[static_cast<std::size_t>(workerIndex)]);
    }
    void CompleteTest() {
        jobs.Dispose(pool);
        jobs = {};
    }

private:
    BufferPool& pool;
    Tree treeA, treeB;  // share the nodes of the trees under test
    NodeChild wholeA, wholeB;
    std::span<Handler> handlers;
    TorvekUtilities::Collections::QuickList<ChildPair> jobs;
};

}  // namespace TorvekPhysics::Trees
