// Triangles with their vertices. Front faces wind clockwise as seen, so Cross(b - a, c - a) points out of a face.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/DataAsset.h"
#include "engine/rendering/Color.h"
#include "engine/rendering/CreationOrder.h"
#include "engine/rendering/GpuObject.h"
#include "engine/rendering/Matrix.h"

namespace Pendra::Engine {

struct Bounds {
    float3 center{}, extents{};  // the extents reach from the centre to each side

    static Bounds Around(std::span<const float3> points);
    // The box around this one after a transformation.
    Bounds Transformed(const Matrix& matrix) const;
};

// The four bones that move a vertex; the weights add up to 1.
struct BoneWeights {
    std::uint8_t bones[4] = {};
    float weights[4] = {1, 0, 0, 0};
};

// What full weight (100) adds to each vertex.
struct BlendShape {
    std::string name;
    std::vector<float3> positions, normals;  // the normals may be left out
};

// Each list is sent to the graphics processor by itself, and only after it changed. Lists other than positions and
// triangles may be empty; else they hold one entry for each vertex.
class Mesh : public DataAsset {
public:
    std::span<const float3> Positions() const { return positions; }
    std::span<const float3> Normals() const { return normals; }
    std::span<const float2> TextureCoordinates() const { return textureCoordinates; }
    std::span<const Color32> Colors() const { return colors; }
    std::span<const BoneWeights> Weights() const { return boneWeights; }
    std::span<const std::uint32_t> Triangles() const { return triangles; }

    // The bounds stay as they are: call RecalculateBounds or set them after moving vertices.
    void SetPositions(std::span<const float3> values) { Set(positions, values, PositionsChanged); }
    void SetNormals(std::span<const float3> values) { Set(normals, values, NormalsChanged); }
    void SetTextureCoordinates(std::span<const float2> values) { Set(textureCoordinates, values, CoordinatesChanged); }
    void SetColors(std::span<const Color32> values) { Set(colors, values, ColorsChanged); }
    void SetWeights(std::span<const BoneWeights> values) { Set(boneWeights, values, WeightsChanged); }
    // Three places in the list of vertices for each triangle.
    void SetTriangles(std::span<const std::uint32_t> values) { Set(triangles, values, TrianglesChanged); }
    void Clear();

    const Engine::Bounds& Bounds() const { return bounds; }
    void SetBounds(const Engine::Bounds& value) { bounds = value; }
    void RecalculateBounds() { bounds = Engine::Bounds::Around(positions); }

    // For skinned meshes: from the mesh's space into each bone's, in the pose that the mesh was made in.
    std::vector<Matrix> BindPoses;
    std::vector<std::string> BoneNames;  // in the same order; may be left out
    std::vector<BlendShape> BlendShapes;

    // How a mesh without bones moves in the wind. A plant bends above its foot: by so many metres a metre up, and by
    // the square of the height. Cloth waves away from the upright axis, where it hangs on a pole.
    float Sway = 0, Flutter = 0;

    // Makes the mesh the one that is drawn, sending what has changed.
    void Bind();
    int IndexCount() const { return static_cast<int>(triangles.size()); }
    std::uint32_t Order() const { return order.Number(); }

private:
    enum Change : std::uint8_t {
        PositionsChanged = 1,
        NormalsChanged = 2,
        CoordinatesChanged = 4,
        ColorsChanged = 8,
        WeightsChanged = 16,
        TrianglesChanged = 32,
        AllChanged = 63,
    };
    static constexpr int attributeCount = 5;

    template <class T>
    void Set(std::vector<T>& list, std::span<const T> values, Change change) {
        list.assign(values.begin(), values.end());
        changes |= change;
    }
    void SendAttribute(int attribute);

    std::vector<float3> positions, normals;
    std::vector<float2> textureCoordinates;
    std::vector<Color32> colors;
    std::vector<BoneWeights> boneWeights;
    std::vector<std::uint32_t> triangles;
    Engine::Bounds bounds;

    CreationOrder order;
    std::uint8_t changes = AllChanged;
    GpuObject vertexArray, attributeBuffers[attributeCount], indexBuffer;
};

}  // namespace Pendra::Engine
