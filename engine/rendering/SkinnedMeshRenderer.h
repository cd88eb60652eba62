// Shows a mesh that bends with its bones and changes with its blend shapes.
#pragma once

#include "engine/Transform.h"
#include "engine/rendering/Renderer.h"

namespace Pendra::Engine {

// Bones are objects of the scene, so that a club can hang on a hand: whoever moves them moves the mesh. A mesh without
// bones stands at the object's place.
class SkinnedMeshRenderer : public Renderer {
public:
    Ref<Engine::Mesh> Mesh() const { return mesh; }
    void SetMesh(Ref<Engine::Mesh> value);

    // In the order of the mesh's bind poses.
    const std::vector<Ref<Engine::Transform>>& Bones() const { return bones; }
    void SetBones(std::vector<Ref<Engine::Transform>> value) { bones = std::move(value); }
    // Takes the objects at and below this one that have the names of the mesh's bones.
    void FindBones(Engine::Transform& skeleton);

    // In percent; values outside 0 to 100 carry the shape further.
    float BlendShapeWeight(int index) const;
    void SetBlendShapeWeight(int index, float percent);

    void Collect(const View& view, std::vector<DrawItem>& items) override;

    static constexpr auto Fields() {
        return FieldsOf<Renderer>(Field{"mesh", &SkinnedMeshRenderer::mesh},
                                  Field{"bones", &SkinnedMeshRenderer::bones},
                                  Field{"skeleton", &SkinnedMeshRenderer::skeleton},
                                  Field{"blendShapeWeights", &SkinnedMeshRenderer::weights});
    }

private:
    void Awake() override;
    Engine::Mesh& ShapedMesh();
    void Shape();
    void PlaceBones();

    Ref<Engine::Mesh> mesh;
    std::vector<Ref<Engine::Transform>> bones;
    Ref<Engine::Transform> skeleton;  // where to find the bones by name, when none are set
    std::vector<float> weights;       // of the blend shapes; those left out are 0

    std::unique_ptr<Engine::Mesh> shaped;  // the mesh with its blend shapes added, once one has weight
    bool shapeChanged = true;
    std::vector<Matrix> placements;  // from the mesh's space to the world, for each bone
    Ref<Engine::Mesh> measuredMesh;
    float reach = 0;  // how far vertices of that mesh lie from the bones that move them
};

}  // namespace Pendra::Engine
