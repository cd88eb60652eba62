/*
 * Tests the bounding box tree: insertion, removal, building, refinement and the ray, sweep, box
 * and pair queries, alone and with worker threads. TreeTest keeps a plain list of boxes beside the
 * tree, with boxes[i] for leaf i, and its helpers change both together, so query results can be
 * compared with brute force over the list. ExpectSound checks the tree's own links after changes.
 * The collectors record what queries report without removing duplicates, so a pair found twice
 * fails a comparison as much as a missing one.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <random>
#include <set>
#include <stdexcept>

#include "physics/core/RayBatcher.h"
#include "physics/core/TreeRefinement.h"

namespace TorvekPhysics::Trees {
namespace {

BoundingBox UnitBox(float x, float y = 0, float z = 0) {
    return {{x, y, z}, {x + 1, y + 1, z + 1}};
}

using Pairs = std::vector<std::pair<int, int>>;

struct PairCollector {
    Pairs pairs;
    void Handle(int a, int b) { pairs.emplace_back(a, b); }
};

// Serves ray, sweep and box queries alike. A newMaximumT of 0 or more is written back at each
// leaf, like a hit that shortens the ray; the negative default leaves the ray as it is. LoopBody
// returns true to go on.
struct LeafCollector {
    std::vector<int> leaves;
    float newMaximumT = -1;
    void TestLeaf(int leafIndex, const RayData&, float& maximumT) { TestLeaf(leafIndex, maximumT); }
    void TestLeaf(int leafIndex, float& maximumT) {
        leaves.push_back(leafIndex);
        if (newMaximumT >= 0) {
            maximumT = newMaximumT;
        }
    }
    bool LoopBody(int leafIndex) {
        leaves.push_back(leafIndex);
        return true;
    }
};

class TreeTest : public testing::Test {
protected:
    BufferPool pool;
    Tree tree{pool, 1};
    std::vector<BoundingBox> boxes;  // of the tree's leaves

    int Add(const BoundingBox& box) {
        boxes.push_back(box);
        return tree.Add(box, pool);
    }
    int Remove(int leafIndex) {
        // The tree fills the gap with its last leaf, and the list does the same. Of five leaves,
        // Remove(0) returns 4 and the former leaf 4 is then leaf 0; removing the last returns -1,
        // as nothing moves.
        const int moved = tree.RemoveAt(leafIndex);
        boxes[leafIndex] = boxes.back();
        boxes.pop_back();
        return moved;
    }

    void Build(const std::vector<BoundingBox>& newBoxes) {
        boxes = newBoxes;
        // SweepBuild refuses a tree that has leaves, so it is emptied first. The buffer is only a
        // view of the vector's memory and is not returned to the pool.
        tree.Clear();
        tree.SweepBuild(pool, Buffer<BoundingBox>(boxes.data(), static_cast<int>(boxes.size())));
    }
    void Move(int leafIndex, float3 offset) {
        // Changes the leaf's slot alone. The boxes of the nodes above are out of date until a
        // refit, so refit before querying.
        NodeChild& slot = tree.LeafSlot(leafIndex);
        boxes[leafIndex] = {slot.Min + offset, slot.Max + offset};
        slot.Min = boxes[leafIndex].Min;
        slot.Max = boxes[leafIndex].Max;
    }
    // Each pair with the lower leaf first, in order.
    Pairs SelfOverlaps() {
        PairCollector collector;
        tree.GetSelfOverlaps(pool, collector);
        return Sorted(collector.pairs);
    }
    static Pairs Sorted(Pairs pairs) {
        for (auto& [a, b] : pairs) {
            if (a > b) {
                std::swap(a, b);
            }
        }
        std::sort(pairs.begin(), pairs.end());
        return pairs;
    }
    Pairs ExpectedSelfOverlaps() const {
        Pairs pairs;
        for (int a = 0; a < static_cast<int>(boxes.size()); ++a) {
            for (int b = a + 1; b < static_cast<int>(boxes.size()); ++b) {
                // With a below b and both rising, the list comes out in the order that Sorted
                // gives.
                if (Overlap(BoxLanes::Load(boxes[a]), BoxLanes::Load(boxes[b]))) {
                    pairs.emplace_back(a, b);
                }
            }
        }
        return pairs;
    }

    // Links, counts and boxes fit together; exact boxes are the merge of what lies below them.
    void ExpectSound(bool exactBoxes) const {
        // Asserted first because the loops below run by these counts. From two leaves on, n leaves
        // need n - 1 nodes, 4 for 5 leaves; an empty or single-leaf tree still has its root.
        ASSERT_EQ(tree.LeafCount(), static_cast<int>(boxes.size()));
        ASSERT_EQ(tree.NodeCount(), std::max(1, tree.LeafCount() - 1));
        EXPECT_EQ(tree.Metanodes[0].Parent, -1);
        for (int i = 0; i < tree.LeafCount(); ++i) {
            const NodeChild& slot = tree.LeafSlot(i);
            EXPECT_EQ(slot.Index, Tree::Encode(i));
            EXPECT_EQ(slot.LeafCount, 1);
            EXPECT_EQ(slot.Min, boxes[i].Min);
            EXPECT_EQ(slot.Max, boxes[i].Max);
        }
        for (int i = 1; i < tree.NodeCount(); ++i) {
            const Node& node = tree.Nodes[i];
            const Metanode& meta = tree.Metanodes[i];
            EXPECT_EQ(meta.RefineFlag, 0);
            const NodeChild& slot = tree.Nodes[meta.Parent].Child(meta.IndexInParent);
            ASSERT_EQ(slot.Index, i);
            EXPECT_EQ(slot.LeafCount, node.A.LeafCount + node.B.LeafCount);
            const float3 min = Min(node.A.Min, node.B.Min), max = Max(node.A.Max, node.B.Max);
            if (exactBoxes) {
                EXPECT_EQ(slot.Min, min);
                EXPECT_EQ(slot.Max, max);
            } else {
                // The merge being equal to the slot means that the slot reaches at least as far as
                // its children: it may be too big but not too small, or queries would miss leaves.
                EXPECT_EQ(Min(slot.Min, min), slot.Min);
                EXPECT_EQ(Max(slot.Max, max), slot.Max);
            }
        }
    }
};

TEST_F(TreeTest, InsertsWhereBoxesGrowLeast) {
    for (const float x : {0.0f, 10.0f, 2.0f, 12.0f, 5.0f}) {
        Add(UnitBox(x));
    }
    ExpectSound(true);
    const auto children = [&](int node) { return std::pair(tree.Nodes[node].A.Index, tree.Nodes[node].B.Index); };
    // Take the last box, 5 to 6: the near group, 0 to 3, would grow by 3 and the far group, 10 to
    // 13, by 5, so it goes near. There leaf 0 would grow by 5 and leaf 2 by 3, so it pairs with
    // leaf 2 in the new node 3.
    EXPECT_EQ(children(0), std::pair(1, 2));
    EXPECT_EQ(children(1), std::pair(Tree::Encode(0), 3));
    EXPECT_EQ(children(2), std::pair(Tree::Encode(1), Tree::Encode(3)));
    EXPECT_EQ(children(3), std::pair(Tree::Encode(2), Tree::Encode(4)));

    // The last leaf takes the freed index each time: 4 becomes 0, then 3 becomes 1.
    EXPECT_EQ(Remove(0), 4);
    EXPECT_EQ(Remove(1), 3);
    ExpectSound(true);
}

TEST_F(TreeTest, KeepsASingleLeafInTheFirstSlot) {
    Add(UnitBox(0));
    Add(UnitBox(5));
    EXPECT_EQ(Remove(0), 1);
    ExpectSound(true);
    // The survivor must sit in slot A, where a tree of one leaf keeps it.
    EXPECT_EQ(tree.Nodes[0].A.Min.x, 5);
    EXPECT_EQ(Remove(0), -1);
    EXPECT_EQ(tree.NodeCount(), 1);
    EXPECT_THROW(tree.RemoveAt(0), std::out_of_range);
    EXPECT_EQ(Add(UnitBox(1)), 0);
    ExpectSound(true);
    EXPECT_THROW(Tree(pool, 0), std::invalid_argument);
}

TEST_F(TreeTest, StaysSoundOverRandomInsertionsAndRemovals) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> place(0, 30);
    for (int step = 0; step < 4000; ++step) {
        // Insertions have a chance of 3 in 5 for the first 2000 steps and 2 in 5 after, so the
        // tree grows to some 400 leaves and then shrinks again. An empty tree always gets a leaf.
        if (boxes.empty() || random() % 5 < (step < 2000 ? 3u : 2u)) {
            const int added = Add(UnitBox(place(random), place(random), place(random)));
            EXPECT_EQ(added, static_cast<int>(boxes.size()) - 1);
        } else {
            const int leaf = static_cast<int>(random() % boxes.size());
            const int last = static_cast<int>(boxes.size()) - 1;
            EXPECT_EQ(Remove(leaf), leaf == last ? -1 : last);
        }
        if (step % 50 == 0) {
            // Boxes of inner nodes may be larger than needed here, so only containment is asked
            // for.
            ExpectSound(false);
        }
    }
}

TEST_F(TreeTest, VisitsLeavesEnteredAtOnceFromTheLast) {
    Add(UnitBox(0));
    Add(UnitBox(0));
    LeafCollector ray, sweep;
    float maximumT = 10;
    tree.RayCast({-1, 0.5f, 0.5f}, {1, 0, 0}, maximumT, ray);
    // Both boxes are entered at the same distance, so nothing but the tree's own order decides;
    // the test pins that order down.
    EXPECT_EQ(ray.leaves, (std::vector{1, 0}));
    tree.Sweep({-2, 0, 0}, {-1, 1, 1}, {1, 0, 0}, 10, sweep);
    EXPECT_EQ(sweep.leaves, (std::vector{1, 0}));
}

TEST_F(TreeTest, AShortenedRaySkipsWhatLiesBehindIt) {
    for (int i = 0; i < 8; ++i) {
        Add(UnitBox(static_cast<float>(i * 3)));
    }
    LeafCollector all, first;
    float maximumT = 100;
    tree.RayCast({-1, 0.5f, 0.5f}, {1, 0, 0}, maximumT, all);
    EXPECT_EQ(all.leaves, (std::vector{0, 1, 2, 3, 4, 5, 6, 7}));
    // The first box is entered at t = 1, so the hit cuts the ray there, and the next box, at t =
    // 4, is out of reach. The limit below is looser than one leaf and allows for a few tested in
    // spite of that.
    first.newMaximumT = 1;
    tree.RayCast({-1, 0.5f, 0.5f}, {1, 0, 0}, maximumT, first);
    EXPECT_EQ(first.leaves.front(), 0);
    EXPECT_LT(first.leaves.size(), 4u);
    EXPECT_EQ(maximumT, 1);
}

TEST_F(TreeTest, ARayThatOnlyTouchesABoxReachesIt) {
    struct Case {
        const char* what;
        float3 origin, direction;
        float maximumT;
        bool reaches;
    };
    // The unit box starts at x = 0, so a ray from -2 reaches its face at t = 2 exactly and not at
    // 1.99.
    const Case cases[] = {
        {"ends at the face", {-2, 0.5f, 0.5f}, {1, 0, 0}, 2, true},
        {"ends before the face", {-2, 0.5f, 0.5f}, {1, 0, 0}, 1.99f, false},
        {"starts inside", {0.5f, 0.5f, 0.5f}, {0, -1, 0}, 0, true},
        {"points away", {-2, 0.5f, 0.5f}, {-1, 0, 0}, 100, false},
        {"passes beside, along an axis", {-2, 1.5f, 0.5f}, {1, 0, 0}, 100, false},
        {"stands still inside", {0.5f, 0.5f, 0.5f}, {0, 0, 0}, 1, true},
    };
    Add(UnitBox(0));
    // Runs once with a single leaf and once with a second one far off at y = 50 that no case
    // reaches, so the expected counts hold for both. A sweep of a box without size must agree with
    // the ray.
    for (int leaves = 1; leaves <= 2; ++leaves) {
        for (const Case& c : cases) {
            LeafCollector ray, sweep;
            float maximumT = c.maximumT;
            tree.RayCast(c.origin, c.direction, maximumT, ray);
            tree.Sweep(c.origin, c.origin, c.direction, c.maximumT, sweep);
            EXPECT_EQ(ray.leaves.size(), c.reaches ? 1u : 0u) << c.what;
            EXPECT_EQ(sweep.leaves, ray.leaves) << c.what;
        }
        Add(UnitBox(0, 50));
    }
}

// In a row, each new leaf deepens the tree by one.
TEST_F(TreeTest, QueriesReachTheEndOfAVeryDeepTree) {
    constexpr int count = 3000;
    for (int i = 0; i < count; ++i) {
        Add(UnitBox(static_cast<float>(i)));
    }
    LeafCollector ray, sweep, box;
    PairCollector self, other;
    float maximumT = 2 * count;
    tree.RayCast({count + 1, 0.5f, 0.5f}, {-1, 0, 0}, maximumT, ray);
    tree.Sweep({count + 1, 0, 0}, {count + 2, 1, 1}, {-1, 0, 0}, 2 * count, sweep);
    tree.GetOverlaps({{0, 0, 0}, {count, 1, 1}}, box);
    tree.GetSelfOverlaps(pool, self);
    tree.GetOverlaps(tree, other);
    EXPECT_EQ(ray.leaves.size(), static_cast<std::size_t>(count));
    EXPECT_EQ(sweep.leaves.size(), static_cast<std::size_t>(count));
    EXPECT_EQ(box.leaves.size(), static_cast<std::size_t>(count));
    // Neighbours touch, which counts as overlap: 2999 pairs. Against itself as a second tree, each
    // leaf meets itself and each pair comes in both orders, 3000 + 2 * 2999 = 8998.
    EXPECT_EQ(self.pairs.size(), static_cast<std::size_t>(count - 1));
    EXPECT_EQ(other.pairs.size(), static_cast<std::size_t>(3 * count - 2));
}

TEST_F(TreeTest, ABoxQueryEndsWhenToldTo) {
    for (int i = 0; i < 5; ++i) {
        Add(UnitBox(static_cast<float>(i)));
    }
    LeafCollector touching;
    // A box without width at x = 2, which meets leaf 1 (1 to 2) and leaf 2 (2 to 3) just at their
    // faces.
    tree.GetOverlaps({{2, 1, 0}, {2, 2, 1}}, touching);
    std::sort(touching.leaves.begin(), touching.leaves.end());
    EXPECT_EQ(touching.leaves, (std::vector{1, 2}));

    struct {
        int calls = 0;
        // Returns false on the second call, which must stop the query though all five leaves
        // overlap.
        bool LoopBody(int) { return ++calls < 2; }
    } two;
    tree.GetOverlaps({{0, 0, 0}, {9, 9, 9}}, two);
    EXPECT_EQ(two.calls, 2);
}

// All queries against every leaf's own box, for trees of all small sizes.
TEST_F(TreeTest, QueriesAgreeWithBruteForce) {
    std::mt19937 random(3);
    std::uniform_real_distribution<float> place(0, 8), direction(-1, 1);
    Tree other(pool, 1);
    std::vector<BoundingBox> otherBoxes;
    // count is the number of leaves at the start of a round, since one is added at its end; round
    // 0 queries two empty trees.
    for (int count = 0; count < 150; ++count) {
        ASSERT_EQ(SelfOverlaps(), ExpectedSelfOverlaps());

        PairCollector between;
        tree.GetOverlaps(other, between);
        Pairs expected;
        for (int a = 0; a < count; ++a) {
            for (int b = 0; b < static_cast<int>(otherBoxes.size()); ++b) {
                if (Overlap(BoxLanes::Load(boxes[a]), BoxLanes::Load(otherBoxes[b]))) {
                    expected.emplace_back(a, b);
                }
            }
        }
        std::sort(between.pairs.begin(), between.pairs.end());
        ASSERT_EQ(between.pairs, expected);

        const float3 from{place(random), place(random), place(random)};
        const float3 along{direction(random), direction(random), direction(random)};
        LeafCollector ray;
        float maximumT = 5;
        tree.RayCast(from, along, maximumT, ray);
        std::vector<int> expectedLeaves;
        for (int i = 0; i < count; ++i) {
            // The ray is inside the box between the latest entry and the earliest exit over the
            // three axes, cut to t from 0 to 5. A negative direction swaps the two sides, hence
            // Min and Max.
            const float3 toMin = (boxes[i].Min - from) / along, toMax = (boxes[i].Max - from) / along;
            const float3 entry = Min(toMin, toMax), exit = Max(toMin, toMax);
            if (std::max({0.0f, entry.x, entry.y, entry.z}) <= std::min({5.0f, exit.x, exit.y, exit.z})) {
                expectedLeaves.push_back(i);
            }
        }
        std::sort(ray.leaves.begin(), ray.leaves.end());
        ASSERT_EQ(ray.leaves, expectedLeaves);

        Add(UnitBox(place(random), place(random), place(random)));
        if (count % 3 == 0) {
            otherBoxes.push_back(UnitBox(place(random), place(random), place(random)));
            other.Add(otherBoxes.back(), pool);
        }
    }
}

// More neighbours than are compared at a time.
TEST_F(TreeTest, ACrowdMeetsEveryPairOnce) {
    for (int i = 0; i < 1200; ++i) {
        // The last box is shifted by 1199 * 0.0005, less than 0.6, so all 1200 overlap and give
        // 1200 * 1199 / 2 = 719400 pairs.
        Add(UnitBox(0.0005f * static_cast<float>(i)));
    }
    EXPECT_EQ(SelfOverlaps(), ExpectedSelfOverlaps());
}

// Notes (ray, leaf) in the order of the calls, and can shorten rays.
struct BatchCollector {
    Pairs visits;
    int batches = 0;
    float newMaximumT = -1;

    void TestLeaf(int leafIndex, const RayData& ray, float& maximumT) {
        visits.emplace_back(ray.Id, leafIndex);
        maximumT = newMaximumT >= 0 ? newMaximumT : maximumT;
    }
    // Called with a group of rays for one leaf. MaximumT(i) refers to the ray's own limit, so what
    // TestLeaf writes shortens that ray from then on.
    void RayTest(int leafIndex, const RaySource& rays) {
        ++batches;
        for (int i = 0; i < rays.RayCount(); ++i) {
            TestLeaf(leafIndex, rays.GetRay(i), rays.MaximumT(i));
        }
    }
};

TEST_F(TreeTest, ThreeRaysComeAsABatchAndTwoOneByOne) {
    for (int leaves = 1; leaves <= 2; ++leaves) {
        Add(UnitBox(0));
        for (const int rayCount : {2, 3}) {
            RayBatcher batcher(pool, 3, 1);
            for (int i = 0; i < rayCount; ++i) {
                // Add returns true once the batcher is full, here with the third ray.
                EXPECT_EQ(batcher.Add({-1, 0.5f, 0.5f}, {1, 0, 0}, 10, i), i == 2);
            }
            BatchCollector collector;
            batcher.TestRays(tree, collector);
            // Three rays make one group call per leaf; two are tested singly and make none, yet
            // both ways visit each leaf once for each ray.
            EXPECT_EQ(collector.batches, rayCount == 3 ? leaves : 0);
            EXPECT_EQ(static_cast<int>(collector.visits.size()), rayCount * leaves);
            // Of two leaves entered at once a batch meets the first first, unlike a ray by itself.
            EXPECT_EQ(collector.visits.front(), std::pair(0, 0));
        }
    }
}

TEST_F(TreeTest, ARayShortenedInOneTreeStaysShortInTheNext) {
    Add(UnitBox(0));
    Tree farther(pool, 1);
    farther.Add(UnitBox(5), pool);
    RayBatcher batcher(pool, 4, 1);
    for (int i = 0; i < 4; ++i) {
        batcher.Add({-1, 0.5f, 0.5f}, {1, 0, 0}, 10, i);
    }
    BatchCollector collector;
    // The first tree's box is met at t = 1 and cuts each ray there. The other tree's box, at t =
    // 6, was within the original 10 but no longer is, so four visits remain and not eight.
    collector.newMaximumT = 1;
    batcher.TestRays(tree, collector);
    batcher.TestRays(farther, collector);
    EXPECT_EQ(collector.visits.size(), 4u);
}

TEST_F(TreeTest, BatchedRaysReachWhatSingleOnesReach) {
    std::mt19937 random(8);
    std::uniform_real_distribution<float> place(0, 30), direction(-1, 1);
    for (int i = 0; i < 3000; ++i) {
        Add(i < 1000 ? UnitBox(static_cast<float>(i)) : UnitBox(place(random), place(random), place(random)));
    }
    RayBatcher batcher(pool, 1000, 1);  // its stacks have to grow
    BatchCollector batched;
    for (int batch = 0; batch < 2; ++batch) {
        Pairs expected;
        for (int i = 0; i < 999; ++i) {
            const float3 origin{place(random), place(random), place(random)};
            const float3 along{direction(random), direction(random) * 0.1f, direction(random) * 0.1f};
            batcher.Add(origin, along, 20, i);
            LeafCollector single;
            float maximumT = 20;
            tree.RayCast(origin, along, maximumT, single);
            for (const int leaf : single.leaves) {
                expected.emplace_back(i, leaf);
            }
        }
        batched.visits.clear();
        batcher.TestRays(tree, batched);
        batcher.ResetRays();
        std::sort(expected.begin(), expected.end());
        std::sort(batched.visits.begin(), batched.visits.end());
        EXPECT_EQ(batched.visits, expected);
    }
}

TEST_F(TreeTest, WorkersTogetherFindEveryPairOnce) {
    std::mt19937 random(4);
    std::uniform_real_distribution<float> place(0, 20);
    Tree other(pool, 1);
    other.Add({{0, 0, 0}, {20, 2, 20}}, pool);
    Pendra::Physics::GolfThreadDispatcher dispatcher(8);
    MultithreadedSelfTest<PairCollector> selfTest(pool);
    MultithreadedIntertreeTest<PairCollector> intertreeTest(pool);
    for (const int count : {0, 1, 2, 60, 3000}) {
        while (tree.LeafCount() < count) {
            Add(UnitBox(place(random), place(random), place(random)));
            other.Add(UnitBox(place(random), place(random), place(random)), pool);
        }
        std::vector<PairCollector> self(8), between(8);
        selfTest.PrepareJobs(tree, self, 8);
        intertreeTest.PrepareJobs(tree, other, between, 8);
        std::atomic<int> next = 0;
        dispatcher.DispatchWorkers([&](int workerIndex) {
            selfTest.CopyLeaves();
            selfTest.ExecuteJobs(workerIndex);
            // Jobs of the self test are shared out inside ExecuteJobs, while those of the
            // intertree test are drawn from a common counter, so each runs once.
            for (int job; (job = next++) < intertreeTest.JobCount();) {
                intertreeTest.ExecuteJob(job, workerIndex);
            }
        });
        selfTest.CompleteSelfTest();
        intertreeTest.CompleteTest();

        PairCollector allSelf, allBetween, expectedBetween;
        for (int i = 0; i < 8; ++i) {
            allSelf.pairs.insert(allSelf.pairs.end(), self[i].pairs.begin(), self[i].pairs.end());
            allBetween.pairs.insert(allBetween.pairs.end(), between[i].pairs.begin(), between[i].pairs.end());
        }
        tree.GetOverlaps(other, expectedBetween);
        std::sort(allBetween.pairs.begin(), allBetween.pairs.end());
        std::sort(expectedBetween.pairs.begin(), expectedBetween.pairs.end());
        // Which worker finds a pair can vary, so the merged lists are compared sorted.
        EXPECT_EQ(Sorted(allSelf.pairs), ExpectedSelfOverlaps());
        EXPECT_EQ(allBetween.pairs, expectedBetween.pairs);
    }
}

TEST_F(TreeTest, BuildsWhereBothHalvesCostLeast) {
    EXPECT_THROW(tree.SweepBuild(pool, {}), std::invalid_argument);
    Build({UnitBox(4)});
    EXPECT_EQ(tree.NodeCount(), 1);
    ExpectSound(true);
    EXPECT_THROW(tree.SweepBuild(pool, Buffer<BoundingBox>(boxes.data(), 1)), std::logic_error);

    // By x the boxes are 0, 1, 2 and 20, 21. Splitting in the gap gives three leaves in A and two
    // in B, whose box starts at 20; A's subtree takes node 1, the next after the root.
    Build({UnitBox(20), UnitBox(0), UnitBox(21), UnitBox(1), UnitBox(2)});
    ExpectSound(true);
    EXPECT_EQ(tree.Nodes[0].A.LeafCount, 3);
    EXPECT_EQ(tree.Nodes[0].B.Min.x, 20);
    EXPECT_EQ(tree.Nodes[0].A.Index, 1);

    Build({UnitBox(0), UnitBox(1), UnitBox(2)});  // both splits cost the same
    EXPECT_EQ(tree.Nodes[0].A.LeafCount, 2);
}

// Equal boxes, boxes without a surface, boxes that are no numbers: nothing tells one split from another.
TEST_F(TreeTest, BuildsHalvesWhereCostsTellNothing) {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    const auto build = [&](auto boxAt) {
        std::vector<BoundingBox> same(20000);
        for (int i = 0; i < 20000; ++i) {
            same[i] = boxAt(static_cast<float>(i));
        }
        Build(same);
        int depth = 0;
        // Climbs from leaf 0 to the root, node 0. Even halves of 20000 leaves are about 15 levels
        // deep, as 2 to the power of 15 is 32768; cutting off one leaf at a time could come near
        // 20000.
        for (int node = tree.Leaves[0].NodeIndex(); node > 0; node = tree.Metanodes[node].Parent) {
            ++depth;
        }
        EXPECT_LT(depth, 20);
    };
    build([](float) { return UnitBox(3); });
    build([](float i) { return BoundingBox({i, 0, 0}, {i, 0, 0}); });
    build([](float) { return BoundingBox({-infinity, 0, 0}, {infinity, 1, 1}); });
    tree.RefitAndRefine(pool, 0);
    EXPECT_EQ(tree.NodeCount(), 19999);
}

TEST_F(TreeTest, RefinementLeavesOneOrTwoLeavesAlone) {
    Add(UnitBox(0));
    tree.RefitAndRefine(pool, 0);
    Add(UnitBox(3));
    tree.RefitAndRefine(pool, 0);
    ExpectSound(true);
}

TEST_F(TreeTest, RefinementMendsABadTree) {
    for (int i = 0; i < 2000; ++i) {
        Add(UnitBox(static_cast<float>(i)));
    }
    const auto depthOfLast = [&] {
        int depth = 0;
        for (int node = tree.Leaves[1999].NodeIndex(); node > 0; node = tree.Metanodes[node].Parent) {
            ++depth;
        }
        return depth;
    };
    EXPECT_GT(depthOfLast(), 256);
    // A call refines only part of the tree, so mending takes many frames. A balanced tree of 2000
    // leaves would be about 11 deep.
    for (int frame = 0; frame < 200; ++frame) {
        tree.RefitAndRefine(pool, frame);
    }
    ExpectSound(true);
    EXPECT_LT(depthOfLast(), 40);
}

// The parameter is the number of workers, with 0 for the refinement that runs without a context or
// dispatcher.
class RefinementTest : public TreeTest, public testing::WithParamInterface<int> {};

TEST_P(RefinementTest, MovingBoxesMeetTheSamePairsAsByBruteForce) {
    Pendra::Physics::GolfThreadDispatcher dispatcher(std::max(1, GetParam()));
    RefitAndRefineMultithreadedContext context;
    std::mt19937 random(11);
    std::uniform_real_distribution<float> place(0, 20), speed(-0.4f, 0.4f);
    std::vector<float3> velocities;
    for (int i = 0; i < 1200; ++i) {
        Add(UnitBox(place(random), place(random), place(random)));
        velocities.push_back({speed(random), speed(random), speed(random)});
    }
    for (int frame = 0; frame < 100; ++frame) {
        // Leaf indices stay the same under refinement, so velocities[i] goes on belonging to leaf
        // i.
        for (int i = 0; i < tree.LeafCount(); ++i) {
            Move(i, velocities[i]);
        }
        if (GetParam() == 0) {
            tree.RefitAndRefine(pool, frame);
        } else {
            context.RefitAndRefine(tree, pool, dispatcher, frame);
        }
        ExpectSound(true);
        ASSERT_EQ(SelfOverlaps(), ExpectedSelfOverlaps());
    }
}

INSTANTIATE_TEST_SUITE_P(Workers, RefinementTest, testing::Values(0, 1, 8));

// Node indices may differ, since nodes move wherever nobody is at work; the order of the pairs may not.
TEST(RefitAndRefineMultithreadedContext, WorkersDoNotChangeTheOutcome) {
    const auto run = [] {
        Pendra::Physics::GolfThreadDispatcher dispatcher(8);
        BufferPool pool;
        Tree tree(pool, 1);
        RefitAndRefineMultithreadedContext context;
        std::mt19937 random(2);
        for (int i = 0; i < 3000; ++i) {
            const auto place = [&] { return static_cast<float>(random() % 3000) * 0.01f; };
            // x and y are drawn first, as the order of evaluating arguments is left to the
            // compiler.
            const float x = place(), y = place();
            tree.Add(UnitBox(x, y, place()), pool);
        }
        PairCollector collector;
        for (int frame = 0; frame < 30; ++frame) {
            for (int i = 0; i < tree.LeafCount(); ++i) {
                // Written straight into the slots: the boxes above are only right again after the
                // refit below.
                tree.LeafSlot(i).Max.x += 0.001f * static_cast<float>(i % 7);
            }
            context.RefitAndRefine(tree, pool, dispatcher, frame, 1, 1000);  // tends all nodes
            tree.GetSelfOverlaps(pool, collector);
        }
        return collector.pairs;
    };
    // Pairs are compared unsorted over all 30 frames, so their order counts. Both runs use eight
    // workers, whose timing is what may differ.
    EXPECT_EQ(run(), run());
}

}  // namespace
}  // namespace TorvekPhysics::Trees
