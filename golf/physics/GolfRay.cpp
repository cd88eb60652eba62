/*
 * Casts rays through the simulation and keeps the nearest hit of each, or nothing where a ray
 * meets nothing. A single ray goes straight to the simulation with a handler that can pass over
 * collidables. Many rays are split into jobs, which workers claim from a shared counter and feed
 * to a batcher of their own. Both handlers shorten the ray at a hit and leave the choice of the
 * nearest to one helper.
 */
#include "golf/physics/GolfRay.h"

#include <atomic>

#include "golf/physics/GolfPhysicsWorld.h"
#include "physics/core/SimulationRayBatcher.h"

namespace Pendra::Physics {

using TorvekPhysics::CollidableMobility, TorvekPhysics::CollidableReference, TorvekPhysics::RayData;

namespace {

// Of two hits at the same distance the first one reported stays.
void KeepNearer(std::optional<GolfRayHit>& nearest, const GolfRayHit& hit) {
    if (!nearest || hit.distance < nearest->distance) {
        nearest = hit;
    }
}

class FilteredHit final : public TorvekPhysics::IRayHitHandler {
public:
    FilteredHit(const GolfPhysicsWorld& world, const GolfRay& ray) : world(world), ray(ray) {}

    bool AllowTest(CollidableReference collidable) override {
        if (collidable.Mobility() != CollidableMobility::Static) {
            return !ray.onlyStatic;
        }
        // Materials are told apart by address, so the world has to hand out references into this
        // same level's list. A negative index ends the test before that list is touched.
        return ray.materialToIgnore < 0 ||
               &world.GetMaterialFromHandle(collidable.StaticHandle()) !=
                   &world.PhysicsLevel().physicsMaterials[static_cast<std::size_t>(ray.materialToIgnore)];
    }
    void OnRayHit(const RayData&, float& maximumT, float t, float3 normal, CollidableReference collidable,
                  int) override {
        // Shortens the ray, so that after a hit at 3 on a ray of 10 only nearer ones still count.
        maximumT = t;
        KeepNearer(Nearest, {ray.origin + ray.direction * t, normal, t, collidable});
    }

    std::optional<GolfRayHit> Nearest;

private:
    const GolfPhysicsWorld& world;
    const GolfRay& ray;
};

class ManyHits final : public TorvekPhysics::IRayHitHandler {
public:
    explicit ManyHits(std::span<std::optional<GolfRayHit>> nearest) : nearest(nearest) {}

    bool AllowTest(CollidableReference) override { return true; }
    void OnRayHit(const RayData& ray, float& maximumT, float t, float3 normal, CollidableReference collidable,
                  int) override {
        maximumT = t;
        KeepNearer(nearest[static_cast<std::size_t>(ray.Id)], {ray.Origin + ray.Direction * t, normal, t, collidable});
    }

private:
    std::span<std::optional<GolfRayHit>> nearest;
};

}  // namespace

std::optional<GolfRayHit> GolfPhysicsWorld::Raycast(const GolfRay& ray) const {
    FilteredHit hit(*this, ray);
    simulation->RayCast(ray.origin, ray.direction, ray.distance, hit);
    return hit.Nearest;
}

std::optional<GolfRayHit> GolfPhysicsWorld::Spherecast(float3 position, float, float3 direction, float distance) const {
    return Raycast({position, direction, distance});
}

std::vector<std::optional<GolfRayHit>> GolfPhysicsWorld::Raycast(
    std::span<const GolfRay> rays, TorvekPhysics::IThreadDispatcher* threadDispatcher) const {
    constexpr std::size_t raysInJob = 2048;
    // Gets its full size before the handlers take spans over it. An index belongs to one job only,
    // so workers write to different slots without a lock.
    std::vector<std::optional<GolfRayHit>> hits(rays.size());
    std::atomic<std::size_t> nextJob = 0;
    const auto work = [&](TorvekPhysics::BufferPool& pool) {
        ManyHits handler(hits);
        TorvekPhysics::SimulationRayBatcher batcher(pool, *simulation, handler, raysInJob);
        // The counter rises atomically, so no two workers get the same job. 5000 rays give jobs
        // from 0, 2048 and 4096, the last with 904 rays; the next start, 6144, ends the loop.
        for (std::size_t start; (start = nextJob++ * raysInJob) < rays.size();) {
            const std::size_t end = std::min(start + raysInJob, rays.size());
            for (std::size_t i = start; i < end; ++i) {
                batcher.Add(rays[i].origin, rays[i].direction, rays[i].distance, static_cast<int>(i));
            }
        }
        // Rays may still wait in the batcher, and their hits are missing until it is flushed.
        batcher.Flush();
    };
    if (threadDispatcher) {
        threadDispatcher->DispatchWorkers([&](int worker) { work(threadDispatcher->GetThreadMemoryPool(worker)); });
    } else {
        TorvekPhysics::BufferPool pool;
        work(pool);
    }
    return hits;
}

}  // namespace Pendra::Physics
