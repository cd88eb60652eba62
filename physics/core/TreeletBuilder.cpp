#include "physics/core/TreeletBuilder.h"

#include <limits>

#include "physics/math/Sorts.h"

namespace TorvekPhysics::Trees {

using TorvekUtilities::ComputeBoundsMetric;
using TorvekUtilities::Merge;
using TorvekUtilities::Collections::QuickList;

namespace {

constexpr float largest = std::numeric_limits<float>::max();
constexpr BoxLanes emptyBox{{largest, largest, largest, largest}, {-largest, -largest, -largest, -largest}};

// The costs of three boxes at once, in the first three lanes.
float4 ComputeBoundsMetrics(const BoxLanes& first, const BoxLanes& second, const BoxLanes& third) {
    float4 x = first.Max - first.Min, y = second.Max - second.Min, z = third.Max - third.Min, unused{};
    Transpose(x, y, z, unused);
    return x * z + (x * y + y * z);
}

}  // namespace

TreeletBuilder::TreeletBuilder(Tree& tree, int maximumSubtrees, BufferPool& pool)
    : tree(tree),
      pool(pool),
      maximumSubtrees(maximumSubtrees),
      heap(pool.Take<HeapEntry>(maximumSubtrees)),
      internalNodes(maximumSubtrees, pool),
      subtrees(maximumSubtrees, pool),
      centroids(pool.Take<float4>(maximumSubtrees)),
      binIndices(pool.Take<int4>(maximumSubtrees)),
      indexMap(pool.Take<int>(maximumSubtrees)),
      sortedIndexMap(pool.Take<int>(maximumSubtrees)) {
    for (int axis = 0; axis < axisCount; ++axis) {
        bins[axis] = pool.Take<Bin>(Tree::MaximumBinCount);
        firstBins[axis] = pool.Take<Side>(Tree::MaximumBinCount);
    }
}

TreeletBuilder::~TreeletBuilder() {
    pool.Return(heap);
    internalNodes.Dispose(pool);
    subtrees.Dispose(pool);
    pool.Return(centroids);
    pool.Return(binIndices);
    pool.Return(indexMap);
    pool.Return(sortedIndexMap);
    for (int axis = 0; axis < axisCount; ++axis) {
        pool.Return(bins[axis]);
        pool.Return(firstBins[axis]);
    }
}

void TreeletBuilder::BinnedRefine(int nodeIndex) {
    CollectSubtrees(nodeIndex);
    for (int i = 0; i < subtrees.Count; ++i) {
        const BoxLanes box = BoxLanes::Load(subtrees[i]);
        indexMap[i] = i;
        centroids[i] = box.Min + box.Max;
    }
    usedInternalNodes = 0;
    CreateNode(nodeIndex, 0, subtrees.Count);
}

void TreeletBuilder::CollectSubtrees(int nodeIndex) {
    heapCount = internalNodes.Count = subtrees.Count = 0;
    InsertChildren(tree.Nodes[nodeIndex]);
    for (int remaining = maximumSubtrees - heapCount - subtrees.Count; remaining > 0 && heapCount > 0;) {
        const NodeChild& child = *PopFromHeap().child;
        // The root of another treelet is that one's to rebuild.
        if (tree.Metanodes[child.Index].RefineFlag == 0) {
            --remaining;
            internalNodes.AddUnsafely(child.Index);
            InsertChildren(tree.Nodes[child.Index]);
        } else {
            subtrees.AddUnsafely(child);
        }
    }
    for (int i = 0; i < heapCount; ++i) {
        subtrees.AddUnsafely(*heap[i].child);
    }
    TorvekUtilities::Collections::QuickSort::Sort(internalNodes.Span.Memory, 0, internalNodes.Count - 1,
                                                  TorvekUtilities::Collections::PrimitiveComparer<int>());
}

void TreeletBuilder::InsertChildren(const Node& node) {
    for (const NodeChild* child : {&node.A, &node.B}) {
        if (child->Index < 0) {
            subtrees.AddUnsafely(*child);
        } else {
            // Nodes near the root lie far apart: they are on their way while the heap is at work.
            __builtin_prefetch(&tree.Nodes[child->Index]);
            __builtin_prefetch(&tree.Metanodes[child->Index]);
            InsertIntoHeap({ComputeBoundsMetric(BoxLanes::Load(*child)), child});
        }
    }
}

void TreeletBuilder::InsertIntoHeap(const HeapEntry& entry) {
    int index = heapCount++;
    for (int parent; index > 0 && entry.cost > heap[parent = (index - 1) / 2].cost; index = parent) {
        heap[index] = heap[parent];
    }
    heap[index] = entry;
}

TreeletBuilder::HeapEntry TreeletBuilder::PopFromHeap() {
    const HeapEntry top = heap[0];
    const HeapEntry sinking = heap[--heapCount];
    int index = 0;
    for (int child; (child = 2 * index + 1) < heapCount; index = child) {
        if (child + 1 < heapCount && heap[child + 1].cost >= heap[child].cost) {
            ++child;
        }
        if (sinking.cost > heap[child].cost) {
            break;
        }
        heap[index] = heap[child];
    }
    heap[index] = sinking;
    return top;
}

// The new nodes take the treelet's old indices from the lowest on, depth first and A before B.
void TreeletBuilder::CreateNode(int nodeIndex, int start, int count) {
    if (count == 2) {
        SetChild(nodeIndex, 0, Side{}, start, 1);
        SetChild(nodeIndex, 1, Side{}, start + 1, 1);
        return;
    }
    const Partition partition = FindPartitionBinned(start, count);
    SetChild(nodeIndex, 0, partition.a, start, partition.countA);
    SetChild(nodeIndex, 1, partition.b, start + partition.countA, count - partition.countA);
}

void TreeletBuilder::SetChild(int nodeIndex, int childIndex, const Side& side, int start, int count) {
    NodeChild& child = tree.Nodes[nodeIndex].Child(childIndex);
    if (count == 1) {
        child = subtrees[indexMap[start]];
        tree.Relink(nodeIndex, childIndex, child.Index);
        return;
    }
    child.Index = internalNodes[usedInternalNodes++];
    child.LeafCount = side.leafCount;
    child.SetBounds(side.box);
    tree.Relink(nodeIndex, childIndex, child.Index);
    CreateNode(child.Index, start, count);
}

TreeletBuilder::Side TreeletBuilder::MergeSubtrees(int start, int count) const {
    Side side{emptyBox, 0};
    for (int i = start; i < start + count; ++i) {
        const NodeChild& subtree = subtrees[indexMap[i]];
        side.box = Merge(side.box, BoxLanes::Load(subtree));
        side.leafCount += subtree.LeafCount;
    }
    return side;
}

TreeletBuilder::Partition TreeletBuilder::SplitIntoHalves(int start, int count) const {
    const int half = count / 2;
    return {half, MergeSubtrees(start, half), MergeSubtrees(start + half, count - half)};
}

TreeletBuilder::Partition TreeletBuilder::FindPartitionBinned(int start, int count) {
    BoxLanes centres = emptyBox;
    for (int i = start; i < start + count; ++i) {
        const float4 centroid = centroids[indexMap[i]];
        centres = Merge(centres, {centroid, centroid});
    }
    const float4 span = centres.Max - centres.Min;
    constexpr float smallestSpan = 1e-12f;
    if ((MaskBits(span >= smallestSpan) & 7) == 0) {
        return SplitIntoHalves(start, count);
    }

    const int binCount = std::min(Tree::MaximumBinCount, std::max(count / 4, 2));
    const float4 scale = span > smallestSpan ? static_cast<float>(binCount) / span : float4{};
    const float4 lastBin = Splat(static_cast<float>(binCount - 1));
    for (Buffer<Bin>& axisBins : bins) {
        std::fill_n(axisBins.Memory, binCount, Bin{emptyBox, 0, 0});
    }
    for (int i = start; i < start + count; ++i) {
        const int subtree = indexMap[i];
        const NodeChild& child = subtrees[subtree];
        const BoxLanes box = BoxLanes::Load(child);
        const float4 place = (centroids[subtree] - centres.Min) * scale;
        const int4 bin = ToInt(HigherElseSecond(LowerElseSecond(place, lastBin), float4{}));
        binIndices[subtree] = bin;
        for (int axis = 0; axis < axisCount; ++axis) {
            Bin& slice = bins[axis][bin[axis]];
            slice.box = Merge(slice.box, box);
            slice.leafCount += child.LeafCount;
            ++slice.subtreeCount;
        }
    }

    for (int axis = 0; axis < axisCount; ++axis) {
        Side side{emptyBox, 0};
        for (int i = 0; i < binCount - 1; ++i) {
            side = {Merge(side.box, bins[axis][i].box), side.leafCount + bins[axis][i].leafCount};
            firstBins[axis][i] = side;
        }
    }

    // Of equally cheap splits Z goes before Y before X, and the one with more bins in A first.
    float bestCost = largest;
    int bestAxis = -1, bestBin = 0;
    Side b[axisCount] = {{emptyBox, 0}, {emptyBox, 0}, {emptyBox, 0}}, bestB{};
    for (int firstOfB = binCount - 1; firstOfB > 0; --firstOfB) {
        for (int axis = 0; axis < axisCount; ++axis) {
            const Bin& slice = bins[axis][firstOfB];
            b[axis] = {Merge(b[axis].box, slice.box), b[axis].leafCount + slice.leafCount};
        }
        const Side &ax = firstBins[0][firstOfB - 1], &ay = firstBins[1][firstOfB - 1], &az = firstBins[2][firstOfB - 1];
        const int4 leavesA{ax.leafCount, ay.leafCount, az.leafCount, 0};
        const int4 leavesB{b[0].leafCount, b[1].leafCount, b[2].leafCount, 0};
        const float4 costs = ComputeBoundsMetrics(ax.box, ay.box, az.box) * ToFloat(leavesA) +
                             ComputeBoundsMetrics(b[0].box, b[1].box, b[2].box) * ToFloat(leavesB);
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
            bestAxis = axis;
            bestBin = firstOfB;
            bestB = b[axis];
        }
    }
    if (bestAxis < 0) {  // no cost is a finite number
        return SplitIntoHalves(start, count);
    }

    int starts[Tree::MaximumBinCount];
    int next = 0;
    for (int i = 0; i < binCount; ++i) {
        starts[i] = next;
        next += bins[bestAxis][i].subtreeCount;
    }
    const int countA = starts[bestBin];
    for (int i = start; i < start + count; ++i) {
        const int subtree = indexMap[i];
        sortedIndexMap[starts[binIndices[subtree][bestAxis]]++] = subtree;
    }
    std::copy_n(sortedIndexMap.Memory, count, indexMap.GetPointer(start));
    return {countA, firstBins[bestAxis][bestBin - 1], bestB};
}

}  // namespace TorvekPhysics::Trees
