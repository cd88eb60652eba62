// Layers sort objects for cameras and hit tests.
#pragma once

#include <cstdint>
#include <initializer_list>

#include "base/Enums.h"
#include "base/JsonForm.h"

namespace Pendra::Engine {

enum class Layer : std::uint8_t { Default, UI, Bounds, FarScenery, Crowd, Ball };
constexpr auto NamesOf(Layer) {
    return EnumNames(Layer::Default, "Default", "UI", "Bounds", "FarScenery", "Crowd", "Ball");
}

// Any number of layers.
struct LayerMask {
    std::uint32_t bits = 0;

    constexpr LayerMask() = default;
    constexpr LayerMask(std::initializer_list<Layer> layers) {
        for (const Layer layer : layers) {
            bits |= 1u << static_cast<unsigned>(layer);
        }
    }

    static constexpr LayerMask Everything() {
        LayerMask mask;
        mask.bits = ~0u;
        return mask;
    }

    constexpr bool Has(Layer layer) const { return (bits >> static_cast<unsigned>(layer) & 1) != 0; }
    constexpr bool operator==(const LayerMask&) const = default;
};

}  // namespace Pendra::Engine

namespace Pendra {

// In files a mask is the list of its layers' names.
template <>
struct JsonForm<Engine::LayerMask> {
    static void Read(const JsonValue& json, Engine::LayerMask& mask);
    static void Write(JsonWriter& json, const Engine::LayerMask& mask);
};

}  // namespace Pendra
