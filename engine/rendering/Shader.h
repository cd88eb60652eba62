// A program of the graphics processor with its drawing state and named parameters, read from content/shaders/.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Ref.h"
#include "engine/rendering/Color.h"
#include "engine/rendering/GpuObject.h"

namespace Pendra::Engine {

// The order in which a camera draws; the interface follows after the last camera.
enum class RenderQueue { Opaque, Crowd, Water, Transparent };

// A shader file begins with lines like these; the sections @vertex and @fragment follow:
//     @include Lighting             text of another file, for both sections
//     @queue transparent            opaque (also when left out), crowd, water or transparent
//     @blend alpha                  none (also when left out), alpha, additive or premultiplied
//     @cull none                    back (also when left out), front or none
//     @depth read                   write (also when left out), read or none
//     @float _Gloss 0.5             a parameter and its value until a material sets it
//     @color _Color 1 1 1 1
//     @texture _MainTex             white until set; comes with the uniform vec4 _MainTex_Window: scale, then offset
class Shader : public Referable {
public:
    enum class Blend { None, Alpha, Additive, Premultiplied };
    enum class Cull { Back, Front, None };
    enum class Depth { Write, Read, None };
    enum class Type { Float, Color, Texture };
    // Where every shader finds what the painter hands to all of them.
    static constexpr unsigned shadowMapUnit = 7, frameBinding = 0, boneBinding = 1;

    enum class Variant { Static, Skinned, Thinned };  // thinned: plants that are close to the viewer

    struct Parameter {
        std::string name;
        Type type{};
        Color initial{0, 0, 0, 0};
    };

    struct State {
        RenderQueue queue = RenderQueue::Opaque;
        Blend blend = Blend::None;
        Cull cull = Cull::Back;
        Depth depth = Depth::Write;
    };

    // The shader of that name, read once. Throws std::runtime_error with the file and line of a fault.
    static Shader& Named(std::string_view name);

    // `source` is a shader file's text.
    Shader(std::string name, std::string_view source);

    const std::string& Name() const { return name; }
    const State& DrawingState() const { return state; }
    const std::vector<Parameter>& Parameters() const { return parameters; }
    // The place of a parameter in Parameters().
    std::optional<std::size_t> Find(std::string_view parameter, Type type) const;

    // Makes the program and its state current, compiling it at its first use.
    void Use(Variant variant = Variant::Static);
    // For the program in use: where each parameter goes, and where a texture's window goes.
    int Location(std::size_t parameter) const { return current->locations[parameter]; }
    int WindowLocation(std::size_t parameter) const { return current->windowLocations[parameter]; }

    // Drops every compiled program, so that the next use sees changed definitions.
    static void SetDefinitions(std::string definitions);

private:
    struct Program {
        GpuObject program;
        std::uint32_t definitionsVersion = 0;
        std::vector<int> locations, windowLocations;
    };

    void Read(std::string_view source, const std::string& file);
    void ReadDirective(std::string_view line, const std::string& place);
    void Compile(Program& program, Variant variant);
    void Locate(Program& program) const;

    std::string name;
    State state;
    std::vector<Parameter> parameters;
    std::string shared, vertex, fragment;
    std::string* section = &shared;
    Program programs[3];
    Program* current = nullptr;
};

}  // namespace Pendra::Engine
