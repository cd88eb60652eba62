// What a device can afford: the quality levels that the settings choose from, and how many frames a second to draw.
#pragma once

#include <cstdint>

namespace Pendra::Engine {

struct QualityLevel {
    std::uint32_t shadowMapSize = 0;  // pixels along each side; 0 draws no shadows
    int shadowSamples = 4;            // along each side of the soft edge
    float shadowDistance = 90;        // metres
    float detailBias = 1;             // stretches the distances at which detail levels change
};

class Quality {
public:
    static constexpr QualityLevel levels[] = {{0, 0, 0, 0.6f}, {1024, 2, 60, 0.8f}, {2048, 3, 110, 1}};
    static constexpr int levelCount = static_cast<int>(sizeof(levels) / sizeof(levels[0]));

    static int LevelIndex() { return index; }
    // An index outside the levels takes the nearest.
    static void SetLevel(int value) { index = value < 0 ? 0 : value < levelCount ? value : levelCount - 1; }
    static const QualityLevel& Level() { return levels[index]; }

    // -1 leaves it to the device.
    static int TargetFrameRate() { return targetFrameRate; }
    static void SetTargetFrameRate(int value) { targetFrameRate = value; }

private:
    static inline int index = levelCount - 1;
    static inline int targetFrameRate = -1;
};

}  // namespace Pendra::Engine
