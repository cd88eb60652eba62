// Builds low-poly shapes in flat colours, so that the game's models are a few lines of text or code.
#pragma once

#include <initializer_list>

#include "engine/rendering/Mesh.h"

namespace Pendra::Engine {

// Each Add appends a shape at the current placement, in the current colours. Shapes stand on their origin unless they
// say otherwise.
class MeshBuilder {
public:
    MeshBuilder& Under(const Matrix& value) { return placement = value, *this; }
    MeshBuilder& At(float3 position, quaternion rotation = {}, float3 scale = {1, 1, 1}) {
        return Under(Placement(position, rotation, scale));
    }
    // From the shape's lowest point to its highest.
    MeshBuilder& Colored(Color32 bottom, Color32 top) { return bottomColor = bottom, topColor = top, *this; }
    MeshBuilder& Colored(Color32 color) { return Colored(color, color); }
    // Smooth shapes shine like one surface; others show their facets.
    MeshBuilder& Smooth(bool value = true) { return isSmooth = value, *this; }
    // Shifts every corner by up to this share of the shape's size, always alike: rocks, leaves.
    MeshBuilder& Rough(float value) { return roughness = value, *this; }
    // What moves the shape in a skinned mesh.
    MeshBuilder& MovedBy(const BoneWeights& value) { return isSkinned = true, weights = value, *this; }

    MeshBuilder& AddBox(float3 size);
    MeshBuilder& AddCylinder(float radius, float height, int sides) { return AddCone(radius, radius, height, sides); }
    MeshBuilder& AddCone(float bottomRadius, float topRadius, float height, int sides);
    // Around its origin; each level of detail splits every triangle into four.
    MeshBuilder& AddBall(float radius, int detail);
    MeshBuilder& AddDisc(float radius, int sides);
    // Flat and level around its origin, seen from above, with texture coordinates from 0 to 1.
    MeshBuilder& AddPlane(float2 size, int squaresAlongX = 1, int squaresAlongZ = 1);
    // Turns an outline of (radius, height) about the vertical axis, from its lowest point up.
    MeshBuilder& AddLathe(std::span<const float2> outline, int sides);
    // Winds a skin around a line, such as an arm or a body; the ends are closed. Each ring brings its own colour and
    // bones.
    struct Ring {
        float3 center{};
        float2 radius{1, 1};  // sideways, and forward or up
        Color32 color;
        BoneWeights weights;
    };
    MeshBuilder& AddTube(std::span<const Ring> rings, int sides);
    // Corners of its own; three places in `corners` for each triangle, clockwise as seen.
    MeshBuilder& AddFaces(std::span<const float3> corners, std::span<const std::uint32_t> triangles,
                          std::span<const float2> textureCoordinates = {});

    // Another built mesh, in new colours for each of its vertices.
    MeshBuilder& AddCopy(const Mesh& mesh, std::span<const Color32> colors);

    // Makes shapes of one colour look like one skin where they meet: within so many metres their normals blend.
    MeshBuilder& SoftenSeams(float reach);

    std::size_t VertexCount() const { return positions.size(); }
    void BuildInto(Mesh& mesh) const;

private:
    struct Corner {
        float3 position{};
        float2 coordinate{};
        Color32 color;
        BoneWeights weights;
    };
    void Append(std::span<const Corner> corners, std::span<const std::uint32_t> faces);
    void AppendCorner(const Corner& corner, float3 normal);

    Matrix placement;
    Color32 bottomColor, topColor;
    bool isSmooth = false, isSkinned = false;
    float roughness = 0;
    BoneWeights weights;

    std::vector<float3> positions, normals;
    std::vector<float2> textureCoordinates;
    std::vector<Color32> colors;
    std::vector<BoneWeights> boneWeights;
    std::vector<std::uint32_t> triangles;
    std::vector<std::uint32_t> shapeStarts;  // the first vertex of each shape
};

}  // namespace Pendra::Engine
