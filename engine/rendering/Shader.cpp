/*
 * Reads shader files, compiles them when needed and sets the drawing state that goes with them.
 * Reading sorts the lines into a shared, a vertex and a fragment text, while directives fill the
 * state and the parameter list. Use picks one program per variant and compiles it if it is missing
 * or older than the current definitions; then it makes program and state current. The index of a
 * parameter in the list is also its index in the locations of each compiled program, so the order
 * must not change after reading.
 */
#include "engine/rendering/Shader.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <map>
#include <memory>
#include <sstream>
#include <stdexcept>

#include "base/Text.h"
#include "engine/Content.h"

namespace Pendra::Engine {

namespace {

std::string currentDefinitions;
// Starts above the 0 of a fresh Program, so no program counts as current before it has been
// compiled.
std::uint32_t currentDefinitionsVersion = 1;

std::string FileOf(std::string_view name) {
    return Content::Folder() + "/shaders/" + std::string(name) + ".glsl";
}

// The place of a word in a list that starts with the enum's first value.
template <class Enum>
Enum Choose(std::string_view word, std::initializer_list<std::string_view> words, const std::string& place) {
    // The position becomes the enum's value, so the words must stand in the enum's order: "crowd"
    // is at 1, which is RenderQueue::Crowd.
    const auto found = std::ranges::find(words, word);
    if (found == words.end()) throw std::runtime_error(place + ": unknown word " + Quoted(word));
    return static_cast<Enum>(found - words.begin());
}

GLuint CompileStage(GLenum stage, const std::string& source, const std::string& name) {
    const GLuint shader = glCreateShader(stage);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char log[2000] = "";
        glGetShaderInfoLog(shader, sizeof(log), nullptr, log);
        // Nothing else owns the handle yet, so it must be released before the throw.
        glDeleteShader(shader);
        throw std::runtime_error("Shader " + name + ": " + log);
    }
    return shader;
}

// Sets each switch both on and off, so that nothing is left over from the shader used before.
void Apply(const Shader::State& state) {
    const auto enable = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
    enable(GL_BLEND, state.blend != Shader::Blend::None);
    // Alpha of the target grows towards opaque, so that an off-screen picture can be laid over another.
    switch (state.blend) {
        case Shader::Blend::None:
            break;
        case Shader::Blend::Alpha:
            // Half-opaque over half-opaque gives an alpha of 0.5 + 0.5 * 0.5 = 0.75; with
            // GL_SRC_ALPHA in third place it would stay at 0.5.
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case Shader::Blend::Additive:
            // Adds light but leaves the target's alpha as it was.
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
            break;
        case Shader::Blend::Premultiplied:
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
    }
    enable(GL_CULL_FACE, state.cull != Shader::Cull::None);
    glCullFace(state.cull == Shader::Cull::Front ? GL_FRONT : GL_BACK);
    glFrontFace(GL_CW);
    enable(GL_DEPTH_TEST, state.depth != Shader::Depth::None);
    glDepthFunc(GL_LEQUAL);
    // The mask also governs glClear, so it must be on again before a depth buffer is cleared.
    glDepthMask(state.depth == Shader::Depth::Write);
}

}  // namespace

Shader& Shader::Named(std::string_view name) {
    static std::map<std::string, std::unique_ptr<Shader>, std::less<>> shaders;
    auto found = shaders.find(name);
    if (found == shaders.end()) {
        // Built in place on the heap, because `section` points into the shader itself and would go
        // wrong in a copy. If reading throws, nothing is stored and the next call tries again.
        auto shader = std::make_unique<Shader>(std::string(name), Content::Read(FileOf(name)));
        found = shaders.emplace(name, std::move(shader)).first;
    }
    return *found->second;
}

Shader::Shader(std::string name, std::string_view source) : name(std::move(name)) {
    // Takes the member, as the parameter of the same name has been moved from.
    Read(source, this->name);
}

// Calls itself through @include. Each file counts its own lines for messages, but the section,
// state and parameters are shared, so a section chosen in an included file stays chosen after it.
void Shader::Read(std::string_view source, const std::string& file) {
    std::istringstream lines{std::string(source)};
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        if (line.starts_with('@')) {
            ReadDirective(line, file + ":" + std::to_string(number));
        } else {
            *section += line;
        }
        *section += '\n';
    }
}

void Shader::ReadDirective(std::string_view line, const std::string& place) {
    std::istringstream words{std::string(line.substr(1))};
    std::string directive, word;
    words >> directive >> word;

    if (directive == "vertex") {
        section = &vertex;
    } else if (directive == "fragment") {
        section = &fragment;
    } else if (directive == "include") {
        Read(Content::Read(FileOf(word)), word);
    } else if (directive == "queue") {
        state.queue = Choose<RenderQueue>(word, {"opaque", "crowd", "water", "transparent"}, place);
    } else if (directive == "blend") {
        state.blend = Choose<Blend>(word, {"none", "alpha", "additive", "premultiplied"}, place);
    } else if (directive == "cull") {
        state.cull = Choose<Cull>(word, {"back", "front", "none"}, place);
    } else if (directive == "depth") {
        state.depth = Choose<Depth>(word, {"write", "read", "none"}, place);
    } else {
        // Any word not handled above must be a parameter's type, or Choose throws with the place.
        const Type type = Choose<Type>(directive, {"float", "color", "texture"}, place);
        Parameter parameter{word, type};
        // Numbers that are left out stay 0: "@float _Gloss 0.5" gives 0.5, 0, 0, 0.
        words >> parameter.initial.r >> parameter.initial.g >> parameter.initial.b >> parameter.initial.a;
        constexpr std::string_view kinds[] = {"float ", "vec4 ", "sampler2D "};
        *section += "uniform " + std::string(kinds[static_cast<int>(type)]) + word + ";";
        if (type == Type::Texture) {
            *section += " uniform vec4 " + word + "_Window;";
            // For a texture the initial value is its window, scale 1 and offset 0, whatever
            // numbers the line held.
            parameter.initial = {1, 1, 0, 0};
        }
        parameters.push_back(std::move(parameter));
    }
}

std::optional<std::size_t> Shader::Find(std::string_view parameter, Type type) const {
    const auto found = std::ranges::find_if(
        parameters, [&](const Parameter& candidate) { return candidate.name == parameter && candidate.type == type; });
    if (found == parameters.end()) return std::nullopt;
    return static_cast<std::size_t>(found - parameters.begin());
}

// Deletes nothing: the new version makes each program compile again at its next use. Definitions
// that aren't empty must end with a line break, since the next #define is appended directly.
void Shader::SetDefinitions(std::string definitions) {
    if (definitions == currentDefinitions) return;
    currentDefinitions = std::move(definitions);
    ++currentDefinitionsVersion;
}

void Shader::Use(Variant variant) {
    Program& program = programs[static_cast<int>(variant)];
    if (!program.program || program.definitionsVersion != currentDefinitionsVersion) Compile(program, variant);
    // Set after compiling, so that Location and WindowLocation read the lists of a finished
    // program.
    current = &program;
    glUseProgram(program.program.Name());
    Apply(state);
}

void Shader::Compile(Program& program, Variant variant) {
    constexpr const char* variantDefinitions[] = {"", "#define SKINNED\n", "#define THINNED\n"};
    // GLSL wants #version before all else, so the definitions follow it. A skinned vertex stage
    // continues with SKINNED, VERTEX, the shared text and the vertex text.
    const std::string head =
        "#version 300 es\nprecision highp float;\nprecision highp int;\n"
        "precision highp sampler2DShadow;\n" +
        currentDefinitions + variantDefinitions[static_cast<int>(variant)];
    program.program = GpuObject(GpuObject::Kind::Program);
    const GLuint object = program.program.Name();
    for (const auto& [stage, definition, text] : {std::tuple{GL_VERTEX_SHADER, "#define VERTEX\n", &vertex},
                                                  std::tuple{GL_FRAGMENT_SHADER, "#define FRAGMENT\n", &fragment}}) {
        const GLuint shader = CompileStage(static_cast<GLenum>(stage), head + definition + shared + *text, name);
        glAttachShader(object, shader);
        // While attached, the shader is only marked for deletion and goes when the program does.
        glDeleteShader(shader);
    }
    glLinkProgram(object);
    GLint linked = 0;
    glGetProgramiv(object, GL_LINK_STATUS, &linked);
    if (!linked) {
        char log[2000] = "";
        glGetProgramInfoLog(object, sizeof(log), nullptr, log);
        throw std::runtime_error("Shader " + name + ": " + log);
    }
    // Reached only after linking, so a program that failed keeps its old version and is compiled
    // again at the next use.
    program.definitionsVersion = currentDefinitionsVersion;
    Locate(program);
}

// Finds the places of the parameters, and tells the program where textures and shared blocks are bound.
void Shader::Locate(Program& program) const {
    const GLuint object = program.program.Name();
    // glUniform1i writes to the program in use, so this must come before the units are set.
    glUseProgram(object);
    program.locations.clear();
    program.windowLocations.clear();
    int unit = 0;
    for (const Parameter& parameter : parameters) {
        const int location = glGetUniformLocation(object, parameter.name.c_str());
        // A uniform the compiler dropped gives -1, which is kept to hold the indexes in step;
        // OpenGL ignores writes to it.
        program.locations.push_back(location);
        program.windowLocations.push_back(glGetUniformLocation(object, (parameter.name + "_Window").c_str()));
        // Textures take units 0, 1, 2 in the order of declaration, which leaves seven before the
        // shadow map's unit 7.
        if (parameter.type == Type::Texture) glUniform1i(location, unit++);
    }
    glUniform1i(glGetUniformLocation(object, "shadowMap"), shadowMapUnit);
    for (const auto& [block, binding] : {std::pair{"Frame", frameBinding}, std::pair{"Bones", boneBinding}}) {
        const GLuint index = glGetUniformBlockIndex(object, block);
        // A shader that doesn't use a block has no index for it and is passed over.
        if (index != GL_INVALID_INDEX) glUniformBlockBinding(object, index, binding);
    }
}

}  // namespace Pendra::Engine
