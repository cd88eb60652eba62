// What the renderer draws, read back from small targets.
#include <gtest/gtest.h>

#include "engine/rendering/BillboardRenderer.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/rendering/Projector.h"
#include "engine/rendering/SkinnedMeshRenderer.h"
#include "engine/rendering/tests/Studio.h"

namespace Pendra::Engine {

// With an even side no pixel lies at the very centre: this one begins at it and reaches to the
// right and up.
constexpr std::uint32_t middle = Studio::side / 2;

Color At(const Image& image, std::uint32_t x, std::uint32_t y) {
    return image.At(x, y);
}

// Counts exact matches only, so it suits flat colours without light or soft edges.
int CountOf(const Image& image, Color32 color) {
    return static_cast<int>(std::ranges::count(image.pixels, color));
}

// GoogleTest finds this by its name and prints colours with it when a check fails.
void PrintTo(const Color& color, std::ostream* out) {
    *out << color.r << ' ' << color.g << ' ' << color.b << ' ' << color.a;
}

// The first picture fills the target with red at a distance of 10. The second leaves out that
// layer and clears the depth alone, so blue at 50 shows only if the depth of the red card is gone.
// Blue is 50 wide where the view is 100, so the corner keeps its red.
TEST(Pictures, AFarPictureSurvivesADepthOnlyClear) {
    Studio studio;
    studio.AddCard({0, 0, 10}, 40, red).GameObject().SetLayer(Layer::FarScenery);
    studio.AddCard({0, 0, 50}, 50, blue);

    studio.camera->CullingMask = {Layer::FarScenery};
    studio.Take();
    studio.camera->CullingMask = {Layer::Default};
    studio.camera->ClearFlags = ClearFlags::DepthOnly;
    const Image image = studio.Take();

    EXPECT_EQ(At(image, middle, middle), blue) << "the old depth hides what is drawn later";
    EXPECT_EQ(At(image, 1, 1), red);
}

TEST(Pictures, TransparentSurfacesShowWhatLiesBehindThem) {
    // The nearer one is made first: the renderer has to sort them.
    Studio studio;
    // At a distance of 4 the view is 8 wide, so this card covers the middle half and leaves the
    // pixels at the edge to the cards behind it.
    studio.AddCard({0, 0, 4}, 4, {0, 1, 0, 0.5f}, "Transparent");
    studio.AddCard({0, 0, 6}, 20, {0, 0, 1, 0.5f}, "Transparent");
    studio.AddCard({0, 0, 8}, 20, red);
    // Lies behind the opaque red card, so none of its white may show.
    studio.AddCard({0, 0, 9}, 20, {1, 1, 1, 1}, "Transparent");
    const Image image = studio.Take();

    const Color behind = At(image, 1, middle);
    EXPECT_NEAR(behind.r, 0.5f, 0.01f);
    EXPECT_NEAR(behind.b, 0.5f, 0.01f);
    // Blue over red gives (0.5, 0, 0.5), and green over that (0.25, 0.5, 0.25). Blended in the
    // order in which they were made, green would end at 0.25 and blue at 0.5.
    const Color both = At(image, middle, middle);
    EXPECT_NEAR(both.r, 0.25f, 0.01f);
    EXPECT_NEAR(both.g, 0.5f, 0.01f);
    EXPECT_NEAR(both.b, 0.25f, 0.01f);
}

TEST(Pictures, AShadowFallsOppositeToTheSun) {
    Studio studio;
    Mesh ground, block;
    MeshBuilder().AddPlane({60, 60}).BuildInto(ground);
    MeshBuilder().AddBox({2, 2, 2}).BuildInto(block);
    studio.AddMesh(ground);
    studio.AddMesh(block).Transform().SetPosition({0, 2, 0});
    studio.Add<Light>().Transform().SetEulerAngles({45, 90, 0});  // down and to the right
    // From above, a pixel is a metre; x runs to the right and z up.
    studio.camera->Transform().SetPosition({0, 20, 0});
    studio.camera->Transform().SetEulerAngles({90, 0, 0});
    // This is half the height of the view, so 32 metres fall on 32 pixels.
    studio.camera->OrthographicSize = Studio::side / 2;
    const Image image = studio.Take();

    const float lit = At(image, middle - 8, middle).g;
    // The block reaches from 2 to 4 metres above the ground and from -1 to 1 in x. At 45 degrees
    // its shadow moves right by as much as it is high, so it covers x from 1 to 5, and 3 is well
    // inside. The checks that follow look at the sunny side, beyond the shadow's end and beside
    // it.
    EXPECT_LT(At(image, middle + 3, middle).g, 0.8f * lit);
    EXPECT_NEAR(At(image, middle - 4, middle).g, lit, 0.01f);
    EXPECT_NEAR(At(image, middle + 8, middle).g, lit, 0.01f);
    EXPECT_NEAR(At(image, middle + 3, middle + 5).g, lit, 0.01f);

    // An orthographic view shows the same pixels from any height; only the distance to the ground
    // grows, and the shadow has to outlast that.
    studio.camera->Transform().SetPosition({0, 200, 0});
    EXPECT_LT(At(studio.Take(), middle + 3, middle).g, 0.9f * lit) << "seen from high above";
}

TEST(Pictures, AShadowIsSeenWithTheSunBehindTheViewer) {
    Studio studio;
    Mesh ground, block;
    MeshBuilder().AddPlane({200, 200}).BuildInto(ground);
    MeshBuilder().AddBox({2, 2, 2}).BuildInto(block);
    studio.AddMesh(ground);
    MeshRenderer& floating = studio.AddMesh(block);
    floating.Transform().SetPosition({0, 12, 0});
    studio.Add<Light>().Transform().SetEulerAngles({45, 10, 0});
    studio.camera->FieldOfView = 12;
    studio.camera->Transform().SetPosition({0, 42, -30});
    studio.camera->Transform().SetEulerAngles({45, 0, 0});
    // The block's underside is 12 metres up. The sun goes down at 45 degrees and is turned by 10,
    // so the shadow moves by 12 * sin 10° = 2.1 in x and 12 * cos 10° = 11.8 in z. The camera sees
    // this place just past the side of the block.
    const float3 place = studio.camera->WorldToScreenPoint({2.1f, 0, 11.8f});
    const auto take = [&] {
        return At(studio.Take(), static_cast<std::uint32_t>(place.x), static_cast<std::uint32_t>(place.y)).g;
    };
    const float shaded = take();
    // The same pixel without the shadow is the measure, so no brightness has to be written down
    // here.
    floating.SetCastsShadows(false);
    EXPECT_LT(shaded, 0.9f * take());
}

TEST(Pictures, AWorldPointIsDrawnWhereTheCameraSaysAndItsRayLeadsBack) {
    Studio studio;
    const float3 point{1.5f, -2, 7};
    studio.AddCard(point, 0.6f, green);
    studio.camera->FieldOfView = 70;
    studio.camera->Transform().SetEulerAngles({5, 10, 3});
    const Image image = studio.Take();

    const float3 onScreen = studio.camera->WorldToScreenPoint(point);
    EXPECT_EQ(At(image, static_cast<std::uint32_t>(onScreen.x), static_cast<std::uint32_t>(onScreen.y)), green);
    // The card is about two pixels wide. The bound makes sure that the pixel above was hit by a
    // small card, not by one that fills the view.
    EXPECT_LT(CountOf(image, green), 12);
    EXPECT_LT(Distance(studio.camera->ScreenToWorldPoint(onScreen), point), 0.001f);
    const Ray ray = studio.camera->ScreenPointToRay({onScreen.x, onScreen.y});
    // For a direction of length 1, the length of this cross product is the distance of the point
    // from the ray.
    EXPECT_LT(Length(Cross(point - ray.origin, ray.direction)), 0.001f);
}

// The two grounds meet at x = 0, and only the left one is on the projector's layer. The pond lies
// over the left ground, so the mark has to show on the water as well as on what is beneath it.
TEST(Pictures, AMarkFallsOnGroundAndWaterOfItsLayersInsideItsFrame) {
    Studio studio;
    Mesh ground;
    MeshBuilder().AddPlane({20, 40}).BuildInto(ground);
    studio.AddMesh(ground).Transform().SetPosition({-10, 0, 0});
    MeshRenderer& other = studio.AddMesh(ground);
    other.Transform().SetPosition({10, 0, 0});
    other.GameObject().SetLayer(Layer::Crowd);
    Mesh leaf;
    MeshBuilder().AddPlane({2, 2}).BuildInto(leaf);
    // Marks the mesh as a plant, yet is too little to move it by a visible amount.
    leaf.Sway = 1e-6f;
    studio.AddMesh(leaf).Transform().SetPosition({-2, 1, 0});
    const Material water("Water");
    MeshRenderer& pond = studio.AddMesh(ground);
    pond.Transform().SetPosition({-10, 0.5f, 0});
    pond.SetSharedMaterial(&water);
    Projector& projector = studio.Add<Projector>();
    projector.Transform().SetPosition({0, 10, 0});
    projector.Transform().SetEulerAngles({90, 0, 0});
    projector.OrthographicSize = 4;
    projector.Layers = {Layer::Default};
    projector.Material().SetColor(blue);
    studio.camera->Transform().SetPosition({0, 20, 0});
    studio.camera->Transform().SetEulerAngles({90, 0, 0});
    studio.camera->OrthographicSize = Studio::side / 2;
    // The frame is 8 by 8 metres, of which the half left of zero counts: 4 * 8 pixels. The leaf
    // covers 2 * 2 of them.
    EXPECT_EQ(CountOf(studio.Take(), blue), 4 * 8 - 2 * 2) << "the leaf stays unmarked";
}

TEST(Pictures, ALineIsAsWideAsItSaysFromEverySide) {
    for (const float turn : {0.0f, 50.0f}) {
        Studio studio;
        LineRenderer& line = studio.Add<LineRenderer>();
        const float3 points[] = {{-100, 0, 0}, {100, 0, 0}};
        line.SetPositions(points);
        line.SetWidths(4, 4);
        line.Material().SetColor(green);
        studio.camera->OrthographicSize = Studio::side / 2;
        studio.camera->Transform().SetEulerAngles({turn, 0, 0});
        // Needs the angles set before, as Forward follows from them. The camera backs away from
        // zero along its view, so the line stays in the middle of the picture.
        studio.camera->Transform().SetPosition(studio.camera->Transform().Forward() * -20);
        // The line runs out of the view on both sides, so it fills the whole width and four rows,
        // whichever way the camera is tilted.
        EXPECT_EQ(CountOf(studio.Take(), green), 4 * static_cast<int>(Studio::side)) << turn;
    }
}

TEST(Pictures, WaterHidesNoLineThatLeadsOverIt) {
    Studio studio;
    Mesh lake;
    MeshBuilder().AddPlane({20, 20}).BuildInto(lake);
    const Material water("Water");
    MeshRenderer& surface = studio.AddMesh(lake);
    surface.SetSharedMaterial(&water);
    surface.Transform().SetPosition({0, -2, 5});
    LineRenderer& line = studio.Add<LineRenderer>();
    // Sorted by their middles, the line at z = 31 would count as farther than the lake at 5, and
    // the water would be drawn over it.
    const float3 points[] = {{0, -1, 2}, {0, -1, 60}};  // its middle lies beyond the lake
    line.SetPositions(points);
    line.SetWidths(1, 1);
    line.Material().SetColor(green);
    // Here the line passes over the lake: the view through this point meets the water at z = 8,
    // and the lake ends at 15.
    const float3 place = studio.camera->WorldToScreenPoint({0, -1, 4});
    EXPECT_EQ(At(studio.Take(), static_cast<std::uint32_t>(place.x), static_cast<std::uint32_t>(place.y)), green);
}

TEST(Pictures, ASkinnedMeshFollowsItsBonesAndItsBlendShapesGoBeyondFull) {
    Studio studio;
    Mesh mesh;
    MeshBuilder().At({0, -0.5f, 0}).AddBox({1, 1, 1}).BuildInto(mesh);
    const std::vector<BoneWeights> weights(mesh.Positions().size());
    mesh.SetWeights(weights);
    // With an identity bind pose, the mesh's own space is that of the bone, so the cube is drawn
    // around the bone.
    mesh.BindPoses = {Matrix{}};
    mesh.BlendShapes = {{"Wide", {}, {}}};
    // A blend shape holds offsets, not places. Twice its own x takes a vertex to three times its
    // distance from the middle at full weight, which is 100.
    for (const float3 position : mesh.Positions()) mesh.BlendShapes[0].positions.push_back({position.x * 2, 0, 0});

    GameObject& bone = studio.AddObject("Bone");
    bone.Transform().SetPosition({4.5f, 0.5f, 10});
    SkinnedMeshRenderer& renderer = studio.Add<SkinnedMeshRenderer>();
    renderer.SetMesh(&mesh);
    renderer.SetBones({&bone.Transform()});
    const Material flat("Unlit");
    renderer.SetSharedMaterial(&flat);
    studio.camera->OrthographicSize = Studio::side / 2;

    const Color32 white;
    Image image = studio.Take();
    // The cube covers x from 4 to 5 and y from 0 to 1, which is exactly one pixel.
    EXPECT_EQ(CountOf(image, white), 1);
    EXPECT_EQ(image.At(middle + 4, middle), white);
    renderer.SetBlendShapeWeight(0, 150);  // 1 + 1.5 * 2 metres wide
    image = studio.Take();
    // It now reaches from x = 2.5 to 6.5, with both ends on pixel centres. Rasterization gives
    // such a tie to one of the two edges only, so four pixels are filled and not five.
    EXPECT_EQ(CountOf(image, white), 4);
}

TEST(Pictures, AFrameDrawnSmallerIsStretchedOverTheTarget) {
    Studio studio;
    studio.AddCard({0, 0, 5}, 5, green);
    RenderTexture small({8, 8});
    // The target is swapped before the camera draws and put back afterwards. Take reads the large
    // target, which gets its picture from the copy alone.
    studio.camera->PreRender.Add([&](Camera& camera) { camera.TargetTexture = &small; });
    studio.camera->PostRender.Add([&](Camera& camera) {
        camera.TargetTexture = &studio.target;
        studio.rendering.Painter().Copy(&small, &studio.target);
    });
    const Image image = studio.Take();
    // The card is 5 wide where the view is 10, so it covers half of each side: 4 of 8 pixels, and
    // 16 of 32 once stretched.
    EXPECT_EQ(CountOf(small.Read(), green), 4 * 4);
    EXPECT_EQ(CountOf(image, green), 16 * 16);
}

TEST(Pictures, ATargetThatWasResizedIsDrawnWhole) {
    Studio studio;
    studio.AddCard({0, 0, 5}, 40, green);
    // Draws once at the old size, so that the next picture has to cope with the change. Drawing
    // kept to 32 by 32 would leave the columns from 32 on without green.
    studio.Take();
    studio.target.Resize({48, 20});
    EXPECT_EQ(CountOf(studio.Take(), green), 48 * 20);
}

TEST(Pictures, FiveHundredTreesAndSpectatorsTakeFewMoreCallsThanTen) {
    Studio studio;
    Mesh tree, spectator;
    MeshBuilder().AddCone(0.4f, 0, 2, 5).BuildInto(tree);
    MeshBuilder().At({}, EulerDegrees({-90, 0, 0})).AddPlane({1, 2}).BuildInto(spectator);
    const Material crowd("Crowd");
    int count = 0;
    // Adds objects until there are so many of each kind, then counts the draw calls of one
    // picture. The count lives outside and only grows, so the smaller number has to be asked for
    // first.
    const auto callsWith = [&](int wanted) {
        for (; count < wanted; ++count) {
            // Rows of 25, each a metre behind the last: x from -12 to 12 and z from 15 to 34 for
            // 500, which the camera sees whole. None may be missing from the count because it is
            // out of view.
            const float3 place{static_cast<float>(count % 25 - 12), -2, 15 + static_cast<float>(count / 25)};
            studio.AddMesh(tree).Transform().SetPosition(place);
            MeshRenderer& person = studio.AddMesh(spectator);
            person.Transform().SetPosition(place);
            person.SetSharedMaterial(&crowd);
        }
        studio.rendering.Painter().ResetStatistics();
        studio.Take();
        return studio.rendering.Painter().Drawn().drawCalls;
    };
    const int callsForTen = callsWith(10);
    // Drawn one by one, the 490 further trees and 490 further spectators would add 980 calls.
    EXPECT_LE(callsWith(500), callsForTen + 10);
}

TEST(Pictures, DetailGoesAsAnObjectGetsSmaller) {
    Studio studio;
    MeshRenderer &fine = studio.AddCard({0, 0, 4}, 1, red), &rough = studio.AddCard({0, 0, 4}, 1, green);
    // Stands just behind the other two, so it shows only if both of them are hidden and it is not.
    MeshRenderer& always = studio.AddCard({0, 0, 4.1f}, 1, blue);
    auto& group = studio.Add<DetailGroup>();
    // The numbers are shares of the view's height. One metre fills 1 / (2 * distance): 0.33 at 1.5
    // picks the fine one, 0.125 at 4 the rough one, and 0.083 at 6 is below the last level, which
    // leaves the background. Only the group moves; the cards stay where they are.
    group.SetLevels({{0.3f, {&fine}}, {0.1f, {&rough, &always}}});

    // The view is twice as high as what it shows is far away, and the object a metre high.
    for (const auto& [distance, seen] : {std::pair{1.5f, red}, {4.0f, green}, {6.0f, Color{0, 0, 0, 1}}}) {
        group.Transform().SetPosition({0, 0, distance});
        EXPECT_EQ(At(studio.Take(), middle, middle), seen) << distance;
    }
    // A group that is switched off has to let go of its renderers, or they would stay hidden for
    // good.
    group.SetEnabled(false);
    EXPECT_FALSE(fine.IsHiddenByDetail() || rough.IsHiddenByDetail() || always.IsHiddenByDetail());
}

TEST(Pictures, WindBendsThePlantButNotItsFoot) {
    Studio studio;
    Mesh plant;
    MeshBuilder().AddBox({0.5f, 6, 0.5f}).BuildInto(plant);
    plant.Sway = 0.02f;
    const Material unlit("Unlit");
    MeshRenderer& renderer = studio.AddMesh(plant);
    renderer.SetSharedMaterial(&unlit);
    renderer.Transform().SetPosition({0, -3, 5});
    const Image before = studio.Take();
    studio.PlaySeconds(1.5);
    const Image after = studio.Take();

    const auto rowChanges = [&](std::uint32_t row) {
        // Rows lie one after another, beginning with the lowest.
        const auto first = std::ptrdiff_t{row} * Studio::side;
        return !std::equal(before.pixels.begin() + first, before.pixels.begin() + first + Studio::side,
                           after.pixels.begin() + first);
    };
    // The plant reaches from y = -3 to 3 and the view from -5 to 5. This row is at about 2.7,
    // close to the top; row 7 is about 0.3 above the foot.
    EXPECT_TRUE(rowChanges(Studio::side * 3 / 4));
    EXPECT_FALSE(rowChanges(7));  // just above the foot
}

TEST(Pictures, PlantsAreSeenThroughOnlyBeforeTheCameraAndItsSubject) {
    Studio studio;
    studio.AddCard({0, 0, 30}, 80, red);
    Mesh hedge;
    MeshBuilder().AddPlane({10, 10}).BuildInto(hedge);
    MeshRenderer& plant = studio.AddMesh(hedge);
    plant.Transform().SetEulerAngles({-90, 0, 0});
    const auto seenAt = [&](float distance) {
        plant.Transform().SetPosition({0, 0, distance});
        return At(studio.Take(), middle, middle);
    };
    EXPECT_NE(seenAt(0.5f), red) << "a wall";
    // From here on the same mesh counts as a plant, though it doesn't visibly move.
    hedge.Sway = 1e-6f;
    EXPECT_EQ(seenAt(0.5f), red);
    EXPECT_NE(seenAt(12), red);

    studio.camera->Subject = &studio.AddObject("Ball").Transform();
    studio.camera->Subject->SetPosition({0, 0, 20});
    EXPECT_EQ(seenAt(12), red) << "it would hide what the camera shows";
    // The plant still stands at 12 from the check before. A pixel is 0.75 metres wide there, so
    // this one looks at x = 4.1, which is still on the hedge, as that reaches to 5.
    EXPECT_NE(At(studio.Take(), middle + 5, middle), red) << "far beside the subject";
    EXPECT_NE(seenAt(21), red) << "it stands behind the subject";
}

// Each run builds its own Studio, so nothing random may carry over or differ: the rough ball, the
// particles and the sky have to come out alike. It holds only if the clock, too, moves by the same
// steps.
TEST(Pictures, TwoRunsDrawTheSameBytes) {
    const auto run = [] {
        Studio studio;
        studio.camera->ClearFlags = ClearFlags::Sky;
        Mesh ball;
        MeshBuilder().Rough(0.1f).AddBall(1, 2).BuildInto(ball);
        for (int i = 0; i < 5; ++i) studio.AddMesh(ball).Transform().SetPosition({i - 2.5f, 0, 6.0f + i});
        ParticleEffect effect;
        effect.rate = 200;
        effect.speed = {1, 4};
        ParticleSystem& particles = studio.Add<ParticleSystem>();
        particles.Transform().SetPosition({0, 0, 4});
        particles.SetEffect(&effect);
        particles.Play();
        studio.PlaySeconds(0.5);
        return studio.Take();
    };
    const Image first = run();
    EXPECT_TRUE(first == run());
}

TEST(Pictures, ParticlesStandStillWhileTheGameIsPaused) {
    Studio studio;
    ParticleEffect effect;
    effect.burst = 20;
    effect.rate = 100;
    effect.lifetime = {0.5f, 0.5f};
    ParticleSystem& particles = studio.Add<ParticleSystem>();
    particles.SetEffect(&effect);
    particles.Play();
    // A frame that takes no time lets out the burst, but the rate adds nothing: 100 * 0 = 0.
    studio.PlayFrame(0);
    EXPECT_EQ(particles.ParticleCount(), 20);
    studio.PlaySeconds(2);
    EXPECT_FALSE(particles.IsAlive());
}

TEST(Pictures, TheInterfaceIsDrawnInOrderAndClipped) {
    Studio studio;
    const Material plain("Interface");
    const auto square = [](float from, float to, Color32 color) {
        return std::array<FlatVertex, 4>{{{{from, from}, {0, 0}, color, {}},
                                          {{from, to}, {0, 1}, color, {}},
                                          {{to, to}, {1, 1}, color, {}},
                                          {{to, from}, {1, 0}, color, {}}}};
    };
    Texture half(Image({1, 1}, Color32(255, 255, 0)));
    FlatBatch batch;
    batch.AddQuad(square(0, 32, blue), plain);
    batch.AddQuad(square(0, 16, red), plain);
    // The clip leaves 4 * 2 pixels of a quad that would cover the whole target. They lie in the
    // corner that the red one covers, so they are missing from red and not from blue.
    batch.AddQuad(square(0, 32, {}), plain, &half, ClipRectangle{0, 0, 4, 2});
    studio.Take();
    // Draws onto the picture that is already there, so it has to come after Take.
    studio.rendering.Painter().DrawFlat(batch, &studio.target);
    const Image image = studio.target.Read();
    EXPECT_EQ(CountOf(image, Color32(255, 255, 0)), 8);
    EXPECT_EQ(CountOf(image, red), 16 * 16 - 8);
    EXPECT_EQ(CountOf(image, blue), 32 * 32 - 16 * 16);
}

TEST(Pictures, ABillboardFacesACameraThatLooksDown) {
    Studio studio;
    BillboardRenderer& billboard = studio.Add<BillboardRenderer>();
    billboard.SetSize({8, 4});
    // Soft edges would blend with the background, and such pixels wouldn't count as green.
    billboard.Material().SetFloat("_Softness", 0);
    billboard.Material().SetColor(green);
    studio.camera->OrthographicSize = Studio::side / 2;
    studio.camera->Transform().SetPosition({0, 10, 0});
    studio.camera->Transform().SetEulerAngles({90, 40, 0});
    // At a pixel per metre, 8 * 4 pixels. A billboard that didn't turn with the camera would be
    // seen from its edge or askew, and the count would differ.
    EXPECT_EQ(CountOf(studio.Take(), green), 32);
}

}  // namespace Pendra::Engine
