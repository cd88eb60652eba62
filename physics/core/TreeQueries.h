// How Tree's rays, sweeps and box queries walk; included by Tree.h.
#pragma once

#include "physics/core/Tree.h"

namespace TorvekPhysics::Trees {

inline void NodeChild::SetBounds(const BoxLanes& box) {
    constexpr int4 corner{-1, -1, -1, 0};
    BoxLanes own = BoxLanes::Load(*this);
    own.Min = corner ? box.Min : own.Min;
    own.Max = corner ? box.Max : own.Max;
    std::memcpy(static_cast<void*>(this), &own, sizeof own);
}

// When a ray enters a node's children, and which of them it reaches: bit 0 for A, bit 1 for B.
struct NodeHits {
    float tA, tB;
    int reached;
};

// The ray is inside a box between the last entry and the first exit over the axes. Both children share the registers
// for that: first the pairs (x of A, x of B, y of A, y of B), then (z of A, z of B).
template <bool Swept>
NodeHits Intersect(const Node& node, const TreeRay& ray, float4 expansion) {
    const auto lanes = [](float3 v) { return float4{v.x, v.y, v.z, 0}; };
    const float4 originOverDirection = lanes(ray.OriginOverDirection), inverseDirection = lanes(ray.InverseDirection);
    constexpr int4 corner{-1, -1, -1, 0};  // the fourth word is an index, slow to multiply as a tiny float
    const auto distance = [&](float4 plane) {
        return AsFloat(AsInt(plane) & corner) * inverseDirection - originOverDirection;
    };
    BoxLanes a = BoxLanes::Load(node.A), b = BoxLanes::Load(node.B);
    if constexpr (Swept) {
        a = {a.Min - expansion, a.Max + expansion};
        b = {b.Min - expansion, b.Max + expansion};
    }
    const float4 a0 = distance(a.Min), a1 = distance(a.Max), b0 = distance(b.Min), b1 = distance(b.Max);

    const auto combine = [](float4 ofA, float4 ofB, float4 limit, auto pick) {
        const float4 xy = __builtin_shufflevector(ofA, ofB, 0, 4, 1, 5);
        const float4 z = __builtin_shufflevector(ofA, ofB, 2, 6, 2, 6);
        const float4 xz = pick(xy, z);
        return pick(pick(xz, __builtin_shufflevector(xy, xy, 2, 3, 2, 3)), limit);
    };
    const float4 margin = Abs(originOverDirection) * DistanceError;
    const float4 entry =
        combine(LowerElseSecond(a0, a1) - margin, LowerElseSecond(b0, b1) - margin, float4{}, HigherElseSecond<float4>);
    const float4 exit = combine(HigherElseSecond(a0, a1) + margin, HigherElseSecond(b0, b1) + margin,
                                Splat(ray.MaximumT), LowerElseSecond<float4>) *
                        (1 + 4 * DistanceError);
    return {entry[0], entry[1], MaskBits(entry <= exit) & 3};
}

// Nearer children first; of two that are entered at once, B.
template <bool Swept, class TestLeaf>
void Tree::Traverse(int reference, const TreeRay& treeRay, float4 expansion, TraversalStack& stack,
                    TestLeaf testLeaf) const {
    while (true) {
        if (reference < 0) {
            testLeaf(Encode(reference));
        } else {
            const Node& node = Nodes.Memory[reference];
            const NodeHits hits = Intersect<Swept>(node, treeRay, expansion);
            if (hits.reached == 3) {
                const bool nearerA = hits.tA < hits.tB;
                stack.Push(nearerA ? node.B.Index : node.A.Index);
                reference = nearerA ? node.A.Index : node.B.Index;
                continue;
            }
            if (hits.reached != 0) {
                reference = hits.reached == 1 ? node.A.Index : node.B.Index;
                continue;
            }
        }
        if (!stack.TryPop(reference)) {
            return;
        }
    }
}

template <bool Swept, class TestLeaf>
void Tree::Traverse(const TreeRay& treeRay, float4 expansion, TestLeaf testLeaf) const {
    if (leafCount >= 2) {
        TraversalStack stack;
        Traverse<Swept>(0, treeRay, expansion, stack, testLeaf);
    } else if (leafCount == 1 && (Intersect<Swept>(Nodes[0], treeRay, expansion).reached & 1) != 0) {
        testLeaf(0);
    }
}

template <IRayLeafTester Tester>
void Tree::RayCast(int nodeIndex, TreeRay& treeRay, const RayData& rayData, TraversalStack& stack,
                   Tester& leafTester) const {
    Traverse<false>(nodeIndex, treeRay, float4{}, stack,
                    [&](int leafIndex) { leafTester.TestLeaf(leafIndex, rayData, treeRay.MaximumT); });
}

template <IRayLeafTester Tester>
void Tree::RayCast(TreeRay& treeRay, const RayData& rayData, Tester& leafTester) const {
    Traverse<false>(treeRay, float4{},
                    [&](int leafIndex) { leafTester.TestLeaf(leafIndex, rayData, treeRay.MaximumT); });
}

template <IRayLeafTester Tester>
void Tree::RayCast(float3 origin, float3 direction, float& maximumT, Tester& leafTester, int id) const {
    RayData rayData;
    TreeRay treeRay = TreeRay::CreateFrom(origin, direction, maximumT, id, rayData);
    RayCast(treeRay, rayData, leafTester);
    maximumT = treeRay.MaximumT;
}

// A moving box meets a resting one where its centre meets the resting box grown by its half extent.
template <ISweepLeafTester Tester>
void Tree::Sweep(float3 min, float3 max, float3 direction, float maximumT, Tester& sweepTester) const {
    const float3 origin = min * 0.5f + max * 0.5f;
    const float3 expansion = max * 0.5f - min * 0.5f;
    TreeRay treeRay = TreeRay::CreateFrom(origin, direction, maximumT);
    Traverse<true>(treeRay, float4{expansion.x, expansion.y, expansion.z, 0},
                   [&](int leafIndex) { sweepTester.TestLeaf(leafIndex, treeRay.MaximumT); });
}

// Depth first, A before B.
template <IBreakableForEach Enumerator>
void Tree::GetOverlaps(const BoundingBox& box, Enumerator& enumerator) const {
    const BoxLanes query = BoxLanes::Load(box);
    if (leafCount < 2) {
        if (leafCount == 1 && Overlap(query, BoxLanes::Load(Nodes[0].A))) {
            enumerator.LoopBody(0);
        }
        return;
    }
    TraversalStack stack;
    int reference = 0;
    while (true) {
        if (reference < 0) {
            if (!enumerator.LoopBody(Encode(reference))) {
                return;
            }
        } else {
            const Node& node = Nodes.Memory[reference];
            const bool reachesA = Overlap(query, BoxLanes::Load(node.A));
            const bool reachesB = Overlap(query, BoxLanes::Load(node.B));
            if (reachesA || reachesB) {
                if (reachesA && reachesB) {
                    stack.Push(node.B.Index);
                }
                reference = reachesA ? node.A.Index : node.B.Index;
                continue;
            }
        }
        if (!stack.TryPop(reference)) {
            return;
        }
    }
}

}  // namespace TorvekPhysics::Trees
