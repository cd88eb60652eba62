// The constraints of one type: how they lie in memory, and the loops that solve them.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "physics/core/Handles.h"
#include "physics/math/BufferPool.h"
#include "physics/math/GatherScatter.h"

namespace TorvekPhysics {

class Bodies;
class Solver;
struct BodyInertia;
struct BodyVelocity;
struct ConstraintLocation;
struct ConstraintSet;
struct FallbackBatch;
struct FallbackTypeBatchResults;
struct RigidPose;

// The constraints of one type within one batch. Constraint i lies in lane i % 4 of bundle i / 4 of each buffer, and a
// bundle is a row of 4-lane values. Lanes without a constraint hold anything at all, even what is not a number.
struct TypeBatch {
    TorvekUtilities::Memory::RawBuffer BodyReferences;       // active body indices; in a sleeping set body handles
    TorvekUtilities::Memory::RawBuffer PrestepData;          // what the descriptions say
    TorvekUtilities::Memory::RawBuffer AccumulatedImpulses;  // kept from step to step, for the warm start
    TorvekUtilities::Memory::RawBuffer Projection;           // written and read within one solve
    TorvekUtilities::Memory::Buffer<ConstraintHandle> IndexToHandle;
    std::int32_t ConstraintCount = 0;
    std::int32_t TypeId = 0;

    int BundleCount() const { return BundleIndexing::GetBundleCount(ConstraintCount); }
    void Dispose(TorvekUtilities::Memory::BufferPool& pool);
};

// Where the solver's loops find the active bodies, by body index.
struct SolverBodies {
    const RigidPose* Poses = nullptr;
    const BodyInertia* Inertias = nullptr;  // in world space
    BodyVelocity* Velocities = nullptr;
};

namespace Constraints {

// How many bundles the loops may take at once; with AVX-512 it is sixteen constraints.
inline constexpr int MaximumBundlesAtOnce = 4;

// The 4-lane values in one bundle of each buffer.
struct BundleLayout {
    int BodyReferences;  // as many as the constraint has bodies, 1 to 4
    int PrestepData;
    int AccumulatedImpulses;  // as many as the constraint takes degrees of freedom
    int Projection;
};

// The loops that solve a range of bundles of one constraint type, written once as templates (BundleLoops.h). A range
// starts at a multiple of MaximumBundlesAtOnce. In a step comes Prestep, then WarmStart, then SolveIteration once for
// each iteration.
class SolveLoops {
public:
    virtual void Prestep(TypeBatch& typeBatch, const SolverBodies& bodies, float dt, int startBundle,
                         int exclusiveEndBundle) const = 0;
    virtual void WarmStart(TypeBatch& typeBatch, const SolverBodies& bodies, int startBundle,
                           int exclusiveEndBundle) const = 0;
    // False when no impulse changed, which a few constraints soon reach: then another iteration would change nothing
    // either. Loops for many constraints don't look and return true.
    virtual bool SolveIteration(TypeBatch& typeBatch, const SolverBodies& bodies, int startBundle,
                                int exclusiveEndBundle) const = 0;

    // The same for the fallback batch, whose constraints share bodies: each sees a body lighter by the number of
    // constraints on it, and writes velocities to the results instead of to the bodies.
    virtual void JacobiPrestep(TypeBatch& typeBatch, const SolverBodies& bodies, const FallbackBatch& jacobiBatch,
                               float dt, int startBundle, int exclusiveEndBundle) const = 0;
    virtual void JacobiWarmStart(TypeBatch& typeBatch, const SolverBodies& bodies,
                                 const FallbackTypeBatchResults& results, int startBundle,
                                 int exclusiveEndBundle) const = 0;
    virtual void JacobiSolveIteration(TypeBatch& typeBatch, const SolverBodies& bodies,
                                      const FallbackTypeBatchResults& results, int startBundle,
                                      int exclusiveEndBundle) const = 0;

    // Moves the depths of contacts on with their bodies; other types have nothing to move.
    virtual void IncrementallyUpdateContactData(TypeBatch& typeBatch, const SolverBodies& bodies, float dt,
                                                int startBundle, int exclusiveEndBundle) const = 0;

protected:
    ~SolveLoops() = default;
};

// One object for each constraint type, without state. All that moves constraints about knows nothing but the layout.
class TypeProcessor {
public:
    // The name is that of the description. The loops for few constraints serve type batches of a single bundle.
    constexpr TypeProcessor(std::string_view name, int typeId, const BundleLayout& layout, const SolveLoops& loops,
                            const SolveLoops& loopsForFew)
        : name(name), typeId(typeId), layout(layout), loops(loops), loopsForFew(loopsForFew) {}
    TypeProcessor(const TypeProcessor&) = delete;
    TypeProcessor& operator=(const TypeProcessor&) = delete;

    std::string_view Name() const { return name; }
    int TypeId() const { return typeId; }
    int BodiesPerConstraint() const { return layout.BodyReferences; }
    int ConstrainedDegreesOfFreedom() const { return layout.AccumulatedImpulses; }
    const BundleLayout& Layout() const { return layout; }
    // The same from the prestep to the last iteration of a step.
    const SolveLoops& Loops(const TypeBatch& typeBatch) const {
        return typeBatch.ConstraintCount <= 4 ? loopsForFew : loops;
    }

    void Initialize(TypeBatch& typeBatch, int initialCapacity, TorvekUtilities::Memory::BufferPool& pool) const;
    // Never below what the type batch holds.
    void Resize(TypeBatch& typeBatch, int desiredCapacity, TorvekUtilities::Memory::BufferPool& pool) const;

    // Appends a constraint without impulses and returns its index; its prestep data is the caller's to write.
    int Allocate(TypeBatch& typeBatch, ConstraintHandle handle, std::span<const int> bodyIndices,
                 TorvekUtilities::Memory::BufferPool& pool) const;
    // The last constraint moves into the hole.
    void Remove(TypeBatch& typeBatch, int index,
                TorvekUtilities::Memory::Buffer<ConstraintLocation>& handlesToConstraints) const;
    // Moves an active constraint to another active batch, with its handle, data and impulses.
    void TransferConstraint(TypeBatch& typeBatch, int sourceBatchIndex, int indexInTypeBatch, Solver& solver,
                            const Bodies& bodies, int targetBatchIndex) const;

    // Writes the constraint's body references in its own order of bodies and returns how many they are.
    int EnumerateConnectedBodyIndices(const TypeBatch& typeBatch, int indexInTypeBatch, int (&references)[4]) const;
    void UpdateForBodyMemoryMove(TypeBatch& typeBatch, int indexInTypeBatch, int bodyIndexInConstraint,
                                 int newBodyLocation) const;

    // Into a slot that the target already has; the constraint's location is the caller's to update.
    void CopyConstraint(const TypeBatch& source, int sourceIndex, const TypeBatch& target, int targetIndex) const;
    // The same for constraints that start a bundle in both; the last bundle is copied whole.
    void CopyBundles(const TypeBatch& source, int sourceBundle, const TypeBatch& target, int targetBundle,
                     int constraintCount) const;
    // Appends an active constraint to a sleeping type batch, where its bodies are named by handle.
    void CopyActiveToSleeping(const TypeBatch& source, int sourceIndex, std::span<const BodyHandle> bodyHandles,
                              TypeBatch& target, TorvekUtilities::Memory::BufferPool& pool) const;
    // Appends a whole sleeping type batch to the active batch; the bodies are awake by now.
    void CopySleepingToActive(const TypeBatch& source, int targetBatchIndex, const Bodies& bodies,
                              Solver& solver) const;

private:
    std::string_view name;
    int typeId;
    BundleLayout layout;
    const SolveLoops& loops;
    const SolveLoops& loopsForFew;
};

}  // namespace Constraints

}  // namespace TorvekPhysics
