// The children of a compound or a mesh are tested as pairs of their own. A reduction gathers their manifolds and, once
// all have come, merges them into the one manifold of the pair.
#pragma once

#include "math/Quaternion.h"
#include "physics/collision/ContactManifold.h"
#include "physics/collision/Triangle.h"
#include "physics/core/BoundingBox.h"
#include "physics/math/BufferPool.h"

namespace TorvekPhysics::CollisionDetection {

using TorvekUtilities::Memory::Buffer;
using TorvekUtilities::Memory::BufferPool;

class CollisionCallbacks;

// Set in the first feature id of a manifold against the face of a triangle, not its edge: no neighbour can contradict
// such a normal.
inline constexpr int FaceContactFlag = 1 << 15;

// The offsets lead from each parent to its child; the manifold is measured from child A.
struct NonconvexReductionChild {
    ConvexContactManifold Manifold;
    float3 OffsetA{};
    std::int32_t ChildIndexA = 0;
    float3 OffsetB{};
    std::int32_t ChildIndexB = 0;
};

// Keeps the deepest contact and those that differ most from it and from each other.
struct NonconvexReduction {
    std::int32_t ChildCount = 0;
    std::int32_t CompletedChildCount = 0;
    Buffer<NonconvexReductionChild> Children;

    void Create(int childManifoldCount, BufferPool& pool);
    void OnChildCompleted(int child, const ConvexContactManifold& manifold) {
        Children[child].Manifold = manifold;
        ++CompletedChildCount;
    }
    // For a child that is not tested.
    void OnChildCompletedEmpty(int child) {
        Children[child].Manifold.Count = 0;
        ++CompletedChildCount;
    }
    // Reports the pair and gives the memory back if every child has come.
    bool TryFlush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool);
    void Flush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool);
};

// Where triangles meet, a shape also touches edges that no smooth surface has. Such contacts are removed, or turned to
// the face that they lie on, before the rest is merged.
struct MeshReduction {
    Buffer<Triangle> Triangles;  // one for each child, in the mesh's space
    bool RequiresFlip = false;   // the mesh is the pair's B
    quaternion MeshOrientation{};
    BoundingBox QueryBounds{};  // in the mesh's space; contacts outside belong to triangles that were not asked for
    NonconvexReduction Inner;

    void Create(int childManifoldCount, BufferPool& pool) { Inner.Create(childManifoldCount, pool); }
    void OnChildCompleted(int child, const ConvexContactManifold& manifold) { Inner.OnChildCompleted(child, manifold); }
    void OnChildCompletedEmpty(int child) { Inner.OnChildCompletedEmpty(child); }
    bool TryFlush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool);
};

// A compound or a mesh against a mesh: each child of the other shape has its region of children and its own bounds.
struct CompoundMeshReduction {
    struct Region {
        std::int32_t Start = 0, Count = 0;
    };

    std::int32_t RegionCount = 0;
    Buffer<Region> ChildManifoldRegions;
    Buffer<BoundingBox> QueryBounds;
    Buffer<Triangle> Triangles;
    bool RequiresFlip = false;
    quaternion MeshOrientation{};
    NonconvexReduction Inner;

    void Create(int childManifoldCount, BufferPool& pool) { Inner.Create(childManifoldCount, pool); }
    void OnChildCompleted(int child, const ConvexContactManifold& manifold) { Inner.OnChildCompleted(child, manifold); }
    void OnChildCompletedEmpty(int child) { Inner.OnChildCompletedEmpty(child); }
    bool TryFlush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool);
};

}  // namespace TorvekPhysics::CollisionDetection
