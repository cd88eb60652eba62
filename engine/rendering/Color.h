// Colours as a painter sees them (sRGB), each channel from 0 to 1.
#pragma once

#include "base/JsonForm.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    constexpr bool operator==(const Color&) const = default;
};

constexpr Color operator*(Color x, Color y) {
    return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a};
}
using ::Lerp;  // of numbers and vectors
constexpr Color Lerp(Color from, Color to, float t) {
    return {from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
            from.a + (to.a - from.a) * t};
}

// The same colour in four bytes, red first: what vertices and pictures hold.
struct Color32 {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    constexpr Color32() = default;
    constexpr Color32(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    constexpr Color32(Color color) : r(Byte(color.r)), g(Byte(color.g)), b(Byte(color.b)), a(Byte(color.a)) {}

    constexpr operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    constexpr bool operator==(const Color32&) const = default;

private:
    static constexpr std::uint8_t Byte(float channel) {
        return channel > 0 ? static_cast<std::uint8_t>((channel < 1 ? channel : 1) * 255 + 0.5f) : 0;
    }
};

// Color32 from 0xRRGGBB, as palettes are written.
constexpr Color32 Hex(std::uint32_t rgb) {
    return {static_cast<std::uint8_t>(rgb >> 16), static_cast<std::uint8_t>(rgb >> 8), static_cast<std::uint8_t>(rgb)};
}

}  // namespace Pendra::Engine

namespace Pendra {

// In files a colour is a name from the palette, "#RRGGBB" or "#RRGGBBAA".
template <>
struct JsonForm<Engine::Color> {
    static void Read(const JsonValue& json, Engine::Color& value);
    static void Write(JsonWriter& json, const Engine::Color& value);
};

}  // namespace Pendra
