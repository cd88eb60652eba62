/*
 * Finds the two keys around a time and blends between them, separately for colour and opacity.
 */
#include "engine/rendering/Gradient.h"

#include <cstddef>

#include "math/Vectors.h"

namespace Pendra::Engine {

namespace {

template <class Key, class Value>
Value Between(const std::vector<Key>& keys, Value Key::* value, float time, Value whenEmpty) {
    if (keys.empty()) return whenEmpty;
    if (time <= keys.front().time) return keys.front().*value;
    for (std::size_t next = 1; next < keys.size(); ++next) {
        const Key &from = keys[next - 1], &to = keys[next];
        // Here from.time <= time < to.time, so the divisor is never zero. Between keys at 0.2 and
        // 0.6, time 0.3 gives 0.25. Two keys at the same time make a hard step.
        if (time < to.time) return Lerp(from.*value, to.*value, (time - from.time) / (to.time - from.time));
    }
    return keys.back().*value;
}

}  // namespace

Color Gradient::Evaluate(float time) const {
    Color result = Between(colorKeys, &ColorKey::color, time, Color{});
    // Replaces the alpha that came with the colour keys; without alpha keys the result is opaque.
    result.a = Between(alphaKeys, &AlphaKey::alpha, time, 1.0f);
    return result;
}

}  // namespace Pendra::Engine
