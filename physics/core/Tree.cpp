/*
 * Keeps boxes in a binary tree whose root is always node 0. A child with a negative Index is an
 * encoded leaf, any other a node; Leaves and Metanodes hold the way back up. Add walks down from
 * the root, growing boxes as it goes, and splits the leaf it ends at. RemoveAt puts the sibling in
 * the place of their common node and shrinks the boxes above. Both arrays stay dense, because the
 * last entry fills each hole, so indices may change with a removal.
 */
#include "physics/core/Tree.h"

#include <stdexcept>

namespace TorvekPhysics::Trees {

using TorvekUtilities::ComputeBoundsMetric;
using TorvekUtilities::ComputeBoundsMetrics;
using TorvekUtilities::Merge;
using TorvekUtilities::Memory::SpanHelper::GetPowerOf2;

Tree::Tree(BufferPool& pool, int initialLeafCapacity) {
    if (initialLeafCapacity < 1) {
        throw std::invalid_argument("Initial leaf capacity must be positive.");
    }
    Resize(pool, initialLeafCapacity);
}

void Tree::Resize(BufferPool& pool, int targetLeafSlotCount) {
    const bool isNew = !Leaves.Allocated();
    pool.ResizeToAtLeast(Leaves, std::max(leafCount, targetLeafSlotCount), leafCount);
    // Two or more leaves need one node fewer than there are leaves: 64 leaves take 63 nodes.
    const int nodesForLeaves = std::max(nodeCount, Leaves.Length() - 1);
    pool.ResizeToAtLeast(Nodes, nodesForLeaves, nodeCount);
    pool.ResizeToAtLeast(Metanodes, nodesForLeaves, nodeCount);
    Metanodes.Clear(nodeCount, Metanodes.Length() - nodeCount);
    if (isNew) {
        // After the clearing above, which would otherwise wipe the root's entry. The root is known
        // by its negative Parent.
        InitializeRoot();
    }
}

void Tree::InitializeRoot() {
    nodeCount = 1;
    Metanodes[0] = {};
}

void Tree::Clear() {
    leafCount = 0;
    InitializeRoot();
}

void Tree::Dispose(BufferPool& pool) {
    pool.Return(Nodes);
    pool.Return(Metanodes);
    pool.Return(Leaves);
}

NodeChild Tree::WholeTree() const {
    if (leafCount == 1) {
        // A lone leaf sits in A, and B may hold leftovers that must not be merged in.
        return Nodes[0].A;
    }
    NodeChild whole;
    if (leafCount > 1) {
        whole.SetBounds(Merge(BoxLanes::Load(Nodes[0].A), BoxLanes::Load(Nodes[0].B)));
    }
    whole.LeafCount = leafCount;
    return whole;
}

namespace {

// Whether a new leaf costs no more below child A than below B. It costs by how much it makes the boxes on its way grow.
// Below a child with more than a leaf the way goes on, about as often as the leaves can be halved.
bool PrefersA(const Node& node, const BoxLanes& mergedA, const BoxLanes& mergedB, float newLeafCost) {
    const float4 costs = ComputeBoundsMetrics(BoxLanes::Load(node.A), BoxLanes::Load(node.B), mergedA, mergedB);
    const auto costBelow = [newLeafCost](const NodeChild& child, float cost, float mergedCost) {
        const float growth = mergedCost - cost;
        const int levels = GetPowerOf2(std::max(1, 2 * child.LeafCount - 1));
        // With a growth of 3, a new leaf cost of 5 and 2 levels, this is 3 + 5 * 2 = 13.
        const float wholeWay = growth + (newLeafCost > growth ? newLeafCost : growth) * static_cast<float>(levels);
        // At a leaf a new node is made, so its whole box counts and not just the growth.
        return child.Index < 0 ? mergedCost : wholeWay;
    };
    return costBelow(node.A, costs[0], costs[2]) <= costBelow(node.B, costs[1], costs[3]);
}

}  // namespace

int Tree::Add(const BoundingBox& bounds, BufferPool& pool) {
    if (Leaves.Length() == leafCount) {
        Resize(pool, leafCount + 1);
    }
    NodeChild leaf;
    leaf.Min = bounds.Min;
    leaf.Max = bounds.Max;
    leaf.Index = Encode(leafCount);
    leaf.LeafCount = 1;
    if (leafCount < 2) {
        // The first leaf goes to A, the second to B, with no new node.
        Nodes[0].Child(leafCount) = leaf;
        return AddLeaf(0, leafCount);
    }

    const BoxLanes box = BoxLanes::Load(bounds);
    const float newLeafCost = ComputeBoundsMetric(box);
    for (int nodeIndex = 0;;) {
        Node& node = Nodes[nodeIndex];
        const BoxLanes mergedA = Merge(box, BoxLanes::Load(node.A)), mergedB = Merge(box, BoxLanes::Load(node.B));
        const bool picksA = PrefersA(node, mergedA, mergedB, newLeafCost);
        NodeChild& child = picksA ? node.A : node.B;
        if (child.Index < 0) {
            const int newNode = AllocateNode();
            Metanodes[newNode] = {nodeIndex, picksA ? 0 : 1, 0};
            // Copies the old leaf before child is turned into the link to the new node.
            Nodes[newNode] = {child, leaf};
            Relink(newNode, 0, child.Index);
            child.Index = newNode;
            child.LeafCount = 2;
            child.SetBounds(picksA ? mergedA : mergedB);
            return AddLeaf(newNode, 1);
        }
        // The new leaf is sure to end up below this child, so box and count can grow on the way
        // down and no pass back up is needed.
        child.SetBounds(picksA ? mergedA : mergedB);
        ++child.LeafCount;
        nodeIndex = child.Index;
    }
}

// Returns the old index of the leaf that now has leafIndex, or -1 if none moved. Of 5 leaves,
// removing 1 moves leaf 4 there and returns 4; removing 4 returns -1.
int Tree::RemoveAt(int leafIndex) {
    if (leafIndex < 0 || leafIndex >= leafCount) {
        throw std::out_of_range("Leaf index must be a valid index in the tree's leaf array.");
    }
    const Leaf removed = Leaves[leafIndex];
    --leafCount;
    const bool movesLast = leafIndex < leafCount;
    if (movesLast) {
        // Must come before the sibling is copied below: the last leaf may be that sibling, and the
        // copy then carries its new index.
        LeafSlot(leafCount).Index = Encode(leafIndex);
        Leaves[leafIndex] = Leaves[leafCount];
    }

    const int nodeIndex = removed.NodeIndex();
    const NodeChild sibling = Nodes[nodeIndex].Child(1 - removed.ChildIndex());
    const Metanode place = Metanodes[nodeIndex];
    if (place.Parent >= 0) {
        Nodes[place.Parent].Child(place.IndexInParent) = sibling;
        Relink(place.Parent, place.IndexInParent, sibling.Index);
        // Before RemoveNodeAt, which may move the parent itself to another index.
        RefitForNodeRemoval(place.Parent);
        RemoveNodeAt(nodeIndex);
    } else if (leafCount > 0 && sibling.Index < 0) {
        // Keeps the last remaining leaf in A, where WholeTree and Add look for it.
        Nodes[0].A = sibling;
        Relink(0, 0, sibling.Index);
    } else if (leafCount > 0) {
        // The root cannot give way to its child, so the child's contents move up into node 0 and
        // the child's own node is freed.
        const Node newRoot = Nodes[sibling.Index];
        Nodes[0] = newRoot;
        Relink(0, 0, newRoot.A.Index);
        Relink(0, 1, newRoot.B.Index);
        RemoveNodeAt(sibling.Index);
    }
    return movesLast ? leafCount : -1;
}

// Every box from here to the root shrinks to what is left in it.
void Tree::RefitForNodeRemoval(int nodeIndex) {
    for (Metanode place = Metanodes[nodeIndex]; place.Parent >= 0; place = Metanodes[nodeIndex]) {
        const Node& node = Nodes[nodeIndex];
        NodeChild& childInParent = Nodes[place.Parent].Child(place.IndexInParent);
        // The sibling brought its own box along, so the first box to be merged anew is the one
        // above it.
        childInParent.SetBounds(Merge(BoxLanes::Load(node.A), BoxLanes::Load(node.B)));
        --childInParent.LeafCount;
        nodeIndex = place.Parent;
    }
}

// The last node moves into the hole.
void Tree::RemoveNodeAt(int nodeIndex) {
    --nodeCount;
    if (nodeIndex < nodeCount) {
        const Node& moved = Nodes[nodeIndex] = Nodes[nodeCount];
        const Metanode place = Metanodes[nodeIndex] = Metanodes[nodeCount];
        // The parent is found through the Metanode, so links must be right before this is called.
        // The moved node has an index above the hole and is therefore never the root.
        Nodes[place.Parent].Child(place.IndexInParent).Index = nodeIndex;
        Relink(nodeIndex, 0, moved.A.Index);
        Relink(nodeIndex, 1, moved.B.Index);
    }
}

}  // namespace TorvekPhysics::Trees
