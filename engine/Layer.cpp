/*
 * Turns a layer mask into a list of layers for JSON and back: a mask of UI and Ball has the bits 2
 * + 32 = 34.
 */
#include "engine/Layer.h"

#include "base/JsonRecords.h"

namespace Pendra {

void JsonForm<Engine::LayerMask>::Read(const JsonValue& json, Engine::LayerMask& mask) {
    // Reading replaces the mask, so an empty list clears it.
    mask = {};
    std::vector<Engine::Layer> layers;
    ReadJson(json, layers);
    for (const Engine::Layer layer : layers) {
        mask.bits |= Engine::LayerMask{layer}.bits;
    }
}

void JsonForm<Engine::LayerMask>::Write(JsonWriter& json, const Engine::LayerMask& mask) {
    std::vector<Engine::Layer> layers;
    for (const auto& [layer, name] : NamesOf(Engine::Layer{})) {
        if (mask.Has(layer)) {
            layers.push_back(layer);
        }
    }
    WriteJson(json, layers);
}

}  // namespace Pendra
