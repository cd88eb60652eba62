/*
 * Checks the meshes that MeshBuilder and MeshPart make, by their numbers alone. Each test fills a
 * builder with shapes, calls BuildInto and then reads the mesh's positions, triangles, normals or
 * weights. A face that is turned inside out takes away from the sum in Volume, so that one number
 * tells of both size and winding.
 */
#include "engine/rendering/MeshBuilder.h"

#include <gtest/gtest.h>

#include "engine/rendering/MeshParts.h"

namespace Pendra::Engine {

// The volume inside a closed mesh is positive only if every face winds clockwise as seen from outside.
float Volume(const Mesh& mesh) {
    float sum = 0;
    const auto positions = mesh.Positions();
    const auto triangles = mesh.Triangles();
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        const float3 a = positions[triangles[i]], b = positions[triangles[i + 1]], c = positions[triangles[i + 2]];
        // Each triangle spans a tetrahedron with the origin. Those whose faces look towards the
        // origin count as negative, so the space outside a closed mesh cancels out and it doesn't
        // matter where the mesh stands.
        sum += Dot(a, Cross(b, c)) / 6;
    }
    return sum;
}

// The volumes are those of the ideal shapes: 2 * 3 * 4, then 2π, π and 4π/3. Flat faces cut a
// little off the round ones: a cylinder of 64 sides holds about 6.273 instead of 6.283, hence the
// wider tolerances.
TEST(MeshBuilder, ClosedShapesHoldTheirVolumeWithFacesOutward) {
    struct {
        const char* name;
        void (*add)(MeshBuilder&);
        float volume, tolerance;
    } const shapes[] = {
        {"box", [](MeshBuilder& builder) { builder.AddBox({2, 3, 4}); }, 24, 0.001f},
        {"cylinder", [](MeshBuilder& builder) { builder.AddCylinder(1, 2, 64); }, 6.283f, 0.02f},
        {"cone", [](MeshBuilder& builder) { builder.AddCone(1, 0, 3, 64); }, 3.1416f, 0.02f},
        {"ball", [](MeshBuilder& builder) { builder.AddBall(1, 3); }, 4.189f, 0.06f},
        {"smooth ball", [](MeshBuilder& builder) { builder.Smooth().AddBall(1, 3); }, 4.189f, 0.06f},
        {"moved box", [](MeshBuilder& builder) { builder.At({5, 1, 0}, {}, {2, 1, 1}).AddBox({1, 1, 1}); }, 2, 0.001f},
    };
    for (const auto& shape : shapes) {
        MeshBuilder builder;
        shape.add(builder);
        Mesh mesh;
        builder.BuildInto(mesh);
        EXPECT_NEAR(Volume(mesh), shape.volume, shape.tolerance) << shape.name;
        for (std::size_t i = 0; i < mesh.Triangles().size(); i += 3) {
            const auto corner = [&](int n) { return mesh.Positions()[mesh.Triangles()[i + n]]; };
            // Volume looks at the winding only. This ties the stored normal to it, as the two
            // could point to opposite sides.
            const float3 outward = Cross(corner(1) - corner(0), corner(2) - corner(0));
            ASSERT_GT(Dot(outward, mesh.Normals()[mesh.Triangles()[i]]), 0) << shape.name;
        }
    }
}

TEST(MeshBuilder, PlaneAndDiscAreSeenFromAbove) {
    Mesh mesh;
    MeshBuilder().AddPlane({2, 2}, 3, 2).AddDisc(1, 8).BuildInto(mesh);
    for (const float3 normal : mesh.Normals()) EXPECT_GT(normal.y, 0.99f);
}

TEST(MeshBuilder, AMirroredPartHangsOnTheOtherSidesBones) {
    MeshPart arm;
    arm.shape = PartShape::Tube;
    arm.mirrored = true;
    // The arm is described on the left, from x = -1 to -2; its mirror image has to reach from 1 to
    // 2.
    arm.rings = {{{-1, 0, 0}, {0.2f, 0.2f}, {}, {{"Chest", 0.5f}, {"LeftArm", 0.5f}}},
                 {{-2, 0, 0}, {0.1f, 0.1f}, {}, {{"LeftArm", 1.0f}}}};
    MeshBuilder builder;
    arm.AddTo(builder, {"Chest", "LeftArm", "RightArm"});
    Mesh mesh;
    builder.BuildInto(mesh);

    EXPECT_NEAR(mesh.Bounds().center.x, 0, 1e-6f);
    // If the mirrored side kept the winding of the first, its volume would count as negative and
    // the two would cancel out.
    EXPECT_GT(Volume(mesh), 0.1f);
    for (std::size_t i = 0; i < mesh.Positions().size(); ++i) {
        if (std::abs(mesh.Positions()[i].x) < 1.9f) continue;
        // Beyond 1.9 there are only the outer rings, which hang on one arm bone: index 1 is
        // LeftArm, 2 is RightArm.
        EXPECT_EQ(mesh.Weights()[i].bones[0], mesh.Positions()[i].x < 0 ? 1 : 2);
    }
}

// Two balls that overlap: where they meet, both face the same way.
TEST(MeshBuilder, SoftSeamsJoinTheLightOfOneColourOnly) {
    for (const bool alike : {true, false}) {
        MeshBuilder builder;
        builder.Smooth().Colored(Color32(255, 0, 0)).At({-0.5f, 0, 0}).AddBall(1, 3);
        builder.Colored(Color32(255, alike ? 0 : 9, 0)).At({0.5f, 0, 0}).AddBall(1, 3).SoftenSeams(0.3f);
        Mesh mesh;
        builder.BuildInto(mesh);
        for (std::size_t i = 0; i < mesh.Positions().size(); ++i) {
            const float3 position = mesh.Positions()[i];
            // The balls meet at x = 0 in a circle of radius 0.87, so this keeps the vertices near
            // the top of the seam. There the normals of the two balls have an x of 0.5 and -0.5,
            // which average to 0 if the seam is softened.
            if (std::abs(position.x) > 0.03f || position.y < 0.8f) continue;
            EXPECT_NEAR(std::abs(mesh.Normals()[i].x), alike ? 0 : 0.5f, 0.15f);
        }
    }
}

}  // namespace Pendra::Engine
