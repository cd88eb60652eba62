/*
 * Cuts the active bodies into ranges that workers claim by counting one atomic down, and keeps one
 * batcher per worker from step to step.
 */
#include "physics/core/PoseIntegrator.h"

namespace TorvekPhysics {

void PoseIntegratorJobs::PrepareBatchers(float dt, int workerCount) {
    while (int(batchers.size()) < workerCount) batchers.emplace_back(bodies, shapes, broadPhase);
    for (int i = 0; i < workerCount; ++i) batchers[i].SetTimestep(dt);
}

void PoseIntegratorJobs::PrepareForMultithreadedExecution(int workerCount) {
    const int bodyCount = bodies.ActiveSet().Count;
    bodiesPerJob = std::max(1, bodyCount / (workerCount * 4));
    // Rounded up for the remainder: 11 bodies and one worker give 2 per job and 6 jobs, the last
    // with 1 body.
    availableJobCount = (bodyCount + bodiesPerJob - 1) / bodiesPerJob;
}

bool PoseIntegratorJobs::TryGetJob(int& start, int& exclusiveEnd) {
    const int job = --availableJobCount;
    if (job < 0) return false;
    start = job * bodiesPerJob;
    exclusiveEnd = std::min(start + bodiesPerJob, bodies.ActiveSet().Count);
    return true;
}

}  // namespace TorvekPhysics
