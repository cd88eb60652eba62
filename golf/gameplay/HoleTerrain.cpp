/*
 * Builds the ground in Awake and keeps it for others to ask. The layout, with the cup added, and
 * the play area make a HoleGround; its surfaces become child objects that are drawn and can be
 * exported to the physics; last, the standing objects are lifted onto it. The ground has to come
 * first, since both later steps read it.
 */
#include "golf/gameplay/HoleTerrain.h"

#include "core/bounds/BoundsGroup.h"
#include "engine/rendering/MeshRenderer.h"
#include "golf/data/ground/GroundMesh.h"
#include "golf/gameplay/PhysicsExporters.h"

namespace Pendra::Puttwave {

namespace {

constexpr float cupRadius = 0.16f, cupDepth = 0.4f;

}  // namespace

void HoleTerrain::Awake() {
    ground = std::make_unique<HoleGround>(LayoutWithCup(), PlayAreaPolygons());
    AddSurfaces();
    SetObjectsOntoGround();
}

HoleLayout HoleTerrain::LayoutWithCup() const {
    // The cup goes into a copy, so the layout set in the scene stays as it is. Without a hole or a
    // kind of ground for the cup, the copy is returned unchanged.
    HoleLayout whole = layout;
    if (hole && cup) {
        const float3 place = hole->Position();
        GroundArea& area = whole.areas.emplace_back();
        area.ground = cup;
        area.along = {{place.x, place.z, cupRadius}};
        area.depth = cupDepth;
        area.bank = 0;
    }
    return whole;
}

std::vector<HoleGround::Polygon> HoleTerrain::PlayAreaPolygons() const {
    std::vector<HoleGround::Polygon> polygons;
    for (const Ref<Bounds::BoundsGroup>& group : playArea) {
        HoleGround::Polygon& polygon = polygons.emplace_back();
        for (const float3 corner : group->Points()) {
            // Ground places are flat: their second coordinate is the world's Z.
            polygon.push_back({corner.x, corner.z});
        }
    }
    return polygons;
}

void HoleTerrain::AddSurfaces() {
    for (const GroundSurface& surface : BuildGround(*ground)) {
        // Each mesh is held by its own pointer, so its address stays the same for the renderer
        // while the list grows.
        Engine::Mesh& mesh = *meshes.emplace_back(std::make_unique<Engine::Mesh>());
        mesh.SetPositions(surface.positions);
        mesh.SetNormals(surface.normals);
        mesh.SetColors(surface.colors);
        mesh.SetTriangles(surface.triangles);
        mesh.RecalculateBounds();

        Engine::GameObject& object = Engine::GameObject::Create(surface.kind->Name(), &Transform());
        auto& renderer = object.AddComponent<Engine::MeshRenderer>();
        renderer.SetMesh(&mesh);
        renderer.SetSharedMaterial(surface.kind->material);
        // No mesh is set on the exporter, so it takes the one of the renderer added above.
        object.AddComponent<Physics::PhysicsLevelSurfaceExporter>().SetMaterialData(surface.kind->physicsMaterial);
    }
}

void HoleTerrain::SetObjectsOntoGround() {
    for (const Ref<Engine::Transform>& parent : standing) {
        for (Engine::Transform* child : parent->Children()) {
            const float3 place = child->Position();
            // The height from the scene is taken as height above the ground: 0.5 over ground at 2
            // becomes 2.5. A second run would add the ground's height again.
            child->SetPosition(OnGround({place.x, place.z}) + float3{0, place.y, 0});
        }
    }
}

}  // namespace Pendra::Puttwave
