// A picture in memory, and its way into a PNG file.
#pragma once

#include <filesystem>
#include <vector>

#include "engine/rendering/Color.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

struct Image {
    uint2 size{};
    std::vector<Color32> pixels;  // row by row, the lowest row first

    Image() = default;
    explicit Image(uint2 size, Color32 color = {}) : size(size), pixels(std::size_t{size.x} * size.y, color) {}

    Color32& At(std::uint32_t x, std::uint32_t y) { return pixels[std::size_t{y} * size.x + x]; }
    Color32 At(std::uint32_t x, std::uint32_t y) const { return pixels[std::size_t{y} * size.x + x]; }
    bool operator==(const Image&) const = default;
};

// Drops alpha: a screenshot is what the player sees. Throws std::runtime_error if the file can't be written.
void WritePng(const Image& image, const std::filesystem::path& file);

}  // namespace Pendra::Engine
