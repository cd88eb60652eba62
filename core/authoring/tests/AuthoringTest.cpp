/*
 * Checks the sprite generator with a real render and the painter's data by its draws. Private
 * fields are set by name through SetField, in place of a scene file. The random results are tested
 * by what must hold for any draw, such as a range or equal axes, so no seed is needed.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/authoring/ItemSpriteGenerator.h"
#include "core/authoring/ObjectPainterToolData.h"
#include "core/singletons/TestSystems.h"
#include "engine/ComponentRegistry.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/rendering/tests/Studio.h"
#include "engine/tests/TestFolder.h"

namespace Pendra {
namespace {

using namespace ItemSpriteGeneration;
using ObjectPainter::ObjectPainterToolData;
using Utilities::SetField;

TEST(ItemSpriteGenerator, KeepsItsTextureUntilTheSizeChanges) {
    Engine::Studio studio;
    auto& generator = studio.Add<ItemSpriteGenerator>();
    const auto* texture = &generator.GetRenderTexture();
    EXPECT_EQ(&generator.GetRenderTexture(), texture);
    SetField(generator, "width", 64);
    // Only the width was set, so the height is still its default of 512. The old pointer isn't
    // compared again, because its texture is gone by now.
    EXPECT_EQ(generator.GetRenderTexture().Size(), (uint2{64, 512}));
}

TEST(ItemSpriteGenerator, PhotographsTheChildThatTheSetupNames) {
    Engine::Studio studio;
    Engine::RegisterRenderingContent();
    Engine::ComponentRegistry::Register<ItemSpriteGeneratorObject>();
    Engine::TestFolder folder;
    Engine::GameObject& model = studio.AddObject("Putter");
    // The card stands 50 units from the model's root, so a camera placed by the root would miss it
    // and the picture's centre would not be red.
    auto& head = studio.AddCard({50, 0, 0}, 2, {1, 0, 0, 1});
    head.GameObject().SetName("Head");
    head.Transform().SetParent(&model.Transform());

    GenerationSetup setup;
    // From 2 units away, a view of 60 degrees spans about 2.3 units. The card of 2 fills the
    // middle but leaves a thin border for the corner check below.
    SetField(setup, "position", float3{0, 0, -2});
    SetField(setup, "targetGameObjectChildName", "Head");
    Utilities::FolderReference exportFolder;
    SetField(exportFolder, "guid", folder.Path());
    auto& generator = studio.Add<ItemSpriteGenerator>();
    SetField(generator, "models", std::vector{Ref(&model)});
    SetField(generator, "camera", studio.camera);
    SetField(generator, "generationSetup", &setup);
    SetField(generator, "exportFolder", exportFolder);
    SetField(generator, "width", 16);
    SetField(generator, "height", 16);
    generator.GenerateSprites();

    EXPECT_TRUE(std::filesystem::exists(folder / "Putter-Sprite.png"));
    const Engine::Image picture = generator.GetRenderTexture().Read();
    // Row 8, column 8 of a picture 16 pixels wide, so index 136, at the centre. Pixel 0 is a
    // corner and shows the setup's transparent background.
    EXPECT_EQ(picture.pixels[8 * 16 + 8], (Engine::Color32{255, 0, 0, 255}));
    EXPECT_EQ(picture.pixels[0].a, 0);

    // Now no child bears the name that the setup looks for, so the camera must stay where it is.
    head.GameObject().SetName("Hand");
    const float3 place = studio.camera->Transform().Position();
    setup.ConfigureCameraForTarget(*studio.camera, model);
    EXPECT_EQ(studio.camera->Transform().Position(), place);
}

TEST(ObjectPainter, ChangesOnlyWhatIsLeftToChance) {
    ObjectPainterToolData grass;
    // A turn about the vertical axis leaves the up vector as it was, which shows that the other
    // two axes are not random.
    EXPECT_NEAR(Rotate(grass.Rotation(), {0, 1, 0}).y, 1, 1e-5);
    EXPECT_NE(grass.Rotation(), grass.Rotation());
    EXPECT_EQ(grass.Scale(), (float3{1, 1, 1}));
    EXPECT_EQ(grass.Spread(), float3{});
    EXPECT_EQ(grass.SpawnDistance(), 0.1f);

    SetField(grass, "shouldRandomizeGlobalScale", true);
    SetField(grass, "globalScaleMultiplierRange", ObjectPainterToolData::Range{2, 3});
    const float3 scale = grass.Scale();
    // Equal axes prove that one factor was drawn for all of them.
    EXPECT_EQ(scale.x, scale.y);
    EXPECT_GE(scale.x, 2);
    EXPECT_LE(scale.x, 3);
}

TEST(ObjectPainter, ReadsACurveFromItsFirstKeyToItsLast) {
    // The keys lie at times 2 and 6 with values 10 and 30, so a share of 0.5 means time 4 and
    // value 20.
    const auto curve = Engine::AnimationCurve::Linear(2, 10, 6, 30);
    EXPECT_FLOAT_EQ(ObjectPainter::EvaluateClamped(curve, 0), 10);
    EXPECT_FLOAT_EQ(ObjectPainter::EvaluateClamped(curve, 0.5f), 20);
    EXPECT_FLOAT_EQ(ObjectPainter::EvaluateClamped(curve, 1), 30);
}

}  // namespace
}  // namespace Pendra
