/*
 * Collects rays and tests them against the broad phase's two trees in one go. Each leaf that rays
 * reach is turned into a collidable, offered to the handler's filter and then tested by its shape.
 * Only a full batch is cast by itself, so the caller has to flush after adding the last ray or the
 * rest is never tested.
 */
#include "physics/core/SimulationRayBatcher.h"

#include <bit>

namespace TorvekPhysics {

namespace {

// Twice the depth of a balanced tree.
int DepthForPreallocation(const BroadPhase& broadPhase) {
    const int leafCount = std::max(broadPhase.ActiveTree.LeafCount(), broadPhase.StaticTree.LeafCount());
    // 1000 leaves give bit_width(999) = 10 and so 20; none or one gives 0 and so the floor of 8.
    // The inner max keeps an empty tree from turning -1 into a huge unsigned number. The larger
    // tree counts because one batcher walks both.
    return std::max(8, 2 * int(std::bit_width(unsigned(std::max(leafCount, 1) - 1))));
}

// Tests the shapes behind the leaves of one tree.
class LeafTester final : public IShapeRayHitHandler {
public:
    LeafTester(const Simulation& simulation, const Buffer<CollidableReference>& leaves, IRayHitHandler& hitHandler)
        : simulation(simulation), leaves(leaves), hitHandler(hitHandler) {}

    void TestLeaf(int leafIndex, const RayData& ray, float& maximumT) {
        Test(leafIndex, [&](const ShapeBatch& shapes, int shape, const RigidPose& pose) {
            shapes.RayTest(shape, pose, ray, maximumT, *this);
        });
    }
    void RayTest(int leafIndex, const Trees::RaySource& rays) {
        Test(leafIndex, [&](const ShapeBatch& shapes, int shape, const RigidPose& pose) {
            shapes.RayTest(shape, pose, rays, *this);
        });
    }
    void OnRayHit(const RayData& ray, float& maximumT, float t, float3 normal, int childIndex) override {
        hitHandler.OnRayHit(ray, maximumT, t, normal, collidable, childIndex);
    }

private:
    template <class TestShape>
    void Test(int leafIndex, const TestShape& testShape) {
        // Set ahead of the test because OnRayHit, called from within it, reports this collidable.
        collidable = leaves[leafIndex];
        if (!hitHandler.AllowTest(collidable)) return;
        const auto [pose, shape] = simulation.GetPoseAndShape(collidable);
        testShape(simulation.Shapes[shape.Type()], shape.Index(), pose);
    }

    const Simulation& simulation;
    const Buffer<CollidableReference>& leaves;
    IRayHitHandler& hitHandler;
    CollidableReference collidable{};
};

}  // namespace

SimulationRayBatcher::SimulationRayBatcher(BufferPool& pool, const Simulation& simulation, IRayHitHandler& hitHandler,
                                           int batcherRayCapacity)
    : simulation(simulation),
      hitHandler(hitHandler),
      batcher(pool, batcherRayCapacity, DepthForPreallocation(simulation.BroadPhase)) {}

void SimulationRayBatcher::Flush() {
    const BroadPhase& broadPhase = simulation.BroadPhase;
    // A leaf index means something only within its own tree, hence one tester with its own leaves
    // for each.
    LeafTester activeTester(simulation, broadPhase.activeLeaves, hitHandler);
    LeafTester staticTester(simulation, broadPhase.staticLeaves, hitHandler);
    batcher.TestRays(broadPhase.ActiveTree, activeTester);
    batcher.TestRays(broadPhase.StaticTree, staticTester);
    // Both trees need the same rays, so they are dropped only after the second.
    batcher.ResetRays();
}

}  // namespace TorvekPhysics
