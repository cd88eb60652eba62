/*
 * Sends a batch of rays down a tree by sorting their indices onto three stacks, one node at a
 * time. TestNode reads rays from above the end of a source stack, tests them in groups of four
 * against both child boxes and pushes the hits, with an entry for each stack that gained rays.
 * TestRays pops these entries in reverse order, which keeps the rays of a popped entry at the very
 * end of their stack.
 */
#include "physics/core/RayBatcher.h"

#include <limits>
#include <numeric>

namespace TorvekPhysics::Trees {

namespace {

struct CornersWide {
    float4 x, y, z;

    explicit CornersWide(float3 corner) : x(Splat(corner.x)), y(Splat(corner.y)), z(Splat(corner.z)) {}
};

// Four rays by lane.
struct TreeRayWide {
    float4 originX, originY, originZ, maximumT;  // over the direction
    float4 inverseX, inverseY, inverseZ;
    float4 marginX, marginY, marginZ;

    TreeRayWide(const TreeRay* rays, const std::uint16_t* indices) {
        const BoxLanes r0 = BoxLanes::Load(rays[indices[0]]), r1 = BoxLanes::Load(rays[indices[1]]);
        const BoxLanes r2 = BoxLanes::Load(rays[indices[2]]), r3 = BoxLanes::Load(rays[indices[3]]);
        originX = r0.Min, originY = r1.Min, originZ = r2.Min, maximumT = r3.Min;
        // Loaded by ray and turned to lie by axis: originX then holds the x of all four.
        Transpose(originX, originY, originZ, maximumT);
        float4 unused = r3.Max;
        inverseX = r0.Max, inverseY = r1.Max, inverseZ = r2.Max;
        Transpose(inverseX, inverseY, inverseZ, unused);
        marginX = Abs(originX) * DistanceError;
        marginY = Abs(originY) * DistanceError;
        marginZ = Abs(originZ) * DistanceError;
    }

    // Where each ray enters the box, and a mask of the rays that do.
    int4 Intersect(const CornersWide& min, const CornersWide& max, float4& t) const {
        const float4 x0 = min.x * inverseX - originX, x1 = max.x * inverseX - originX;
        const float4 y0 = min.y * inverseY - originY, y1 = max.y * inverseY - originY;
        const float4 z0 = min.z * inverseZ - originZ, z1 = max.z * inverseZ - originZ;
        // A ray that runs against the x axis meets max first, hence the lower and the higher of
        // the two. Origin 1 and direction 2 give 0.5 and 1.5 for a box from 2 to 4. The margins
        // widen this span to allow for rounding.
        const float4 entryX = LowerElseSecond(x0, x1) - marginX, exitX = HigherElseSecond(x0, x1) + marginX;
        const float4 entryY = LowerElseSecond(y0, y1) - marginY, exitY = HigherElseSecond(y0, y1) + marginY;
        const float4 entryZ = LowerElseSecond(z0, z1) - marginZ, exitZ = HigherElseSecond(z0, z1) + marginZ;
        // Zero as the lower bound lets a ray that starts inside the box enter at 0, not behind its
        // origin.
        t = HigherElseSecond(HigherElseSecond(HigherElseSecond(entryX, entryZ), entryY), float4{});
        return t <= LowerElseSecond(LowerElseSecond(LowerElseSecond(exitX, exitZ), exitY), maximumT) *
                        (1 + 4 * DistanceError);
    }
};

}  // namespace

RayBatcher::RayBatcher(BufferPool& pool, int rayCapacity, int treeDepthForPreallocation)
    : pool(pool),
      rayCapacity(rayCapacity),
      batchRays(pool.Take<TreeRay>(rayCapacity)),
      batchOriginalRays(pool.Take<RayData>(rayCapacity)) {
    // Rays are known by 16-bit indices, and the count in a stack entry has 16 bits as well.
    assert(rayCapacity <= std::numeric_limits<std::uint16_t>::max());
    for (const RayStackName name : {AFirst, ToB, ALast}) {
        rayStacks[name].rays = pool.TakeAtLeast<std::uint16_t>(rayCapacity * treeDepthForPreallocation);
    }
    // Nothing is pushed here, so its count stays 0 and the indices 0, 1, 2 and so on serve every
    // batch.
    Buffer<std::uint16_t>& wholeBatch = rayStacks[WholeBatch].rays = pool.Take<std::uint16_t>(rayCapacity);
    std::iota(wholeBatch.begin(), wholeBatch.end(), std::uint16_t{0});
}

RayBatcher::~RayBatcher() {
    pool.Return(batchRays);
    pool.Return(batchOriginalRays);
    for (RayStack& stack : rayStacks) {
        pool.Return(stack.rays);
    }
}

// The rays at hand lie above the end of their stack, and one more place takes what is written but not kept.
void RayBatcher::EnsureRoomForRays(int rayCount) {
    for (const RayStackName name : {AFirst, ToB, ALast}) {
        RayStack& stack = rayStacks[name];
        const int needed = stack.count + rayCount + 1;
        if (stack.rays.Length() < needed) [[unlikely]] {
            // The copy goes past the stack's count, since the rays under test may lie there.
            pool.ResizeToAtLeast(stack.rays, 2 * needed, std::min(stack.rays.Length(), needed));
        }
    }
}

void RayBatcher::TestNode(const Node& node, RayStackName source, int rayCount, bool hasB) {
    // Comes before the pointer to the rays is taken, because growing may move the source stack.
    EnsureRoomForRays(rayCount);
    RayStack &aFirst = rayStacks[AFirst], &toB = rayStacks[ToB], &aLast = rayStacks[ALast];
    const int aFirstBefore = aFirst.count, toBBefore = toB.count, aLastBefore = aLast.count;
    const std::uint16_t* const rays = rayStacks[source].rays.GetPointer(rayStacks[source].count);

    const CornersWide minA(node.A.Min), maxA(node.A.Max), minB(node.B.Min), maxB(node.B.Max);
    for (int start = 0; start < rayCount; start += 4) {
        const int groupCount = std::min(4, rayCount - start);
        std::uint16_t group[4];
        for (int i = 0; i < 4; ++i) {
            // A short group repeats its last ray: of 5 rays, the second group is ray 4 four times,
            // pushed once at most per stack. The copy is needed because the pushes may overwrite
            // these places.
            group[i] = rays[start + std::min(i, groupCount - 1)];
        }
        const TreeRayWide wide(batchRays.Memory, group);
        float4 tA, tB;
        const int hitsA = MaskBits(wide.Intersect(minA, maxA, tA));
        const int hitsB = MaskBits(wide.Intersect(minB, maxB, tB)) & (hasB ? 15 : 0);
        // Equal distances count as A first. A ray that hits both with tA 3 and tB 1 goes to toB
        // and aLast; one that misses B goes to aFirst.
        const int entersBFirst = hitsB & ~MaskBits(tA <= tB);
        for (int i = 0; i < groupCount; ++i) {
            aFirst.PushIf((hitsA & ~entersBFirst) >> i & 1, group[i]);
            toB.PushIf(hitsB >> i & 1, group[i]);
            aLast.PushIf((hitsA & entersBFirst) >> i & 1, group[i]);
        }
    }

    const auto pushEntry = [this](int nodeIndex, RayStackName stack, int before) {
        const int count = rayStacks[stack].count - before;
        entries.PushIf(count > 0, {nodeIndex, static_cast<std::uint16_t>(count), stack});
    };
    entries.Reserve(3);
    // Pushed in reverse, so that AFirst is popped first and ALast last.
    pushEntry(node.A.Index, ALast, aLastBefore);
    pushEntry(node.B.Index, ToB, toBBefore);
    pushEntry(node.A.Index, AFirst, aFirstBefore);
}

}  // namespace TorvekPhysics::Trees
