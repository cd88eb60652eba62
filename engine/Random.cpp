#include "engine/Random.h"

#include <random>

#include "math/Vectors.h"

namespace Pendra::Engine {
namespace {

std::mt19937 generator;

}  // namespace

void Random::SetSeed(std::uint32_t seed) {
    generator.seed(seed);
}

int Random::Below(int count) {
    return std::uniform_int_distribution(0, count - 1)(generator);
}

float Random::Between(float minimum, float maximum) {
    constexpr float steps = 1 << 24;  // as many as a float tells apart between 0 and 1
    return Lerp(minimum, maximum, static_cast<float>(generator() >> 8) / (steps - 1));
}

}  // namespace Pendra::Engine
