// The size of what the player looks at, in pixels; also where nothing is drawn.
#pragma once

#include "base/Event.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

class Screen {
public:
    struct Area {
        float2 corner{}, size{};  // from the lower left corner
    };

    static uint2 Size() { return size; }
    static float Aspect() { return static_cast<float>(size.x) / static_cast<float>(size.y); }
    // The part that no notch or rounded corner covers.
    static Area SafeArea() { return {safeCorner, float2{float(size.x), float(size.y)} - safeCorner - safeFarCorner}; }

    static void SetSize(uint2 value) {
        if (value != size) {
            size = value;
            SizeChanged().Raise();
        }
    }
    // The moment to resize off-screen targets that are as large as the screen, and to draw them again.
    static Event<>& SizeChanged() {
        static Event<> event;
        return event;
    }
    // What is covered on the left and below, and on the right and above.
    static void SetCovered(float2 leftAndBelow, float2 rightAndAbove) {
        safeCorner = leftAndBelow;
        safeFarCorner = rightAndAbove;
    }

private:
    static inline uint2 size{1080, 2340};
    static inline float2 safeCorner{}, safeFarCorner{};
};

}  // namespace Pendra::Engine
