// All shapes of a simulation, by value and grouped by type. Bodies and statics refer to their shape by its TypedIndex,
// and whoever does not know a shape's type reaches it through its batch: one virtual call, then code made for the type.
#pragma once

#include <array>
#include <memory>

#include "physics/collision/ConvexShape.h"
#include "physics/core/RayData.h"
#include "physics/math/BufferPool.h"

namespace TorvekPhysics {

namespace Trees {
struct RaySource;
}
class BoundingBoxBatcher;
class Shapes;

using TorvekUtilities::Memory::Buffer;
using TorvekUtilities::Memory::BufferPool;

class IShapeRayHitHandler {
public:
    // Lowering `maximumT` shortens the ray for what is still to come. `childIndex` is 0 for convex shapes.
    virtual void OnRayHit(const RayData& ray, float& maximumT, float t, float3 normal, int childIndex) = 0;

protected:
    ~IShapeRayHitHandler() = default;
};

// Where a shape reaches at an orientation, measured from its position, and how far turning can carry it beyond.
struct ShapeBounds {
    BoundingBox Bounds;
    AngularExpansionData AngularExpansion;
};

// All shapes of one type.
class ShapeBatch {
public:
    virtual ~ShapeBatch() = default;

    const int TypeId;
    const bool Compound;  // whether hits and contacts belong to children

    // The boxes of all bodies that wait in the batcher with a shape of this type.
    virtual void ComputeBounds(BoundingBoxBatcher& batcher) const = 0;
    virtual BoundingBox ComputeBounds(int shapeIndex, const RigidPose& pose) const = 0;
    // Convex shapes only.
    virtual ShapeBounds ComputeBounds(int shapeIndex, quaternion orientation) const;
    virtual void RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray, float& maximumT,
                         IShapeRayHitHandler& hitHandler) const = 0;
    // Each ray ends at its own maximum.
    virtual void RayTest(int shapeIndex, const RigidPose& pose, const Trees::RaySource& rays,
                         IShapeRayHitHandler& hitHandler) const = 0;

    // The shape's record, which stays there until another shape is added.
    const void* GetShapeData(int shapeIndex) const { return shapesData + std::ptrdiff_t(shapeIndex) * shapeDataSize; }

    void Clear() { count = 0; }  // keeps the memory

protected:
    ShapeBatch(int typeId, bool compound, int shapeDataSize)
        : TypeId(typeId), Compound(compound), shapeDataSize(shapeDataSize) {}

    const std::byte* shapesData = nullptr;
    const int shapeDataSize;
    int count = 0;
};

template <class TShape>
class ShapeBatchOf : public ShapeBatch {
public:
    ~ShapeBatchOf() override { pool.Return(shapes); }

    const TShape& operator[](int shapeIndex) const { return shapes[shapeIndex]; }

    int Add(TShape shape) {  // a copy, since it may be one of these shapes, which move as the batch grows
        if (count == shapes.Length()) Resize(count + 1);
        shapes[count] = shape;
        return count++;
    }

protected:
    ShapeBatchOf(BufferPool& pool, int initialShapeCount, bool compound)
        : ShapeBatch(TShape::TypeId, compound, sizeof(TShape)), pool(pool) {
        Resize(initialShapeCount);
    }

private:
    void Resize(int shapeCount) {
        pool.ResizeToAtLeast(shapes, shapeCount, count);
        shapesData = reinterpret_cast<const std::byte*>(shapes.Memory);
    }

    BufferPool& pool;
    Buffer<TShape> shapes;
};

template <IConvexShape TShape>
class ConvexShapeBatch final : public ShapeBatchOf<TShape> {
public:
    ConvexShapeBatch(BufferPool& pool, int initialShapeCount) : ShapeBatchOf<TShape>(pool, initialShapeCount, false) {}

    void ComputeBounds(BoundingBoxBatcher& batcher) const override;
    BoundingBox ComputeBounds(int shapeIndex, const RigidPose& pose) const override;
    ShapeBounds ComputeBounds(int shapeIndex, quaternion orientation) const override;
    void RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray, float& maximumT,
                 IShapeRayHitHandler& hitHandler) const override;
    void RayTest(int shapeIndex, const RigidPose& pose, const Trees::RaySource& rays,
                 IShapeRayHitHandler& hitHandler) const override;
};

// Compound and BigCompound, which reach their children's shapes through the registry.
template <class TShape>
class CompoundShapeBatch final : public ShapeBatchOf<TShape> {
public:
    CompoundShapeBatch(BufferPool& pool, int initialShapeCount, const Shapes& shapeBatches)
        : ShapeBatchOf<TShape>(pool, initialShapeCount, true), shapeBatches(shapeBatches) {}

    using ShapeBatch::ComputeBounds;
    void ComputeBounds(BoundingBoxBatcher& batcher) const override;
    BoundingBox ComputeBounds(int shapeIndex, const RigidPose& pose) const override;
    void RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray, float& maximumT,
                 IShapeRayHitHandler& hitHandler) const override;
    void RayTest(int shapeIndex, const RigidPose& pose, const Trees::RaySource& rays,
                 IShapeRayHitHandler& hitHandler) const override;

private:
    const Shapes& shapeBatches;
};

// Mesh, whose children are all of one type and its own.
template <class TShape>
class HomogeneousCompoundShapeBatch final : public ShapeBatchOf<TShape> {
public:
    HomogeneousCompoundShapeBatch(BufferPool& pool, int initialShapeCount)
        : ShapeBatchOf<TShape>(pool, initialShapeCount, true) {}

    using ShapeBatch::ComputeBounds;
    void ComputeBounds(BoundingBoxBatcher& batcher) const override;
    BoundingBox ComputeBounds(int shapeIndex, const RigidPose& pose) const override;
    void RayTest(int shapeIndex, const RigidPose& pose, const RayData& ray, float& maximumT,
                 IShapeRayHitHandler& hitHandler) const override;
    void RayTest(int shapeIndex, const RigidPose& pose, const Trees::RaySource& rays,
                 IShapeRayHitHandler& hitHandler) const override;
};

// Shapes are added on one thread while nobody else uses them; between adds any number of threads may read.
class Shapes {
public:
    Shapes(BufferPool& pool, int initialCapacityPerTypeBatch)
        : InitialCapacityPerTypeBatch(initialCapacityPerTypeBatch), pool(pool) {}

    int InitialCapacityPerTypeBatch;

    template <class TShape>
    TypedIndex Add(const TShape& shape);

    // Where the shape reaches in the world.
    BoundingBox UpdateBounds(const RigidPose& pose, TypedIndex shapeIndex) const {
        return (*this)[shapeIndex.Type()].ComputeBounds(shapeIndex.Index(), pose);
    }

    // One more than the highest type that was ever added.
    int RegisteredTypeSpan() const { return registeredTypeSpan; }
    // Only for types that were added.
    const ShapeBatch& operator[](int typeIndex) const {
        assert(batches[std::size_t(typeIndex)]);
        return *batches[std::size_t(typeIndex)];
    }

    // Forgets all shapes; their types keep their memory.
    void Clear();
    // Returns all memory to the pool.
    void Dispose();

private:
    std::array<std::unique_ptr<ShapeBatch>, ShapeTypeCount> batches;
    int registeredTypeSpan = 0;
    BufferPool& pool;
};

}  // namespace TorvekPhysics
