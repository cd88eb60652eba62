// What a canvas hands to the renderer, and the files that describe it.
#include <gmock/gmock-matchers.h>

#include <filesystem>
#include <fstream>

#include "base/Json.h"
#include "engine/Content.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/ImageWidget.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/tests/InterfaceScene.h"

namespace Pendra::Engine {

using testing::AllOf;
using testing::HasSubstr;

// Checks what a canvas draws, how often it paints, and that faulty files and paths are refused.
// Picture() is where a canvas paints when something has changed; the tests read its counts of draw
// calls and triangles. The file tests write a template to a temporary folder, load it and look for
// the culprit's name in the error.
TEST(Interface, TheGalleryIsDrawnInOneCallAndOnlyWhenItChanged) {
    InterfaceScene scene;
    SceneManager::Load("InterfaceGallery");
    scene.PlayFrames(2);
    Canvas& canvas = *FindObjectOfType<Canvas>();
    EXPECT_EQ(canvas.Picture().DrawCallCount(), 1u);
    EXPECT_GT(canvas.Picture().TriangleCount(), 500u);
    scene.PlayFrame();
    // Called for its effect on the count: if the canvas painted again without a change, it would
    // do so here.
    canvas.Picture();
    EXPECT_EQ(canvas.PaintedCount(), 1);
    FindObjectOfType<ButtonWidget>()->SetPressed(true);
    scene.PlayFrame();
    canvas.Picture();
    EXPECT_EQ(canvas.PaintedCount(), 2);
}

TEST(Interface, WhatAMaskHidesIsNotDrawn) {
    InterfaceScene scene;
    // The window has no image of its own, so the triangles counted below come from the two
    // children, two for each.
    RectTransform& window = scene.AddTouchArea({500, 500}, {100, 100});
    window.GameObject().AddComponent<Mask>();
    RectTransform& inside = scene.AddTouchArea({50, 50}, {40, 40}, &window);
    RectTransform& halfOut = scene.AddTouchArea({100, 50}, {40, 40}, &window);
    inside.GameObject().AddComponent<ImageWidget>();
    halfOut.GameObject().AddComponent<ImageWidget>();
    scene.Play();
    EXPECT_EQ(scene.canvas->Picture().TriangleCount(), 4u);
    // The window is 100 wide. At 100 the image reaches from 80 to 120 and is cut to a smaller
    // rectangle of two triangles; at 130 it begins at 110 and drops out.
    halfOut.SetAnchoredPosition({130, 50});
    scene.Play();
    EXPECT_EQ(scene.canvas->Picture().TriangleCount(), 2u);
}

TEST(Interface, AFileThatNamesWhatDoesNotExistIsRefusedWithItsPlace) {
    InterfaceScene scene;
    const std::string folder = testing::TempDir() + "interface-files";
    std::filesystem::create_directories(folder + "/templates");
    const struct {
        const char *components, *fault;
    } cases[] = {
        {R"({"ImageWidgets": {}})", "ImageWidgets"},
        {R"({"ImageWidget": {"colour": "Red"}})", "colour"},
        {R"({"ImageWidget": {"color": "Rouge"}})", "Rouge"},
        {R"({"ImageWidget": {"sprite": "NoSprite"}})", "NoSprite"},
        {R"({"InputFieldWidget": {"textWidget": "NoText"}})", "NoText"},
        {R"({"RectTransform": {"anchor": "Middle"}})", "Middle"},
    };
    const auto faultOf = [&](const std::string& object) -> std::string {
        // The stream is a temporary that closes at the end of the statement, so the file is
        // complete before the folder is added.
        std::ofstream(folder + "/templates/Broken.json") << R"({"name": "Shop", "children": [)" << object << "]}";
        Content::AddFolder(folder);
        // Stays empty if the template loads without an error, and then the check for the names
        // fails.
        std::string fault;
        try {
            FindTemplate("Broken");
        } catch (const JsonError& error) {
            fault = error.what();
        }
        // Each case writes the same file name, so the folder is taken out again before the next
        // one adds it with new contents.
        Content::RemoveFolder(folder);
        return fault;
    };
    for (const auto& [components, fault] : cases) {
        EXPECT_THAT(faultOf(R"({"name": "Card", "components": [)" + std::string(components) + "]}"),
                    AllOf(HasSubstr("Broken.json"), HasSubstr("Shop/Card"), HasSubstr(fault)));
    }
    EXPECT_THAT(faultOf(R"({"name": "Card", "template": "NoTemplate"})"),
                AllOf(HasSubstr("Broken.json"), HasSubstr("NoTemplate")));
}

TEST(Interface, ASpritesPathIsChecked) {
    VectorShape shape;
    // The good paths repeat L without its letter, let a minus sign part two numbers, and mirror
    // control points with s and t.
    for (const char* good : {"M0 0 L10 10 20,5Z", "m1-1h5v5c1 1 2 2 3 3s1 1 2 2q1 1 2 2t3 3z", ""}) {
        shape.path = good;
        EXPECT_EQ(shape.Fault(), "") << good;
    }
    // In order: a missing y, numbers before a command, an unknown letter, a value that isn't
    // finite, and a number after Z.
    for (const char* bad : {"M0", "10 10", "M0 0 X5", "M0 0 L1 nan", "M0 0 Z 5"}) {
        shape.path = bad;
        EXPECT_NE(shape.Fault(), "") << bad;
    }
}

}  // namespace Pendra::Engine
