/*
 * Answers bounds, ray and overlap queries for shapes made of children by posing each child and
 * leaving the rest to the registry's shapes. `Compound` goes through its children one after
 * another, while `BigCompound` asks a tree built over their boxes in its own frame. Ray hits pass
 * through `ChildHitHandler`, which puts the child's index in place of the one reported to it. The
 * tree's boxes are taken once, at construction, so later changes to a child would not reach them.
 */
#include "physics/collision/Compound.h"

#include "physics/collision/ShapeTreeQueries.h"
#include "physics/core/BoundingBoxBatcher.h"

namespace TorvekPhysics {

namespace {

// Hands hits on with the child's index in the compound, and turned with it where the child was tested in its frame.
class ChildHitHandler final : public IShapeRayHitHandler {
public:
    // Holds references to the caller's handler and ray, so it must not outlive the query. The
    // orientation is given only when the ray was brought into the compound's frame.
    ChildHitHandler(IShapeRayHitHandler& hitHandler, const RayData& originalRay, quaternion orientation = {})
        : hitHandler(hitHandler), originalRay(originalRay), orientation(TurnedAxes(orientation)) {}

    void OnRayHit(const RayData&, float& maximumT, float t, float3 normal, int) override {
        // A weighted sum of the turned axes rotates the normal. For a quarter turn about z, x
        // becomes (0, 1, 0), and so does the normal (1, 0, 0). `t` needs no change, since turning
        // a ray keeps its length.
        const float3 turned = normal.x * orientation.x + normal.y * orientation.y + normal.z * orientation.z;
        hitHandler.OnRayHit(originalRay, maximumT, t, turned, ChildIndex);
    }

    int ChildIndex = 0;

private:
    IShapeRayHitHandler& hitHandler;
    const RayData& originalRay;
    RotationAxes orientation;
};

BoundingBox LocalBoundsOf(const CompoundChild& child, const Shapes& shapes) {
    return shapes.UpdateBounds(child.LocalPose, child.ShapeIndex);
}

}  // namespace

// Measured from the compound's position, not in the world; the caller adds the position.
BoundingBox Compound::ComputeChildBounds(const CompoundChild& child, quaternion orientation, const Shapes& shapes) {
    return shapes.UpdateBounds(GetRotatedChildPose(child.LocalPose, orientation), child.ShapeIndex);
}

BoundingBox Compound::ComputeBounds(quaternion orientation, const Shapes& shapes) const {
    constexpr float largest = std::numeric_limits<float>::max();
    // An inverted box, so that the first child replaces it whole. Without children it is returned
    // as it is.
    BoundingBox bounds({largest, largest, largest}, {-largest, -largest, -largest});
    for (const CompoundChild& child : Children) {
        const BoundingBox childBounds = ComputeChildBounds(child, orientation, shapes);
        bounds = {Min(bounds.Min, childBounds.Min), Max(bounds.Max, childBounds.Max)};
    }
    return bounds;
}

// A child on a turning body goes round the centre. However fast, it stays on its circle: within a step it gets no
// further than the diameter.
void Compound::AddChildBoundsToBatcher(BoundingBoxBatcher& batcher, const RigidPose& pose, const BodyVelocity& velocity,
                                       int bodyIndex) const {
    for (const CompoundChild& child : Children) {
        RigidPose childPose = GetRotatedChildPose(child.LocalPose, pose.Orientation);
        // The velocity of a point that turns about the centre: angular velocity cross its offset.
        float3 tangential = Cross(velocity.Angular, childPose.Position);
        const float distance = Length(tangential) * batcher.Timestep();
        const float diameter = 2 * Length(childPose.Position);
        // With an offset of 1, an angular velocity of 10 across it and a step of 0.5, the distance
        // is 5 and the diameter 2; the speed drops from 10 to 4 and the child moves by 2. A child
        // at the centre has 0 for both, so there is no division by zero.
        if (distance > diameter) tangential *= diameter / distance;
        // Added only now, because the steps above need the offset from the centre rather than the
        // place in the world.
        childPose.Position += pose.Position;
        batcher.AddCompoundChild(bodyIndex, child.ShapeIndex, childPose,
                                 BodyVelocity(velocity.Linear + tangential, velocity.Angular));
    }
}

void Compound::RayTest(const RigidPose& pose, const RayData& ray, float& maximumT, const Shapes& shapes,
                       IShapeRayHitHandler& hitHandler) const {
    ChildHitHandler childHandler(hitHandler, ray);
    for (int i = 0; i < ChildCount(); ++i) {
        const CompoundChild& child = Children[i];
        RigidPose childPose = GetRotatedChildPose(child.LocalPose, pose.Orientation);
        childPose.Position += pose.Position;
        // Set before the test, since hits are reported during it. `maximumT` is shared by the
        // children, so a handler that lowers it shortens the ray for those that follow.
        childHandler.ChildIndex = i;
        shapes[child.ShapeIndex.Type()].RayTest(child.ShapeIndex.Index(), childPose, ray, maximumT, childHandler);
    }
}

void Compound::FindLocalOverlaps(const BoundingBox& box, BufferPool& pool, const Shapes& shapes,
                                 QuickList<int>& overlaps) const {
    // A box at rest is a sweep that ends at time 0.
    FindLocalOverlaps(box, {}, 0, pool, shapes, overlaps);
}

// The moving box meets the child's where its centre meets the child's box grown by its half extents.
void Compound::FindLocalOverlaps(const BoundingBox& box, float3 sweep, float maximumT, BufferPool& pool,
                                 const Shapes& shapes, QuickList<int>& overlaps) const {
    const Trees::TreeRay ray = Trees::TreeRay::CreateFrom({}, sweep, maximumT);
    for (int i = 0; i < ChildCount(); ++i) {
        const auto& [shapeIndex, pose] = Children[i];
        // Bounds about the child's own origin; its position is added below.
        const BoundingBox child = shapes[shapeIndex.Type()].ComputeBounds(shapeIndex.Index(), pose.Orientation).Bounds;
        // With a child from 4 to 6, a box from -1 to 1 and a sweep of 1 along an axis, the times
        // are 3 and 7. A `maximumT` of 5 gives entry 3 and exit 5, an overlap; one of 2 gives exit
        // 2, and none.
        const float3 t1 = (pose.Position + child.Min - box.Max) * ray.InverseDirection;
        const float3 t2 = (pose.Position + child.Max - box.Min) * ray.InverseDirection;
        // For a negative direction the far side is met first, so the times are sorted on each
        // axis.
        const float3 entries = Min(t1, t2), exits = Max(t1, t2);
        const float entry = std::max({entries.x, entries.y, entries.z, 0.0f});
        const float exit = std::min({exits.x, exits.y, exits.z, maximumT});
        // Boxes that just touch count. Found children are appended to what the list already holds.
        if (entry <= exit) ShapeTreeOverlapEnumerator::AddOverlap(i, pool, overlaps);
    }
}

BigCompound::BigCompound(const Buffer<CompoundChild>& children, const Shapes& shapes, BufferPool& pool)
    : Compound{children}, Tree(pool, children.Length()) {
    // Needed only while the tree is built, then given back. Box i comes from child i, which lets a
    // leaf's index serve as the child's.
    Buffer<BoundingBox> bounds = pool.Take<BoundingBox>(children.Length());
    for (int i = 0; i < children.Length(); ++i) bounds[i] = LocalBoundsOf(children[i], shapes);
    Tree.SweepBuild(pool, bounds);
    pool.Return(bounds);
}

void BigCompound::RayTest(const RigidPose& pose, const RayData& ray, float& maximumT, const Shapes& shapes,
                          IShapeRayHitHandler& hitHandler) const {
    struct LeafTester {
        const BigCompound& Parent;
        const Shapes& Registry;
        ChildHitHandler HitHandler;

        void TestLeaf(int leafIndex, const RayData& localRay, float& maximumT) {
            const CompoundChild& child = Parent.Children[leafIndex];
            HitHandler.ChildIndex = leafIndex;
            // The ray is already in the compound's frame, so the child's local pose is used as it
            // stands.
            Registry[child.ShapeIndex.Type()].RayTest(child.ShapeIndex.Index(), child.LocalPose, localRay, maximumT,
                                                      HitHandler);
        }
    };
    LeafTester tester{*this, shapes, ChildHitHandler(hitHandler, ray, pose.Orientation)};
    // The conjugate undoes a unit rotation. The origin is first measured from the compound's
    // position and then turned; the direction is only turned. Lengths are kept, so `maximumT`
    // holds in both frames.
    const quaternion toLocal = Conjugate(pose.Orientation);
    Tree.RayCast(Rotate(toLocal, ray.Origin - pose.Position), Rotate(toLocal, ray.Direction), maximumT, tester);
}

// The registry is not needed, as the tree already holds the children's boxes.
void BigCompound::FindLocalOverlaps(const BoundingBox& box, BufferPool& pool, const Shapes&,
                                    QuickList<int>& overlaps) const {
    ShapeTreeOverlapEnumerator enumerator{pool, overlaps};
    Tree.GetOverlaps(box, enumerator);
}
void BigCompound::FindLocalOverlaps(const BoundingBox& box, float3 sweep, float maximumT, BufferPool& pool,
                                    const Shapes&, QuickList<int>& overlaps) const {
    ShapeTreeOverlapEnumerator enumerator{pool, overlaps};
    Tree.Sweep(box.Min, box.Max, sweep, maximumT, enumerator);
}

}  // namespace TorvekPhysics
