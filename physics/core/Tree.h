// A binary tree of boxes over the leaves 0 to LeafCount() - 1. It finds the leaves that a ray, a moving box, a box or
// another tree's leaves reach. Its owner keeps what the leaves stand for in an array of its own.
#pragma once

#include <concepts>

#include "physics/core/BoundingBox.h"
#include "physics/core/GrowingStack.h"
#include "physics/core/TreeRay.h"
#include "physics/math/BufferPool.h"

namespace TorvekPhysics::Trees {

using TorvekUtilities::BoxLanes;
using TorvekUtilities::Memory::Buffer;
using TorvekUtilities::Memory::BufferPool;

// One of a node's two children, and the box around everything below it.
struct alignas(32) NodeChild {
    float3 Min{};
    std::int32_t Index = 0;  // a node, or a leaf as Tree::Encode(leafIndex), which is negative
    float3 Max{};
    std::int32_t LeafCount = 0;

    void SetBounds(const BoxLanes& box);
};

// A cache line: one fetch serves the tests of both children.
struct alignas(64) Node {
    NodeChild A, B;

    NodeChild& Child(int index) { return index == 0 ? A : B; }
    const NodeChild& Child(int index) const { return index == 0 ? A : B; }
};

static_assert(sizeof(Node) == 64);

struct Metanode {
    std::int32_t Parent = -1;
    std::int32_t IndexInParent = -1;  // 0 for A, 1 for B
    std::int32_t RefineFlag = 0;      // 1 while the node waits to be refined or a thread has claimed it
};

// Where a leaf lives.
class Leaf {
public:
    Leaf() = default;
    Leaf(int nodeIndex, int childIndex)
        : packed((static_cast<std::uint32_t>(nodeIndex) & 0x7FFFFFFF) | static_cast<std::uint32_t>(childIndex) << 31) {}

    int NodeIndex() const { return static_cast<int>(packed & 0x7FFFFFFF); }
    int ChildIndex() const { return static_cast<int>(packed >> 31); }

private:
    std::uint32_t packed = 0;
};

// Called for each leaf whose box the ray reaches; lowering maximumT shortens the ray for what is still to come. A leaf
// that the ray had reached before it was shortened may still be called.
template <class T>
concept IRayLeafTester = requires(T& tester, int leafIndex, const RayData& ray, float& maximumT) {
    tester.TestLeaf(leafIndex, ray, maximumT);
};
template <class T>
concept ISweepLeafTester =
    requires(T& tester, int leafIndex, float& maximumT) { tester.TestLeaf(leafIndex, maximumT); };
// Returns false to end the query.
template <class T>
concept IBreakableForEach = requires(T& enumerator, int leafIndex) {
    { enumerator.LoopBody(leafIndex) } -> std::convertible_to<bool>;
};
template <class T>
concept IOverlapHandler =
    requires(T& handler, int leafIndexA, int leafIndexB) { handler.Handle(leafIndexA, leafIndexB); };

// The nodes that a query has still to visit.
using TraversalStack = GrowingStack<int, 256>;

struct Tree {
    static constexpr int MaximumBinCount = 64;

    Buffer<Node> Nodes;  // node 0 is the root
    Buffer<Metanode> Metanodes;
    std::int32_t nodeCount = 0;
    Buffer<Leaf> Leaves;
    std::int32_t leafCount = 0;

    Tree() = default;
    Tree(BufferPool& pool, int initialLeafCapacity);
    void Resize(BufferPool& pool, int targetLeafSlotCount);
    void Clear();  // keeps the memory
    void Dispose(BufferPool& pool);

    int NodeCount() const { return nodeCount; }
    int LeafCount() const { return leafCount; }
    // The same memory with the same nodes.
    bool operator==(const Tree& other) const {
        return Nodes.Memory == other.Nodes.Memory && nodeCount == other.nodeCount;
    }

    // A leaf's index in a node's child, or a leaf's index back from there.
    static constexpr int Encode(int index) { return ~index; }

    // The record with a leaf's box. Boxes written there count for the next refit.
    NodeChild& LeafSlot(int leafIndex) const {
        const Leaf leaf = Leaves[leafIndex];
        return Nodes.Memory[leaf.NodeIndex()].Child(leaf.ChildIndex());
    }

    // All leaves as if they were below one child.
    NodeChild WholeTree() const;

    // Returns the leaf's index: the number of leaves before.
    int Add(const BoundingBox& bounds, BufferPool& pool);
    // Returns the former index of the leaf that has taken the place of the removed one, or -1 if none has.
    int RemoveAt(int leafIndex);

    // Builds the whole tree at once; leaf i gets box i.
    void SweepBuild(BufferPool& pool, const Buffer<BoundingBox>& leafBounds);

    // Fits the boxes to their leaves again and improves a part of the tree, a different one for each frame.
    void RefitAndRefine(BufferPool& pool, int frameIndex, float refineAggressivenessScale = 1,
                        float cacheOptimizeAggressivenessScale = 1);

    template <IRayLeafTester Tester>
    void RayCast(float3 origin, float3 direction, float& maximumT, Tester& leafTester, int id = 0) const;
    template <IRayLeafTester Tester>
    void RayCast(TreeRay& treeRay, const RayData& rayData, Tester& leafTester) const;
    // Below one node, or at one encoded leaf.
    template <IRayLeafTester Tester>
    void RayCast(int nodeIndex, TreeRay& treeRay, const RayData& rayData, TraversalStack& stack,
                 Tester& leafTester) const;

    // The leaves that a box reaches on its way along the direction.
    template <ISweepLeafTester Tester>
    void Sweep(float3 min, float3 max, float3 direction, float maximumT, Tester& sweepTester) const;

    // The leaves that a box overlaps.
    template <IBreakableForEach Enumerator>
    void GetOverlaps(const BoundingBox& box, Enumerator& enumerator) const;
    template <IBreakableForEach Enumerator>
    void GetOverlaps(float3 min, float3 max, Enumerator& enumerator) const {
        GetOverlaps(BoundingBox(min, max), enumerator);
    }

    // Every pair of overlapping leaves, once. The pool is for the time of the call.
    template <IOverlapHandler Handler>
    void GetSelfOverlaps(BufferPool& pool, Handler& handler) const;
    // Every overlapping pair of a leaf of this tree and one of the other, in this order.
    template <IOverlapHandler Handler>
    void GetOverlaps(const Tree& treeB, Handler& handler) const;

    int AllocateNode() { return nodeCount++; }
    int AddLeaf(int nodeIndex, int childIndex) {
        Leaves[leafCount] = Leaf(nodeIndex, childIndex);
        return leafCount++;
    }
    // Tells whatever the child refers to where it now lives.
    void Relink(int nodeIndex, int childIndex, int reference) {
        if (reference < 0) {
            Leaves[Encode(reference)] = Leaf(nodeIndex, childIndex);
        } else {
            Metanodes[reference].Parent = nodeIndex;
            Metanodes[reference].IndexInParent = childIndex;
        }
    }

private:
    void InitializeRoot();
    void RemoveNodeAt(int nodeIndex);
    void RefitForNodeRemoval(int nodeIndex);

    template <bool Swept, class TestLeaf>
    void Traverse(int reference, const TreeRay& treeRay, float4 expansion, TraversalStack& stack,
                  TestLeaf testLeaf) const;
    template <bool Swept, class TestLeaf>
    void Traverse(const TreeRay& treeRay, float4 expansion, TestLeaf testLeaf) const;
};

}  // namespace TorvekPhysics::Trees

#include "physics/core/SelfOverlaps.h"
#include "physics/core/TreeOverlaps.h"
#include "physics/core/TreeQueries.h"
