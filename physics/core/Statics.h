// What collides and never moves, such as the ground. Statics go all at once, with Clear.
#pragma once

#include "physics/core/Bodies.h"
#include "physics/core/BoundingBox.h"

namespace TorvekPhysics {

struct StaticDescription {
    RigidPose Pose{};
    CollidableDescription Collidable{};
};

class Statics {
public:
    Buffer<std::int32_t> HandleToIndex;  // -1 where no static owns the handle
    Buffer<StaticHandle> IndexToHandle;
    Buffer<Collidable> Collidables;
    Buffer<RigidPose> Poses;
    IdPool HandlePool;
    std::int32_t Count = 0;

    Statics(BufferPool& pool, const Shapes& shapes, Bodies& bodies, BroadPhase& broadPhase, int initialCapacity);
    Statics(const Statics&) = delete;
    Statics& operator=(const Statics&) = delete;

    // The shape must exist. Bodies that sleep where it comes wake.
    StaticHandle Add(const StaticDescription& description);
    StaticDescription GetDescription(StaticHandle handle) const;

    void Clear();
    void Dispose();

private:
    void InternalResize(int targetCapacity);
    void AwakenBodiesInBounds(const BoundingBox& bounds);

    BufferPool& pool;
    const Shapes& shapes;
    Bodies& bodies;
    BroadPhase& broadPhase;
};

}  // namespace TorvekPhysics
