// Every body of a simulation, stored by field. Set 0 holds the active bodies, every other set one sleeping island.
// A body keeps its handle for life, while its place moves when others leave, sleep, wake or trade places.
#pragma once

#include "physics/core/BodyTypes.h"
#include "physics/math/IdPool.h"
#include "physics/math/QuickList.h"

namespace TorvekPhysics {

using TorvekUtilities::Collections::QuickList;
using TorvekUtilities::Memory::Buffer;
using TorvekUtilities::Memory::BufferPool;
using TorvekUtilities::Memory::IdPool;

class BroadPhase;
class IslandAwakener;
class IslandSleeper;
class Shapes;
class Solver;

// The bodies of one set side by side: body i has entry i of every buffer.
struct BodySet {
    Buffer<BodyHandle> IndexToHandle;
    Buffer<RigidPose> Poses;
    Buffer<BodyVelocity> Velocities;
    Buffer<BodyInertia> LocalInertias;
    Buffer<Collidable> Collidables;
    Buffer<BodyActivity> Activity;
    Buffer<QuickList<BodyConstraintReference>> Constraints;
    std::int32_t Count = 0;

    BodySet() = default;
    BodySet(int initialCapacity, BufferPool& pool) { InternalResize(initialCapacity, pool); }

    bool Allocated() const { return IndexToHandle.Allocated(); }

    // Returns the new body's index.
    int Add(const BodyDescription& description, BodyHandle handle, int minimumConstraintCapacity, BufferPool& pool);
    // Moves the last body into the hole; false, with -1 for both, when there was none to move. The removed body's
    // constraint list is the caller's.
    bool RemoveAt(int bodyIndex, BodyHandle& handle, int& movedBodyIndex, BodyHandle& movedBodyHandle);
    void ApplyDescriptionByIndex(int index, const BodyDescription& description);
    // The constraint list is handed on, not copied.
    void CopyFrom(int index, const BodySet& source, int sourceIndex);

    void AddConstraint(int bodyIndex, ConstraintHandle constraintHandle, int bodyIndexInConstraint, BufferPool& pool);
    void RemoveConstraintReference(int bodyIndex, ConstraintHandle constraintHandle,
                                   int minimumConstraintCapacityPerBody, BufferPool& pool);

    // Two active bodies trade places.
    void Swap(int slotA, int slotB, Buffer<BodyLocation>& handleToLocation);

    void InternalResize(int targetBodyCapacity, BufferPool& pool);
    void Clear(BufferPool& pool);
    void DisposeBuffers(BufferPool& pool);
    void Dispose(BufferPool& pool);
};

class BodyReference;

class Bodies {
public:
    Buffer<BodyLocation> HandleToLocation;
    IdPool HandlePool;
    Buffer<BodySet> Sets;
    Buffer<BodyInertia> Inertias;  // of the active bodies in world space, fresh after each pose integration
    BufferPool& Pool;
    std::int32_t MinimumConstraintCapacityPerBody = 0;

    Bodies(BufferPool& pool, Shapes& shapes, BroadPhase& broadPhase, int initialBodyCapacity, int initialIslandCapacity,
           int initialConstraintCapacityPerBody);
    Bodies(const Bodies&) = delete;
    Bodies& operator=(const Bodies&) = delete;

    // Awakener and sleeper are null in a world that never sleeps.
    void Initialize(Solver& solver, IslandAwakener* awakener, IslandSleeper* sleeper);

    BodySet& ActiveSet() const { return Sets.Memory[0]; }
    BodyReference GetBodyReference(BodyHandle handle);

    BodyHandle Add(const BodyDescription& description);
    // Takes a body out for the sleeper, which gives it its new place.
    BodyHandle RemoveFromActiveSet(int activeBodyIndex);

    void AddCollidableToBroadPhase(BodyHandle bodyHandle, const RigidPose& pose, const BodyInertia& localInertia,
                                   Collidable& collidable);
    void RemoveCollidableFromBroadPhase(const Collidable& collidable);
    void UpdateCollidableBroadPhaseIndex(BodyHandle handle, int newBroadPhaseIndex);

    void AddConstraint(int bodyIndex, ConstraintHandle constraintHandle, int indexInConstraint) {
        ActiveSet().AddConstraint(bodyIndex, constraintHandle, indexInConstraint, Pool);
    }
    void RemoveConstraintReference(int bodyIndex, ConstraintHandle constraintHandle) {
        ActiveSet().RemoveConstraintReference(bodyIndex, constraintHandle, MinimumConstraintCapacityPerBody, Pool);
    }
    // Calls loopBody(index) for each body that shares a constraint with this one, from its newest constraint to its
    // oldest; one that shares two is told twice. The callback may swap other bodies.
    template <class LoopBody>
    void EnumerateConnectedBodyIndices(int activeBodyIndex, LoopBody&& loopBody) const {
        const QuickList<BodyConstraintReference>& constraints = ActiveSet().Constraints[activeBodyIndex];
        for (int i = constraints.Count - 1; i >= 0; --i) {
            int connected[4];
            const int count = ConnectedBodies(constraints[i].ConnectingConstraintHandle, connected);
            for (int k = 0; k < count; ++k) {
                if (connected[k] != activeBodyIndex) loopBody(connected[k]);
            }
        }
    }

    static bool IsKinematic(const BodyInertia& inertia) {
        return inertia.InverseMass == 0 && HasLockedInertia(inertia.InverseInertiaTensor);
    }
    // Nothing turns the body but its own angular velocity.
    static bool HasLockedInertia(const TorvekUtilities::Symmetric3x3& inertia) {
        return inertia.XX == 0 && inertia.YX == 0 && inertia.YY == 0 && inertia.ZX == 0 && inertia.ZY == 0 &&
               inertia.ZZ == 0;
    }

    void ResizeSetsCapacity(int setsCapacity, int potentiallyAllocatedCount);
    void ResizeHandles(int newCapacity);
    void EnsureInertiasCapacity(int capacity);
    void EnsureCapacity(int capacity);

    void Clear();
    void Dispose();

private:
    friend class BodyReference;

    int ConnectedBodies(ConstraintHandle constraint, int (&bodies)[4]) const;

    Shapes& shapes;
    BroadPhase& broadPhase;
    Solver* solver = nullptr;
    IslandAwakener* awakener = nullptr;
    IslandSleeper* sleeper = nullptr;
};

// A body by its handle: stays valid while the body moves in memory, sleeps or wakes.
class BodyReference {
public:
    BodyHandle Handle{};
    TorvekPhysics::Bodies* Bodies = nullptr;

    BodyLocation& Location() const { return Bodies->HandleToLocation[Handle.Value]; }
    bool Awake() const { return Location().SetIndex == 0; }
    // Wakes the body's island or puts it to sleep at once.
    void SetAwake(bool awake) const;
    RigidPose& Pose() const { return Set().Poses[Location().Index]; }
    BodyVelocity& Velocity() const { return Set().Velocities[Location().Index]; }

private:
    BodySet& Set() const { return Bodies->Sets[Location().SetIndex]; }
};

inline BodyReference Bodies::GetBodyReference(BodyHandle handle) {
    return {handle, this};
}

}  // namespace TorvekPhysics
