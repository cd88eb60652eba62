// What the game is told on its command line.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "math/Vectors.h"

namespace Pendra::Puttwave {

struct Options {
    std::string scene = "PhysicsResearch";
    std::optional<int> frames;  // then the game ends, and all of them last a sixtieth of a second
    std::string screenshot;     // the PNG file for the last frame
    uint2 size{540, 1080};      // of the window

    static constexpr const char* Usage =
        "puttwave [--scene NAME] [--frames N] [--screenshot FILE.png] [--size WIDTHxHEIGHT]";

    // Throws std::invalid_argument for what it does not know.
    static Options From(std::span<const char* const> arguments);
};

}  // namespace Pendra::Puttwave
