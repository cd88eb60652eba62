// How files describe a mesh: as simple shapes in colours of the palette.
//
//     {"Mesh": {"parts": [{"shape": "Cone", "radius": 0.2, "height": 1.5, "color": "Bark"},
//                         {"shape": "Ball", "radius": 1.2, "position": {"y": 2.2}, "color": "Leaf", "roughness":
//                         0.05}]}}
#pragma once

#include <map>
#include <optional>
#include <string>

#include "base/Enums.h"
#include "engine/rendering/MeshBuilder.h"

namespace Pendra::Engine {

enum class PartShape { Box, Cylinder, Cone, Ball, Disc, Plane, Lathe, Tube };
constexpr auto NamesOf(PartShape) {
    return EnumNames(PartShape::Box, "Box", "Cylinder", "Cone", "Ball", "Disc", "Plane", "Lathe", "Tube");
}

// One of the rings that a tube's skin is wound around. What it leaves out is as in the ring before it.
struct PartRing {
    float3 position{};
    float2 radius{};  // sideways, and forward or up
    std::optional<Color> color;
    std::map<std::string, float> bones;  // and their shares; they need not add up to 1

    static constexpr auto Fields() {
        return FieldsOf(Field{"position", &PartRing::position}, Field{"radius", &PartRing::radius}.Between(0, 1e5),
                        Field{"color", &PartRing::color}, Field{"bones", &PartRing::bones}.Between(0, 1));
    }
};

struct MeshPart {
    PartShape shape{};
    float3 position{}, rotation{}, scale{1, 1, 1};  // the rotation in degrees
    Color color;
    std::optional<Color> topColor;  // at the shape's highest point, blending from the other at its lowest

    float3 size{1, 1, 1};         // of boxes and planes
    int squares = 1;              // of a plane, along x
    float radius = 0.5f;          // of round shapes; of a cone at its foot
    float topRadius = 0;          // of a cone
    float height = 1;             // of cylinders and cones
    int sides = 8;                // of round shapes besides balls
    int detail = 1;               // of balls: each level splits every triangle into four
    std::vector<float2> outline;  // of a lathe: radius and height of each ring, from the lowest up
    std::vector<PartRing> rings;  // of a tube
    std::string bone;             // that moves the part, in a mesh with bones
    bool mirrored = false;        // also on the other side of x, where Left in the bones' names is Right
    bool smooth = false;
    float roughness = 0;

    // Throws std::runtime_error for a bone that is not among the names.
    void AddTo(MeshBuilder& builder, const std::vector<std::string>& boneNames = {}) const;

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"shape", &MeshPart::shape}.Required(), Field{"position", &MeshPart::position},
            Field{"rotation", &MeshPart::rotation}, Field{"scale", &MeshPart::scale}, Field{"color", &MeshPart::color},
            Field{"topColor", &MeshPart::topColor}, Field{"size", &MeshPart::size},
            Field{"squares", &MeshPart::squares}.Between(1, 1000), Field{"radius", &MeshPart::radius}.Between(0, 1e5),
            Field{"topRadius", &MeshPart::topRadius}.Between(0, 1e5), Field{"height", &MeshPart::height},
            Field{"sides", &MeshPart::sides}.Between(3, 512), Field{"detail", &MeshPart::detail}.Between(0, 6),
            Field{"outline", &MeshPart::outline}, Field{"rings", &MeshPart::rings}, Field{"bone", &MeshPart::bone},
            Field{"mirrored", &MeshPart::mirrored}, Field{"smooth", &MeshPart::smooth},
            Field{"roughness", &MeshPart::roughness}.Between(0, 1));
    }

private:
    MeshPart Mirrored() const;
    void AddTube(MeshBuilder& builder, const std::vector<std::string>& boneNames) const;
};

// A blend shape that draws a mesh out: nothing moves at the height `from`, everything beyond `to` by the whole way.
struct MeshStretch {
    std::string name;
    float from = 0, to = 1;
    float3 move{};

    BlendShape ShapeOf(const Mesh& mesh) const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"name", &MeshStretch::name}, Field{"from", &MeshStretch::from},
                        Field{"to", &MeshStretch::to}, Field{"move", &MeshStretch::move});
    }
};

}  // namespace Pendra::Engine
