/*
 * Packs small pictures into one shared texture and remembers where each lies. Find answers from
 * memory or paints the picture, takes room for it on a shelf and uploads it. When no room is left,
 * everything is forgotten and the generation rises, so places handed out earlier no longer hold.
 */
#include "engine/ui/Atlas.h"

#include <optional>
#include <stdexcept>

namespace Pendra::Engine {

Atlas& Atlas::Shared() {
    static Atlas atlas;
    return atlas;
}

void Atlas::Restart() {
    ++generation;
    places.clear();
    // The first shelf counts as full, which keeps the white patch at the corner free; pictures
    // start at height 8.
    shelves = {{0, 8, side}};
    texture.Update({}, Image({side, side}, {255, 255, 255, 0}));
    texture.Update({}, Image({4, 4}));
}

// Keeps a few pixels free between pictures, so that none shines into its neighbour.
std::optional<uint2> Atlas::TakeRoom(uint2 size) {
    constexpr std::uint32_t gap = 3;
    const std::uint32_t width = size.x + gap, height = size.y + gap;
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves) {
        // A shelf may be at most half as high again as needed: a picture 16 high takes 19 with its
        // gap and fits shelves from 19 to 28.
        const bool fits = shelf.height >= height && shelf.used + width <= side && shelf.height <= height + height / 2;
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    if (!best) {
        const std::uint32_t bottom = shelves.back().bottom + shelves.back().height;
        if (bottom + height > side || width > side) return std::nullopt;
        best = &shelves.emplace_back(Shelf{bottom, height, 0});
    }
    const uint2 corner{best->used, best->bottom};
    best->used += width;
    return corner;
}

Rectangle Atlas::Find(Key key, const std::function<Image()>& paint) {
    if (const auto known = places.find(key); known != places.end()) return known->second;
    const Image picture = paint();
    auto corner = TakeRoom(picture.size);
    if (!corner) {
        Restart();
        // Fails again only if the picture is too large even for an empty texture.
        corner = TakeRoom(picture.size);
        if (!corner) throw std::invalid_argument("A picture is too large for the shared texture");
    }
    texture.Update(*corner, picture);
    const float2 min{static_cast<float>(corner->x), static_cast<float>(corner->y)};
    const float2 size{static_cast<float>(picture.size.x), static_cast<float>(picture.size.y)};
    return places[key] = {min / static_cast<float>(side), (min + size) / static_cast<float>(side)};
}

}  // namespace Pendra::Engine
