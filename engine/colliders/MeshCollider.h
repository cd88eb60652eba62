// Lets rays and moving balls hit the ground and other meshes of a scene. It is for looks and tools, such as where a
// golfer's feet stand; what a golf ball feels is the physics level of its hole.
#pragma once

#include <memory>
#include <span>

#include "engine/ListedComponent.h"
#include "engine/rendering/Mesh.h"

namespace Pendra::Engine {

// Only the fronts of its triangles are solid. Moving the object builds it anew at the next test, so it should stand
// still.
class MeshCollider : public ListedComponent<MeshCollider> {
public:
    MeshCollider();
    ~MeshCollider() override;

    Ref<Engine::Mesh> Mesh() const { return mesh; }
    void SetMesh(Ref<Engine::Mesh> value);  // also to be called when the mesh has changed

    struct Hit {
        Ref<MeshCollider> collider{};
        float3 point{}, normal{};
        float distance = 0;  // that the ray, or the ball's middle, went
    };

    // The nearest point of each enabled collider that lies on the way, the nearest first, as many as there is room for.
    // Returns how many there are. The direction has a length of one.
    static std::size_t RaycastAll(float3 origin, float3 direction, float distance, std::span<Hit> hits);
    static std::size_t SphereCastAll(float3 origin, float radius, float3 direction, float distance,
                                     std::span<Hit> hits);

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"mesh", &MeshCollider::mesh}); }

private:
    struct Solid;

    const Solid& InWorld();

    template <class Test>
    static std::size_t TestAll(std::span<Hit> hits, Test test);

    Ref<Engine::Mesh> mesh;
    std::unique_ptr<Solid> solid;  // none before the first test
};

}  // namespace Pendra::Engine
