// What collides and never moves, such as the ground. Statics go all at once, with Clear.
#pragma once

#include "physics/core/Bodies.h"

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

    Statics(BufferPool& pool, const Shapes& shapes, BroadPhase& broadPhase, int initialCapacity);
    Statics(const Statics&) = delete;
    Statics& operator=(const Statics&) = delete;

    // The shape must exist.
    StaticHandle Add(const StaticDescription& description);
    StaticDescription GetDescription(StaticHandle handle) const;

    void Clear();
    void Dispose();

private:
    void InternalResize(int targetCapacity);

    BufferPool& pool;
    const Shapes& shapes;
    BroadPhase& broadPhase;
};

}  // namespace TorvekPhysics
