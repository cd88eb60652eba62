// The boxes of everything that collides, in two trees: awake bodies in the active one, statics and sleeping bodies in
// the static one. A leaf's index leads to its collidable, and a collidable keeps the index of its leaf.
#pragma once

#include <climits>

#include "physics/collision/CollidableReference.h"
#include "physics/core/Tree.h"
#include "physics/core/TreeRefinement.h"

namespace TorvekPhysics {

using TorvekUtilities::Memory::Buffer;
using TorvekUtilities::Memory::BufferPool;

class IThreadDispatcher;

// Called for each collidable whose box the ray reaches; lowering maximumT shortens the ray for what is still to come.
template <class T>
concept IBroadPhaseRayTester = requires(T& tester, CollidableReference collidable, const RayData& ray,
                                        float& maximumT) { tester.RayTest(collidable, ray, maximumT); };

class BroadPhase {
public:
    BufferPool& Pool;
    Trees::Tree ActiveTree, StaticTree;
    Buffer<CollidableReference> activeLeaves, staticLeaves;  // by leaf index

    BroadPhase(BufferPool& pool, int initialActiveLeafCapacity, int initialStaticLeafCapacity);
    BroadPhase(const BroadPhase&) = delete;
    BroadPhase& operator=(const BroadPhase&) = delete;

    // Returns the index of the new leaf, which the collidable keeps.
    int AddActive(CollidableReference collidable, const BoundingBox& bounds) {
        return Add(collidable, bounds, ActiveTree, activeLeaves);
    }
    int AddStatic(CollidableReference collidable, const BoundingBox& bounds) {
        return Add(collidable, bounds, StaticTree, staticLeaves);
    }
    // True when another leaf took the freed index: the caller tells that collidable.
    bool RemoveActiveAt(int index, CollidableReference& movedLeaf) {
        return RemoveAt(index, ActiveTree, activeLeaves, movedLeaf);
    }
    bool RemoveStaticAt(int index, CollidableReference& movedLeaf) {
        return RemoveAt(index, StaticTree, staticLeaves, movedLeaf);
    }

    // Where a leaf's box stands. What is written there counts from the next update on.
    Trees::NodeChild& GetActiveBounds(int index) const { return ActiveTree.LeafSlot(index); }
    Trees::NodeChild& GetStaticBounds(int index) const { return StaticTree.LeafSlot(index); }

    // Fits the trees to the boxes of this step.
    void Update(IThreadDispatcher* threadDispatcher = nullptr);
    // Lets the next update tend the static tree, which otherwise has its turn every 60 steps.
    void ForceRefine() { forceRefine = true; }

    // The awake bodies first, then the static tree.
    template <IBroadPhaseRayTester Tester>
    void RayCast(float3 origin, float3 direction, float maximumT, Tester& rayTester, int id = 0) const;

    void EnsureCapacity(int activeCapacity, int staticCapacity);
    void Clear();
    void Dispose();

private:
    int Add(CollidableReference collidable, const BoundingBox& bounds, Trees::Tree& tree,
            Buffer<CollidableReference>& leaves);
    static bool RemoveAt(int index, Trees::Tree& tree, Buffer<CollidableReference>& leaves,
                         CollidableReference& movedLeaf);
    void EnsureCapacity(Trees::Tree& tree, Buffer<CollidableReference>& leaves, int capacity);

    static constexpr int refineFrame = 60;

    Trees::RefitAndRefineMultithreadedContext refineContext;
    std::int32_t frameIndex = 0;
    bool forceRefine = false;
};

template <IBroadPhaseRayTester Tester>
void BroadPhase::RayCast(float3 origin, float3 direction, float maximumT, Tester& rayTester, int id) const {
    struct RayLeafTester {
        Tester& RayTester;
        const Buffer<CollidableReference>& Leaves;

        void TestLeaf(int leafIndex, const RayData& rayData, float& maximumT) {
            RayTester.RayTest(Leaves[leafIndex], rayData, maximumT);
        }
    };
    RayData rayData;
    Trees::TreeRay treeRay = Trees::TreeRay::CreateFrom(origin, direction, maximumT, id, rayData);
    RayLeafTester activeTester{rayTester, activeLeaves}, staticTester{rayTester, staticLeaves};
    ActiveTree.RayCast(treeRay, rayData, activeTester);
    StaticTree.RayCast(treeRay, rayData, staticTester);
}

}  // namespace TorvekPhysics
