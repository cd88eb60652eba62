// How a surface is drawn: a shader and values for its parameters.
#pragma once

#include <string_view>
#include <vector>

#include "engine/DataAsset.h"
#include "engine/rendering/CreationOrder.h"
#include "engine/rendering/Shader.h"
#include "engine/rendering/Texture.h"

namespace Pendra::Engine {

// Renderers may share a material; one that wants its own colours works on a copy. Drawing a parameter that the shader
// does not have is a mistake of the caller and throws std::invalid_argument.
class Material : public DataAsset {
public:
    Material() : Material("Lit") {}
    explicit Material(Engine::Shader& shader);
    explicit Material(std::string_view shader) : Material(Engine::Shader::Named(shader)) {}

    Engine::Shader& Shader() const { return *shader; }

    bool HasFloat(std::string_view name) const { return shader->Find(name, Engine::Shader::Type::Float).has_value(); }
    bool HasColor(std::string_view name) const { return shader->Find(name, Engine::Shader::Type::Color).has_value(); }
    bool HasTexture(std::string_view name) const {
        return shader->Find(name, Engine::Shader::Type::Texture).has_value();
    }

    float Float(std::string_view name) const { return Value(name, Engine::Shader::Type::Float).value.r; }
    void SetFloat(std::string_view name, float value) { Value(name, Engine::Shader::Type::Float).value.r = value; }
    Engine::Color Color(std::string_view name = mainColor) const {
        return Value(name, Engine::Shader::Type::Color).value;
    }
    void SetColor(Engine::Color color) { SetColor(mainColor, color); }
    void SetColor(std::string_view name, Engine::Color color) {
        Value(name, Engine::Shader::Type::Color).value = color;
    }

    // None reads as plain white. The texture must outlive its use or be destroyed, never move.
    Ref<Texture> MainTexture() const { return Value(mainTexture, Engine::Shader::Type::Texture).texture; }
    void SetMainTexture(Ref<Texture> texture) { SetTexture(mainTexture, texture); }
    void SetTexture(std::string_view name, Ref<Texture> texture) {
        Value(name, Engine::Shader::Type::Texture).texture = texture;
    }
    // How often the main texture repeats over its coordinates from 0 to 1, and where it starts.
    float2 MainTextureScale() const;
    void SetMainTextureScale(float2 scale);
    float2 MainTextureOffset() const;
    void SetMainTextureOffset(float2 offset);

    // Makes the shader current with these values.
    void Use(Engine::Shader::Variant variant = Engine::Shader::Variant::Static) const;
    std::uint32_t Order() const { return order.Number(); }

private:
    static constexpr std::string_view mainColor = "_Color", mainTexture = "_MainTex";

    struct ParameterValue {
        Engine::Color value;  // a float in its first channel; of a texture its scale and offset
        Ref<Texture> texture;
    };

    const ParameterValue& Value(std::string_view name, Engine::Shader::Type type) const;
    ParameterValue& Value(std::string_view name, Engine::Shader::Type type) {
        return const_cast<ParameterValue&>(std::as_const(*this).Value(name, type));
    }

    Engine::Shader* shader;  // lives as long as the program runs
    std::vector<ParameterValue> values;
    CreationOrder order;
};

}  // namespace Pendra::Engine
