#include "physics/core/TreeRefinement.h"

#include <atomic>
#include <cmath>

#include "physics/core/TreeletBuilder.h"

namespace TorvekPhysics::Trees {

using TorvekUtilities::ComputeBoundsMetric;
using TorvekUtilities::Merge;
using TorvekUtilities::Collections::QuickList;

namespace {

struct RefitAndMarkTuning {
    int maximumSubtrees;               // of a treelet
    int estimatedCandidateCount;       // of treelets
    int refinementLeafCountThreshold;  // a node with no more leaves is a candidate, if its parent has more
};

RefitAndMarkTuning GetRefitAndMarkTuning(const Tree& tree) {
    const int maximumSubtrees = static_cast<int>(std::sqrt(static_cast<double>(tree.LeafCount())) * 3);
    return {maximumSubtrees, tree.LeafCount() * 2 / maximumSubtrees, std::min(tree.LeafCount(), maximumSubtrees)};
}

// Marks the nodes that this pass refines: a few always, more the faster the boxes change, others each frame. The
// root is always the last of them.
void MarkTargets(Tree& tree, const QuickList<int>& candidates, int frameIndex, float refineAggressivenessScale,
                 float costChange, QuickList<int>& targets) {
    const int count = candidates.Count;
    const float portion = std::min(1.0f, std::max(0.0f, costChange * refineAggressivenessScale) * 0.25f);
    const float targetScale =
        std::min(static_cast<float>(tree.NodeCount()),
                 std::max(2.0f, std::ceil(static_cast<float>(count) * 0.03f)) + static_cast<float>(count) * portion);
    const int period = std::max(1, static_cast<int>(static_cast<float>(count) / targetScale));
    const int targetCount = std::min(count, static_cast<int>(targetScale));

    const auto mark = [&](int nodeIndex) {
        tree.Metanodes[nodeIndex].RefineFlag = 1;
        targets.AddUnsafely(nodeIndex);
    };
    int index = static_cast<int>((frameIndex * 236887691LL + 104395303LL) % std::max(1, count));
    for (int i = 1; i < targetCount; ++i) {
        index += period;
        index -= index >= count ? count : 0;
        mark(candidates[index]);
    }
    mark(0);
}

int GetCacheOptimizeTuning(const Tree& tree, int maximumSubtrees, float costChange, float aggressivenessScale) {
    const float changed = std::max(0.0f, costChange * aggressivenessScale) *
                          (static_cast<float>(maximumSubtrees) / static_cast<float>(tree.LeafCount()));
    return static_cast<int>(std::ceil(std::min(1.0f, changed * 85 + 0.03f) * static_cast<float>(tree.NodeCount())));
}

// Fits a child's box to what is in it. Returns by how much the areas of its sides have grown.
float4 RefitChild(const Tree& tree, NodeChild& child) {
    const Node& node = tree.Nodes.Memory[child.Index];
    const BoxLanes before = BoxLanes::Load(child);
    const BoxLanes fitted = Merge(BoxLanes::Load(node.A), BoxLanes::Load(node.B));
    child.SetBounds(fitted);
    return SideAreas(fitted) - SideAreas(before);
}

double SumOfAreas(float4 areas) {
    return static_cast<double>(areas[0]) + areas[1] + areas[2];
}

// Walks down from an internal child, A before B, to the first ones with no more than so many leaves and calls
// visitSmaller for each. The larger ones above are added to a list, parents before what is below them. Nothing here
// calls itself: a tree may be as deep as it has leaves.
template <class VisitSmaller>
void Descend(const Tree& tree, NodeChild& start, int maximumLeafCount, QuickList<NodeChild*>& larger, BufferPool& pool,
             VisitSmaller visitSmaller) {
    GrowingStack<NodeChild*, 256> pending;
    pending.Push(&start);
    NodeChild* child = nullptr;
    while (pending.TryPop(child)) {
        if (child->LeafCount <= maximumLeafCount) {
            visitSmaller(*child);
            continue;
        }
        larger.Add(child, pool);
        Node& node = tree.Nodes[child->Index];
        for (NodeChild* next : {&node.B, &node.A}) {
            if (next->Index >= 0) {
                pending.Push(next);
            }
        }
    }
}

// Refits parts of a tree and finds the nodes that could be refined.
class Refitter {
public:
    Refitter(const Tree& tree, int refinementLeafCountThreshold, BufferPool& pool)
        : tree(tree),
          pool(pool),
          refinementLeafCountThreshold(refinementLeafCountThreshold),
          larger(64, pool),
          children(pool.Take<NodeChild*>(refinementLeafCountThreshold + 2)) {}
    ~Refitter() {
        larger.Dispose(pool);
        pool.Return(children);
    }
    Refitter(const Refitter&) = delete;
    Refitter& operator=(const Refitter&) = delete;

    // For an internal child and all below it. Returns by how much the cost of the boxes has grown.
    double RefitAndMark(NodeChild& start, QuickList<int>& candidates) {
        double change = 0;
        Descend(tree, start, refinementLeafCountThreshold, larger, pool, [&](NodeChild& candidate) {
            candidates.Add(candidate.Index, pool);
            change += RefitAndMeasure(candidate);
        });
        for (NodeChild* child = nullptr; larger.TryPop(child);) {
            change += SumOfAreas(RefitChild(tree, *child));
        }
        return change;
    }

private:
    // What is below a candidate fits into the nearest cache: it is listed from the top and fitted from the end. Other
    // threads have just written many of these nodes, so each is on its way while those before it are being listed.
    double RefitAndMeasure(NodeChild& start) {
        NodeChild** const list = children.Memory;
        int count = 1;
        list[0] = &start;
        for (int i = 0; i < count; ++i) {
            Node& node = tree.Nodes.Memory[list[i]->Index];
            for (NodeChild* child : {&node.A, &node.B}) {
                __builtin_prefetch(&tree.Nodes.Memory[std::max(child->Index, 0)], 1);
                list[count] = child;
                count += child->Index >= 0;
            }
        }
        float4 change{};
        while (count > 0) {
            change += RefitChild(tree, *list[--count]);
        }
        return SumOfAreas(change);
    }

    const Tree& tree;
    BufferPool& pool;
    const int refinementLeafCountThreshold;
    QuickList<NodeChild*> larger;
    Buffer<NodeChild*> children;
};

// Exchanges two nodes, neither of them the root, and tells all that refer to them.
void SwapNodes(Tree& tree, int a, int b) {
    std::swap(tree.Nodes[a], tree.Nodes[b]);
    Metanode &metaA = tree.Metanodes[a], &metaB = tree.Metanodes[b];
    std::swap(metaA.Parent, metaB.Parent);
    std::swap(metaA.IndexInParent, metaB.IndexInParent);
    if (metaA.Parent == a) {
        metaA.Parent = b;
    } else if (metaB.Parent == b) {
        metaB.Parent = a;
    }
    tree.Nodes[metaA.Parent].Child(metaA.IndexInParent).Index = a;
    tree.Nodes[metaB.Parent].Child(metaB.IndexInParent).Index = b;
    for (const int nodeIndex : {a, b}) {
        tree.Relink(nodeIndex, 0, tree.Nodes[nodeIndex].A.Index);
        tree.Relink(nodeIndex, 1, tree.Nodes[nodeIndex].B.Index);
    }
}

// Moves a node's children to where a depth-first walk would put them: A behind the node, B behind all below A.
// trySwap(child, target) exchanges two nodes if it may.
template <class TrySwap>
void IncrementalCacheOptimize(Tree& tree, int nodeIndex, TrySwap trySwap) {
    const Node& node = tree.Nodes[nodeIndex];
    int target = nodeIndex + 1;
    for (const NodeChild* child : {&node.A, &node.B}) {
        if (target >= tree.NodeCount()) {
            return;
        }
        if (child->Index >= 0 && child->Index != target) {
            trySwap(child->Index, target);
        }
        target += child->LeafCount - 1;
    }
}

// The nodes that a thread may rewrite, claimed through their RefineFlag. Whoever finds one taken gives up.
class Claims {
public:
    // The node held counts as claimed; it is somebody else's to release.
    explicit Claims(const Tree& tree, int held = -1) : tree(tree), held(held) {}
    ~Claims() {
        while (count > 0) {
            Flag(nodes[--count]).store(0, std::memory_order_release);
        }
    }
    Claims(const Claims&) = delete;
    Claims& operator=(const Claims&) = delete;

    bool Claim(int nodeIndex) {
        if (nodeIndex == held || std::find(nodes, nodes + count, nodeIndex) != nodes + count) {
            return true;
        }
        int free = 0;
        if (!Flag(nodeIndex).compare_exchange_strong(free, 1, std::memory_order_acquire)) {
            return false;
        }
        nodes[count++] = nodeIndex;
        return true;
    }
    // A node's links stand still once it is claimed, and not before.
    bool ClaimChildren(int nodeIndex) {
        const Node& node = tree.Nodes[nodeIndex];
        return (node.A.Index < 0 || Claim(node.A.Index)) && (node.B.Index < 0 || Claim(node.B.Index));
    }

private:
    std::atomic_ref<int> Flag(int nodeIndex) const { return std::atomic_ref(tree.Metanodes[nodeIndex].RefineFlag); }

    const Tree& tree;
    const int held;
    int nodes[7];  // for a swap: both nodes, the parent of one of them and the children of both
    int count = 0;
};

void IncrementalCacheOptimizeThreadSafe(Tree& tree, int nodeIndex) {
    Claims own(tree);
    if (!own.Claim(nodeIndex)) {
        return;
    }
    IncrementalCacheOptimize(tree, nodeIndex, [&](int child, int target) {
        Claims claims(tree, nodeIndex);
        if (claims.Claim(child) && claims.Claim(target) && claims.Claim(tree.Metanodes[target].Parent) &&
            claims.ClaimChildren(child) && claims.ClaimChildren(target)) {
            SwapNodes(tree, child, target);
        }
    });
}

// The threads of one pass: the dispatcher's, or the caller's alone.
class Workers {
public:
    Workers(IThreadDispatcher* dispatcher, BufferPool& callersPool)
        : dispatcher(dispatcher), callersPool(callersPool) {}

    int Count() const { return dispatcher ? dispatcher->ThreadCount() : 1; }
    BufferPool& Pool(int workerIndex) const {
        return dispatcher ? dispatcher->GetThreadMemoryPool(workerIndex) : callersPool;
    }

    // Calls work(pool, takeNext, workerIndex) on every thread; takeNext() gives each number below count once, and in
    // the end -1.
    template <class Work>
    void Share(int count, Work work) const {
        if (!dispatcher || count < 2) {
            int next = 0;
            work(Pool(0), [&] { return next < count ? next++ : -1; }, 0);
            return;
        }
        std::atomic<int> next = 0;
        const auto takeNext = [&] {
            const int taken = next.fetch_add(1, std::memory_order_relaxed);
            return taken < count ? taken : -1;
        };
        dispatcher->DispatchWorkers([&](int workerIndex) { work(Pool(workerIndex), takeNext, workerIndex); });
    }

private:
    IThreadDispatcher* const dispatcher;
    BufferPool& callersPool;
};

// A part of the tree that one worker refits, and what came of it.
struct RefitJob {
    NodeChild* child;
    double change = 0;
    int workerIndex = 0;
    int firstCandidate = 0, candidateCount = 0;  // in the worker's list
};

// Refits the whole tree and lists the candidates in the order of the tree, whichever worker found them. Returns the
// growth of the boxes' cost in relation to the whole tree's box.
float RefitAndMark(const Tree& tree, const RefitAndMarkTuning& tuning, const Workers& workers, BufferPool& pool,
                   QuickList<int>& candidates) {
    const int leavesPerJob =
        workers.Count() == 1 ? tree.LeafCount()
                             : std::max(tree.LeafCount() / (2 * workers.Count()), tuning.refinementLeafCountThreshold);
    QuickList<RefitJob> jobs(4 * workers.Count(), pool);
    QuickList<NodeChild*> larger(4 * workers.Count(), pool);
    for (NodeChild* child : {&tree.Nodes[0].A, &tree.Nodes[0].B}) {
        if (child->Index >= 0) {
            Descend(tree, *child, leavesPerJob, larger, pool, [&](NodeChild& part) { jobs.Add({&part}, pool); });
        }
    }

    Buffer<QuickList<int>> found = pool.Take<QuickList<int>>(workers.Count());
    std::fill(found.begin(), found.end(), QuickList<int>());
    workers.Share(jobs.Count, [&](BufferPool& workersPool, auto takeNext, int workerIndex) {
        int next = takeNext();
        if (next < 0) {
            return;
        }
        QuickList<int> own(tuning.estimatedCandidateCount, workersPool);
        Refitter refitter(tree, tuning.refinementLeafCountThreshold, workersPool);
        for (; next >= 0; next = takeNext()) {
            RefitJob& job = jobs[next];
            job.workerIndex = workerIndex;
            job.firstCandidate = own.Count;
            job.change = refitter.RefitAndMark(*job.child, own);
            job.candidateCount = own.Count - job.firstCandidate;
        }
        found[workerIndex] = own;
    });

    double change = 0;
    for (const RefitJob& job : jobs) {
        change += job.change;
        candidates.EnsureCapacity(candidates.Count + job.candidateCount, pool);
        candidates.AddRangeUnsafely(found[job.workerIndex].Span, job.firstCandidate, job.candidateCount);
    }
    for (NodeChild* child = nullptr; larger.TryPop(child);) {
        change += SumOfAreas(RefitChild(tree, *child));
    }
    for (int i = 0; i < found.Length(); ++i) {
        found[i].Dispose(workers.Pool(i));
    }
    pool.Return(found);
    jobs.Dispose(pool);
    larger.Dispose(pool);

    const Node& root = tree.Nodes[0];
    const float whole = ComputeBoundsMetric(Merge(BoxLanes::Load(root.A), BoxLanes::Load(root.B)));
    return whole >= 1e-10f ? static_cast<float>(change / whole) : 0;
}

void RefineTargets(Tree& tree, int maximumSubtrees, BufferPool& pool, const QuickList<int>& targets) {
    TreeletBuilder builder(tree, maximumSubtrees, pool);
    for (const int target : targets) {
        builder.BinnedRefine(target);
        tree.Metanodes[target].RefineFlag = 0;
    }
}

// No target may be opened by another one's treelet, so all stay marked until the last is done. The treelet of the root,
// the last target, takes longest, for its nodes lie far apart: one thread begins with its upper nodes while the others
// refine the other targets, then all share what is below these.
void RefineTargets(Tree& tree, int maximumSubtrees, const Workers& workers, BufferPool& pool,
                   const QuickList<int>& targets) {
    const auto share = [&](int count, auto refine) {
        workers.Share(count, [&](BufferPool& workersPool, auto takeNext, int) {
            int next = takeNext();
            if (next < 0) {
                return;
            }
            TreeletBuilder builder(tree, maximumSubtrees, workersPool);
            for (; next >= 0; next = takeNext()) {
                refine(builder, next);
            }
        });
    };
    Treelet rootsTreelet(maximumSubtrees, pool);
    QuickList<Treelet::Part> parts(maximumSubtrees, pool);
    share(targets.Count, [&](TreeletBuilder& builder, int next) {
        if (next > 0) {
            builder.BinnedRefine(targets[next - 1]);
            return;
        }
        const Treelet::Part whole = builder.CollectSubtrees(0, rootsTreelet);
        builder.CreateUpperNodes(rootsTreelet, whole, whole.count / (2 * workers.Count()), parts);
    });
    share(parts.Count, [&](TreeletBuilder& builder, int next) { builder.CreateNodes(rootsTreelet, parts[next]); });

    for (const int target : targets) {
        tree.Metanodes[target].RefineFlag = 0;
    }
    rootsTreelet.Dispose(pool);
    parts.Dispose(pool);
}

// Each worker tends a stretch of the nodes; the stretches begin elsewhere each frame. Few nodes are done before another
// thread would be awake.
void CacheOptimize(Tree& tree, int count, const Workers& workers, int frameIndex) {
    constexpr int fewNodes = 500;
    const int nodeCount = tree.NodeCount();
    const int workerCount = workers.Count();
    if (workerCount == 1 || count < fewNodes) {
        const int start = static_cast<int>(static_cast<std::int64_t>(count) * frameIndex % nodeCount);
        for (int i = start; i < std::min(nodeCount, start + count); ++i) {
            IncrementalCacheOptimize(tree, i, [&](int child, int target) { SwapNodes(tree, child, target); });
        }
        return;
    }
    const int countPerWorker = count / (2 * workerCount);
    const int firstStart = static_cast<int>(static_cast<std::int64_t>(countPerWorker) * frameIndex % nodeCount);
    workers.Share(workerCount, [&](BufferPool&, auto takeNext, int) {
        for (int stretch; (stretch = takeNext()) >= 0;) {
            const auto offset = static_cast<std::int64_t>(nodeCount) * stretch / workerCount;
            const int start = static_cast<int>((firstStart + offset) % nodeCount);
            for (int i = start; i < std::min(nodeCount, start + countPerWorker); ++i) {
                IncrementalCacheOptimizeThreadSafe(tree, i);
            }
        }
    });
}

void RefitAndRefine(Tree& tree, BufferPool& pool, const Workers& workers, int frameIndex,
                    float refineAggressivenessScale, float cacheOptimizeAggressivenessScale) {
    if (tree.LeafCount() < 3) {
        return;
    }
    const RefitAndMarkTuning tuning = GetRefitAndMarkTuning(tree);
    QuickList<int> candidates(tuning.estimatedCandidateCount, pool);
    const float costChange = RefitAndMark(tree, tuning, workers, pool, candidates);
    QuickList<int> targets(candidates.Count + 1, pool);
    MarkTargets(tree, candidates, frameIndex, refineAggressivenessScale, costChange, targets);
    if (workers.Count() == 1) {
        RefineTargets(tree, tuning.maximumSubtrees, pool, targets);
    } else {
        RefineTargets(tree, tuning.maximumSubtrees, workers, pool, targets);
    }
    candidates.Dispose(pool);
    targets.Dispose(pool);

    const float scale = std::max(1.0f, 0.25f * static_cast<float>(workers.Count())) * cacheOptimizeAggressivenessScale;
    CacheOptimize(tree, GetCacheOptimizeTuning(tree, tuning.maximumSubtrees, costChange, scale), workers, frameIndex);
}

}  // namespace

void Tree::RefitAndRefine(BufferPool& pool, int frameIndex, float refineAggressivenessScale,
                          float cacheOptimizeAggressivenessScale) {
    Trees::RefitAndRefine(*this, pool, Workers(nullptr, pool), frameIndex, refineAggressivenessScale,
                          cacheOptimizeAggressivenessScale);
}

void RefitAndRefineMultithreadedContext::RefitAndRefine(Tree& tree, BufferPool& pool,
                                                        IThreadDispatcher& threadDispatcher, int frameIndex,
                                                        float refineAggressivenessScale,
                                                        float cacheOptimizeAggressivenessScale) {
    Trees::RefitAndRefine(tree, pool, Workers(&threadDispatcher, pool), frameIndex, refineAggressivenessScale,
                          cacheOptimizeAggressivenessScale);
}

}  // namespace TorvekPhysics::Trees
