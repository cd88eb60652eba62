/*
 * Copies a group of content from a source folder to the device and loads data assets, templates
 * and scenes out of it. The fixture plays both sides with two folders, server and device.
 * Operations advance while the scene plays frames, so a test starts one and lets Finish play until
 * it is done. Source, content folder and persistent folder are global and have to be set before
 * the first operation.
 */
#include "engine/Downloads.h"

#include <gmock/gmock-matchers.h>

#include "base/Files.h"
#include "engine/AssetReference.h"
#include "engine/Content.h"
#include "engine/DataAssetFiles.h"
#include "engine/PersistentFolder.h"
#include "engine/TestScene.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Engine {
namespace {

using testing::HasSubstr;

struct Club : DataAsset {
    int level = 0;
    static constexpr auto Fields() { return FieldsOf<DataAsset>(Field{"level", &Club::level}); }
};

struct DownloadsTest : testing::Test {
    DownloadsTest() {
        RegisterDataAssets<Club>();
        Content::SetFolder(device / "content");
        PersistentFolder::Move(device.Path());
        Downloads::SetSource(server.Path());
        server.Write("Clubs/data/Driver.json", R"({"Club": {"level": 3}})");
        server.Write("Clubs/templates/Driver.json", R"({"name": "Driver"})");
        server.Write("Clubs/scenes/Range.json", R"({"objects": [{"name": "Tee"}]})");
        // Large enough that the copy takes several frames, so that progress can be watched on the
        // way.
        server.Write("Clubs/sounds/Swing.wav", std::string(1'000'000, 's'));
    }
    ~DownloadsTest() override {
        Downloads::Delete("Clubs");
        DataAssets::Clear();
        Content::SetFolder("");
    }

    // Gives up after 100 frames, so an operation that doesn't end fails the test instead of
    // hanging it. The result is the handle's own operation, not a copy; callers that pass a
    // temporary handle read it within the same expression.
    ContentOperation& Finish(const ContentOperationHandle& operation) {
        for (int frame = 0; frame < 100 && !operation->IsDone(); ++frame) {
            scene.PlayFrame();
        }
        EXPECT_TRUE(operation->IsDone());
        return *operation;
    }

    TestFolder server, device;
    TestScene scene;
};

TEST_F(DownloadsTest, CopyAGroupPieceByPiece) {
    const std::int64_t size = Finish(Downloads::GetSize("Clubs")).Size();
    EXPECT_GT(size, 1'000'000);

    const auto download = Downloads::Download("Clubs");
    int completions = 0;
    // Adds 1 for a success and 0 for a failure, so a final count of 1 means one successful
    // completion.
    download->Completed.Add([&](ContentOperation& operation) { completions += operation.Succeeded(); });
    float progress = 0;
    int frames = 0;
    for (; !download->IsDone() && frames < 100; ++frames) {
        EXPECT_GE(download->DownloadProgress(), progress);
        progress = download->DownloadProgress();
        scene.PlayFrame();
    }
    // The last value was read before the frame that finished the copy, which is why it is still
    // below 1.
    EXPECT_GT(progress, 0);
    EXPECT_LT(progress, 1);
    EXPECT_GT(frames, 3);
    EXPECT_EQ(completions, 1);
    EXPECT_EQ(ReadFile(device / "Downloads/Clubs/sounds/Swing.wav"), std::string(1'000'000, 's'));
    EXPECT_EQ(Finish(Downloads::GetSize("Clubs")).Size(), 0);
}

TEST_F(DownloadsTest, CopyOnlyWhatChanged) {
    Finish(Downloads::Download("Clubs"));
    const std::string changed = R"({"Club": {"level": 44}})";
    server.Write("Clubs/data/Driver.json", changed);
    // The size counts changed files in full: the 23 bytes of the new Driver.json, not the one byte
    // it grew by, and nothing for the unchanged sound.
    EXPECT_EQ(Finish(Downloads::GetSize("Clubs")).Size(), changed.size());
    Finish(Downloads::Download("Clubs"));
    EXPECT_EQ(DataAssets::Get<Club>("Driver").level, 44);

    // A file that moved must not be found twice.
    std::filesystem::create_directory(server / "Clubs/data/wood");
    std::filesystem::rename(server / "Clubs/data/Driver.json", server / "Clubs/data/wood/Driver.json");
    // The device has to lose data/Driver.json as well as gain data/wood/Driver.json, since both
    // answer to the name Driver.
    Finish(Downloads::Download("Clubs"));
    EXPECT_THAT(Content::Find("data", "Driver"), HasSubstr("wood"));

    Downloads::Delete("Clubs");
    EXPECT_GT(Finish(Downloads::GetSize("Clubs")).Size(), 1'000'000);
    EXPECT_EQ(Content::Find("data", "Driver"), "");
}

TEST_F(DownloadsTest, LoadWhatAReferenceNames) {
    // The copy names the same key but keeps its own loaded asset. The type asked for decides
    // between data/Driver.json and templates/Driver.json, so one key can lead to a Club and to a
    // GameObject.
    AssetReference data("Clubs", "Driver"), model = data;
    EXPECT_EQ(data.AssetGUID(), "Clubs/Driver");
    // Nothing was downloaded before, so both loads have to bring the group over themselves, at the
    // same time.
    const auto first = data.LoadAssetAsync<Club>();
    const auto second = model.LoadAssetAsync<GameObject>();
    EXPECT_EQ(data.Asset(), nullptr);
    Finish(first);
    Finish(second);
    EXPECT_EQ(dynamic_cast<Club&>(*data.Asset()).level, 3);
    EXPECT_EQ(dynamic_cast<GameObject&>(*model.Asset()).Name(), "Driver");
    data.ReleaseAsset();
    EXPECT_EQ(data.Asset(), nullptr);

    const auto range = Downloads::LoadScene("Clubs", "Range", LoadMode::Additive);
    Finish(range);
    ASSERT_TRUE(range->LoadedScene());
    EXPECT_EQ(range->LoadedScene(), SceneManager::Find("Range"));
    Finish(Downloads::UnloadScene(*range->LoadedScene()));
    // The operation outlives its scene and must not go on pointing at it after the unloading.
    EXPECT_EQ(range->LoadedScene(), nullptr);
}

TEST_F(DownloadsTest, WorkFromTheDeviceWhenTheSourceIsOutOfReach) {
    Finish(Downloads::Download("Clubs"));
    Downloads::SetSource(server / "gone");
    // Joined to the downloads folder, these would lead to that folder itself or to the one above
    // it. Delete has to leave the files alone, or the checks below would find no group on the
    // device.
    for (const char* noGroup : {"", "..", "../Downloads"}) {
        Downloads::Delete(noGroup);
    }
    EXPECT_EQ(Finish(Downloads::GetSize("Clubs")).Size(), 0);
    EXPECT_TRUE(Finish(Downloads::Download("Clubs")).Succeeded());
}

TEST_F(DownloadsTest, KeepTheOldFilesUntilAllNewOnesAreThere) {
    Finish(Downloads::Download("Clubs"));
    server.Write("Clubs/data/Driver.json", R"({"Club": {"level": 44}})");
    for (const char* sound : {"Clubs/sounds/Swing.wav", "Clubs/sounds/Putt.wav"}) {
        server.Write(sound, std::string(1'000'000, 't'));
    }
    const auto download = Downloads::Download("Clubs");
    // Two frames copy a part of the roughly two million bytes; then the source disappears in the
    // middle of the download.
    scene.PlayFrames(2);
    EXPECT_GT(download->DownloadProgress(), 0);
    Downloads::SetSource(server / "gone");
    EXPECT_FALSE(Finish(download).Succeeded());
    // The new Driver.json may have been copied already, but an unfinished download must not show
    // any of its files.
    EXPECT_EQ(DataAssets::Get<Club>("Driver").level, 3);

    Downloads::SetSource(server.Path());
    EXPECT_TRUE(Finish(Downloads::Download("Clubs")).Succeeded());
    // The Get above has loaded the old Driver, so the assets are cleared to have the file read
    // anew.
    DataAssets::Clear();
    EXPECT_EQ(DataAssets::Get<Club>("Driver").level, 44);
}

TEST_F(DownloadsTest, TellWhyTheyFailed) {
    // New files are gathered in Clubs.new first. A folder that bears the name of a file to be
    // copied makes that copy fail.
    const std::string obstacle = device / "Downloads/Clubs.new/data/Driver.json";
    std::filesystem::create_directories(obstacle);  // the copy can't be made
    const auto blocked = Downloads::LoadDataAsset("Clubs", "Driver");
    for (const auto& [operation, why] : std::vector<std::pair<ContentOperationHandle, const char*>>{
             {blocked, "can't be copied"},
             {Downloads::Download("Golfers"), "no content group"},
             {Downloads::GetSize("../Clubs"), "can't be the name"},
         }) {
        // Failures don't throw: the operation still gets done, with a text in Error and no asset.
        EXPECT_FALSE(Finish(operation).Succeeded());
        EXPECT_THAT(operation->Error(), HasSubstr(why));
        EXPECT_EQ(operation->Asset(), nullptr);
    }

    // The obstacle is an empty folder, so remove can delete it. The next load has to succeed in
    // spite of what the failed one left.
    std::filesystem::remove(obstacle);
    EXPECT_TRUE(Finish(Downloads::LoadDataAsset("Clubs", "Driver")).Succeeded());
    EXPECT_THAT(Finish(Downloads::LoadDataAsset("Clubs", "Putter")).Error(), HasSubstr("Putter"));
    EXPECT_THAT(Finish(Downloads::LoadTemplate("Clubs", "Putter")).Error(), HasSubstr("Putter"));
    EXPECT_THAT(Finish(Downloads::LoadScene("Clubs", "Moon", LoadMode::Additive)).Error(), HasSubstr("Moon"));
    EXPECT_EQ(scene.TakeErrors().size(), 1);  // the scene manager's

    // Folders don't count for names, so this file and data/Driver.json are both called Driver.
    // After the refusal the name is not found at all, unlike after a lost source, where the old
    // file stays in use.
    server.Write("Clubs/data/copy/Driver.json", "{}");
    EXPECT_THAT(Finish(Downloads::Download("Clubs")).Error(), HasSubstr("Two files have one name"));
    EXPECT_EQ(Content::Find("data", "Driver"), "");
}

}  // namespace
}  // namespace Pendra::Engine
