/*
 * Holds one value for each parameter of a shader and hands them to OpenGL before drawing. The
 * values stand in the order of the shader's parameters, so one index serves the shader's list, its
 * uniform locations and the values here. Getters and setters look a parameter up by name and type
 * through Value, which throws if there is none.
 */
#include "engine/rendering/Material.h"

#include <epoxy/gl.h>

#include <stdexcept>

namespace Pendra::Engine {

namespace {

Texture& WhiteTexture() {
    static Texture white(Image({1, 1}));
    return white;
}

}  // namespace

Material::Material(Engine::Shader& shader) : shader(&shader) {
    for (const Engine::Shader::Parameter& parameter : shader.Parameters()) values.push_back({parameter.initial, {}});
}

const Material::ParameterValue& Material::Value(std::string_view name, Engine::Shader::Type type) const {
    const auto place = shader->Find(name, type);
    if (!place) {
        // Indexed by the number of the type, so the order must follow that of Shader::Type.
        constexpr std::string_view kinds[] = {"float", "color", "texture"};
        throw std::invalid_argument("Shader " + shader->Name() + " has no " +
                                    std::string(kinds[static_cast<int>(type)]) + " " + std::string(name));
    }
    return values[*place];
}

float2 Material::MainTextureScale() const {
    const Engine::Color window = Value(mainTexture, Engine::Shader::Type::Texture).value;
    // Red and green hold the scale, blue and alpha the offset; each setter leaves the other pair
    // alone.
    return {window.r, window.g};
}
void Material::SetMainTextureScale(float2 scale) {
    Engine::Color& window = Value(mainTexture, Engine::Shader::Type::Texture).value;
    window.r = scale.x;
    window.g = scale.y;
}
float2 Material::MainTextureOffset() const {
    const Engine::Color window = Value(mainTexture, Engine::Shader::Type::Texture).value;
    return {window.b, window.a};
}
void Material::SetMainTextureOffset(float2 offset) {
    Engine::Color& window = Value(mainTexture, Engine::Shader::Type::Texture).value;
    window.b = offset.x;
    window.a = offset.y;
}

void Material::Use(Engine::Shader::Variant variant) const {
    shader->Use(variant);
    // Counts textures, not parameters: a texture, a float and a texture take units 0 and 1. No
    // sampler is set here, so the shader must expect its textures in that order.
    unsigned unit = 0;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const auto& [value, texture] = values[i];
        switch (shader->Parameters()[i].type) {
            case Engine::Shader::Type::Float:
                glUniform1f(shader->Location(i), value.r);
                break;
            case Engine::Shader::Type::Color:
                // Reads four floats from r on, so the channels must lie next to each other.
                glUniform4fv(shader->Location(i), 1, &value.r);
                break;
            case Engine::Shader::Type::Texture:
                glUniform4fv(shader->WindowLocation(i), 1, &value.r);
                (texture ? *texture : WhiteTexture()).Bind(unit++);
                break;
        }
    }
}

}  // namespace Pendra::Engine
