// Builds a whole tree from the top, splitting the leaves at each node where the two halves together cost least.
#include <limits>
#include <stdexcept>

#include "physics/core/Tree.h"
#include "physics/math/Sorts.h"

namespace TorvekPhysics::Trees {

using TorvekUtilities::ComputeBoundsMetric;
using TorvekUtilities::Merge;

namespace {

constexpr int axisCount = 3;

// The leaves are sorted once along each axis. A split keeps all three orders within both of its sides, so that no
// node needs to sort again.
class SweepBuilder {
public:
    SweepBuilder(Tree& tree, const Buffer<BoundingBox>& bounds, BufferPool& pool)
        : tree(tree), bounds(bounds), pool(pool) {
        // The per-leaf arrays are taken once for the root's count and reused by every split, since
        // no later range is longer. The builder keeps references to the tree, the boxes and the
        // pool, so all three must outlive it.
        const int count = bounds.Length();
        costs = pool.Take<float>(count);
        side = pool.Take<char>(count);
        passed = pool.Take<int>(count);
        Buffer<float> centroids = pool.Take<float>(count);
        for (int axis = 0; axis < axisCount; ++axis) {
            order[axis] = pool.Take<int>(count);
            for (int i = 0; i < count; ++i) {
                centroids[i] = Centroid(i, axis);
                order[axis][i] = i;
            }
            // Sorts the centres and carries the leaf indices along with them, so that order[axis]
            // lists the leaves by centre. The end index is inclusive.
            TorvekUtilities::Collections::QuickSort::Sort(centroids.Memory, order[axis].Memory, 0, count - 1,
                                                          TorvekUtilities::Collections::PrimitiveComparer<float>());
        }
        pool.Return(centroids);
    }
    ~SweepBuilder() {
        pool.Return(costs);
        pool.Return(side);
        pool.Return(passed);
        for (Buffer<int>& leaves : order) {
            pool.Return(leaves);
        }
    }
    // A copy would return the same buffers to the pool a second time.
    SweepBuilder(const SweepBuilder&) = delete;
    SweepBuilder& operator=(const SweepBuilder&) = delete;

    // Nodes get their indices depth first, A before B.
    void Build() {
        const int count = bounds.Length();
        // One or two leaves need no split and fit in the root in the order of their boxes. A
        // single leaf fills only A, and that is the child the queries test when leafCount is 1.
        if (count <= 2) {
            tree.Metanodes[tree.AllocateNode()] = {};
            for (int i = 0; i < count; ++i) {
                SetLeaf(0, i, i);
            }
            return;
        }
        GrowingStack<Range, 256> ranges;
        ranges.Push({-1, -1, 0, count, 0});
        Range range;
        while (ranges.TryPop(range)) {
            const int nodeIndex = tree.AllocateNode();
            tree.Metanodes[nodeIndex] = {range.parent, range.indexInParent, 0};
            // The parent's child got its box and leaf count earlier, but its index is known only
            // now that the node is allocated.
            if (range.parent >= 0) {
                tree.Nodes[range.parent].Child(range.indexInParent).Index = nodeIndex;
            }
            if (range.count == 2) {
                SetLeaf(nodeIndex, 0, order[range.axis][range.start]);
                SetLeaf(nodeIndex, 1, order[range.axis][range.start + 1]);
                continue;
            }
            const auto [axis, countA] = Split(range.start, range.count);
            const Range a{nodeIndex, 0, range.start, countA, axis};
            const Range b{nodeIndex, 1, range.start + countA, range.count - countA, axis};
            SetChild(a);
            SetChild(b);
            // B is pushed first so that A and all below it are popped before B. With 5 leaves
            // split 3 and 2, the root is node 0, A takes nodes 1 and 2, and B gets node 3. Single
            // leaves were finished by SetChild and need no node.
            if (b.count > 1) {
                ranges.Push(b);
            }
            if (a.count > 1) {
                ranges.Push(a);
            }
        }
    }

private:
    // Leaves that make up one child, in the order of the axis that their parent was split along.
    struct Range {
        // The same stretch, start to start + count, holds the same leaves in all three orders;
        // axis only picks which order to read.
        int parent, indexInParent, start, count, axis;
    };
    struct Partition {
        int axis, countA;
    };

    // Twice the centre, in fact; the order is the same.
    float Centroid(int leaf, int axis) const {
        const float3 sum = bounds[leaf].Min + bounds[leaf].Max;
        return axis == 0 ? sum.x : axis == 1 ? sum.y : sum.z;
    }

    void SetLeaf(int nodeIndex, int childIndex, int leaf) {
        NodeChild& child = tree.Nodes[nodeIndex].Child(childIndex);
        child.Min = bounds[leaf].Min;
        child.Max = bounds[leaf].Max;
        child.Index = Tree::Encode(leaf);
        child.LeafCount = 1;
        // The link back from the leaf must name the same slot as the child, or LeafSlot would
        // return another leaf's box.
        tree.Leaves[leaf] = Leaf(nodeIndex, childIndex);
    }
    void SetChild(const Range& range) {
        const int* const leaves = order[range.axis].GetPointer(range.start);
        if (range.count == 1) {
            SetLeaf(range.parent, range.indexInParent, leaves[0]);
            return;
        }
        BoxLanes box = BoxLanes::Load(bounds[leaves[0]]);
        for (int i = 1; i < range.count; ++i) {
            box = Merge(box, BoxLanes::Load(bounds[leaves[i]]));
        }
        // Index is left unset here; Build fills it in when it pops this range.
        NodeChild& child = tree.Nodes[range.parent].Child(range.indexInParent);
        child.SetBounds(box);
        child.LeafCount = range.count;
    }

    // Of equally cheap splits X goes before Y before Z, and the larger A first.
    Partition Split(int start, int count) {
        // These halves stand if no cost compares lower than the start value, as when the costs are
        // infinite or NaN.
        Partition best{0, count / 2};
        float bestCost = std::numeric_limits<float>::max();
        bool sameCentre = true;
        for (int axis = 0; axis < axisCount; ++axis) {
            const int* const leaves = order[axis].GetPointer(start);
            // The leaves are sorted by centre, so if the first and last agree, all between them do
            // too.
            sameCentre = sameCentre && Centroid(leaves[0], axis) == Centroid(leaves[count - 1], axis);
            BoxLanes a = BoxLanes::Load(bounds[leaves[0]]);
            for (int i = 1; i < count; ++i) {
                // At this point a covers the first i leaves, so costs[i] is side A's share for
                // countA = i. The merge must come after it.
                costs[i] = ComputeBoundsMetric(a) * static_cast<float>(i);
                a = Merge(a, BoxLanes::Load(bounds[leaves[i]]));
            }
            BoxLanes b = BoxLanes::Load(bounds[leaves[count - 1]]);
            // Walks back while b grows, so each axis takes two passes instead of new boxes for
            // each split. The first round merges the last leaf with itself, which changes nothing.
            // With 4 leaves and countA = 3, the cost is 3 times the metric of the first three plus
            // that of the last.
            for (int countA = count - 1; countA > 0; --countA) {
                b = Merge(b, BoxLanes::Load(bounds[leaves[countA]]));
                const float cost = costs[countA] + ComputeBoundsMetric(b) * static_cast<float>(count - countA);
                if (cost < bestCost) {
                    bestCost = cost;
                    best = {axis, countA};
                }
            }
        }
        // Where the cost tells nothing, halves keep the tree from becoming a list.
        if (sameCentre || bestCost == 0) {
            best = {0, count / 2};
        }
        KeepOrdersWithinSides(start, count, best);
        return best;
    }

    void KeepOrdersWithinSides(int start, int count, Partition partition) {
        for (int i = 0; i < count; ++i) {
            // Marks are stored by leaf, not by position, so that the other two orders can look
            // them up.
            side[order[partition.axis][start + i]] = i >= partition.countA;
        }
        for (int axis = 0; axis < axisCount; ++axis) {
            if (axis == partition.axis) {
                continue;
            }
            int* const leaves = order[axis].GetPointer(start);
            int countA = 0, countB = 0;
            for (int i = 0; i < count; ++i) {
                const int leaf = leaves[i];
                // Writes the leaf to both places and advances only the count of its own side,
                // which avoids a branch. countA never exceeds i, so only entries already read are
                // overwritten. If 2 and 4 belong to A, the order 5, 2, 7, 4 becomes 2, 4 with 5, 7
                // in passed, and then 2, 4, 5, 7: each side stays sorted.
                leaves[countA] = leaf;
                passed[countB] = leaf;
                countA += !side[leaf];
                countB += side[leaf];
            }
            std::copy_n(passed.Memory, countB, leaves + countA);
        }
    }

    Tree& tree;
    const Buffer<BoundingBox>& bounds;
    BufferPool& pool;
    Buffer<int> order[axisCount];  // leaves along each axis
    Buffer<float> costs;
    Buffer<char> side;
    Buffer<int> passed;
};

}  // namespace

void Tree::SweepBuild(BufferPool& pool, const Buffer<BoundingBox>& leafBounds) {
    if (leafBounds.Length() <= 0) {
        throw std::invalid_argument("Length must be positive.");
    }
    if (leafCount != 0) {
        throw std::logic_error("Cannot build a tree that already contains nodes.");
    }
    if (Leaves.Length() < leafBounds.Length()) {
        Resize(pool, leafBounds.Length());
    }
    // AllocateNode counts up from here, so the root becomes node 0, where queries begin.
    nodeCount = 0;
    // Set directly because the builder writes Leaves by box index and does not go through AddLeaf.
    leafCount = leafBounds.Length();
    SweepBuilder(*this, leafBounds, pool).Build();
}

}  // namespace TorvekPhysics::Trees
