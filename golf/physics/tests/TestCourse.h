// Small holes for tests: one piece of ground whose height is a function of the place.
#pragma once

#include <functional>

#include "golf/physics/GolfPhysicsWorld.h"

namespace Pendra::Physics {

struct TestGround {
    float size = 400;  // of the whole ground, around the origin
    int squares = 20;  // along each side
    std::function<float(float x, float z)> height = [](float, float) { return 0.0f; };
};

inline PhysicsLevelSurface SurfaceOf(const TestGround& ground) {
    PhysicsLevelSurface surface;
    surface.name = "Ground";
    for (int i = 0; i <= ground.squares; ++i) {
        for (int k = 0; k <= ground.squares; ++k) {
            const float x = (static_cast<float>(i) / static_cast<float>(ground.squares) - 0.5f) * ground.size;
            const float z = (static_cast<float>(k) / static_cast<float>(ground.squares) - 0.5f) * ground.size;
            surface.vertices.push_back({x, ground.height(x, z), z});
        }
    }
    const auto corner = [&](int i, int k) { return i * (ground.squares + 1) + k; };
    for (int i = 0; i < ground.squares; ++i) {
        for (int k = 0; k < ground.squares; ++k) {
            for (const int vertex : {corner(i, k), corner(i, k + 1), corner(i + 1, k), corner(i + 1, k),
                                     corner(i, k + 1), corner(i + 1, k + 1)}) {
                surface.indices.push_back(vertex);
            }
        }
    }
    return surface;
}

// Grass all over, in bounds on the whole ground, a start in the middle and a hole far away.
inline PhysicsLevel TestLevel(const TestGround& ground = {}) {
    const float edge = ground.size / 2;
    PhysicsLevel level;
    level.levelSurfaces = {SurfaceOf(ground)};
    level.physicsMaterials = {{.name = "Grass"}};
    level.spawnPoints.points = {{.position = {0, ground.height(0, 0) + 0.05f, 0}, .hash = "Tee0", .isStarting = true}};
    level.bounds.boundsGroups = {{{{-edge, 0, -edge}, {edge, 0, -edge}, {edge, 0, edge}, {-edge, 0, edge}}}};
    level.physicsHole = {.radius = 0.1f, .position = {0, -500, 0}, .entrancePosition = {0, -500, 0}};
    level.killZoneYPosition = -50;
    return level;
}

inline GolfPhysicsConfiguration ConfigurationFor(const PhysicsLevel& level) {
    GolfPhysicsConfiguration configuration;
    configuration.physicsLevel = std::make_shared<PhysicsLevel>(level);
    return configuration;
}

struct TestCourse {
    GolfPhysicsWorld world;
    GolfBallPhysics& ball = world.GolfBallPhysics();

    explicit TestCourse(const PhysicsLevel& level = TestLevel()) : world(ConfigurationFor(level)) {}

    GolfBallShotInput ShotAt(float3 target) const {
        return {.spawnPoint = &world.PhysicsLevel().spawnPoints.points[0], .targetPosition = target};
    }
    // Returns the steps that it took; the limit when the ball never stopped.
    int PlayUntilStopped(int limit = 8000) {
        for (int step = 0; step < limit; ++step) {
            world.Update();
            if (ball.IsStopped()) {
                return step + 1;
            }
        }
        return limit;
    }
};

}  // namespace Pendra::Physics
