/*
 * Fills woods with plants and sets stakes when the scene awakes, asking the terrain for the height
 * and kind of ground at each place. The ground must exist by then, which HoleTerrain's early
 * execution order provides. What is planted becomes a child of this object.
 */
#include "golf/gameplay/HolePlanting.h"

namespace Pendra::Puttwave {

void HolePlanting::Awake() {
    for (std::size_t i = 0; i < woods.size(); ++i) {
        Plant(woods[i], static_cast<std::uint32_t>(i));
    }
    if (stake) {
        SetStakes();
    }
}

void HolePlanting::SetStakes() {
    for (const HoleGround::Polygon& polygon : terrain->Ground().PlayArea()) {
        // Starting with a full spacing puts the first stake right on the first corner.
        float sinceLast = stakeSpacing;
        for (std::size_t i = 0; i < polygon.size(); ++i) {
            const float2 from = polygon[i], to = polygon[(i + 1) % polygon.size()];
            const float length = Distance(from, to);
            float along = stakeSpacing - sinceLast;
            for (; along < length; along += stakeSpacing) {
                const float2 place = Lerp(from, to, along / length);
                // A stake that would stand off the rough is left out, but the spacing runs on as
                // if it stood there.
                if (terrain->Ground().IsRough(place, 0)) {
                    Engine::Instantiate(*stake, terrain->OnGround(place), {}, &Transform());
                }
            }
            // Carries the rest of this edge around the corner. With a spacing of 12, an edge of 30
            // has stakes at 0, 12 and 24 and leaves 6, so the next edge begins at 6.
            sinceLast = length - along + stakeSpacing;
        }
    }
}

// A plant for each square of a grid, somewhere in it.
void HolePlanting::Plant(const Wood& wood, std::uint32_t number) {
    const BrushStrokes strokes(wood.along);
    const auto square = [&](float place) { return static_cast<int>(std::floor(place / wood.spacing)); };
    for (int x = square(strokes.Minimum().x); x <= square(strokes.Maximum().x); ++x) {
        for (int z = square(strokes.Minimum().y); z <= square(strokes.Maximum().y); ++z) {
            // Each wood has ten channels to itself, 120 to 129 for number 2, so that overlapping
            // woods don't draw the same numbers. At most ten can be used here.
            const auto chance = [&](std::uint32_t channel) { return Scattered(x, z, 100 + number * 10 + channel); };
            const float2 corner{static_cast<float>(x), static_cast<float>(z)};
            const float2 place = (corner + float2{chance(0), chance(1)}) * wood.spacing;
            if (strokes.Distance(place, 1) > 0 || !terrain->Ground().IsRough(place, wood.margin)) {
                continue;
            }
            // The factor keeps a chance of 1 inside the list: with three plants it gives 2.997,
            // hence index 2.
            const auto kind = static_cast<std::size_t>(chance(2) * 0.999f * static_cast<float>(wood.plants.size()));
            Engine::Transform& plant = Engine::Instantiate(*wood.plants[kind], terrain->OnGround(place),
                                                           EulerDegrees({0, chance(3) * 360, 0}), &Transform())
                                           .Transform();
            plant.SetLocalScale(plant.LocalScale() * Lerp(wood.smallest, wood.largest, chance(4)));
        }
    }
}

}  // namespace Pendra::Puttwave
