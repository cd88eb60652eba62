// Rebuilds the upper levels below one node of a tree.
#pragma once

#include "physics/core/Tree.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics::Trees {

// A node with some of the nodes below it, opened from the largest box on. What hangs below them, its subtrees, stays as
// it is and is put together anew, where the boxes of both sides cost least. The treelet keeps its node indices.
struct Treelet {
    // A node to be built over a range of the subtrees, with the number of the internal node that comes after it.
    struct Part {
        int nodeIndex;
        int start, count;
        int nextInternalNode;
    };

    Treelet(int maximumSubtrees, BufferPool& pool);
    void Dispose(BufferPool& pool);

    TorvekUtilities::Collections::QuickList<int> internalNodes;  // in rising order
    TorvekUtilities::Collections::QuickList<NodeChild> subtrees;
    Buffer<float4> centroids;  // of the subtrees, doubled
    Buffer<int> indexMap;      // the subtrees in the order of the new tree
};

// Rebuilds treelets of a tree, on one thread. Several builders may work on one tree at once as long as each treelet's
// root is marked by its RefineFlag, and on different parts of one treelet.
class TreeletBuilder {
public:
    TreeletBuilder(Tree& tree, int maximumSubtrees, BufferPool& pool);
    ~TreeletBuilder();
    TreeletBuilder(const TreeletBuilder&) = delete;
    TreeletBuilder& operator=(const TreeletBuilder&) = delete;

    void BinnedRefine(int nodeIndex);

    // The same in steps, for several threads: the whole treelet as one part, then its upper nodes, which leave parts of
    // no more than so many subtrees open, then these.
    Treelet::Part CollectSubtrees(int nodeIndex, Treelet& treelet);
    void CreateUpperNodes(Treelet& treelet, const Treelet::Part& part, int openCount,
                          TorvekUtilities::Collections::QuickList<Treelet::Part>& open);
    void CreateNodes(Treelet& treelet, const Treelet::Part& part);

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
    struct Split {
        int axis;
        int firstOfB;  // the bin with which side B begins
        Side b;
    };
    struct Partition {
        int countA;
        Side a, b;
    };

    void InsertChildren(const Node& node, Treelet& treelet);
    void InsertIntoHeap(const HeapEntry& entry);
    void RiseFrom(int index, const HeapEntry& entry);
    HeapEntry PopFromHeap();

    void FetchForWriting(const Treelet& treelet, const Treelet::Part& part) const;
    void CreateNodesBelow(Treelet& treelet, const Treelet::Part& part);
    // Builds a part's node and calls createPart for each child that becomes a node.
    template <class CreatePart>
    void CreateNode(Treelet& treelet, const Treelet::Part& part, CreatePart createPart);
    Partition FindPartitionBinned(Treelet& treelet, int start, int count);
    void FillBins(const Treelet& treelet, int start, int count, int binCount, float4 lowestCentroid,
                  float4 binsPerMetre);
    Split FindCheapestSplit(int binCount);
    // Returns how many subtrees come before the split.
    int SortIntoBins(Treelet& treelet, int start, int count, const Split& split);
    static Partition SplitIntoHalves(const Treelet& treelet, int start, int count);
    static Side MergeSubtrees(const Treelet& treelet, int start, int count);

    static constexpr int axisCount = 3;

    Tree& tree;
    BufferPool& pool;
    const int maximumSubtrees;

    Treelet own;
    Buffer<HeapEntry> heap;  // the largest box on top
    int heapCount = 0;
    Buffer<int4> binIndices;     // of the subtrees, by axis
    Buffer<int> sortedIndexMap;  // a part of a treelet's while it is being sorted
    Buffer<Bin> bins[axisCount];
    Buffer<Side> firstBins[axisCount];  // what bins 0 to i hold together
};

}  // namespace TorvekPhysics::Trees
