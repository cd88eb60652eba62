/*
 * Merges the contacts found against the children of a compound or mesh into one manifold for the
 * whole pair and reports it through the callbacks. Nothing happens until the count of completed
 * children reaches the total. Then the mesh variants first drop or re-aim contacts that a
 * neighbouring triangle contradicts, and the shared last step moves what is left to the parent's
 * origin and keeps at most four. That order matters: the mesh step reads offsets still measured
 * from child A, which the last step shifts before it gives the children's memory back.
 */
#include "physics/collision/ContactReductions.h"

#include "physics/collision/CollisionBatcher.h"
#include "physics/math/Matrix3x3.h"

namespace TorvekPhysics::CollisionDetection {

namespace {

using TorvekUtilities::Matrix3x3;

// Takes memory from the stack for small counts, else from the pool.
template <class T, int StackCount>
class ScratchBuffer {
public:
    ScratchBuffer(int count, BufferPool& pool) : pool(pool) {
        if (count > StackCount) pooled = pool.TakeAtLeast<T>(count);
    }
    ~ScratchBuffer() { pool.Return(pooled); }
    // A copy would give the same pooled memory back twice.
    ScratchBuffer(const ScratchBuffer&) = delete;
    ScratchBuffer& operator=(const ScratchBuffer&) = delete;

    // The storage is raw: no element is constructed or destroyed here, so write each one before
    // reading it, and don't keep the pointer beyond this object's life.
    T* Data() { return pooled.Allocated() ? pooled.Memory : reinterpret_cast<T*>(onStack); }

private:
    BufferPool& pool;
    Buffer<T> pooled;
    alignas(T) std::byte onStack[sizeof(T) * StackCount];
};

// Mixes the child indices into the feature id, so that the same feature on two children normally
// gets two ids: id 3 with children 2 and 1 becomes 3 ^ 512 ^ 65536 = 66051. The target must hold
// fewer than four contacts, as Allocate doesn't check.
void AddContact(const NonconvexReductionChild& child, int contactIndex, NonconvexContactManifold& target) {
    const ConvexContact& contact = child.Manifold.Contacts[contactIndex];
    target.Allocate() = {contact.Offset, contact.Depth, child.Manifold.Normal,
                         contact.FeatureId ^ child.ChildIndexA << 8 ^ child.ChildIndexB << 16};
}

struct RemainingCandidate {
    std::int32_t ChildIndex, ContactIndex;
    float Distinctiveness;  // from the contacts chosen so far, the least of all
};

// How lengths, angles and depths are weighed against each other.
struct DistinctivenessScale {
    float DistanceSquaredFloor, InverseDistanceSquaredSpan, DepthScale;
};

// Rates a candidate against one chosen contact. Equal normals give a turn of about -0.00001,
// perpendicular ones 1 and opposite ones 2; distance is about 1 at the spread of the contacts.
float ComputeDistinctiveness(const ConvexContact& candidate, float3 normal, const NonconvexContact& chosen,
                             const DistinctivenessScale& scale) {
    const float distance = (LengthSquared(chosen.Offset - candidate.Offset) - scale.DistanceSquaredFloor) *
                           scale.InverseDistanceSquaredSpan;
    const float turn = (Dot(normal, chosen.Normal) - 0.99999f) * -1.00001f;
    // `turn` has to stay first: without any spread, distance is 0 times infinity, and std::max
    // keeps its first value when a comparison with NaN fails.
    const float score =
        std::max({turn, distance, distance * turn});  // a number even where all contacts meet in one point
    // Depth weighs the score. With a spread of 2 the scale is 200, so a depth of 0.01 triples it,
    // while a gap of 0.005 or more leaves a hundredth.
    return score > 0 ? score * std::max(0.01f, candidate.Depth * scale.DepthScale + 1) : 0;
}

// Greedy: each round takes the candidate whose least difference from the contacts chosen so far is
// greatest. Offsets must already share one origin, and there must be at least one contact, since
// the first is taken unconditionally.
void ChooseMostDistinct(const Buffer<NonconvexReductionChild>& children, NonconvexContactManifold& target,
                        BufferPool& pool) {
    constexpr float largest = 3.4028235e38f;
    constexpr float3 extremityDirection{0.28045467f, 0.55873543f, 0.78048694f};
    const auto forEachContact = [&](const auto& action) {
        for (int i = 0; i < children.Length(); ++i) {
            for (int k = 0; k < children[i].Manifold.Count; ++k) action(i, k, children[i].Manifold.Contacts[k]);
        }
    };

    // The contact furthest back along a slanted unit direction, and the greatest distance from it,
    // measure the spread in two passes instead of comparing all pairs.
    float minimumExtremity = largest;
    float3 extreme{};
    forEachContact([&](int, int, const ConvexContact& contact) {
        const float extremity = Dot(contact.Offset, extremityDirection);
        if (extremity < minimumExtremity) {
            minimumExtremity = extremity;
            extreme = contact.Offset;
        }
    });
    float maximumDistanceSquared = 0;
    forEachContact([&](int, int, const ConvexContact& contact) {
        maximumDistanceSquared = std::max(maximumDistanceSquared, LengthSquared(contact.Offset - extreme));
    });
    const float maximumDistance = std::sqrt(maximumDistanceSquared);

    // The first is the deepest; a little is added towards one side, so that equals don't take turns from step to step.
    ScratchBuffer<RemainingCandidate, 128> storage(children.Length() * 4, pool);
    RemainingCandidate* const candidates = storage.Data();
    int count = 0, best = 0;
    float bestScore = -largest;
    forEachContact([&](int child, int index, const ConvexContact& contact) {
        float score = contact.Depth;
        if (contact.Depth >= 0) {
            // With a spread of 2, a contact 1 further along the direction gains 0.01. A slightly
            // deeper contact can therefore lose to one that lies further along.
            score += maximumDistance * 0.005f * (Dot(contact.Offset, extremityDirection) - minimumExtremity);
        }
        if (score > bestScore) {
            bestScore = score;
            best = count;
        }
        candidates[count++] = {child, index, largest};
    });
    const auto use = [&](int index) {
        AddContact(children[candidates[index].ChildIndex], candidates[index].ContactIndex, target);
        // The last candidate fills the gap, so add the contact before its entry is overwritten,
        // and don't rely on the order of the list.
        candidates[index] = candidates[--count];
    };
    use(best);

    // For a spread of 2 this is about {0.000004, 0.25, 200}, so contacts 1 apart score about 0.25
    // for distance.
    const DistinctivenessScale scale{maximumDistanceSquared * 1.0000001e-6f, 1 / maximumDistanceSquared,
                                     400 / maximumDistance};
    // Comparing with the newest choice is enough, because each candidate keeps its least score
    // against the earlier ones.
    while (count > 0 && target.Count < 4) {
        const NonconvexContact& lastChosen = target.Contacts[target.Count - 1];
        int mostDistinct = -1;
        float highest = -1;
        for (int i = 0; i < count;) {
            RemainingCandidate& candidate = candidates[i];
            const ConvexContactManifold& manifold = children[candidate.ChildIndex].Manifold;
            const float distinctiveness =
                ComputeDistinctiveness(manifold.Contacts[candidate.ContactIndex], manifold.Normal, lastChosen, scale);
            // Written so that NaN is dropped too. The last candidate moves to `i` and is tested
            // next; entries below `i` stay put, so `mostDistinct` remains valid.
            if (!(distinctiveness > 0)) {
                candidate = candidates[--count];
                continue;
            }
            candidate.Distinctiveness = std::min(candidate.Distinctiveness, distinctiveness);
            if (candidate.Distinctiveness > highest) {
                highest = candidate.Distinctiveness;
                mostDistinct = i;
            }
            ++i;
        }
        // Without a winner every candidate has been dropped, and the loop ends on the count.
        if (mostDistinct >= 0) use(mostDistinct);
    }
}

}  // namespace

// Only takes the memory: the offsets and child indices of each child are left for the caller to
// fill in.
void NonconvexReduction::Create(int childManifoldCount, BufferPool& pool) {
    ChildCount = childManifoldCount;
    CompletedChildCount = 0;
    Children = pool.Take<NonconvexReductionChild>(childManifoldCount);
}

bool NonconvexReduction::TryFlush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool) {
    // Completions are counted, not marked, so each child must be reported exactly once.
    if (CompletedChildCount != ChildCount) return false;
    Flush(pairId, callbacks, pool);
    return true;
}

void NonconvexReduction::Flush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool) {
    int contactCount = 0, childrenWithContacts = 0;
    // Needs at least one child. A child with contacts replaces this one below, because an empty
    // manifold has no valid `OffsetB`.
    NonconvexReductionChild* last = &Children[0];
    for (NonconvexReductionChild& child : Children) {
        if (child.Manifold.Count == 0) continue;
        for (int i = 0; i < child.Manifold.Count; ++i) child.Manifold.Contacts[i].Offset += child.OffsetA;
        contactCount += child.Manifold.Count;
        ++childrenWithContacts;
        last = &child;
    }
    // From child-to-child back to parent-to-parent. Along one axis, with A at 0, its child at 1, B
    // at 10 and its child at 8: 7 - (-2) + 1 = 10.
    const float3 offsetB = last->Manifold.OffsetB - last->OffsetB + last->OffsetA;

    // One child's contacts share a normal, so they can stay a convex manifold, with their feature
    // ids unmixed. Without contacts an empty manifold is reported, so that the pair still
    // completes.
    if (childrenWithContacts < 2) {
        ConvexPairResult result{last->Manifold, PairContinuation(pairId)};
        result.Manifold.OffsetB = offsetB;
        callbacks.OnPairsCompleted({&result, 1});
    } else {
        NonconvexContactManifold manifold;
        manifold.OffsetB = offsetB;
        if (contactCount <= 4) {
            for (const NonconvexReductionChild& child : Children) {
                for (int i = 0; i < child.Manifold.Count; ++i) AddContact(child, i, manifold);
            }
        } else {
            ChooseMostDistinct(Children, manifold, pool);
        }
        callbacks.OnPairCompleted(pairId, manifold);
    }
    // Comes last, since `last` and the contacts read above lie in this memory.
    pool.Return(Children);
}

namespace {

// A triangle that produced contacts, as four planes: its face and the three that stand on its edges, whose normals
// point outwards. A triangle without area has normals that are not numbers, and no point lies on it.
struct TestTriangle {
    // Lane 0 is the face; lanes 1 to 3 are the edges AB, BC and CA, each anchored at its first
    // corner.
    Vector3Wide Anchor, Normal;
    float DistanceThreshold;
    std::int32_t ChildIndex;
    bool HoldsShape = false;  // by its face, or through a neighbour that does
    bool Blocked = false;
    bool ForceDeletionOnBlock = true;
    float3 CorrectedNormal{};  // of the face that it was found to lie on

    TestTriangle(const Triangle& triangle, int childIndex) : ChildIndex(childIndex) {
        const auto& [a, b, c] = triangle;
        const float3 ab = b - a, bc = c - b, ca = a - c;
        // Tolerance grows with the triangle and with its distance from the origin, where floats
        // get coarser: edges of length 1 give 0.001, but 0.005 if corner a is 500 away.
        DistanceThreshold =
            0.001f * std::sqrt(std::max({LengthSquared(a) * 1e-4f, LengthSquared(ab), LengthSquared(ca)}));
        // For a = (0,0,0), b = (1,0,0), c = (0,1,0) the face is (0,0,-1) and edge AB gives
        // (0,-1,0), away from c. Swapping a product would turn the planes around.
        const float3 face = Cross(ab, ca);
        const float3 edgeAB = Cross(face, ab), edgeBC = Cross(face, bc), edgeCA = Cross(face, ca);
        Normal = Normalize(Vector3Wide{{face.x, edgeAB.x, edgeBC.x, edgeCA.x},
                                       {face.y, edgeAB.y, edgeBC.y, edgeCA.y},
                                       {face.z, edgeAB.z, edgeBC.z, edgeCA.z}});
        Anchor = Vector3Wide{{a.x, a.x, b.x, c.x}, {a.y, a.y, b.y, c.y}, {a.z, a.z, b.z, c.z}};
    }

    // Whether a contact on this triangle has a normal that the triangle's surface can't give it.
    bool ShouldBlockNormal(float3 contact, float3 contactNormal) const {
        const float4 distance = Dot(Broadcast(contact) - Anchor, Normal);
        // Outside an edge or above the face. Testing for "not all within" also rejects the NaN
        // distances of a triangle without area.
        if (!All(distance <= DistanceThreshold)) return false;

        constexpr int edges = 0b1110;
        const int onEdges = MaskBits(distance >= -0.01f * DistanceThreshold) & edges;
        // Well inside the edges just the face can be touched, so a contact that a neighbour
        // reports here is refused whatever its normal.
        if (onEdges == 0) return true;
        // On an edge the normal may lean inwards, where another edge holds it, but not out over the edge.
        const float4 lean = Dot(Broadcast(contactNormal), Normal);
        // The contact normal points into the mesh, so a positive lean means that the shape stands
        // over this triangle. At a corner, leans of 0.2 and -0.1 don't block, as the second edge
        // allows the normal.
        return (onEdges & MaskBits(lean > 1e-6f)) != 0 && (onEdges & MaskBits(lean <= -0.001f)) == 0;
    }
};

// What turns a manifold into the mesh's own space and back.
struct MeshSpace {
    Matrix3x3 Orientation;
    bool RequiresFlip;

    MeshSpace(quaternion orientation, bool requiresFlip)
        : Orientation(Matrix3x3::CreateFromQuaternion(orientation)), RequiresFlip(requiresFlip) {}

    // Relative to the mesh's origin, so it needs offsets that Flush hasn't shifted yet. If the
    // mesh is B, an offset of 3 with B at 5 becomes -2.
    float3 ContactPosition(const ConvexContactManifold& manifold, int contact) const {
        const float3 offset = manifold.Contacts[contact].Offset;
        return TransformTranspose(RequiresFlip ? offset - manifold.OffsetB : offset, Orientation);
    }
    // Into the mesh, whichever way the pair goes.
    float3 Normal(const ConvexContactManifold& manifold) const {
        return TransformTranspose(RequiresFlip ? -manifold.Normal : manifold.Normal, Orientation);
    }
    // Face normals point out of the mesh, but a manifold's point towards A, hence the negation
    // when the mesh is A.
    float3 WorldNormal(float3 faceNormal) const {
        return Transform(RequiresFlip ? faceNormal : -faceNormal, Orientation);
    }
};

bool IsInside(const BoundingBox& box, float3 p) {
    return p.x >= box.Min.x && p.y >= box.Min.y && p.z >= box.Min.z && p.x <= box.Max.x && p.y <= box.Max.y &&
           p.z <= box.Max.z;
}

int FindDeepestContact(const ConvexContactManifold& manifold) {
    int deepest = 0;
    for (int i = 1; i < manifold.Count; ++i) {
        if (manifold.Contacts[i].Depth > manifold.Contacts[deepest].Depth) deepest = i;
    }
    return deepest;
}

// Where a triangle holds a shape by its face, its neighbours find a contact on the edge between them. That one is no
// deeper, but would lift a ball that rolls over the edge. What lies on a triangle without a contact of its own counts
// with the face beside it.
void DropContactsOnHeldGround(std::span<TestTriangle> tested, NonconvexReductionChild* children,
                              const MeshSpace& space) {
    // Repeats because a triangle dropped in one pass can hold contacts of its own neighbours in
    // the next. Each drop makes one more holder, so it ends.
    for (bool dropped = true; dropped;) {
        dropped = false;
        for (TestTriangle& source : tested) {
            ConvexContactManifold& manifold = children[source.ChildIndex].Manifold;
            if (source.HoldsShape || manifold.Count != 1) continue;
            const float3 contact = space.ContactPosition(manifold, 0), normal = space.Normal(manifold);
            const bool held = std::ranges::any_of(tested, [&](const TestTriangle& other) {
                return other.HoldsShape && other.ShouldBlockNormal(contact, normal);
            });
            if (held) {
                manifold.Count = 0;
                source.HoldsShape = dropped = true;
            }
        }
    }
}

// Triangle `i` belongs to child `i`. Holders must all be known before contacts are dropped, and
// all blocks before any are deleted, or the result would depend on the order of the triangles.
void ReduceManifolds(const Triangle* triangles, NonconvexReductionChild* children, int count, const MeshSpace& space,
                     const BoundingBox& queryBounds, BufferPool& pool) {
    ScratchBuffer<TestTriangle, 32> storage(count, pool);
    TestTriangle* const testTriangles = storage.Data();
    int testCount = 0;
    for (int i = 0; i < count; ++i) {
        // Triangles without contacts are left out, so they can't block others either.
        if (children[i].Manifold.Count > 0) new (testTriangles + testCount++) TestTriangle(triangles[i], i);
    }
    const std::span<TestTriangle> tested(testTriangles, std::size_t(testCount));

    for (TestTriangle& source : tested) {
        ConvexContactManifold& manifold = children[source.ChildIndex].Manifold;
        source.HoldsShape = manifold.Contacts[0].FeatureId & FaceContactFlag;
        if (source.HoldsShape) {
            // The flag must not reach the merged ids, where child index 128 shifted by 8 sets the
            // same bit.
            for (int i = 0; i < manifold.Count; ++i) manifold.Contacts[i].FeatureId &= ~FaceContactFlag;
        }
    }
    DropContactsOnHeldGround(tested, children, space);

    for (TestTriangle& source : tested) {
        if (source.HoldsShape) continue;
        ConvexContactManifold& manifold = children[source.ChildIndex].Manifold;
        // At least one contact is left here: empty manifolds weren't collected, and those just
        // dropped count as holders. The deepest one decides for the whole manifold.
        const float3 deepest = space.ContactPosition(manifold, FindDeepestContact(manifold));
        const float3 normal = space.Normal(manifold);
        for (TestTriangle& other : tested) {
            if (&other == &source || !other.ShouldBlockNormal(deepest, normal)) continue;
            source.Blocked = true;
            source.CorrectedNormal = {other.Normal.X[0], other.Normal.Y[0], other.Normal.Z[0]};
            other.ForceDeletionOnBlock = false;
            break;
        }
        // Backwards, because removal moves the last contact to `i`, and that one has been checked
        // already.
        for (int i = manifold.Count - 1; i >= 0; --i) {
            if (!IsInside(queryBounds, space.ContactPosition(manifold, i))) manifold.FastRemoveAt(i);
        }
    }

    // A triangle that blocked another is needed to hold the shape, so it stays if it touches, with the normal of the
    // face that it lies on.
    for (const TestTriangle& source : tested) {
        if (!source.Blocked) continue;
        ConvexContactManifold& manifold = children[source.ChildIndex].Manifold;
        const std::span<const ConvexContact> contacts(manifold.Contacts, std::size_t(manifold.Count));
        const bool touches = std::ranges::any_of(contacts, [](const ConvexContact& c) { return c.Depth > 0; });
        // Contacts that are merely near, with no depth above zero, go even if the triangle blocked
        // another.
        if (source.ForceDeletionOnBlock || !touches) {
            manifold.Count = 0;
        } else {
            manifold.Normal = space.WorldNormal(source.CorrectedNormal);
        }
    }
}

}  // namespace

bool MeshReduction::TryFlush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool) {
    if (Inner.CompletedChildCount != Inner.ChildCount) return false;
    // Must come before Flush, which shifts the offsets and returns the children. The triangles
    // aren't needed after it.
    ReduceManifolds(Triangles.Memory, Inner.Children.Memory, Inner.ChildCount, MeshSpace(MeshOrientation, RequiresFlip),
                    QueryBounds, pool);
    pool.Return(Triangles);
    Inner.Flush(pairId, callbacks, pool);
    return true;
}

bool CompoundMeshReduction::TryFlush(int pairId, CollisionCallbacks& callbacks, BufferPool& pool) {
    if (Inner.CompletedChildCount != Inner.ChildCount) return false;
    const MeshSpace space(MeshOrientation, RequiresFlip);
    for (int i = 0; i < RegionCount; ++i) {
        const auto [start, count] = ChildManifoldRegions[i];
        if (count > 0) {
            // Each region is reduced by itself, so triangles touched by one child can't block
            // contacts of another. A region starting at 3 with count 2 uses triangles and children
            // 3 and 4.
            ReduceManifolds(Triangles.Memory + start, Inner.Children.Memory + start, count, space, QueryBounds[i],
                            pool);
        }
    }
    pool.Return(Triangles);
    pool.Return(ChildManifoldRegions);
    pool.Return(QueryBounds);
    Inner.Flush(pairId, callbacks, pool);
    return true;
}

}  // namespace TorvekPhysics::CollisionDetection
