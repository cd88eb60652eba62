// Finds all pairs of overlapping leaves within one tree, by one thread or split into jobs for many; included by Tree.h.
#pragma once

#include <atomic>
#include <span>

#include "physics/core/Tree.h"
#include "physics/core/WaitWhile.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics::Trees {

// Everything below one child of a node.
struct TreePart {
    const NodeChild* child;
    int firstLeaf;  // in the order of a walk through the tree, A before B
};

// The leaves' boxes in the order of the tree, so that the leaves of every part lie side by side.
class OrderedLeaves {
public:
    OrderedLeaves() = default;
    OrderedLeaves(const Tree& tree, BufferPool& pool)
        : leaves(pool.Take<NodeChild>(tree.LeafCount())), wholeTree(tree.WholeTree()) {}
    void Dispose(BufferPool& pool) { pool.Return(leaves); }

    // To be called for parts that together are the whole tree, before anything is read.
    void Copy(const Tree& tree, const TreePart& part);

    const NodeChild* Of(const TreePart& part) const { return leaves.GetPointer(part.firstLeaf); }
    const NodeChild& WholeTree() const { return wholeTree; }

private:
    Buffer<NodeChild> leaves;
    NodeChild wholeTree;
};

// Receives pairs of leaves, many at a time.
class OverlapSink {
public:
    virtual void Handle(const int* leavesA, const int* leavesB, int count) = 0;

protected:
    ~OverlapSink() = default;
};

// Finds the pairs of leaves within a part, and between it and its neighbours: parts that overlap it and come after
// it in the tree. It walks down with the list of neighbours. At a small part all leaves in reach are copied together
// and compared four at a time.
class SelfOverlapWalk {
public:
    SelfOverlapWalk(const Tree& tree, const OrderedLeaves& leaves) : tree(tree), leaves(leaves) {}

    void Test(const TreePart& part, std::span<const TreePart> neighbours, OverlapSink& sink);

    // Only walks down, to the parts with no more than so many leaves: visit(part, neighbours).
    template <class Visit>
    void Split(int maximumLeafCount, Visit visit) {
        const TreePart whole{&leaves.WholeTree(), 0};
        Walk(whole, {}, maximumLeafCount, visit);
    }

private:
    // A part still to be looked into, and where its neighbours are listed.
    struct Frame {
        TreePart part;
        int start, end;
    };
    // Four leaves by lane.
    struct Bundle {
        float4 minX, minY, minZ;
        int4 leaf;
        float4 maxX, maxY, maxZ;
    };

    static constexpr int smallPart = 16;
    static constexpr int candidateCapacity = 512;
    static constexpr int pairCapacity = 1024;

    template <class Visit>
    void Walk(const TreePart& part, std::span<const TreePart> neighbours, int maximumLeafCount, Visit visit);
    void Open(const Frame& frame);
    void ListNeighbours(const NodeChild& child, const Frame& frame);

    void TestSmallPart(const TreePart& part, std::span<const TreePart> neighbours, OverlapSink& sink);
    void TestCandidates(int ownCount, int firstUntested, int candidateCount, OverlapSink& sink);
    void BundleCandidates(int candidateCount);
    void Flush(OverlapSink& sink);

    const Tree& tree;
    const OrderedLeaves& leaves;
    GrowingStack<Frame, 64> frames;
    GrowingStack<TreePart, 1024> listed;
    BoxLanes candidates[candidateCapacity + 4];  // first the part's own leaves
    Bundle bundles[candidateCapacity / 4 + 1];
    int pairCount = 0;
    int pairsA[pairCapacity + 4], pairsB[pairCapacity + 4];
};

template <class Visit>
void SelfOverlapWalk::Walk(const TreePart& part, std::span<const TreePart> neighbours, int maximumLeafCount,
                           Visit visit) {
    listed.CutTo(0);
    for (const TreePart& neighbour : neighbours) {
        listed.Push(neighbour);
    }
    frames.Push({part, 0, listed.Count()});
    for (Frame frame; frames.TryPop(frame);) {
        listed.CutTo(frame.end);
        if (frame.part.child->LeafCount <= maximumLeafCount) {
            visit(frame.part, std::span(&listed[frame.start], static_cast<std::size_t>(frame.end - frame.start)));
        } else {
            Open(frame);
        }
    }
}

template <IOverlapHandler Handler>
class HandlerSink final : public OverlapSink {
public:
    explicit HandlerSink(Handler& handler) : handler(handler) {}

    void Handle(const int* leavesA, const int* leavesB, int count) override {
        for (int i = 0; i < count; ++i) {
            handler.Handle(leavesA[i], leavesB[i]);
        }
    }

private:
    Handler& handler;
};

template <IOverlapHandler Handler>
void Tree::GetSelfOverlaps(BufferPool& pool, Handler& handler) const {
    if (leafCount < 2) {
        return;
    }
    OrderedLeaves leaves(*this, pool);
    const TreePart whole{&leaves.WholeTree(), 0};
    leaves.Copy(*this, whole);
    HandlerSink<Handler> sink(handler);
    SelfOverlapWalk(*this, leaves).Test(whole, {}, sink);
    leaves.Dispose(pool);
}

// Splits the search into jobs. Between PrepareJobs and CompleteSelfTest the tree stands still, and each worker copies
// leaves and then executes jobs until there is nothing left; together they find what GetSelfOverlaps finds.
template <IOverlapHandler Handler>
class MultithreadedSelfTest {
public:
    explicit MultithreadedSelfTest(BufferPool& pool) : pool(pool) {}

    // One handler for each worker.
    void PrepareJobs(const Tree& treeToTest, std::span<Handler> workersHandlers, int threadCount) {
        tree = treeToTest;
        handlers = workersHandlers;
        nextCopy = copiedJobs = nextJob = 0;
        if (tree.LeafCount() < 2) {
            return;
        }
        leaves = OrderedLeaves(tree, pool);
        jobs = {4 * threadCount, pool};
        neighbours = {64 * threadCount, pool};
        const int leavesPerJob = std::max(64, tree.LeafCount() / (4 * threadCount));
        SelfOverlapWalk(tree, leaves).Split(leavesPerJob, [this](TreePart part, std::span<const TreePart> near) {
            jobs.Add({part, neighbours.Count, static_cast<int>(near.size())}, pool);
            for (const TreePart& neighbour : near) {
                neighbours.Add(neighbour, pool);
            }
        });
    }
    void CopyLeaves() {
        for (int job = nextCopy++; job < jobs.Count; job = nextCopy++) {
            leaves.Copy(tree, jobs[job].part);
            if (++copiedJobs == jobs.Count) {
                copiedJobs.notify_all();
            }
        }
    }
    void ExecuteJobs(int workerIndex) {
        for (int copied; (copied = copiedJobs) < jobs.Count;) {
            WaitWhile(copiedJobs, copied);
        }
        HandlerSink<Handler> sink(handlers[static_cast<std::size_t>(workerIndex)]);
        SelfOverlapWalk walk(tree, leaves);
        for (int i = nextJob++; i < jobs.Count; i = nextJob++) {
            const Job& job = jobs[i];
            walk.Test(job.part,
                      {neighbours.GetPointer(job.firstNeighbour), static_cast<std::size_t>(job.neighbourCount)}, sink);
        }
    }
    void CompleteSelfTest() {
        jobs.Dispose(pool);
        neighbours.Dispose(pool);
        leaves.Dispose(pool);
        jobs = {};
    }

private:
    struct Job {
        TreePart part;
        int firstNeighbour, neighbourCount;
    };

    BufferPool& pool;
    Tree tree;  // shares the nodes of the tree under test
    std::span<Handler> handlers;
    OrderedLeaves leaves;
    TorvekUtilities::Collections::QuickList<Job> jobs;
    TorvekUtilities::Collections::QuickList<TreePart> neighbours;
    std::atomic<int> nextCopy = 0, copiedJobs = 0, nextJob = 0;
};

}  // namespace TorvekPhysics::Trees
