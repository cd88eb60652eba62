/*
 * Checks what the exporters make of objects in a scene: shapes, ground and foliage in world
 * measures, material indices, and the choice by filters. The fixture supplies the scene and two
 * materials, and its Add places an object before giving it the exporter under test. Expected
 * values follow from scaling first and then adding the position.
 */
#include "golf/gameplay/PhysicsLevelExporter.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/singletons/TestSystems.h"
#include "engine/rendering/MeshRenderer.h"

namespace Pendra::Physics {
namespace {

using testing::ElementsAre;
using Utilities::SetField;

class Exporters : public testing::Test {
protected:
    // Position and scale are local, so a parent's scale acts on both.
    template <class T>
    T& Add(float3 position, float3 scale, Engine::Transform* parent = nullptr) {
        Engine::GameObject& object = scene.AddObject("Exported", parent);
        object.Transform().SetLocalPosition(position);
        object.Transform().SetLocalScale(scale);
        return object.AddComponent<T>();
    }

    Engine::TestScene scene;
    PhysicsMaterialData grass, sand;
    // The order matters: an exported index is a place in this list, grass 0 and sand 1.
    std::vector<Ref<PhysicsMaterialData>> materials{&grass, &sand};
};

TEST_F(Exporters, MeasureShapesInTheWorld) {
    Engine::Transform& parent = scene.AddObject().Transform();
    parent.SetLocalScale({2, 2, 2});
    auto& box = Add<BoxShapeExporter>({1, 0, 0}, {1, 1, 1}, &parent);
    SetField(box, "size", float3{1, 2, 3});
    SetField(box, "center", float3{0, 1, 0});
    box.SetMaterialData(&sand);
    // Size (1, 2, 3) times the parent's scale of 2.
    EXPECT_EQ(box.Export(materials).Scale, (float3{2, 4, 6}));
    // The parent doubles the local x of 1 to 2, and the centre's height of 1 to 2 as well.
    EXPECT_EQ(box.Export(materials).Position, (float3{2, 2, 0}));
    EXPECT_EQ(box.Export(materials).MaterialIndex, 1);

    const SphereShapeData sphere = Add<SphereShapeExporter>({}, {1, 3, 2}).Export(materials);
    // Half of 3, the largest of the three scales, since a sphere can't be stretched.
    EXPECT_EQ(sphere.Radius, 1.5f);
    // No material was set, which gives -1 and not the first index.
    EXPECT_EQ(sphere.MaterialIndex, -1);

    const CapsuleShapeData capsule = Add<CapsuleShapeExporter>({}, {4, 2, 4}).Export(materials);
    // Length 1 is half the y scale of 2, and radius 2 is half the x and z scale of 4.
    EXPECT_EQ(capsule.Length, 1);
    EXPECT_EQ(capsule.Radius, 2);
}

TEST_F(Exporters, TakeTheGroundFromTheMeshThatIsSeen) {
    Engine::Mesh mesh;
    mesh.SetPositions(std::vector<float3>{{1, 2, 3}});
    auto& ground = Add<PhysicsLevelSurfaceExporter>({10, 0, 5}, {2, 1, 1});
    // Without a renderer there is no mesh to take, so nothing is exported.
    EXPECT_FALSE(ground.Export(materials));
    ground.GameObject().AddComponent<Engine::MeshRenderer>().SetMesh(&mesh);
    // x is 1 * 2 + 10 = 12 and z is 3 + 5 = 8.
    EXPECT_THAT(ground.Export(materials)->vertices, ElementsAre(float3{12, 2, 8}));
}

TEST_F(Exporters, LetFoliageSlowTheBallByItselfOrAlikeEverywhere) {
    auto& tree = Add<FoliageExporter>({0, 0, 7}, {2, 2, 2});
    SetField(tree, "acceleration", 2.0f);
    SetField(tree, "fragments", std::vector<FoliageFragmentData>{{{0, 3, 0}, 1}});
    // The tree's own 2 counts here; with the global source below, the passed -1 takes its place.
    EXPECT_EQ(tree.Export(FoliageAccelerationSource::Foliage, -1, 0.5f).Acceleration, 2);
    const FoliageData foliage = tree.Export(FoliageAccelerationSource::Global, -1, 0.5f);
    EXPECT_EQ(foliage.Acceleration, -1);
    EXPECT_EQ(foliage.SpeedMultiplier, 0.5f);
    // Height 3 doubles to 6 and the tree's z of 7 is added; the radius doubles too.
    EXPECT_EQ(foliage.Fragments[0].Position, (float3{0, 6, 7}));
    EXPECT_EQ(foliage.Fragments[0].Radius, 2);
}

TEST_F(Exporters, AreFilteredByPlace) {
    Engine::Transform& parent = scene.AddObject().Transform();
    // Lies on the rectangle's corner of least x and z, which is within; its height of 100 plays no
    // part.
    auto& inside = Add<SphereShapeExporter>({0, 100, 0}, {1, 1, 1}, &parent);
    // Lies on the far edge, x = 10, which is already outside.
    auto& outside = Add<SphereShapeExporter>({10, 0, 5}, {1, 1, 1}, &parent);
    auto& always = Add<SphereShapeExporter>({20, 0, 5}, {1, 1, 1}, &parent);
    always.SetIsFiltrable(false);
    const auto exported = [&] {
        // A null parent is skipped both for filters and for exporters. Both are looked up on each
        // call, so the filter added later takes effect.
        const PhysicsLevelExporter::Parents parents{nullptr, &parent};
        return PhysicsLevelExporter::GetExporters<SphereShapeExporter>(PhysicsLevelExporter::GetFilters(parents),
                                                                       parents);
    };
    EXPECT_THAT(exported(), ElementsAre(&inside, &outside, &always));
    SetField(parent.GameObject().AddComponent<XZExporterObjectFilter>(), "size", float2{10, 10});
    EXPECT_THAT(exported(), ElementsAre(&inside, &always));
}

}  // namespace
}  // namespace Pendra::Physics
