// A value that changes over time, as a smooth curve through keys.
#pragma once

#include <optional>
#include <vector>

#include "base/Fields.h"

namespace Pendra::Engine {

struct AnimationCurve {
    // The slopes are those with which the curve comes into the key and leaves it, in value per time.
    struct Key {
        float time = 0, value = 0;
        float inSlope = 0, outSlope = 0;

        bool operator==(const Key&) const = default;
        static constexpr auto Fields() {
            return FieldsOf(Field{"time", &Key::time}, Field{"value", &Key::value}, Field{"inSlope", &Key::inSlope},
                            Field{"outSlope", &Key::outSlope});
        }
    };

    std::vector<Key> keys;  // in order of time; none gives 0 everywhere

    // Before the first key and after the last the end's value holds.
    float Evaluate(float time) const;

    // Straight between two points.
    static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue);
    // Through keys that have no slopes yet. Between two keys it never leaves their range, so that a foot on the ground
    // stays there. With a period, the last key leads back to the first.
    static AnimationCurve Smooth(std::vector<Key> keys, std::optional<float> period = {});

    bool operator==(const AnimationCurve&) const = default;
    static constexpr auto Fields() { return FieldsOf(Field{"keys", &AnimationCurve::keys}); }
};

}  // namespace Pendra::Engine
