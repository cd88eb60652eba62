// How pairs of overlapping leaves are found, by one thread or split into jobs for many.
#pragma once

#include <span>

#include "physics/core/Tree.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics::Trees {

// Walks down two trees, or one against itself, wherever their boxes overlap. Of the pair that the handler gets, the
// first leaf is from tree A; within one tree, a leaf that meets a node comes first.
template <bool SameTree, IOverlapHandler Handler>
class OverlapWalk {
public:
    OverlapWalk(const Tree& treeA, const Tree& treeB, Handler& handler)
        : nodesA(treeA.Nodes.Memory), nodesB(treeB.Nodes.Memory), handler(handler) {}

    // Every pair of leaves below one node: first within its children, then between them.
    void TestInside(int nodeIndex) {
        GrowingStack<int, 256> nodes;  // a node whose children are done comes back as its complement
        nodes.Push(nodeIndex);
        while (nodes.TryPop(nodeIndex)) {
            if (nodeIndex < 0) {
                const Node& node = nodesA[~nodeIndex];
                if (Overlap(BoxLanes::Load(node.A), BoxLanes::Load(node.B))) {
                    TestPair(node.A, node.B);
                }
                continue;
            }
            const Node& node = nodesA[nodeIndex];
            nodes.Push(~nodeIndex);
            if (node.B.Index >= 0) {
                nodes.Push(node.B.Index);
            }
            if (node.A.Index >= 0) {
                nodes.Push(node.A.Index);
            }
        }
    }

    // Every pair of leaves below two overlapping children.
    void TestPair(const NodeChild& a, const NodeChild& b) {
        pairs.Push({&a, &b});
        TestPending();
    }

    void TestNodes(const Node& a, const Node& b) {
        PushOverlaps(a, b);
        TestPending();
    }
    void TestLeafAgainstNode(const NodeChild& leafOfA, const Node& b) {
        PushOverlaps(leafOfA, b);
        TestPending();
    }
    void TestNodeAgainstLeaf(const Node& a, const NodeChild& leafOfB) {
        PushOverlaps(a, leafOfB);
        TestPending();
    }

private:
    struct Pair {
        const NodeChild* a;
        const NodeChild* b;
    };

    void TestPending() {
        Pair pair;
        while (pairs.TryPop(pair)) {
            const auto [a, b] = pair;
            if (a->Index >= 0 && b->Index >= 0) {
                PushOverlaps(nodesA[a->Index], nodesB[b->Index]);
            } else if (b->Index >= 0) {
                PushOverlaps(*a, nodesB[b->Index]);
            } else if (a->Index < 0) {
                handler.Handle(Tree::Encode(a->Index), Tree::Encode(b->Index));
            } else if constexpr (SameTree) {
                PushOverlaps(*b, nodesA[a->Index]);
            } else {
                PushOverlaps(nodesA[a->Index], *b);
            }
        }
    }

    // The last pushed is looked into first: A before B.
    void PushOverlaps(const Node& a, const Node& b) {
        const BoxLanes aA = BoxLanes::Load(a.A), aB = BoxLanes::Load(a.B);
        const BoxLanes bA = BoxLanes::Load(b.A), bB = BoxLanes::Load(b.B);
        pairs.Reserve(4);
        pairs.PushIf(Overlap(aB, bB), {&a.B, &b.B});
        pairs.PushIf(Overlap(aB, bA), {&a.B, &b.A});
        pairs.PushIf(Overlap(aA, bB), {&a.A, &b.B});
        pairs.PushIf(Overlap(aA, bA), {&a.A, &b.A});
    }
    void PushOverlaps(const NodeChild& leaf, const Node& node) {
        const BoxLanes box = BoxLanes::Load(leaf);
        pairs.Reserve(2);
        pairs.PushIf(Overlap(box, BoxLanes::Load(node.B)), {&leaf, &node.B});
        pairs.PushIf(Overlap(box, BoxLanes::Load(node.A)), {&leaf, &node.A});
    }
    void PushOverlaps(const Node& node, const NodeChild& leaf) {
        const BoxLanes box = BoxLanes::Load(leaf);
        pairs.Reserve(2);
        pairs.PushIf(Overlap(BoxLanes::Load(node.B), box), {&node.B, &leaf});
        pairs.PushIf(Overlap(BoxLanes::Load(node.A), box), {&node.A, &leaf});
    }

    const Node* const nodesA;
    const Node* const nodesB;
    Handler& handler;
    GrowingStack<Pair, 256> pairs;
};

template <IOverlapHandler Handler>
void Tree::GetSelfOverlaps(Handler& handler) const {
    if (leafCount >= 2) {
        OverlapWalk<true, Handler>(*this, *this, handler).TestInside(0);
    }
}

template <IOverlapHandler Handler>
void Tree::GetOverlaps(const Tree& treeB, Handler& handler) const {
    if (leafCount == 0 || treeB.leafCount == 0) {
        return;
    }
    OverlapWalk<false, Handler> walk(*this, treeB, handler);
    const Node& rootA = Nodes[0];
    const Node& rootB = treeB.Nodes[0];
    if (leafCount >= 2 && treeB.leafCount >= 2) {
        walk.TestNodes(rootA, rootB);
    } else if (treeB.leafCount >= 2) {
        walk.TestLeafAgainstNode(rootA.A, rootB);
    } else if (leafCount >= 2) {
        walk.TestNodeAgainstLeaf(rootA, rootB.A);
    } else if (Overlap(BoxLanes::Load(rootA.A), BoxLanes::Load(rootB.A))) {
        handler.Handle(0, 0);
    }
}

}  // namespace TorvekPhysics::Trees
