/*
 * Walks down a tree with a list of later parts that overlap the present one, until the parts are
 * small enough to compare leaf by leaf. As neighbours come after the part in the tree, a pair is
 * found from one side only. The leaves must have been copied into tree order before Test, because
 * small parts read them from there. Hits collect in pairsA and pairsB and go to the sink when room
 * runs short and at the end of Test.
 */
#include "physics/core/SelfOverlaps.h"

#include <array>
#include <limits>

namespace TorvekPhysics::Trees {

void OrderedLeaves::Copy(const Tree& tree, const TreePart& part) {
    struct Place {
        int nodeIndex, firstLeaf;
    };
    // A part that is a single leaf has no node to open. Copy writes only the part's own range of
    // places, so separate parts can be copied at the same time.
    if (part.child->Index < 0) {
        leaves.Memory[part.firstLeaf] = *part.child;
        return;
    }
    GrowingStack<Place, 256> places;
    places.Push({part.child->Index, part.firstLeaf});
    for (Place place; places.TryPop(place);) {
        const Node& node = tree.Nodes.Memory[place.nodeIndex];
        const int firstLeafOfB = place.firstLeaf + node.A.LeafCount;
        // What is no leaf is written, too, and replaced by the first leaf below it.
        leaves.Memory[place.firstLeaf] = node.A;
        leaves.Memory[firstLeafOfB] = node.B;
        places.Reserve(2);
        places.PushIf(node.B.Index >= 0, {node.B.Index, firstLeafOfB});
        places.PushIf(node.A.Index >= 0, {node.A.Index, place.firstLeaf});
    }
}

void SelfOverlapWalk::Test(const TreePart& part, std::span<const TreePart> neighbours, OverlapSink& sink) {
    Walk(part, neighbours, smallPart,
         [&](const TreePart& small, std::span<const TreePart> near) { TestSmallPart(small, near, sink); });
    // Hands over what is left, so that no pair waits for a later call with another sink.
    Flush(sink);
}

// B's neighbours are the part's own; A has B as well. A is looked into first, while B's list stays below.
void SelfOverlapWalk::Open(const Frame& frame) {
    const Node& node = tree.Nodes.Memory[frame.part.child->Index];
    const TreePart a{&node.A, frame.part.firstLeaf}, b{&node.B, frame.part.firstLeaf + node.A.LeafCount};
    // The lists lie one behind the other: if the frame's list ends at 3 and B gets two neighbours,
    // B has places 3 and 4 and A starts at 5. Walk cuts off A's list when it comes back to B.
    ListNeighbours(node.B, frame);
    const int endOfB = listed.Count();
    ListNeighbours(node.A, frame);
    listed.Reserve(1);
    listed.PushIf(Overlap(BoxLanes::Load(node.A), BoxLanes::Load(node.B)), b);
    frames.Push({b, frame.end, endOfB});
    frames.Push({a, endOfB, listed.Count()});
}

// Lists those of the frame's neighbours that overlap one of its children; large ones are opened, too.
void SelfOverlapWalk::ListNeighbours(const NodeChild& child, const Frame& frame) {
    const BoxLanes box = BoxLanes::Load(child);
    listed.Reserve(2 * (frame.end - frame.start));
    for (int i = frame.start; i < frame.end; ++i) {
        const TreePart part = listed[i];
        if (part.child->LeafCount <= smallPart) {
            listed.PushIf(Overlap(box, BoxLanes::Load(*part.child)), part);
        } else {
            const Node& node = tree.Nodes.Memory[part.child->Index];
            listed.PushIf(Overlap(box, BoxLanes::Load(node.A)), {&node.A, part.firstLeaf});
            listed.PushIf(Overlap(box, BoxLanes::Load(node.B)), {&node.B, part.firstLeaf + node.A.LeafCount});
        }
    }
}

void SelfOverlapWalk::TestSmallPart(const TreePart& part, std::span<const TreePart> neighbours, OverlapSink& sink) {
    const BoxLanes box = BoxLanes::Load(*part.child);
    const int ownCount = part.child->LeafCount;
    // The fourth lane of Min carries the child's index along, from which the leaf is read later.
    std::memcpy(static_cast<void*>(candidates), leaves.Of(part), sizeof(BoxLanes) * static_cast<std::size_t>(ownCount));
    int candidateCount = ownCount, firstUntested = 0;
    for (const TreePart& neighbour : neighbours) {
        const NodeChild* const others = leaves.Of(neighbour);
        for (int i = 0; i < neighbour.child->LeafCount; ++i) {
            if (candidateCount == candidateCapacity) [[unlikely]] {
                TestCandidates(ownCount, firstUntested, candidateCount, sink);
                // The part's own leaves stay in front but are not compared with each other again:
                // with 5 of them, the next round starts at place 5.
                candidateCount = firstUntested = ownCount;
            }
            const BoxLanes other = BoxLanes::Load(others[i]);
            // Written in any case, and overwritten by the next one unless it overlaps.
            candidates[candidateCount] = other;
            candidateCount += Overlap(box, other);
        }
    }
    TestCandidates(ownCount, firstUntested, candidateCount, sink);
}

void SelfOverlapWalk::BundleCandidates(int candidateCount) {
    constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();  // overlaps nothing
    // Fills up the last bundle: 6 candidates make two bundles, the second with two empty places.
    std::fill_n(candidates + candidateCount, 3, BoxLanes{Splat(notANumber), Splat(notANumber)});
    for (int i = 0; i < candidateCount; i += 4) {
        const BoxLanes* const boxes = candidates + i;
        float4 minX = boxes[0].Min, minY = boxes[1].Min, minZ = boxes[2].Min, index = boxes[3].Min;
        float4 maxX = boxes[0].Max, maxY = boxes[1].Max, maxZ = boxes[2].Max, unused = boxes[3].Max;
        Transpose(minX, minY, minZ, index);
        Transpose(maxX, maxY, maxZ, unused);
        // A leaf's index is the complement of its number: -1 stands for leaf 0.
        bundles[i / 4] = {minX, minY, minZ, ~AsInt(index), maxX, maxY, maxZ};
    }
}

// Compares each of the part's own leaves with all untested candidates after it.
void SelfOverlapWalk::TestCandidates(int ownCount, int firstUntested, int candidateCount, OverlapSink& sink) {
    static constexpr std::array<std::int8_t, 16> bitCounts{0, 1, 1, 2, 1, 2, 2, 3, 1, 2, 2, 3, 2, 3, 3, 4};

    BundleCandidates(candidateCount);
    const int bundleCount = (candidateCount + 3) / 4;
    for (int i = 0; i < ownCount; ++i) {
        // One leaf adds fewer pairs than there are candidates, so a single check covers the whole
        // inner loop.
        if (pairCount + candidateCount > pairCapacity) {
            Flush(sink);
        }
        const BoxLanes own = candidates[i];
        const float4 minX = Splat(own.Min[0]), minY = Splat(own.Min[1]), minZ = Splat(own.Min[2]);
        const float4 maxX = Splat(own.Max[0]), maxY = Splat(own.Max[1]), maxZ = Splat(own.Max[2]);
        const int4 leaf = Splat(Tree::Encode(AsInt(own.Min)[3]));
        const int first = std::max(i + 1, firstUntested);
        // Masks out the lanes before `first` in its bundle: 5 gives 14, which leaves lanes 1 to 3
        // of bundle 1.
        int after = 15 << (first & 3) & 15;
        int count = pairCount;
        for (int j = first / 4; j < bundleCount; ++j) {
            const Bundle& other = bundles[j];
            const int overlaps = after & MaskBits((maxX >= other.minX) & (other.maxX >= minX) & (maxY >= other.minY) &
                                                  (other.maxY >= minY) & (maxZ >= other.minZ) & (other.maxZ >= minZ));
            // Four places are written whatever the number of hits, but count moves on by the hits
            // alone: with mask 10, the leaves of lanes 1 and 3 come to the front and count grows
            // by 2. The spare places at the end of the arrays take the surplus.
            const int4 others = MoveToFront(other.leaf, overlaps);
            std::memcpy(pairsA + count, &leaf, sizeof leaf);
            std::memcpy(pairsB + count, &others, sizeof others);
            count += bitCounts[static_cast<std::size_t>(overlaps)];
            after = 15;
        }
        pairCount = count;
    }
}

void SelfOverlapWalk::Flush(OverlapSink& sink) {
    if (pairCount > 0) {
        sink.Handle(pairsA, pairsB, pairCount);
        pairCount = 0;
    }
}

}  // namespace TorvekPhysics::Trees
