// Draws a hole from above and on it where random shots come to rest: white where they can be played on, blue in the
// water, red out of bounds and pink in the hole. Starting points are yellow.
//
//   shot_map LEVEL.json PICTURE.png [shots]
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "base/Files.h"
#include "bench/RandomShots.h"
#include "engine/rendering/Image.h"
#include "golf/physics/GolfPhysicsSolver.h"

using namespace Pendra;
using namespace Pendra::Physics;
using Engine::Color, Engine::Color32, Engine::Image;

namespace {

// Paints a level from above by casting a ray down through each pixel, then lets the solver work
// out random shots and marks where they end. Map holds the picture and converts places to pixels,
// with x along a row and z from row to row. Draw paints the ground first, then the shots and last
// the starting points, since each covers what is below it. It ends by writing the picture and
// printing how many shots had each outcome.
constexpr float metresPerPixel = 0.25f;

Color ColorOf(const PhysicsMaterial& material) {
    // The first match wins, so water that is also out of bounds is drawn as water.
    if (material.isWater) return {0.3f, 0.5f, 0.8f};
    if (material.isOutOfBounds) return {0.2f, 0.32f, 0.18f};
    if (!material.canBounceOn) return {0.92f, 0.84f, 0.6f};
    constexpr std::array<Color, 6> byClub{Color{0.27f, 0.5f, 0.24f}, {0.6f, 0.8f, 0.45f},  {0.47f, 0.72f, 0.32f},
                                          {0.92f, 0.84f, 0.6f},      {0.27f, 0.5f, 0.24f}, {0.6f, 0.9f, 0.45f}};
    // A type beyond the table takes the first colour.
    return byClub[material.clubTypeByte < byClub.size() ? material.clubTypeByte : 0];
}

class Map {
public:
    explicit Map(const GolfPhysicsWorld& world) {
        // The start values lie far outside a level, so the first point replaces them in x and z.
        float3 least{1e9f, 0, 1e9f}, most{-1e9f, 0, -1e9f};
        for (const BoundsGroup& group : world.PhysicsLevel().bounds.boundsGroups) {
            for (const float3 point : group.points) least = Min(least, point), most = Max(most, point);
        }
        constexpr float3 margin{20, 0, 20};
        corner = least - margin;
        // In pixels, with the margin on both sides: bounds of 100 by 60 metres give 560 by 400.
        const float3 size = (most + margin - corner) / metresPerPixel;
        image = Image({std::uint32_t(size.x), std::uint32_t(size.z)});
        std::vector<GolfRay> rays;
        for (std::uint32_t z = 0; z < image.size.y; ++z) {
            for (std::uint32_t x = 0; x < image.size.x; ++x) {
                // The half aims at the middle of the pixel, and 400 pixels are 100 metres, so a
                // ray of 300 reaches 200 metres below the corner's height.
                const float3 above = corner + float3{float(x) + 0.5f, 400, float(z) + 0.5f} * metresPerPixel;
                rays.push_back({above, {0, -1, 0}, 300});
            }
        }
        // The rays were added in the order of the pixels, row by row, so each result belongs to
        // the pixel at the same index. Where a ray meets nothing, the picture is black.
        std::ranges::transform(world.Raycast(rays), image.pixels.begin(), [&](const auto& ground) {
            return ground ? ColorAt(world, *ground) : Color{0, 0, 0};
        });
    }

    void Dot(float3 place, Color32 color) {
        const int x = int((place.x - corner.x) / metresPerPixel), z = int((place.z - corner.z) / metresPerPixel);
        // A dot is three pixels wide, and the parts beyond the picture's edge are left out.
        for (int i = x - 1; i <= x + 1; ++i) {
            for (int k = z - 1; k <= z + 1; ++k) {
                if (i >= 0 && k >= 0 && i < int(image.size.x) && k < int(image.size.y)) {
                    image.At(std::uint32_t(i), std::uint32_t(k)) = color;
                }
            }
        }
    }

    Image image;

private:
    // Slopes towards the right are lit.
    static Color ColorAt(const GolfPhysicsWorld& world, const GolfRayHit& ground) {
        const Color color = ColorOf(world.GetMaterialFromHandle(ground.collidable.StaticHandle()));
        // Flat ground gets 0.9, a slope whose normal leans 0.3 to the right 1.2, and one that
        // leans as far to the left 0.6.
        const float light = 0.9f + ground.normal.x;
        return color * Color{light, light, light};
    }

    float3 corner{};
};

void Draw(const PhysicsLevel& read, const char* picture, int shots) {
    // World and solver share this one copy of the level.
    const auto level = std::make_shared<PhysicsLevel>(read);
    const GolfPhysicsWorld world({.physicsLevel = level});
    GolfPhysicsSolver solver(level);
    RandomShots randomShots(world);
    Map map(world);
    std::array<int, 8> counts{};
    for (int i = 0; i < shots; ++i) {
        const SolverShotOutcome outcome =
            solver.CalculateShotOutcome(SolverShotInput::FromGolfBallShotInput(randomShots.Next()));
        constexpr std::array<Color32, 8> colors{
            {{}, {255, 255, 255}, {230, 40, 40}, {20, 20, 150}, {255, 0, 255}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}}};
        // The outcome's number is the index into both colours and counts, so it must stay below 8.
        const auto type = std::size_t(outcome.shotOutcomeType);
        ++counts[type];
        map.Dot(outcome.position, colors[type]);
    }
    for (const PhysicsSpawnPoint& point : level->spawnPoints.points) map.Dot(point.position, {255, 210, 0});
    WritePng(map.image, picture);
    for (std::size_t type = 0; type < counts.size(); ++type) {
        if (counts[type] > 0) std::printf("%s %d\n", TextOf(SolverShotOutcomeType(type)).c_str(), counts[type]);
    }
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount < 3) {
        std::fprintf(stderr, "usage: shot_map LEVEL.json PICTURE.png [shots]\n");
        return 2;
    }
    try {
        const auto text = ReadFile(arguments[1]);
        if (!text) throw std::runtime_error("can't be read");
        // Text that isn't a number counts as 0 shots, which leaves just the ground and the
        // starting points.
        Draw(PhysicsLevel::Import(*text, arguments[1]), arguments[2],
             argumentCount > 3 ? std::atoi(arguments[3]) : 1000);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], error.what());
        return 1;
    }
}
