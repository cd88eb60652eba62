// Casts many rays through a tree at once: a node is fetched once for all the rays that reach it, and four rays are
// tested at a time.
#pragma once

#include "physics/core/Tree.h"

namespace TorvekPhysics::Trees {

// The rays of a batch that reach one leaf.
struct RaySource {
    TreeRay* treeRays;
    const RayData* rays;
    const std::uint16_t* rayPointers;
    int rayCount;

    int RayCount() const { return rayCount; }
    const RayData& GetRay(int index) const { return rays[rayPointers[index]]; }
    // Lowering it shortens the ray for what is still to come, in this tree and the next.
    float& MaximumT(int index) const { return treeRays[rayPointers[index]].MaximumT; }
};

// Three rays or more come together, one or two by themselves.
template <class T>
concept IBatchedRayLeafTester =
    IRayLeafTester<T> && requires(T& tester, int leafIndex, const RaySource& rays) { tester.RayTest(leafIndex, rays); };

// One thread's rays, up to 65535 at a time. Fill it with Add, cast with TestRays and start anew with ResetRays.
class RayBatcher {
public:
    RayBatcher(BufferPool& pool, int rayCapacity, int treeDepthForPreallocation);
    ~RayBatcher();
    RayBatcher(const RayBatcher&) = delete;
    RayBatcher& operator=(const RayBatcher&) = delete;

    int RayCount() const { return batchRayCount; }
    // Returns true when the batch is full.
    bool Add(float3 origin, float3 direction, float maximumT, int id) {
        batchRays[batchRayCount] =
            TreeRay::CreateFrom(origin, direction, maximumT, id, batchOriginalRays[batchRayCount]);
        return ++batchRayCount == rayCapacity;
    }
    void ResetRays() { batchRayCount = 0; }

    template <IBatchedRayLeafTester Tester>
    void TestRays(const Tree& tree, Tester& leafTester);

private:
    // The first three hold rays on their way down, in the order in which these go on: those that enter A before B,
    // those that enter B, those that enter A after B. Each ray thus meets the nearer child first.
    enum RayStackName : std::uint16_t { AFirst, ToB, ALast, WholeBatch, RayStackCount };

    struct RayStack {
        Buffer<std::uint16_t> rays;
        int count = 0;

        void PushIf(int condition, std::uint16_t ray) {
            rays.Memory[count] = ray;
            count += condition;
        }
    };
    // Rays that still have a node or leaf to visit: the last so many on their stack.
    struct StackEntry {
        std::int32_t NodeIndex;
        std::uint16_t RayCount;
        RayStackName RayStack;
    };

    // Sends the rays that lie just above a stack's end on to the node's children, over themselves if need be.
    void TestNode(const Node& node, RayStackName source, int rayCount, bool hasB);
    void EnsureRoomForRays(int rayCount);

    BufferPool& pool;
    const int rayCapacity;
    int batchRayCount = 0;
    Buffer<TreeRay> batchRays;
    Buffer<RayData> batchOriginalRays;
    RayStack rayStacks[RayStackCount];
    GrowingStack<StackEntry, 256> entries;
    TraversalStack fallbackStack;
};

template <IBatchedRayLeafTester Tester>
void RayBatcher::TestRays(const Tree& tree, Tester& leafTester) {
    if (tree.LeafCount() == 0 || batchRayCount == 0) {
        return;
    }
    TestNode(tree.Nodes[0], WholeBatch, batchRayCount, tree.LeafCount() >= 2);
    for (StackEntry entry; entries.TryPop(entry);) {
        RayStack& stack = rayStacks[entry.RayStack];
        stack.count -= entry.RayCount;
        const std::uint16_t* const rays = stack.rays.GetPointer(stack.count);
        if (entry.RayCount <= 2) {
            for (int i = 0; i < entry.RayCount; ++i) {
                tree.RayCast(entry.NodeIndex, batchRays[rays[i]], batchOriginalRays[rays[i]], fallbackStack,
                             leafTester);
            }
        } else if (entry.NodeIndex < 0) {
            leafTester.RayTest(Tree::Encode(entry.NodeIndex),
                               RaySource{batchRays.Memory, batchOriginalRays.Memory, rays, entry.RayCount});
        } else {
            TestNode(tree.Nodes[entry.NodeIndex], entry.RayStack, entry.RayCount, true);
        }
    }
}

}  // namespace TorvekPhysics::Trees
