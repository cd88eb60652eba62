// Chance in the game. Never in physics, where the same shot must fly the same way everywhere.
#pragma once

#include <cstdint>

namespace Pendra::Engine {

// Every run draws the same numbers until somebody sets another seed, as the game does when it starts for a player.
class Random {
public:
    static void SetSeed(std::uint32_t seed);

    // One of the whole numbers from 0 up to, not including, the count, each as likely as the others.
    static int Below(int count);
    // From the minimum to the maximum.
    static float Between(float minimum, float maximum);
};

}  // namespace Pendra::Engine
