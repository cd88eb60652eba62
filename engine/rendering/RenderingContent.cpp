/*
 * Turns JSON descriptions into meshes, pictures and materials, and registers the rendering
 * components and asset types. A mesh grows in a MeshBuilder: copied geometry and bones first, then
 * the parts and softened seams; blend shapes follow once the mesh itself is built. A material gets
 * its shader before its parameters, because the shader decides which names exist and how their
 * JSON is read.
 */
#include "engine/rendering/RenderingContent.h"

#include <bit>

#include "engine/ComponentRegistry.h"
#include "engine/DataAssetFiles.h"
#include "engine/rendering/BillboardRenderer.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/rendering/Light.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/rendering/MeshParts.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/Palette.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/rendering/PictureParts.h"
#include "engine/rendering/Projector.h"
#include "engine/rendering/SkinnedMeshRenderer.h"
#include "engine/rendering/TrailRenderer.h"
#include "engine/rendering/Turntable.h"

namespace Pendra {

namespace Engine {
namespace {

struct MeshDescription {
    Ref<const Mesh> like;                    // begins as a copy of this one, with its bones,
    std::map<std::string, Color> repainted;  // where these colours of the palette become others
    std::vector<MeshPart> parts;
    std::string bones;            // the template whose objects move the mesh, standing as the mesh was made for them
    float softSeams = 0;          // metres, as in MeshBuilder::SoftenSeams
    float sway = 0, flutter = 0;  // as the mesh's own
    std::vector<MeshStretch> blendShapes;

    static constexpr auto Fields() {
        return FieldsOf(Field{"like", &MeshDescription::like}, Field{"repainted", &MeshDescription::repainted},
                        Field{"parts", &MeshDescription::parts}, Field{"bones", &MeshDescription::bones},
                        Field{"softSeams", &MeshDescription::softSeams}.Between(0, 100),
                        Field{"sway", &MeshDescription::sway}.Between(0, 1),
                        Field{"flutter", &MeshDescription::flutter}.Between(0, 10),
                        Field{"blendShapes", &MeshDescription::blendShapes});
    }
};

// Adds a bone for each object below the root, inactive ones too. Names and bind poses are pushed
// in pairs, so that one index serves both lists. Bones already taken over from another mesh stay
// in front and keep their indexes.
void BindTo(const GameObject& bones, Mesh& mesh) {
    for (const Transform* bone : bones.GetComponentsInChildren<Transform>(Inactive::Include)) {
        if (bone == &bones.Transform()) continue;  // stands for the whole model, under any name
        mesh.BoneNames.push_back(bone->Name());
        // Leads from the template's world space, in which the mesh was made, into the bone's own.
        // For an unturned, unscaled bone at height 2, a vertex at height 2.5 lands at 0.5.
        mesh.BindPoses.push_back(InverseOfPlacement(bone->LocalToWorld()));
    }
}

// Each vertex colour is looked up once, by its old value, so two palette colours can be swapped
// without one repainting setting off the other.
void BeginWith(const Mesh& other, const std::map<std::string, Color>& repainted, MeshBuilder& builder, Mesh& mesh) {
    std::vector<Color32> colors(other.Colors().begin(), other.Colors().end());
    std::map<std::uint32_t, Color32> paints;
    // Compares the whole 32-bit value, so a colour that is merely close to one of the palette
    // stays as it is.
    const auto key = [](Color32 color) { return std::bit_cast<std::uint32_t>(color); };
    for (const auto& [name, color] : repainted) paints[key(Palette::Color(name))] = color;
    for (Color32& color : colors) {
        if (const auto paint = paints.find(key(color)); paint != paints.end()) color = paint->second;
    }
    builder.AddCopy(other, colors);
    mesh.BoneNames = other.BoneNames;
    mesh.BindPoses = other.BindPoses;
}

template <class T>
T Read(const JsonValue& json) {
    T value{};
    ReadJson(json, value);
    return value;
}

void ReadParameter(const JsonValue& json, const std::string& name, Material& material) {
    if (material.HasFloat(name)) {
        material.SetFloat(name, json.SingleNumber());
    } else if (material.HasColor(name)) {
        material.SetColor(name, Read<Color>(json));
    } else if (material.HasTexture(name)) {
        material.SetTexture(name, Read<Ref<Texture>>(json));
    } else {
        json.Fail("the shader " + material.Shader().Name() + " has no such parameter");
    }
}

}  // namespace
}  // namespace Engine

// {"parts": [...]}, as MeshParts.h tells.
template <>
struct JsonForm<Engine::Mesh> {
    static void Read(const JsonValue& json, Engine::Mesh& mesh) {
        const auto description = Engine::Read<Engine::MeshDescription>(json);
        Engine::MeshBuilder builder;
        try {
            if (description.like) Engine::BeginWith(*description.like, description.repainted, builder, mesh);
            if (!description.bones.empty()) Engine::BindTo(Engine::FindTemplate(description.bones), mesh);
            // AddTo is handed the bone names, so both sources of bones must be in the mesh by now.
            for (const Engine::MeshPart& part : description.parts) part.AddTo(builder, mesh.BoneNames);
        } catch (const std::runtime_error& error) {
            json.Fail(error.what());
        }
        // Works on the builder, so it has to come before BuildInto; zero leaves the seams alone.
        if (description.softSeams > 0) builder.SoftenSeams(description.softSeams);
        builder.BuildInto(mesh);
        mesh.Sway = description.sway;
        mesh.Flutter = description.flutter;
        // ShapeOf takes the built mesh, so the shapes have to wait for BuildInto.
        for (const Engine::MeshStretch& stretch : description.blendShapes) {
            mesh.BlendShapes.push_back(stretch.ShapeOf(mesh));
        }
    }
};

// As PictureParts.h tells.
template <>
struct JsonForm<Engine::Texture> {
    static void Read(const JsonValue& json, Engine::Texture& texture) {
        const auto description = Engine::Read<Engine::PictureDescription>(json);
        constexpr std::uint32_t largest = 2048;
        // The sides are unsigned: 0 - 1 wraps round to 4294967295 and fails the same test as 2049,
        // while 1 and 2048 become 0 and 2047 and pass.
        if (description.size.x - 1 >= largest || description.size.y - 1 >= largest) {
            json.Fail("needs a size between 1 and 2048");
        }
        texture.SetPicture(description.Paint(), description.filter, description.repeats);
    }
};

// {"shader": "Lit", "_Gloss": 0.5, "_Color": "Sand"}: the shader first, then its parameters.
template <>
struct JsonForm<Engine::Material> {
    static void Read(const JsonValue& json, Engine::Material& material) {
        if (const auto shader = json.Member("shader")) {
            try {
                // A copy, because the assignment below replaces the whole material, its name
                // included. Parameters set earlier go with it, which is why the shader is handled
                // before the loop.
                const std::string name = material.Name();
                material = Engine::Material(Engine::Shader::Named(shader->Text()));
                material.SetName(name);
            } catch (const std::runtime_error& error) {
                shader->Fail(error.what());
            }
        }
        // Without a shader in the JSON, the names are checked against the one the material already
        // has.
        for (std::size_t i = 0; i < json.Size(); ++i) {
            const std::string& name = json.NameOfMember(i);
            if (name != "shader") Engine::ReadParameter(json[i], name, material);
        }
    }
};

// A side that is left out keeps its value: {"x": 64} sets the width alone.
template <>
struct JsonForm<uint2> {
    static void Read(const JsonValue& json, uint2& size) {
        for (const auto& [name, side] : {std::pair{"x", &size.x}, std::pair{"y", &size.y}}) {
            if (const auto member = json.Member(name)) ReadJson(*member, *side);
        }
    }
};

// A JsonForm must be declared before the first code that instantiates it, so new ones belong above
// this function.
void Engine::RegisterRenderingContent() {
    ComponentRegistry::Register<BillboardRenderer, Camera, DetailGroup, Light, LineRenderer, MeshRenderer,
                                ParticleSystem, Projector, SkinnedMeshRenderer, Sky, TrailRenderer, Turntable>();
    RegisterDataAssets<Palette, Mesh, Texture, Material, ParticleEffect>();
}

}  // namespace Pendra
