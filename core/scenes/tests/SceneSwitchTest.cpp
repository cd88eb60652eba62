/*
 * Plays whole scene switches against a test device and a test download server, then checks which
 * scenes stay loaded, which callbacks ran and how the progress moved. The fixture begins with
 * Test, Menu and Systems loaded. Its contexts name Test and Systems as dependencies, so a switch
 * drops Menu and keeps those two. A test starts a switch, calls Finish to play frames until the
 * system is idle, and compares what the callbacks put in heard.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <list>
#include <map>

#include "core/assets/tests/TestDownloads.h"
#include "core/scenes/SceneSystem.h"
#include "core/singletons/TestSystems.h"

namespace Pendra::Scenes {
namespace {

using Engine::SceneManager;
using testing::ElementsAre;
using testing::HasSubstr;
using Utilities::SetField;

struct SceneSwitch : testing::Test {
    SceneSwitch() {
        for (const std::string name : {"Menu", "Systems", "Hole", "Loading"}) {
            downloads.device.Write("content/scenes/" + name + ".json", R"({"objects": [{"name": "Root"}]})");
            AddScene(name, 0);
        }
        downloads.server.Write("Holes/scenes/Island.json", R"({"objects": [{"name": "Green"}]})");
        // Two million bytes spread the download over several frames, so that the progress shows
        // values on the way.
        downloads.server.Write("Holes/sounds/Waves.wav", std::string(2'000'000, 'w'));
        AddScene("Test", 0);  // where the scene system itself stands
        AddScene("Island", -1);
        // No file is written for this one, neither on the device nor on the server, so loading it
        // fails.
        AddScene("Lost", -1);
        system = &Utilities::AddSystem<SceneSystem>(scene, [&](SceneSystem& system) {
            for (auto& [name, data] : scenes) {
                // The system keeps addresses of the map's values, which a map does not move when
                // it grows.
                system.SceneDatas().push_back(&data);
            }
        });
        SceneManager::Load("Menu", Engine::LoadMode::Additive);
        SceneManager::Load("Systems", Engine::LoadMode::Additive);
    }

    void AddScene(const std::string& name, int id) {
        GameSceneData& data = scenes[name];
        SetField(data, "sceneName", name);
        SetField(data, "sceneGUID", "guid of " + name);
        SetField(data, "sceneID", id);
        Assets::SceneAssetObject asset;
        SetField(asset, "assetReference", Engine::AssetReference("Holes", name));
        SetField(data, "sceneAsset", asset);
    }
    GameSceneContextData& Context(const std::string& main, const char* loader = nullptr) {
        // A list does not move its elements either, so a test may hold this reference while it
        // makes a second context.
        GameSceneContextData& context = contexts.emplace_back();
        context.SetName(main);
        SetField(context, "dependencyScenes", std::vector{Ref(&scenes.at("Test")), Ref(&scenes.at("Systems"))});
        SetField(context, "mainScene", &scenes.at(main));
        if (loader) {
            SetField(context, "loaderScene", &scenes.at(loader));
        }
        return context;
    }
    static std::vector<std::string> Loaded() {
        std::vector<std::string> names;
        for (const Engine::Scene* loaded : SceneManager::LoadedScenes()) {
            names.push_back(loaded->Name());
        }
        return names;
    }
    // Until the switch has ended; the progress of every change on the way.
    std::vector<float> Finish() {
        std::vector<float> progress;
        // The limit turns a switch that hangs into a failed expectation below instead of an
        // endless loop.
        for (int frame = 0; frame < 100 && system->IsLoading(); ++frame) {
            const float now = system->RunnigSceneLoader() ? system->RunnigSceneLoader()->Progress() : 0;
            // Equal values in a row are kept once: 0, 0, 0.5, 1 becomes 0, 0.5, 1.
            if (progress.empty() || progress.back() != now) {
                progress.push_back(now);
            }
            scene.PlayFrame();
        }
        EXPECT_FALSE(system->IsLoading());
        scene.PlayFrames(3);  // the loading screen goes on its own
        return progress;
    }

    Engine::TestScene scene;
    Assets::TestDownloads downloads;
    std::map<std::string, GameSceneData> scenes;
    std::list<GameSceneContextData> contexts;
    SceneSystem* system = nullptr;
    std::vector<std::string> heard;
};

TEST_F(SceneSwitch, UnloadsLoadsAndTellsWhenTheMainSceneIsActive) {
    system->OnLoadComplete.Add([&](GameSceneContextData& context) {
        heard.push_back(context.Name() + " in " + SceneManager::ActiveScene().Name());
    });
    Context("Hole").LoadAsync([&] { heard.push_back("end"); });
    // The first switch is still running, so this request is dropped together with its callback.
    system->LoadAsync(Context("Menu"), [&] { heard.push_back("never"); });
    EXPECT_THAT(Finish(), ElementsAre(0, 0.5f, 1));
    EXPECT_THAT(heard, ElementsAre("Hole in Hole", "end"));
    EXPECT_THAT(Loaded(), ElementsAre("Test", "Systems", "Hole"));
}

TEST_F(SceneSwitch, ShowsTheLoadingScreenMeanwhile) {
    system->LoadAsync(Context("Island", "Loading"), [&] { heard = Loaded(); });
    scene.PlayFrames(2);
    EXPECT_THAT(Loaded(), ElementsAre("Test", "Menu", "Systems", "Loading"));
    const auto progress = Finish();
    EXPECT_GT(progress.size(), 5u) << "The bar moves while the hole is downloaded";
    // The end callback ran while the loading scene was still there; the extra frames in Finish let
    // it go.
    EXPECT_THAT(heard, ElementsAre("Test", "Systems", "Loading", "Island"));
    EXPECT_THAT(Loaded(), ElementsAre("Test", "Systems", "Island"));
}

TEST_F(SceneSwitch, FailureReachesTheCallerAndIsNoCompletion) {
    system->OnLoadComplete.Add([&](GameSceneContextData&) { heard.push_back("complete"); });
    const auto end = [&] { heard.push_back("end"); };
    const auto fail = [&](const std::string& error) { heard.push_back(error); };
    system->LoadAsync(Context("Lost", "Loading"), end, nullptr, fail);
    Finish();
    system->Load(Context("Lost", "Loading"), end, fail);
    Finish();
    // Just two errors: neither the end callback nor OnLoadComplete ran for a failed switch, with
    // LoadAsync or with Load.
    EXPECT_THAT(heard, ElementsAre(HasSubstr("Lost"), HasSubstr("Lost")));
    EXPECT_THAT(Loaded(), ElementsAre("Test", "Systems"));
    scene.TakeErrors();

    system->LoadAsync(Context("Hole"), end);
    Finish();
    EXPECT_THAT(heard.back(), "end") << "The next switch works";
}

TEST_F(SceneSwitch, NextOneMayBeginWhenThisOneEnds) {
    GameSceneContextData& menu = Context("Menu", "Loading");
    // A request made during a switch is dropped, but one made from the end callback counts. Finish
    // then plays on through both.
    system->LoadAsync(Context("Hole", "Loading"), [&] { system->LoadAsync(menu, [&] { heard = Loaded(); }); });
    Finish();
    EXPECT_THAT(heard, ElementsAre("Test", "Systems", "Loading", "Menu"));
    EXPECT_THAT(Loaded(), ElementsAre("Test", "Systems", "Menu"));
}

// Adds 1/20 to the progress each frame, so it needs 20 frames. It takes a pointer to a pointer
// because the task is built from the lambda that starts this routine, and the task's address is
// known only afterwards.
Engine::Routine WaitForOpponent(SceneLoaderTask** task) {
    for (int i = 1; i <= 20; ++i) {
        co_await Engine::NextFrame();
        (*task)->SetProgress(static_cast<float>(i) / 20);
    }
}

TEST_F(SceneSwitch, WaitsForItsTask) {
    static SceneLoaderTask* running = nullptr;
    auto task = std::make_unique<SceneLoaderTask>([&] { return system->StartRoutine(WaitForOpponent(&running)); });
    // Must come before the move below, which leaves task empty.
    running = task.get();
    system->LoadAsync(Context("Hole"), [&] { heard.push_back("end"); }, std::move(task));
    // Fifteen frames are enough to load Hole but leave the 20-frame task unfinished.
    scene.PlayFrames(15);
    EXPECT_TRUE(scenes.at("Hole").IsLoaded()) << "The scene loads meanwhile";
    EXPECT_THAT(heard, ElementsAre());
    const auto progress = Finish();
    EXPECT_FLOAT_EQ(progress.front(), 1 / 3.0f);
    EXPECT_FLOAT_EQ(progress.back(), 1);
    EXPECT_THAT(heard, ElementsAre("end"));
}

TEST_F(SceneSwitch, AtOnceKeepsWhatIsNeeded) {
    // Shows at the end that Systems was kept, not unloaded and loaded again, which the list of
    // names could not tell.
    const Ref systems = SceneManager::Find("Systems");
    Engine::GameObject& player = scene.AddObject("Player");
    SceneManager::DontDestroyOnLoad(player);
    system->Load(Context("Hole", "Loading"), [&] { heard.push_back(SceneManager::ActiveScene().Name()); });
    // Load has returned, yet the switch still counts as running, so the request for Menu below is
    // dropped.
    EXPECT_TRUE(system->IsLoading());
    system->LoadAsync(Context("Menu"));
    Finish();
    EXPECT_THAT(heard, ElementsAre("Hole"));
    EXPECT_THAT(Loaded(), ElementsAre("Test", "Systems", "Hole", "Persistent"));
    EXPECT_TRUE(systems);
}

TEST_F(SceneSwitch, CatalogueHasEachNameOnce) {
    GameSceneData copy = scenes.at("Hole");
    system->SceneDatas().push_back(&copy);
    EXPECT_THROW(system->UpdateSceneNamesToDatas(), std::invalid_argument);
}

}  // namespace
}  // namespace Pendra::Scenes
