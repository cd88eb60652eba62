// Moves every active body on by one step, lets the application change its velocity and renews its box.
#pragma once

#include <atomic>
#include <vector>

#include "physics/core/BoundingBoxBatcher.h"
#include "physics/core/PoseIntegration.h"
#include "physics/core/ThreadDispatcher.h"

namespace TorvekPhysics {

// The application's part. IntegrateVelocity is called once for each active body and step with its new pose and may
// change its velocity; on several workers at once.
template <class T>
concept IPoseIntegratorCallbacks = requires(T& callbacks, float dt, int bodyIndex, const RigidPose& pose,
                                            const BodyInertia& localInertia, int workerIndex, BodyVelocity& velocity) {
    { callbacks.AngularIntegrationMode() } -> std::same_as<TorvekPhysics::AngularIntegrationMode>;
    callbacks.PrepareForIntegration(dt);
    callbacks.IntegrateVelocity(bodyIndex, pose, localInertia, workerIndex, velocity);
};

class IPoseIntegrator {
public:
    virtual ~IPoseIntegrator() = default;
    virtual void IntegrateBodiesAndUpdateBoundingBoxes(float dt, IThreadDispatcher* threadDispatcher) = 0;
};

// What does not depend on the callbacks: the workers' batchers and the split into jobs.
class PoseIntegratorJobs {
public:
    PoseIntegratorJobs(Bodies& bodies, const Shapes& shapes, const BroadPhase& broadPhase)
        : bodies(bodies), shapes(shapes), broadPhase(broadPhase) {}

    // Four jobs for each worker, of at least one body.
    void PrepareForMultithreadedExecution(int workerCount);
    // Jobs are taken from the last to the first; false when none is left.
    bool TryGetJob(int& start, int& exclusiveEnd);

protected:
    // Ready for a step of dt; the same ones each time.
    void PrepareBatchers(float dt, int workerCount);

    Bodies& bodies;
    std::vector<BoundingBoxBatcher> batchers;  // by worker

private:
    const Shapes& shapes;
    const BroadPhase& broadPhase;
    int bodiesPerJob = 1;
    std::atomic<int> availableJobCount = 0;
};

template <IPoseIntegratorCallbacks Callbacks>
class PoseIntegrator final : public IPoseIntegrator, public PoseIntegratorJobs {
public:
    PoseIntegrator(Bodies& bodies, const Shapes& shapes, const BroadPhase& broadPhase, const Callbacks& callbacks)
        : PoseIntegratorJobs(bodies, shapes, broadPhase), callbacks(callbacks) {}

    void IntegrateBodiesAndUpdateBoundingBoxes(float dt, IThreadDispatcher* threadDispatcher) override {
        const int bodyCount = bodies.ActiveSet().Count;
        bodies.EnsureInertiasCapacity(std::max(1, bodyCount));
        callbacks.PrepareForIntegration(dt);
        if (!threadDispatcher) {
            PrepareBatchers(dt, 1);
            IntegrateRange(0, bodyCount, dt, 0);
            batchers[0].Flush();
            return;
        }
        PrepareBatchers(dt, threadDispatcher->ThreadCount());
        PrepareForMultithreadedExecution(threadDispatcher->ThreadCount());
        threadDispatcher->DispatchWorkers([&](int workerIndex) {
            for (int start = 0, end = 0; TryGetJob(start, end);) IntegrateRange(start, end, dt, workerIndex);
            batchers[workerIndex].Flush();
        });
    }

private:
    // The pose moves with the velocity that the last solve left; the box goes by the new pose and the new velocity.
    void IntegrateRange(int start, int exclusiveEnd, float dt, int workerIndex) {
        const BodySet& set = bodies.ActiveSet();
        const AngularIntegrationMode mode = callbacks.AngularIntegrationMode();
        BoundingBoxBatcher& batcher = batchers[workerIndex];
        for (int first = start; first < exclusiveEnd; first += 4) {
            const int count = std::min(4, exclusiveEnd - first);
            quaternion previousOrientations[4];
            if (mode != AngularIntegrationMode::Nonconserving) {
                for (int i = 0; i < count; ++i) previousOrientations[i] = set.Poses[first + i].Orientation;
            }
            PoseIntegration::IntegrateBundle({&set.Poses[first], &set.Velocities[first], &set.LocalInertias[first],
                                              &set.Activity[first], &bodies.Inertias[first], count},
                                             dt);
            for (int i = 0; i < count; ++i) {
                const int body = first + i;
                const RigidPose& pose = set.Poses[body];
                BodyVelocity& velocity = set.Velocities[body];
                if (mode != AngularIntegrationMode::Nonconserving) {
                    velocity.Angular = PoseIntegration::IntegrateAngularVelocity(
                        mode, previousOrientations[i], pose.Orientation, set.LocalInertias[body], bodies.Inertias[body],
                        velocity.Angular, dt);
                }
                callbacks.IntegrateVelocity(body, pose, set.LocalInertias[body], workerIndex, velocity);
                batcher.Add(body, pose, velocity, set.Collidables[body]);
            }
        }
    }

    Callbacks callbacks;
};

}  // namespace TorvekPhysics
