// Solves shots on a hole and tells how many steps of the whole golf world, ground rays included, fit into a yard.
//
//   golf_yards [LEVEL.json...]       on hills of its own without a level
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "base/Files.h"
#include "bench/RandomShots.h"
#include "bench/Yardstick.h"

using namespace Pendra;
using namespace Pendra::Physics;

namespace {

// Plays 1000 random shots in a golf world and prints how many physics steps fit into one yard, the
// time of a fixed amount of work. Each path given to main is imported as a level; without one,
// Hills makes a mesh of rolling ground. Measure steps the world after each shot until the ball has
// stopped or the step limit is reached. The mesh, the tee and the hole's entrance take their
// heights from one formula, so they stay together if it changes.
float Height(float x, float z) {
    return 1.5f * std::sin(0.05f * x) * std::cos(0.043f * z) + 0.2f * std::sin(0.31f * x + 0.2f * z);
}

// The grid has 111 by 111 vertices, and each square becomes two triangles, so the level has 24,200
// of them.
PhysicsLevel Hills() {
    constexpr int squares = 110;
    constexpr float size = 320, edge = size / 2;
    PhysicsLevelSurface ground;
    for (int i = 0; i <= squares; ++i) {
        for (int k = 0; k <= squares; ++k) {
            const float x = (float(i) / squares - 0.5f) * size, z = (float(k) / squares - 0.5f) * size;
            ground.vertices.push_back({x, Height(x, z), z});
            if (i < squares && k < squares) {
                // Vertices lie z by z within each x, so the neighbour in x is 111 places on: for i
                // = 1 and k = 2, corner is 113 and beside is 224.
                const int corner = i * (squares + 1) + k, beside = corner + squares + 1;
                ground.indices.insert(ground.indices.end(),
                                      {corner, corner + 1, beside, beside, corner + 1, beside + 1});
            }
        }
    }
    PhysicsLevel level;
    level.levelSurfaces = {ground};
    level.physicsMaterials = {{.name = "Grass"}};
    level.spawnPoints.points = {{.position = {0, Height(0, 0) + 0.05f, 0}, .hash = "Tee0"}};
    level.bounds.boundsGroups = {{{{-edge, 0, -edge}, {edge, 0, -edge}, {edge, 0, edge}, {-edge, 0, edge}}}};
    level.physicsHole = {.radius = 0.15f, .position = {0, -100, 0}, .entrancePosition = {110, Height(110, 40), 40}};
    // The ground stays within 1.7 of zero, so this height lies below all of it.
    level.killZoneYPosition = -20;
    return level;
}

std::size_t TriangleCount(const PhysicsLevel& level) {
    std::size_t count = 0;
    for (const PhysicsLevelSurface& surface : level.levelSurfaces) count += surface.indices.size() / 3;
    return count;
}

void Measure(const char* name, const PhysicsLevel& level) {
    constexpr int shots = 1000, stepLimit = 8000;
    GolfPhysicsWorld world({.physicsLevel = std::make_shared<PhysicsLevel>(level)});
    RandomShots randomShots(world);

    // The yard is timed before and after the shots and averaged, which evens out a machine that
    // grows faster or slower in between.
    const double yardBefore = Yardstick::MillisecondsPerYard();
    const double start = Yardstick::Now();
    int steps = 0, endless = 0;
    for (int i = 0; i < shots; ++i) {
        world.ShotBall(randomShots.Next());
        int step = 0;
        // A ball that needs all 8000 steps counts as endless, even if the last of them stops it.
        for (; step < stepLimit && !world.GolfBallPhysics().IsStopped(); ++step) world.Update();
        steps += step;
        endless += step == stepLimit;
    }
    const double milliseconds = Yardstick::Now() - start;
    const double yard = (yardBefore + Yardstick::MillisecondsPerYard()) / 2;
    std::printf(
        "%s: %.0f steps a yard (%.3f us a step, %.3f ms a yard), %d steps a shot, %d of %d endless, "
        "%zu triangles\n",
        name, steps / milliseconds * yard, milliseconds * 1000 / steps, yard, steps / shots, endless, shots,
        TriangleCount(level));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount < 2) Measure("hills", Hills());
    for (int i = 1; i < argumentCount; ++i) {
        try {
            const auto text = ReadFile(arguments[i]);
            if (!text) throw std::runtime_error("can't be read");
            // The first level that fails ends the program, and those after it aren't measured.
            Measure(arguments[i], PhysicsLevel::Import(*text, arguments[i]));
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s: %s\n", arguments[i], error.what());
            return EXIT_FAILURE;
        }
    }
}
