// Shots as a careless player makes them: somewhere towards the hole, with any spin, curl, power and miss.
#pragma once

#include <random>

#include "golf/physics/GolfPhysicsWorld.h"

namespace Pendra::Physics {

// The same ones for each level, on every machine.
class RandomShots {
public:
    explicit RandomShots(const GolfPhysicsWorld& world) : world(world) {}

    GolfBallShotInput Next() {
        const auto& points = world.PhysicsLevel().spawnPoints.points;
        const PhysicsSpawnPoint& start = points[random() % points.size()];
        const float3 toHole = world.PhysicsLevel().physicsHole.entrancePosition - start.position;
        for (;;) {
            const float3 target = start.position + toHole * (0.7f + 0.4f * Any()) + float3{12 * Any(), 0, 12 * Any()};
            if (const auto ground = world.Raycast({target + float3{0, 100, 0}, {0, -1, 0}, 200, true})) {
                return {.spawnPoint = &start,
                        .targetPosition = ground->position,
                        .wind = {Any(), Any()},
                        .accuracy = Any(),
                        .power = 0.3f * Any(),
                        .topBackSpin = Any(),
                        .sideSpin = Any(),
                        .curl = 0.5f * Any()};
            }
        }
    }

private:
    // From -1 to 1.
    float Any() { return static_cast<float>(static_cast<std::int32_t>(random())) * 0x1p-31f; }

    const GolfPhysicsWorld& world;
    std::mt19937 random{1};
};

}  // namespace Pendra::Physics
