/*
 * Rebuilds the top of a tree below one node. CollectSubtrees copies out a limited set of subtrees
 * and notes the node indices that become free; CreateNodes then splits the set in two, over and
 * over, and writes the new nodes into those indices. A split puts centroids into bins on three
 * axes, weighs the borders between bins by box metric times leaf count, and reorders indexMap so
 * that each side is one unbroken range. Heap and bins are scratch space that the next collection
 * or split overwrites, so threads sharing a treelet need a builder each.
 */
#include "physics/core/TreeletBuilder.h"

#include <limits>

#include "physics/math/Sorts.h"

namespace TorvekPhysics::Trees {

using TorvekUtilities::ComputeBoundsMetric;
using TorvekUtilities::ComputeBoundsMetrics;
using TorvekUtilities::Merge;
using TorvekUtilities::Collections::QuickList;

namespace {

constexpr float largest = std::numeric_limits<float>::max();
// Merging starts from this box: Min is as high and Max as low as a finite float goes, so the first
// merge gives back the other box.
constexpr BoxLanes emptyBox{{largest, largest, largest, largest}, {-largest, -largest, -largest, -largest}};

}  // namespace

Treelet::Treelet(int maximumSubtrees, BufferPool& pool)
    : internalNodes(maximumSubtrees, pool),
      subtrees(maximumSubtrees, pool),
      centroids(pool.Take<float4>(maximumSubtrees)),
      indexMap(pool.Take<int>(maximumSubtrees)) {}

// There is no destructor that does this, so the owner has to call it once, with the pool the
// buffers were taken from.
void Treelet::Dispose(BufferPool& pool) {
    internalNodes.Dispose(pool);
    subtrees.Dispose(pool);
    pool.Return(centroids);
    pool.Return(indexMap);
}

TreeletBuilder::TreeletBuilder(Tree& tree, int maximumSubtrees, BufferPool& pool)
    : tree(tree),
      pool(pool),
      maximumSubtrees(maximumSubtrees),
      own(maximumSubtrees, pool),
      heap(pool.Take<HeapEntry>(maximumSubtrees)),
      binIndices(pool.Take<int4>(maximumSubtrees)),
      sortedIndexMap(pool.Take<int>(maximumSubtrees)) {
    for (int axis = 0; axis < axisCount; ++axis) {
        bins[axis] = pool.Take<Bin>(Tree::MaximumBinCount);
        firstBins[axis] = pool.Take<Side>(Tree::MaximumBinCount);
    }
}

TreeletBuilder::~TreeletBuilder() {
    own.Dispose(pool);
    pool.Return(heap);
    pool.Return(binIndices);
    pool.Return(sortedIndexMap);
    for (int axis = 0; axis < axisCount; ++axis) {
        pool.Return(bins[axis]);
        pool.Return(firstBins[axis]);
    }
}

void TreeletBuilder::BinnedRefine(int nodeIndex) {
    CreateNodes(own, CollectSubtrees(nodeIndex, own));
}

// The treelet needs room for this builder's maximumSubtrees. Subtrees are copied by value, since
// CreateNode later overwrites the child slots they are read from.
Treelet::Part TreeletBuilder::CollectSubtrees(int nodeIndex, Treelet& treelet) {
    QuickList<int>& internalNodes = treelet.internalNodes;
    QuickList<NodeChild>& subtrees = treelet.subtrees;
    heapCount = internalNodes.Count = subtrees.Count = 0;
    InsertChildren(tree.Nodes[nodeIndex], treelet);
    // Opening a node takes one entry away and adds two, so the total grows by one; a node that
    // must stay closed merely moves from the heap to the subtrees. With room for 8, the root gives
    // 2 and six openings make 8 subtrees and 6 internal nodes. If only leaves are left, the heap
    // runs empty first.
    for (int remaining = maximumSubtrees - heapCount - subtrees.Count; remaining > 0 && heapCount > 0;) {
        const NodeChild& child = *PopFromHeap().child;
        // The root of another treelet is that one's to rebuild.
        if (tree.Metanodes[child.Index].RefineFlag == 0) {
            --remaining;
            internalNodes.AddUnsafely(child.Index);
            InsertChildren(tree.Nodes[child.Index], treelet);
        } else {
            subtrees.AddUnsafely(child);
        }
    }
    // When the room is used up, what still waits in the heap stays closed and becomes a subtree.
    for (int i = 0; i < heapCount; ++i) {
        subtrees.AddUnsafely(*heap[i].child);
    }
    // Nodes were noted in the order they were opened. CreateNode hands out indices by position in
    // this list, so sorting makes them rise in depth-first order.
    TorvekUtilities::Collections::QuickSort::Sort(internalNodes.Span.Memory, 0, internalNodes.Count - 1,
                                                  TorvekUtilities::Collections::PrimitiveComparer<int>());
    for (int i = 0; i < subtrees.Count; ++i) {
        const BoxLanes box = BoxLanes::Load(subtrees[i]);
        treelet.indexMap[i] = i;
        // Halving is needless, because binning uses only differences of centroids in proportion to
        // their span.
        treelet.centroids[i] = box.Min + box.Max;
    }
    return {nodeIndex, 0, subtrees.Count, 0};
}

void TreeletBuilder::InsertChildren(const Node& node, Treelet& treelet) {
    for (const NodeChild* child : {&node.A, &node.B}) {
        if (child->Index < 0) {
            treelet.subtrees.AddUnsafely(*child);
        } else {
            // Nodes near the root lie far apart: they are on their way while the heap is at work.
            __builtin_prefetch(&tree.Nodes[child->Index]);
            __builtin_prefetch(&tree.Metanodes[child->Index]);
            InsertIntoHeap({ComputeBoundsMetric(BoxLanes::Load(*child)), child});
        }
    }
}

void TreeletBuilder::InsertIntoHeap(const HeapEntry& entry) {
    RiseFrom(heapCount++, entry);
}

// Treats index as a hole: smaller parents move down into it until the entry fits, and the entry is
// written once.
void TreeletBuilder::RiseFrom(int index, const HeapEntry& entry) {
    for (int parent; index > 0 && entry.cost > heap[parent = (index - 1) / 2].cost; index = parent) {
        heap[index] = heap[parent];
    }
    heap[index] = entry;
}

// Needs a heap that is not empty. The hole at the top sinks to the bottom along the costlier
// children, then the last entry rises from there. From costs 9, 7, 8, 3, 5 the 8 moves up, 5 fills
// its place, and 8, 7, 5, 3 remain.
TreeletBuilder::HeapEntry TreeletBuilder::PopFromHeap() {
    const HeapEntry top = heap[0];
    const HeapEntry sinking = heap[--heapCount];
    int index = 0;
    for (int child; (child = 2 * index + 1) < heapCount; index = child) {
        child += child + 1 < heapCount && heap[child + 1].cost >= heap[child].cost;
        heap[index] = heap[child];
    }
    RiseFrom(index, sinking);
    return top;
}

void TreeletBuilder::CreateNodes(Treelet& treelet, const Treelet::Part& part) {
    FetchForWriting(treelet, part);
    CreateNodesBelow(treelet, part);
}

void TreeletBuilder::FetchForWriting(const Treelet& treelet, const Treelet::Part& part) const {
    // A part over count subtrees has count - 1 nodes. Its own node is already known as nodeIndex,
    // so count - 2 come from the list.
    for (int i = part.nextInternalNode; i < part.nextInternalNode + part.count - 2; ++i) {
        __builtin_prefetch(&tree.Nodes[treelet.internalNodes[i]], 1);
        __builtin_prefetch(&tree.Metanodes[treelet.internalNodes[i]], 1);
    }
    for (int i = part.start; i < part.start + part.count; ++i) {
        const int reference = treelet.subtrees[treelet.indexMap[i]].Index;
        if (reference < 0) {
            __builtin_prefetch(&tree.Leaves[Tree::Encode(reference)], 1);
        } else {
            __builtin_prefetch(&tree.Metanodes[reference], 1);
        }
    }
}

void TreeletBuilder::CreateNodesBelow(Treelet& treelet, const Treelet::Part& part) {
    CreateNode(treelet, part, [&](const Treelet::Part& child) { CreateNodesBelow(treelet, child); });
}

// The given part is split even if it is no larger than openCount; only its children are measured.
// Open parts cover separate ranges of indexMap and internalNodes, which lets several threads
// finish them. Each holds at least two subtrees, so open needs room for at most part.count / 2
// entries.
void TreeletBuilder::CreateUpperNodes(Treelet& treelet, const Treelet::Part& part, int openCount,
                                      QuickList<Treelet::Part>& open) {
    CreateNode(treelet, part, [&](const Treelet::Part& child) {
        if (child.count > openCount) {
            CreateUpperNodes(treelet, child, openCount, open);
        } else {
            open.AddUnsafely(child);
        }
    });
}

// The new nodes take the treelet's old indices from the lowest on, depth first and A before B.
template <class CreatePart>
void TreeletBuilder::CreateNode(Treelet& treelet, const Treelet::Part& part, CreatePart createPart) {
    const auto setChild = [&](int childIndex, const Side& side, int start, int count, int internalNode) {
        NodeChild& child = tree.Nodes[part.nodeIndex].Child(childIndex);
        if (count == 1) {
            // A lone subtree uses up no internal node. It comes from the saved copy, as its old
            // slot may have been rewritten by now.
            child = treelet.subtrees[treelet.indexMap[start]];
            tree.Relink(part.nodeIndex, childIndex, child.Index);
            return;
        }
        child.Index = treelet.internalNodes[internalNode];
        child.LeafCount = side.leafCount;
        child.SetBounds(side.box);
        tree.Relink(part.nodeIndex, childIndex, child.Index);
        createPart({child.Index, start, count, internalNode + 1});
    };
    // With two subtrees there is nothing to choose, and the empty sides go unread because setChild
    // copies single subtrees whole. Otherwise a and b are copies, which matters because building A
    // reuses the bins before B is written.
    const auto [countA, a, b] =
        part.count > 2 ? FindPartitionBinned(treelet, part.start, part.count) : Partition{1, {}, {}};
    setChild(0, a, part.start, countA, part.nextInternalNode);
    // Side A uses countA - 1 internal nodes, its own root included, and B takes the next. With 5
    // subtrees, 3 of them in A, and numbering from 0, A takes 0 and 1 and B takes 2.
    setChild(1, b, part.start + countA, part.count - countA, part.nextInternalNode + countA - 1);
}

TreeletBuilder::Side TreeletBuilder::MergeSubtrees(const Treelet& treelet, int start, int count) {
    Side side{emptyBox, 0};
    for (int i = start; i < start + count; ++i) {
        const NodeChild& subtree = treelet.subtrees[treelet.indexMap[i]];
        side.box = Merge(side.box, BoxLanes::Load(subtree));
        side.leafCount += subtree.LeafCount;
    }
    return side;
}

TreeletBuilder::Partition TreeletBuilder::SplitIntoHalves(const Treelet& treelet, int start, int count) {
    const int half = count / 2;
    return {half, MergeSubtrees(treelet, start, half), MergeSubtrees(treelet, start + half, count - half)};
}

TreeletBuilder::Partition TreeletBuilder::FindPartitionBinned(Treelet& treelet, int start, int count) {
    BoxLanes centres = emptyBox;
    for (int i = start; i < start + count; ++i) {
        const float4 centroid = treelet.centroids[treelet.indexMap[i]];
        centres = Merge(centres, {centroid, centroid});
    }
    const float4 span = centres.Max - centres.Min;
    constexpr float smallestSpan = 1e-12f;
    // The mask keeps the X, Y and Z lanes. If centroids coincide on all three, no bin border can
    // part them, so the range is cut by count.
    if ((MaskBits(span >= smallestSpan) & 7) == 0) {
        return SplitIntoHalves(treelet, start, count);
    }

    // Up to 11 subtrees get 2 bins; 40 get 10, if the maximum allows it.
    const int binCount = std::min(Tree::MaximumBinCount, std::max(count / 4, 2));
    // A flat axis gets zero instead of a division by almost nothing. Its subtrees all land in bin
    // 0, side B stays empty, and the axis cannot win.
    const float4 binsPerMetre = span > smallestSpan ? static_cast<float>(binCount) / span : float4{};
    FillBins(treelet, start, count, binCount, centres.Min, binsPerMetre);
    const Split split = FindCheapestSplit(binCount);
    if (split.axis < 0) {  // no cost is a finite number
        return SplitIntoHalves(treelet, start, count);
    }
    const int countA = SortIntoBins(treelet, start, count, split);
    return {countA, firstBins[split.axis][split.firstOfB - 1], split.b};
}

void TreeletBuilder::FillBins(const Treelet& treelet, int start, int count, int binCount, float4 lowestCentroid,
                              float4 binsPerMetre) {
    const float4 lastBin = Splat(static_cast<float>(binCount - 1));
    for (Buffer<Bin>& axisBins : bins) {
        std::fill_n(axisBins.Memory, binCount, Bin{emptyBox, 0, 0});
    }
    for (int i = start; i < start + count; ++i) {
        const int subtree = treelet.indexMap[i];
        const NodeChild& child = treelet.subtrees[subtree];
        const BoxLanes box = BoxLanes::Load(child);
        const float4 place = (treelet.centroids[subtree] - lowestCentroid) * binsPerMetre;
        // The farthest centroid would land one bin too far. With 4 bins over a span of 8, an
        // offset of 4 gives bin 2, but 8 gives 4 and is held to 3.
        const int4 bin = ToInt(HigherElseSecond(LowerElseSecond(place, lastBin), float4{}));
        // Stored by subtree number, not by place in the range, so the entry stays right while
        // indexMap is reordered.
        binIndices[subtree] = bin;
        for (int axis = 0; axis < axisCount; ++axis) {
            Bin& slice = bins[axis][bin[axis]];
            slice.box = Merge(slice.box, box);
            slice.leafCount += child.LeafCount;
            ++slice.subtreeCount;
        }
    }
}

// Of equally cheap splits Z goes before Y before X, and the one with more bins in A first.
TreeletBuilder::Split TreeletBuilder::FindCheapestSplit(int binCount) {
    // Running totals from the left give side A for each border. The last bin is left out, since B
    // needs at least one.
    for (int axis = 0; axis < axisCount; ++axis) {
        Side side{emptyBox, 0};
        for (int i = 0; i < binCount - 1; ++i) {
            side = {Merge(side.box, bins[axis][i].box), side.leafCount + bins[axis][i].leafCount};
            firstBins[axis][i] = side;
        }
    }

    constexpr BoxLanes none{};
    float bestCost = largest;
    Split best{-1, 0, {}};
    Side b[axisCount] = {{emptyBox, 0}, {emptyBox, 0}, {emptyBox, 0}};
    // Side B grows from the right by one bin a step, so each border costs one merge per axis.
    for (int firstOfB = binCount - 1; firstOfB > 0; --firstOfB) {
        for (int axis = 0; axis < axisCount; ++axis) {
            const Bin& slice = bins[axis][firstOfB];
            b[axis] = {Merge(b[axis].box, slice.box), b[axis].leafCount + slice.leafCount};
        }
        const Side &ax = firstBins[0][firstOfB - 1], &ay = firstBins[1][firstOfB - 1], &az = firstBins[2][firstOfB - 1];
        const int4 leavesA{ax.leafCount, ay.leafCount, az.leafCount, 0};
        const int4 leavesB{b[0].leafCount, b[1].leafCount, b[2].leafCount, 0};
        const float4 costs = ComputeBoundsMetrics(ax.box, ay.box, az.box, none) * ToFloat(leavesA) +
                             ComputeBoundsMetrics(b[0].box, b[1].box, b[2].box, none) * ToFloat(leavesB);
        // An empty side has an inside-out box whose metric means nothing, so such a split gets the
        // highest cost. This also rules out the unused fourth lane and ensures that both sides
        // hold a subtree, without which the recursion would not end.
        const float4 allowed = ((leavesA > 0) & (leavesB > 0)) ? costs : Splat(largest);
        if (!Any(allowed < bestCost)) {
            continue;
        }
        int axis = 0;
        if (allowed[1] <= allowed[0] || allowed[2] <= allowed[0]) {
            axis = allowed[2] <= allowed[1] ? 2 : 1;
        }
        if (allowed[axis] < bestCost) {
            bestCost = allowed[axis];
            best = {axis, firstOfB, b[axis]};
        }
    }
    return best;
}

int TreeletBuilder::SortIntoBins(Treelet& treelet, int start, int count, const Split& split) {
    int starts[Tree::MaximumBinCount];
    int next = 0, countA = 0;
    // Bins of 2, 0 and 3 subtrees with firstOfB 2 give starts 0, 2, 2 and countA 2. Stopping once
    // all are counted is enough: later bins are empty, and B is not, so firstOfB is reached.
    for (int i = 0; next < count; ++i) {
        if (i == split.firstOfB) {
            countA = next;
        }
        starts[i] = next;
        next += bins[split.axis][i].subtreeCount;
    }
    for (int i = start; i < start + count; ++i) {
        const int subtree = treelet.indexMap[i];
        // Each start moves on as its bin fills, so subtrees within a bin keep their order and the
        // result is repeatable.
        sortedIndexMap[starts[binIndices[subtree][split.axis]]++] = subtree;
    }
    std::copy_n(sortedIndexMap.Memory, count, treelet.indexMap.GetPointer(start));
    return countA;
}

}  // namespace TorvekPhysics::Trees
