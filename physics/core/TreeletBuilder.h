// Rebuilds the upper levels below one node of a tree.
#pragma once

#include "physics/core/Tree.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics::Trees {

// A treelet is a node with some of the nodes below it, opened from the largest box on. What hangs below them, its
// subtrees, stays as it is and is put together anew, where the boxes of both sides cost least. The treelet keeps its
// node indices. Builders may work on one tree at once as long as each treelet's root is marked by its RefineFlag.
class TreeletBuilder {
public:
    TreeletBuilder(Tree& tree, int maximumSubtrees, BufferPool& pool);
    ~TreeletBuilder();
    TreeletBuilder(const TreeletBuilder&) = delete;
    TreeletBuilder& operator=(const TreeletBuilder&) = delete;

    void BinnedRefine(int nodeIndex);

private:
    struct HeapEntry {
        float cost;
        const NodeChild* child;
    };
    // One of the slices that an axis is cut into, with the subtrees whose centres lie there.
    struct Bin {
        BoxLanes box;
        int leafCount;
        int subtreeCount;
    };
    struct Side {
        BoxLanes box;
        int leafCount;
    };
    struct Partition {
        int countA;
        Side a, b;
    };

    void CollectSubtrees(int nodeIndex);
    void InsertChildren(const Node& node);
    void InsertIntoHeap(const HeapEntry& entry);
    HeapEntry PopFromHeap();

    void CreateNode(int nodeIndex, int start, int count);
    void SetChild(int nodeIndex, int childIndex, const Side& side, int start, int count);
    Partition FindPartitionBinned(int start, int count);
    Partition SplitIntoHalves(int start, int count) const;
    Side MergeSubtrees(int start, int count) const;

    static constexpr int axisCount = 3;

    Tree& tree;
    BufferPool& pool;
    const int maximumSubtrees;

    Buffer<HeapEntry> heap;  // the largest box on top
    int heapCount = 0;
    TorvekUtilities::Collections::QuickList<int> internalNodes;
    int usedInternalNodes = 0;
    TorvekUtilities::Collections::QuickList<NodeChild> subtrees;
    Buffer<float4> centroids;    // of the subtrees, doubled
    Buffer<int4> binIndices;     // of the subtrees, by axis
    Buffer<int> indexMap;        // the subtrees in the order of the new tree
    Buffer<int> sortedIndexMap;  // a part of it while it is being sorted
    Buffer<Bin> bins[axisCount];
    Buffer<Side> firstBins[axisCount];  // what bins 0 to i hold together
};

}  // namespace TorvekPhysics::Trees
