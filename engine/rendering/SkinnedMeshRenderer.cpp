/*
 * Poses a mesh for drawing in two steps, both started from Collect. Blend shapes come first and
 * yield a changed copy of the mesh, which is kept and built again after a setter marks a change.
 * Then each bone's place is joined with its bind pose into a matrix that goes out with the draw
 * item. FindBones takes the names from the mesh, so a mesh must be set before.
 */
#include "engine/rendering/SkinnedMeshRenderer.h"

#include <algorithm>
#include <utility>

#include "base/Text.h"

namespace Pendra::Engine {

namespace {

// The greatest distance of a vertex from the origin of a bone that moves it.
float ReachOfBones(const Mesh& mesh) {
    float reach = 0;
    for (std::size_t vertex = 0; vertex < mesh.Weights().size(); ++vertex) {
        const BoneWeights& weights = mesh.Weights()[vertex];
        for (int i = 0; i < 4; ++i) {
            if (weights.weights[i] <= 0 || weights.bones[i] >= mesh.BindPoses.size()) continue;
            // A bind pose takes the vertex into the bone's own space, so its length there is its
            // distance from the bone's origin.
            reach = std::max(reach, Length(TransformPoint(mesh.BindPoses[weights.bones[i]], mesh.Positions()[vertex])));
        }
    }
    return reach;
}

void AddShape(const std::vector<float3>& offsets, float share, std::vector<float3>& values) {
    for (std::size_t i = 0; i < std::min(offsets.size(), values.size()); ++i) values[i] += offsets[i] * share;
}

}  // namespace

void SkinnedMeshRenderer::SetMesh(Ref<Engine::Mesh> value) {
    mesh = value;
    shapeChanged = true;
}

void SkinnedMeshRenderer::Awake() {
    if (bones.empty() && skeleton && mesh) FindBones(*skeleton);
}

void SkinnedMeshRenderer::FindBones(Engine::Transform& root) {
    bones.clear();
    for (const std::string& name : mesh->BoneNames) {
        Engine::Transform* const bone = root.FindInTree(name);
        // Bone i belongs to bind pose i, so a missing bone ends the search; skipping it would
        // shift those after it.
        if (!bone) throw std::runtime_error("The model has no bone " + Quoted(name));
        bones.push_back(bone);
    }
}

float SkinnedMeshRenderer::BlendShapeWeight(int index) const {
    // A negative index becomes a huge one here, and so yields 0 like any other without a weight.
    const auto place = static_cast<std::size_t>(index);
    return place < weights.size() ? weights[place] : 0;
}

void SkinnedMeshRenderer::SetBlendShapeWeight(int index, float percent) {
    const auto place = static_cast<std::size_t>(index);
    if (place >= weights.size()) weights.resize(place + 1);
    shapeChanged |= weights[place] != percent;
    weights[place] = percent;
}

Engine::Mesh& SkinnedMeshRenderer::ShapedMesh() {
    const bool hasShape = std::ranges::any_of(weights, [](float weight) { return weight != 0; });
    if (!hasShape || mesh->BlendShapes.empty()) return *mesh;
    // Lowers the flag while reading it, so later frames reuse the copy until a setter raises it
    // again.
    if (!shaped || std::exchange(shapeChanged, false)) Shape();
    return *shaped;
}

void SkinnedMeshRenderer::Shape() {
    if (!shaped) shaped = std::make_unique<Engine::Mesh>();
    // Starts from the original mesh each time, or the offsets would pile up. At 50 percent an
    // offset of 2 adds 1.
    std::vector<float3> positions(mesh->Positions().begin(), mesh->Positions().end());
    std::vector<float3> normals(mesh->Normals().begin(), mesh->Normals().end());
    for (std::size_t i = 0; i < std::min(weights.size(), mesh->BlendShapes.size()); ++i) {
        AddShape(mesh->BlendShapes[i].positions, weights[i] / 100, positions);
        AddShape(mesh->BlendShapes[i].normals, weights[i] / 100, normals);
    }
    shaped->SetPositions(positions);
    shaped->SetNormals(normals);
    shaped->SetTextureCoordinates(mesh->TextureCoordinates());
    shaped->SetColors(mesh->Colors());
    shaped->SetWeights(mesh->Weights());
    shaped->SetTriangles(mesh->Triangles());
    shaped->RecalculateBounds();
}

void SkinnedMeshRenderer::PlaceBones() {
    placements.clear();
    for (std::size_t i = 0; i < std::min(bones.size(), mesh->BindPoses.size()); ++i) {
        // An empty place falls back on this object's own transform, so the matrices after it keep
        // their index.
        const Engine::Transform& bone = bones[i] ? *bones[i] : Transform();
        placements.push_back(bone.LocalToWorld() * mesh->BindPoses[i]);
    }
}

void SkinnedMeshRenderer::Collect(const View& /*view*/, std::vector<DrawItem>& items) {
    if (!mesh || mesh->IndexCount() == 0) return;
    DrawItem item = ItemOf(ShapedMesh(), Transform().LocalToWorld());
    PlaceBones();
    if (!placements.empty()) {
        // Measuring walks through all vertices, so it is done again only for another mesh.
        if (measuredMesh != mesh) {
            measuredMesh = mesh;
            reach = ReachOfBones(*mesh);
        }
        std::vector<float3> origins;
        for (const Ref<Engine::Transform>& bone : bones) {
            if (bone) origins.push_back(bone->Position());
        }
        item.bones = placements;
        item.bounds = Bounds::Around(origins);
        // The bones' origins leave out the vertices around them: a reach of 0.5 at a scale of 2
        // widens the box by 1 on each side.
        item.bounds.extents += float3{1, 1, 1} * (reach * std::abs(Transform().LossyScale().y));
    }
    items.push_back(item);
}

}  // namespace Pendra::Engine
