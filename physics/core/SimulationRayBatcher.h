// Casts many rays into a simulation at once, which is much faster than one by one.
#pragma once

#include "physics/core/RayBatcher.h"
#include "physics/core/Simulation.h"

namespace TorvekPhysics {

// Made, filled, flushed and dropped with no body or static added in between. The handler hears of all hits of a batch
// during the call that casts it.
class SimulationRayBatcher {
public:
    SimulationRayBatcher(BufferPool& pool, const Simulation& simulation, IRayHitHandler& hitHandler,
                         int batcherRayCapacity);

    // The ray that fills the batch has it cast.
    void Add(float3 origin, float3 direction, float maximumT, int id) {
        if (batcher.Add(origin, direction, maximumT, id)) Flush();
    }
    void Flush();

private:
    const Simulation& simulation;
    IRayHitHandler& hitHandler;
    Trees::RayBatcher batcher;
};

}  // namespace TorvekPhysics
