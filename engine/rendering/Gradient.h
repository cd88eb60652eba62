// Colours that change over a range from 0 to 1.
#pragma once

#include <vector>

#include "base/Fields.h"
#include "engine/rendering/Color.h"

namespace Pendra::Engine {

// Colour and opacity have keys of their own, each list in order of time.
struct Gradient {
    struct ColorKey {
        Color color{};  // its alpha is not used
        float time = 0;

        bool operator==(const ColorKey&) const = default;
        static constexpr auto Fields() {
            return FieldsOf(Field{"color", &ColorKey::color}, Field{"time", &ColorKey::time}.Between(0, 1));
        }
    };
    struct AlphaKey {
        float alpha = 1;
        float time = 0;

        bool operator==(const AlphaKey&) const = default;
        static constexpr auto Fields() {
            return FieldsOf(Field{"alpha", &AlphaKey::alpha}.Between(0, 1),
                            Field{"time", &AlphaKey::time}.Between(0, 1));
        }
    };

    std::vector<ColorKey> colorKeys{{}};
    std::vector<AlphaKey> alphaKeys{{}};

    // Before the first key and after the last the end's value holds.
    Color Evaluate(float time) const;

    bool operator==(const Gradient&) const = default;
    static constexpr auto Fields() {
        return FieldsOf(Field{"colorKeys", &Gradient::colorKeys}, Field{"alphaKeys", &Gradient::alphaKeys});
    }
};

}  // namespace Pendra::Engine
