/*
 * Tests asset objects, scenes, validators and the parallel downloader. The first fixture puts
 * small files on a test server and plays frames until loads have ended, then compares what
 * callbacks received with what the registry lists. The second replaces real assets with ones whose
 * loads the test ends by hand, so that the downloader's behaviour can be counted step by step.
 * Several callbacks add 100 for an outcome that must not occur, which makes a wrong call show up
 * in the sum.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/assets/AssetDownloaderProcessor.h"
#include "core/assets/AssetObject.h"
#include "core/assets/AssetSystem.h"
#include "core/assets/AssetValidatorData.h"
#include "core/assets/SceneAssetObject.h"
#include "core/assets/tests/TestDownloads.h"
#include "core/singletons/TestSystems.h"
#include "engine/ComponentRegistry.h"

namespace Pendra::Assets {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Utilities::SetField;

struct ClubData : Engine::DataAsset {
    int level = 0;
    static constexpr auto Fields() { return FieldsOf<DataAsset>(Field{"level", &ClubData::level}); }
};
class Club : public Engine::Component {};
class Ball : public Engine::Component {};

// The types are registered before any file that names them is read. The scene is declared ahead of
// the registry because the registry is added to it.
struct AssetTest : testing::Test {
    AssetTest() {
        Engine::ComponentRegistry::Register<Club, Ball>();
        Engine::RegisterDataAssets<ClubData>();
        downloads.server.Write("Clubs/data/DriverData.json", R"({"ClubData": {"level": 3}})");
        downloads.server.Write("Clubs/templates/Driver.json", R"({"name": "Driver", "components": [{"Club": {}}]})");
        downloads.server.Write("Clubs/scenes/Range.json", R"({"objects": [{"name": "Tee"}]})");
    }

    template <class Asset>
    static Asset Named(std::string name) {
        Asset asset;
        // The reference is not public, so it is set through the name it has in Fields.
        SetField(asset, "assetReference", AssetReferenceWrapper("Clubs", std::move(name)));
        return asset;
    }

    Engine::TestScene scene;
    TestDownloads downloads;
    AssetSystem& registry = Utilities::AddSystem<AssetSystem>(scene);
};

TEST_F(AssetTest, AllWhoAskGetTheSameAsset) {
    auto asset = Named<AssetObject<Club>>("Driver");
    std::vector<Club*> received;
    const auto receive = [&](Club* club) { received.push_back(club); };
    asset.Load(receive);
    // Joins the load that the first call began, which is why the registry lists the asset once.
    asset.Load(receive);
    EXPECT_TRUE(asset.IsLoading());
    EXPECT_THAT(registry.LoadingAssets(), ElementsAre(&asset));
    scene.PlayFrames(10);

    ASSERT_TRUE(asset.AssetItself());
    // The asset is there by now, so this call is answered at once and no frame is needed before
    // the check.
    asset.Load(receive);
    EXPECT_THAT(received, ElementsAre(asset.AssetItself(), asset.AssetItself(), asset.AssetItself()));
    EXPECT_EQ(asset.LoadProgress(), 1);
    EXPECT_THAT(registry.LoadingAssets(), ElementsAre());
    EXPECT_THAT(registry.LoadCompletedAssets(), ElementsAre(&asset));
    EXPECT_THAT(registry.DebugPrintAssetsState(), HasSubstr("Load Completed Assets (1)\n[0] : Driver - Clubs/Driver"));

    std::vector<Club*> unloaded;
    asset.OnAssetUnload.Add([&](Club* club) { unloaded.push_back(club); });
    asset.Unload();
    // The handler got the club itself although AssetItself is null afterwards, because handlers
    // run before the pointer is cleared.
    EXPECT_THAT(unloaded, ElementsAre(received[0]));
    EXPECT_EQ(asset.AssetItself(), nullptr);
    EXPECT_FALSE(asset.IsLoaded());
    EXPECT_THAT(registry.LoadCompletedAssets(), ElementsAre());

    asset.Load(receive);
    scene.PlayFrames(10);
    // Three from before and one from this load: handlers of the first load were dropped once they
    // had been called.
    EXPECT_EQ(received.size(), 4u);
    // Assignment gives the object another name and forgets the loaded club, but its address stays
    // the same, so the log still holds one entry.
    asset = Named<AssetObject<Club>>("Wedge");
    EXPECT_EQ(asset.AssetItself(), nullptr);
    EXPECT_THAT(registry.DebugPrintInitializedAssets(), HasSubstr("There are 1 AssetObjects")) << "Initialised twice";
}

TEST_F(AssetTest, IsAlwaysThereWhenItShipsWithTheGame) {
    ClubData putter;
    putter.SetName("Putter");
    AssetObject<ClubData> asset;
    SetField(asset, "isIncludedInBuild", true);
    // The object claims to ship with the game but has no asset yet.
    EXPECT_THROW(asset.AssetName(), std::runtime_error);
    SetField(asset, "assetIncludedInBuild", &putter);
    // Has no effect on an asset that ships with the game, as the copy made next shows.
    asset.Unload();
    const auto copy = asset;
    EXPECT_EQ(copy.AssetItself(), &putter);
    EXPECT_EQ(copy.AssetName(), "Putter");
    EXPECT_TRUE(copy.IsLoaded());
    // Initialisation is looked up by address, and neither object was ever reported.
    EXPECT_FALSE(copy.Initialized());
}

TEST_F(AssetTest, FailureReachesWhoeverAskedToHearOfIt) {
    auto missing = Named<AssetObject<ClubData>>("Wedge");
    auto otherType = Named<AssetObject<AssetGroupsData>>("DriverData");
    std::vector<std::string> errors;
    int loads = 0;
    // This callback leaves together with its failed request, so the 100 must never be added, not
    // even by the later load that succeeds.
    missing.Load([&](ClubData*) { loads += 100; }, [&](const std::string& error) { errors.push_back(error); });
    missing.Load([&](ClubData*) { ++loads; });
    // The file exists but holds ClubData, so this load fails only when the type is checked.
    otherType.Load({}, [&](const std::string& error) { errors.push_back(error); });
    scene.PlayFrames(10);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Wedge"), HasSubstr("another type")));
    EXPECT_THAT(registry.LoadErrorAssets(), ElementsAre(&missing, &otherType));
    // Two loads failed, but only the wrong type is written to the log; the missing file is told
    // through onError alone.
    EXPECT_EQ(scene.TakeErrors().size(), 1u);

    // The file appears only now, so that the same object can succeed after its failure.
    downloads.server.Write("Clubs/data/Wedge.json", R"({"ClubData": {}})");
    downloads.Refresh("Clubs");
    missing.Load();
    scene.PlayFrames(10);
    EXPECT_EQ(loads, 1) << "Who did not ask for errors waits for the next load";
    EXPECT_THAT(registry.LoadErrorAssets(), ElementsAre(&otherType));
}

TEST_F(AssetTest, TemplateWithoutTheComponentGivesNone) {
    auto asset = Named<AssetObject<Ball>>("Driver");
    int calls = 0;
    // The load itself succeeds, so the callback runs once with null and adds 1.
    asset.Load([&](Ball* ball) { calls += ball ? 100 : 1; });
    scene.PlayFrames(10);
    EXPECT_EQ(calls, 1);
}

TEST_F(AssetTest, ValidatorsTellWhatAFileHolds) {
    using Validator = AssetValidatorData;
    // The template lies in a subfolder, so that a path with the right name but the wrong folder
    // can be tried.
    const std::string driver = "templates/clubs/Driver.json", data = "data/DriverData.json",
                      range = "scenes/Range.json";
    downloads.device.Write("content/" + driver, R"({"name": "Driver", "components": [{"Club": {}}]})");
    downloads.device.Write("content/" + data, R"({"ClubData": {"level": 3}})");
    downloads.device.Write("content/" + range, R"({"objects": []})");
    const Characters::AssetValidatorDataGameObject anyTemplate;
    EXPECT_TRUE(anyTemplate.ValidateAsset(driver));
    EXPECT_FALSE(anyTemplate.ValidateAsset("templates/Driver.json")) << "It lies in another folder";
    EXPECT_FALSE(anyTemplate.ValidateAsset(data));
    EXPECT_TRUE(Validator::IsTheAssetPrefabAndContainsComponent<Club>(driver));
    EXPECT_FALSE(Validator::IsTheAssetPrefabAndContainsComponent<Ball>(driver));
    EXPECT_TRUE(Validator::IsTheAssetScriptableObject<ClubData>(data));
    // The file is found and read, but it holds a ClubData.
    EXPECT_FALSE(Validator::IsTheAssetScriptableObject<AssetGroupsData>(data));
    EXPECT_TRUE(Validator::IsTheAssetScene(range));
    EXPECT_FALSE(Validator::IsTheAssetScene(driver));
}

TEST_F(AssetTest, NothingIsLoadedAfterALowMemoryWarning) {
    Engine::Application::ReportLowMemory();
    auto asset = Named<AssetObject<ClubData>>("DriverData");
    int calls = 0;
    asset.Load([&](ClubData* club) { calls += club ? 100 : 1; });
    // No frame was played: the callback is answered with null within Load.
    EXPECT_EQ(calls, 1);
    EXPECT_THAT(scene.TakeErrors(), ElementsAre("Cannot load asset due to low memory warnings."));
}

TEST_F(AssetTest, DependencyDownloadTellsOnceHowItEnded) {
    auto asset = Named<AssetObject<ClubData>>("DriverData");
    AssetObject<ClubData> lost;
    // The server has no such group, so this download has to fail.
    SetField(lost, "assetReference", AssetReferenceWrapper("Moon", "Rock"));
    std::vector<bool> results;
    // The second round comes while both downloads are under way and is ignored, so four calls give
    // two results.
    for (int i = 0; i < 2; ++i) {
        asset.DownloadDependency([&](bool succeeded) { results.push_back(succeeded); });
        lost.DownloadDependency([&](bool succeeded) { results.push_back(succeeded); });
    }
    scene.PlayFrames(10);
    EXPECT_THAT(results, ElementsAre(true, false));
}

TEST_F(AssetTest, SceneStaysUnderControlWhileItsContentIsDownloaded) {
    SceneAssetObject range;
    SetField(range, "assetReference", Engine::AssetReference("Clubs", "Range"));
    // Nothing was loaded or unloaded yet, so there is no operation to return.
    EXPECT_EQ(range.Unload(), nullptr);
    const auto load = range.Load(Engine::LoadMode::Additive);
    // The same handle comes back while the load is under way, so the scene is not loaded twice.
    EXPECT_EQ(range.Load(Engine::LoadMode::Additive), load);
    scene.PlayFrames(10);
    ASSERT_TRUE(range.IsLoaded());
    EXPECT_EQ(range.LoadProgress(), 1);
    EXPECT_THAT(registry.LoadCompletedAssets(), ElementsAre(&range));

    range.DownloadDependency();
    scene.PlayFrames(10);
    // This now follows the separate download and no longer the load.
    EXPECT_EQ(range.DownloadProgress(), 1);
    range.Unload();
    scene.PlayFrames(10);
    EXPECT_EQ(Engine::SceneManager::Find("Range"), nullptr);
    EXPECT_FALSE(range.IsLoaded());
    EXPECT_THAT(registry.LoadCompletedAssets(), ElementsAre());
}

// An asset whose loads the test ends.
struct SlowAsset : Referable, IAssetObject {
    std::string AssetName() const override { return "Slow"; }
    std::string AssetGUID() const override { return "Slow"; }
    bool IsScene() const override { return false; }
    // The callback is never cleared, so this stays true after the load has ended. Started
    // therefore counts all loads ever begun, not those under way.
    bool IsLoading() const override { return static_cast<bool>(done); }
    float LoadProgress() const override { return 0; }
    bool IsLoaded() const override { return isLoaded; }
    void LoadAny(std::function<void(Referable*)> callback, ErrorCallback onError) override {
        done = std::move(callback);
        failed = std::move(onError);
        // Like a real asset object, it answers at once when it is loaded already.
        if (isLoaded) {
            done(this);
        }
    }
    Referable* AnyAsset() const override { return nullptr; }
    void Unload() override {}

    std::function<void(Referable*)> done;
    ErrorCallback failed;
    bool isLoaded = false;
};

struct DownloaderTest : testing::Test {
    void Start(int count, bool areLoaded) {
        // The list gets its full size before addresses are taken from it, so they stay valid while
        // the downloader runs.
        assets = std::vector<SlowAsset>(count);
        AssetDownloaderProcessor::AssetObjects all;
        for (SlowAsset& asset : assets) {
            asset.isLoaded = areLoaded;
            all.push_back(&asset);
        }
        // The routine runs on the registry's component. One callback counts how often it finishes,
        // the other keeps the assets it reports as missing.
        runner.StartRoutine(AssetDownloaderProcessor::DownloadAssetsParalleled(
            all, [this] { ++finishes; }, [this](const auto& missing) { lost = missing; }));
    }
    // The first step is part of Start.
    void Step() { scene.PlayFrame(); }
    auto Started() const { return std::ranges::count_if(assets, &SlowAsset::IsLoading); }

    Engine::TestScene scene;
    AssetSystem& runner = Utilities::AddSystem<AssetSystem>(scene);
    std::vector<SlowAsset> assets;
    int finishes = 0;
    AssetDownloaderProcessor::AssetObjects lost;
};

TEST_F(DownloaderTest, EndsTwoStepsAfterTheLastAssetThatIsThereAlready) {
    for (const int count : {0, 3}) {
        finishes = 0;
        Start(count, true);
        // Start is step 1. With three assets, steps 2 to 4 must not finish and step 5 must; with
        // none, the loop is skipped and step 2 finishes.
        for (int step = 2; step < count + 2; ++step) {
            Step();
            EXPECT_EQ(finishes, 0) << "step " << step << " of " << count;
        }
        Step();
        EXPECT_EQ(finishes, 1);
    }
}

TEST_F(DownloaderTest, HasTenLoadsUnderWayAtMost) {
    Start(20, false);
    for (int step = 1; step <= 15; ++step) {
        // One load begins per step, so step 3 has three; from step 10 on the number stays at ten.
        EXPECT_EQ(Started(), std::min(step, 10));
        Step();
    }
    assets[4].isLoaded = true;
    assets[4].done(&assets[4]);
    Step();
    // The finished load made room for one more. It is still counted, so eleven means ten under
    // way.
    EXPECT_EQ(Started(), 11);
    Step();
    EXPECT_EQ(Started(), 11);
}

TEST_F(DownloaderTest, NamesWhatFailedAndEndsWithoutIt) {
    Start(2, false);
    // Start began the first load and this step the second, so both can be ended by hand.
    Step();
    assets[0].failed("The network is gone");
    assets[1].isLoaded = true;
    assets[1].done(&assets[1]);
    Step();
    Step();
    EXPECT_EQ(finishes, 1);
    EXPECT_THAT(lost, ElementsAre(&assets[0]));
}

TEST_F(DownloaderTest, GivesUpAfterTenMinutes) {
    Start(1, false);
    Engine::Clock::SetMaximumDeltaTime(10);
    // 59 frames of 10 seconds make 590 seconds, just short of the limit of 600.
    for (int i = 0; i < 59; ++i) {
        scene.PlayFrame(10);
    }
    EXPECT_EQ(finishes, 0);
    // Four more frames reach 630 seconds, which leaves some steps for the routine to end after the
    // limit.
    for (int i = 0; i < 4; ++i) {
        scene.PlayFrame(10);
    }
    EXPECT_EQ(finishes, 1);
    EXPECT_EQ(lost.size(), 1u);
    assets[0].done(nullptr);  // too late to matter
}

}  // namespace
}  // namespace Pendra::Assets
