// Gives the active bodies their boxes in the broad phase: where they are, grown by the motion of one step. Bodies are
// gathered by the type of their shape, and each type's boxes are computed four at a time.
#pragma once

#include <limits>

#include "physics/collision/BroadPhase.h"
#include "physics/core/Bodies.h"
#include "physics/core/BoundingBoxHelpers.h"

namespace TorvekPhysics {

// Where a box goes: to an active body, or merged into the box of the compound body whose child it belongs to.
class BoundsContinuation {
public:
    BoundsContinuation() = default;
    static BoundsContinuation CreateContinuation(int bodyIndex) { return BoundsContinuation(std::uint32_t(bodyIndex)); }
    static BoundsContinuation CreateCompoundChildContinuation(int compoundBodyIndex) {
        return BoundsContinuation(std::uint32_t(compoundBodyIndex) | childFlag);
    }

    int BodyIndex() const { return int(packed & ~childFlag); }
    bool CompoundChild() const { return packed & childFlag; }

private:
    static constexpr std::uint32_t childFlag = 1u << 31;
    explicit BoundsContinuation(std::uint32_t packed) : packed(packed) {}

    std::uint32_t packed = 0;
};

struct BoundingBoxInstance {
    RigidPose Pose{};
    BodyVelocity Velocities{};
    std::int32_t ShapeIndex = 0;  // among the shapes of its type
    BoundsContinuation Continuation{};
};

// One for each worker, kept from step to step.
class BoundingBoxBatcher {
public:
    BoundingBoxBatcher(const Bodies& bodies, const Shapes& shapes, const BroadPhase& broadPhase)
        : bodies(bodies), shapes(shapes), broadPhase(broadPhase) {}

    // The boxes must hold the bodies for so long.
    void SetTimestep(float value) { dt = value; }
    float Timestep() const { return dt; }

    // Nothing happens without a shape.
    void Add(int bodyIndex, const RigidPose& pose, const BodyVelocity& velocity, const Collidable& collidable) {
        if (!collidable.Shape.Exists()) return;
        // The box is on its way while the batch fills.
        __builtin_prefetch(&broadPhase.GetActiveBounds(collidable.BroadPhaseIndex), 1);
        Add(collidable.Shape, pose, velocity, BoundsContinuation::CreateContinuation(bodyIndex));
    }
    void Add(TypedIndex shapeIndex, const RigidPose& pose, const BodyVelocity& velocity,
             BoundsContinuation continuation) {
        Batch& batch = batches[shapeIndex.Type()];
        batch.Instances[batch.Count++] = {pose, velocity, shapeIndex.Index(), continuation};
        if (batch.Count == batchSize) Execute(shapeIndex.Type());
    }
    // For compound shapes, while their batch is executed.
    void AddCompoundChild(int bodyIndex, TypedIndex shapeIndex, const RigidPose& pose, const BodyVelocity& velocity) {
        Add(shapeIndex, pose, velocity, BoundsContinuation::CreateCompoundChildContinuation(bodyIndex));
    }
    // Computes all boxes that are still due.
    void Flush();

    // Called back by the batches of shapes, each kind by its own.
    template <class TShapeWide, class ConvexShapeBatch>
    void ExecuteConvexBatch(const ConvexShapeBatch& shapeBatch);
    template <class CompoundShapeBatch>
    void ExecuteCompoundBatch(const CompoundShapeBatch& shapeBatch);
    template <class HomogeneousCompoundShapeBatch>
    void ExecuteHomogeneousCompoundBatch(const HomogeneousCompoundShapeBatch& shapeBatch);

private:
    static constexpr int batchSize = 16;

    struct Batch {
        int Count = 0;
        BoundingBoxInstance Instances[batchSize];
    };

    void Execute(int shapeType);

    const Collidable& CollidableOf(const BoundingBoxInstance& instance) const {
        return bodies.ActiveSet().Collidables[instance.Continuation.BodyIndex()];
    }
    // A discrete body's box never grows by more than its margin.
    static float MaximumExpansion(const Collidable& collidable) {
        return collidable.Continuity.AllowExpansionBeyondSpeculativeMargin() ? std::numeric_limits<float>::max()
                                                                             : collidable.SpeculativeMargin;
    }

    const Bodies& bodies;
    const Shapes& shapes;
    const BroadPhase& broadPhase;
    float dt = 0;
    Batch batches[ShapeTypeCount];
};

template <class TShapeWide, class ConvexShapeBatch>
void BoundingBoxBatcher::ExecuteConvexBatch(const ConvexShapeBatch& shapeBatch) {
    Batch& batch = batches[shapeBatch.TypeId];
    for (int start = 0; start < batch.Count; start += 4) {
        const int count = std::min(4, batch.Count - start);

        // Lanes beyond the count repeat the last instance; nobody reads them.
        TShapeWide shapes{};
        const void *poses[4], *velocities[4];
        float4 maximumExpansion;
        for (int i = 0; i < 4; ++i) {
            const BoundingBoxInstance& instance = batch.Instances[start + std::min(i, count - 1)];
            shapes.WriteSlot(i, shapeBatch[instance.ShapeIndex]);
            poses[i] = &instance.Pose;
            velocities[i] = &instance.Velocities;
            maximumExpansion[i] = MaximumExpansion(CollidableOf(instance));
        }
        const RigidPoses pose = Details::ToPoses(Details::ReadRecords<float4>(poses));
        const BodyVelocities velocity = Details::ToVelocities(Details::ReadRecords<float4>(velocities));

        auto [min, max, maximumRadius, maximumAngularExpansion] = shapes.GetBounds(pose.Orientation, count);
        BoundingBoxHelpers::ExpandBoundingBoxes(min, max, velocity, dt, maximumRadius, maximumAngularExpansion,
                                                maximumExpansion);
        min += pose.Position;
        max += pose.Position;

        for (int i = 0; i < count; ++i) {
            const BoundingBoxInstance& instance = batch.Instances[start + i];
            Trees::NodeChild& slot = broadPhase.GetActiveBounds(CollidableOf(instance).BroadPhaseIndex);
            const float3 lower = ReadSlot(min, i), upper = ReadSlot(max, i);
            const bool merged = instance.Continuation.CompoundChild();
            slot.Min = merged ? Min(slot.Min, lower) : lower;
            slot.Max = merged ? Max(slot.Max, upper) : upper;
        }
    }
}

// The children merge their boxes into an inverted one, as their own batches are executed.
template <class CompoundShapeBatch>
void BoundingBoxBatcher::ExecuteCompoundBatch(const CompoundShapeBatch& shapeBatch) {
    Batch& batch = batches[shapeBatch.TypeId];
    for (int i = 0; i < batch.Count; ++i) {
        const BoundingBoxInstance& instance = batch.Instances[i];
        Trees::NodeChild& slot = broadPhase.GetActiveBounds(CollidableOf(instance).BroadPhaseIndex);
        constexpr float largest = std::numeric_limits<float>::max();
        slot.Min = {largest, largest, largest};
        slot.Max = {-largest, -largest, -largest};
        shapeBatch[instance.ShapeIndex].AddChildBoundsToBatcher(*this, instance.Pose, instance.Velocities,
                                                                instance.Continuation.BodyIndex());
    }
}

// One box for a whole mesh.
template <class HomogeneousCompoundShapeBatch>
void BoundingBoxBatcher::ExecuteHomogeneousCompoundBatch(const HomogeneousCompoundShapeBatch& shapeBatch) {
    Batch& batch = batches[shapeBatch.TypeId];
    for (int i = 0; i < batch.Count; ++i) {
        const BoundingBoxInstance& instance = batch.Instances[i];
        const BoundingBox bounds = shapeBatch[instance.ShapeIndex].ComputeBounds(instance.Pose.Orientation);
        float3 min = bounds.Min, max = bounds.Max;

        // Nothing is farther from the centre than the corners of the box, nor nearer than its nearest face.
        const float3 low{std::abs(min.x), std::abs(min.y), std::abs(min.z)};
        const float3 high{std::abs(max.x), std::abs(max.y), std::abs(max.z)};
        const float maximumRadius = Length(Max(low, high));
        const float3 near = Min(low, high);
        const Collidable& collidable = CollidableOf(instance);
        BoundingBoxHelpers::ExpandBoundingBox(min, max, instance.Velocities.Linear, instance.Velocities.Angular, dt,
                                              maximumRadius, maximumRadius - std::min({near.x, near.y, near.z}),
                                              MaximumExpansion(collidable));
        Trees::NodeChild& slot = broadPhase.GetActiveBounds(collidable.BroadPhaseIndex);
        slot.Min = min + instance.Pose.Position;
        slot.Max = max + instance.Pose.Position;
    }
}

}  // namespace TorvekPhysics
