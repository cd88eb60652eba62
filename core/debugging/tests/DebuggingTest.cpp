/*
 * Runs the debugging components in small scenes and checks what shows from outside: colors, texts,
 * child counts, camera poses and result lists. Private fields are set by the names that Fields
 * gives them. AddPrepared does this for components that need a field as soon as they wake, as a
 * button does to hook its click. Two fixtures hold the longer setups, one for flying the camera
 * with fed input and one for laying floors under the hole tester.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "core/debugging/Autorunner.h"
#include "core/debugging/DebugFPSCounter.h"
#include "core/debugging/DebugOptimizationTests.h"
#include "core/debugging/DebugWidgets.h"
#include "core/debugging/FreemoveCamera.h"
#include "core/debugging/HoleTester.h"
#include "core/scenes/SceneUtilities.h"
#include "core/singletons/TestSystems.h"
#include "engine/input/Input.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/ImageWidget.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Debugging {
namespace {

using Engine::Key;
using Pendra::Utilities::AddPrepared;
using Pendra::Utilities::SetField;
using Puttwave::Utilities::HoleTester::HoleTester;
using testing::ElementsAre;

TEST(DebugWidgets, ToggleTellsItsStateByColor) {
    Engine::TestScene scene;
    Engine::GameObject& object = scene.AddObject();
    auto& button = object.AddComponent<Engine::ButtonWidget>();
    auto& image = object.AddComponent<Engine::ImageWidget>();
    auto& toggle = AddPrepared<UIDebugToggle>(scene, [&](auto& made) { SetField(made, "button", &button); });
    std::vector<bool> heard;
    bool isUsable = true;
    toggle.Initialize([&](bool isOn) { heard.push_back(isOn); }, [&] { return isUsable; }, true);
    EXPECT_EQ(image.Color(), (Engine::Color{0, 1, 0, 1}));
    button.Click();
    EXPECT_EQ(image.Color(), (Engine::Color{1, 0, 0, 1}));
    // Nobody calls Refresh after this, so the next click still gets through. It turns the toggle
    // on again, and the Refresh at its end is what notices the change and locks the button.
    isUsable = false;
    button.Click();
    EXPECT_FALSE(button.Interactable());
    // Ignored by the locked button, hence two entries in the list and not three.
    button.Click();
    EXPECT_THAT(heard, ElementsAre(false, true));
}

TEST(DebugFPSCounter, ShowsTheMeanOfTheLastFrames) {
    Engine::TestScene scene;
    auto& text = scene.Add<Engine::TextWidget>();
    auto& counter = AddPrepared<DebugFPSCounter>(scene, [&](auto& made) { SetField(made, "fpsText", &text); });
    scene.PlayFrame(0.1f);
    EXPECT_EQ(text.Text(), "10.0");
    for (int i = 0; i < 15; ++i) {
        scene.PlayFrame(0.05f);
    }
    // The mean covers 30 frames: 15 of 0.05 seconds, and 15 counted at the first frame's 0.1
    // although only one such frame was played. That is 30 / 2.25, about 13.3.
    EXPECT_NEAR(counter.FrameRate(), 30 / (15 * 0.1 + 15 * 0.05), 0.01);
}

TEST(DebugOptimizationTests, RemoveEverySecondTree) {
    Engine::TestScene scene;
    Engine::GameObject& trees = scene.AddObject("Trees");
    for (int i = 0; i < 5; ++i) {
        scene.AddObject("Tree", &trees.Transform()).AddComponent<Engine::DetailGroup>();
    }
    auto& tests = scene.Add<DebugOptimizationTests>();
    SetField(tests, "treesGameObject", &trees);
    tests.RemoveHalfTrees();
    // No grass was set, so this checks that removing nothing does no harm.
    tests.RemoveGrass();
    EXPECT_EQ(trees.Transform().ChildCount(), 2);
}

struct Flight : testing::Test {
    Flight() {
        // Added after the camera on the same object, because its Awake looks the camera up.
        camera.GameObject().AddComponent<Puttwave::Debugging::FreemoveCamera>();
        // The devices are shared by the whole program, so keys held in one test would still be
        // down in the next.
        Engine::Input::Devices().ReleaseAll();
    }
    ~Flight() override { Engine::Input::Devices().ReleaseAll(); }

    // Feeds the events in the first frame only. Keys stay down afterwards, so a later call without
    // events goes on with the same ones held.
    void Play(std::vector<Engine::InputEvent> events, int frames) {
        for (int i = 0; i < frames; ++i) {
            Engine::Input::Devices().BeginFrame(time += 1.0 / 60, {100, 100});
            // The exchange leaves the list empty for the frames that follow.
            for (auto& event : std::exchange(events, {})) {
                Engine::Input::Devices().Feed(std::move(event));
            }
            scene.PlayFrame();
        }
    }

    // Static, so the clock of the shared devices goes on from test to test and doesn't jump back
    // to 0.
    static inline double time = 0;
    Engine::TestScene scene;
    // Has to stay below the scene, since members are set up in the order they are declared.
    Engine::Camera& camera = scene.Add<Engine::Camera>();
};

TEST_F(Flight, IsNoFasterAcross) {
    using Kind = Engine::InputEvent::Kind;
    // Sixty frames are one second, twice what the camera needs to reach its full speed of 20.
    Play({{.kind = Kind::KeyPressed, .key = Key::W}, {.kind = Kind::KeyPressed, .key = Key::D}}, 60);
    const float3 before = camera.Transform().Position();
    Play({}, 60);
    const float3 way = camera.Transform().Position() - before;
    // One second at full speed covers 20 metres in total, about 14.1 along each axis, not 20 along
    // both.
    EXPECT_NEAR(Length(way), 20, 0.1);
    EXPECT_NEAR(way.x, way.z, 0.01);
    // Going from 20 to 80 takes 1.5 seconds at 40 per second, so two seconds are enough before
    // measuring.
    Play({{.kind = Kind::KeyPressed, .key = Key::LeftShift}}, 120);
    const float3 beforeSprint = camera.Transform().Position();
    Play({}, 60);
    EXPECT_NEAR(Length(camera.Transform().Position() - beforeSprint), 80, 0.5);
}

TEST_F(Flight, StopsShortOfStraightUpAndDown) {
    using Kind = Engine::InputEvent::Kind;
    for (const float way : {1e5f, -1e5f}) {
        // A movement far beyond what the limit allows, so the camera ends at 85 degrees up, then
        // at 85 down, instead of turning over.
        Play({{.kind = Kind::MouseMoved, .position = {0, way}}}, 1);
        EXPECT_NEAR(camera.Transform().Forward().y, (way > 0 ? 1 : -1) * std::sin(85 * 3.14159265 / 180), 1e-3);
    }
    // One turn of the wheel pushes the target to its limit. Ten seconds at 20 degrees a second are
    // then plenty for the view to catch up.
    Play({{.kind = Kind::MouseScrolled, .scroll = {0, 1000}}}, 600);
    EXPECT_NEAR(camera.FieldOfView, 120, 0.01);
}

TEST(Autorunner, DoesWhatItsSceneSays) {
    Engine::TestScene scene;
    Engine::Scene& hole = Engine::SceneManager::Create("Hole");
    auto& utilities = scene.Add<Puttwave::Utilities::SceneUtilities>();
    // Moves the object to the scene named "Persistent", which is the one that
    // SetOwnerSceneAsActive should make active.
    Engine::SceneManager::DontDestroyOnLoad(utilities.GameObject());
    Engine::SceneManager::SetActiveScene(hole);
    AddPrepared<Puttwave::Utilities::Autorunner>(scene, [&](auto& runner) {
        SetField(runner, "delayOneFrame", true);
        // The second action leads to the single error expected at the end; the first must take
        // effect all the same.
        SetField(
            runner, "runEvent",
            std::vector<Pendra::Utilities::WiredAction>{{&utilities, "SetOwnerSceneAsActive"}, {&utilities, "Fly"}});
    });
    // Still the old scene, because the runner waits a frame before it acts.
    EXPECT_EQ(&Engine::SceneManager::ActiveScene(), &hole);
    scene.PlayFrames(2);
    EXPECT_EQ(Engine::SceneManager::ActiveScene().Name(), "Persistent");
    EXPECT_EQ(scene.TakeErrors().size(), 1u);
}

// --- The hole tester, on squares side by side: each has a floor for the ball and one that players see.

struct HoleTest : testing::Test {
    HoleTest() {
        const float3 corners[] = {{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 0, 0}};
        const std::uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
        square.SetPositions(corners);
        square.SetTriangles(triangles);
        Engine::Transform& end = scene.AddObject("End").Transform();
        // With ten steps the rays stand 0.95 apart along x, at 0.5, 1.45, 2.4 and so on to 9.05,
        // so each unit-wide place gets one column. Along z they run from 0.5 to 0.95, within the
        // squares.
        end.SetPosition({10, -5, 1});
        Engine::Transform& start = scene.AddObject("Start").Transform();
        start.SetPosition({0.5f, 5, 0.5f});
        SetField(tester, "scanStartTransform", &start);
        SetField(tester, "scanEndTransform", &end);
        SetField(tester, "scanSteps", 10.0f);
        SetField(tester, "terrainRenderGameObject", &seen);
        SetField(tester, "terrainPhysicsGameObject", &felt);
    }

    // The floor covers x from place to place + 1, and a slope turns it about its edge at place. It
    // gets no collider, so the tester has to add one.
    Engine::GameObject& AddFloor(Engine::GameObject& parent, float place, float height, float slope = 0) {
        Engine::GameObject& floor = scene.AddObject("Floor", &parent.Transform());
        floor.Transform().SetPosition({place, height, 0});
        floor.Transform().SetEulerAngles({0, 0, slope});
        floor.AddComponent<Engine::MeshRenderer>().SetMesh(&square);
        return floor;
    }
    // Cuts the x of a hit down to its place, so 3.35 counts as 3. The ten rays that hit the same
    // place become one entry.
    static std::set<int> Places(const HoleTester::Results& results) {
        std::set<int> places;
        for (const auto& result : results) {
            places.insert(static_cast<int>(result.hitPosition.x));
        }
        return places;
    }

    Engine::TestScene scene;
    Engine::Mesh square;
    Engine::GameObject& seen = scene.AddObject("Seen");
    Engine::GameObject& felt = scene.AddObject("Felt");
    HoleTester& tester = scene.Add<HoleTester>();
};

TEST_F(HoleTest, FindsWhereTheBallWouldSinkOrFloat) {
    // The ball's floor is at 0, so the differences are these heights with the sign turned: a
    // sinking warning, a sinking error, a floating warning, a floating error, and 0.01, which is
    // below the limit of 0.014.
    const float seenHeights[] = {0.06f, 0.09f, -0.015f, -0.03f, -0.01f};
    for (int place = 0; place < 5; ++place) {
        AddFloor(felt, static_cast<float>(place), 0);
        AddFloor(seen, static_cast<float>(place), seenHeights[place]);
    }
    // A ray here has a single hit, and Scan passes on only rays with two.
    AddFloor(felt, 5, 0);  // nothing to compare it with
    AddFloor(felt, 6, 0);
    // Without being ignored, this floor one metre up would count as a sinking error at place 6.
    SetField(tester, "ignoredGameObjects", std::vector{Ref(&AddFloor(seen, 6, 1))});
    tester.RunTests();
    EXPECT_THAT(Places(tester.warningClipList), ElementsAre(0));
    EXPECT_THAT(Places(tester.errorClipList), ElementsAre(1));
    EXPECT_THAT(Places(tester.warningFlyList), ElementsAre(2));
    EXPECT_THAT(Places(tester.errorFlyList), ElementsAre(3));
    // Each place has just one floor for the ball, so the physics test finds no pairs.
    EXPECT_TRUE(tester.positionAnomaliesList.empty());
    EXPECT_TRUE(felt.GetComponentsInChildren<Engine::MeshCollider>().empty()) << "The tester cleans up";

    tester.DisplayResults();
    // The first child is the parent of the marks. There is one mark for each result, and the two
    // anomaly lists add none here.
    EXPECT_EQ(tester.Transform().Child(0).ChildCount(),
              static_cast<int>(tester.warningClipList.size() + tester.errorClipList.size() +
                               tester.warningFlyList.size() + tester.errorFlyList.size()));
}

TEST_F(HoleTest, FindsSurfacesOnTopOfEachOther) {
    for (int place = 0; place < 3; ++place) {
        AddFloor(felt, static_cast<float>(place), 0);
    }
    // A gap of 0.1 stays below the limit of 0.2, while 0.3 at the next place exceeds it.
    AddFloor(felt, 0, 0.1f);
    AddFloor(felt, 1, 0.3f);
    // Tilted by 11 degrees against a limit of 10. The ray at 2.4 meets it less than 0.1 from the
    // flat floor, so only the angle is reported.
    AddFloor(felt, 2, 0.01f, 11);
    tester.RunTests();
    EXPECT_THAT(Places(tester.positionAnomaliesList), ElementsAre(1));
    EXPECT_THAT(Places(tester.angleAnomaliesList), ElementsAre(2));
}

}  // namespace
}  // namespace Pendra::Debugging
