/*
 * Checks on a real folder where the player's files lie, what they contain and what happens to them
 * when the account changes. Each test moves the persistent folder to its own test folder, works
 * through PersistentDataUtility or CacheList and then looks at the files themselves. Restart gives
 * the same folder another path, so the provider in use has to be read from disk again. Damaged
 * files, writes that fail and unknown providers are played by putting files in place by hand.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "base/Files.h"
#include "core/storage/CacheList.h"
#include "engine/PersistentFolder.h"
#include "engine/TestScene.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Utilities {
namespace {

using Files = PersistentDataUtility;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

enum class Surface { Green, Sand };
constexpr auto NamesOf(Surface) {
    return EnumNames(Surface::Green, "Green", "Sand");
}

struct Store {
    int coins = 0;
    Surface surface = Surface::Green;

    static constexpr auto Fields() {
        return FieldsOf(Field{"coins", &Store::coins}, Field{"surface", &Store::surface});
    }
};

// The members are built before the constructor's body runs, so folder is ready when its path is
// handed over.
struct PersistentData : testing::Test {
    PersistentData() { Engine::PersistentFolder::Move(folder.Path()); }

    std::string TextOf(std::string_view file) const { return ReadFile(folder / file).value_or("no such file"); }
    // The order of a directory listing is not specified, so more than one name has to be compared
    // with UnorderedElementsAre.
    std::vector<std::string> FilesIn(std::string_view part) const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder / part)) {
            names.push_back(entry.path().filename());
        }
        return names;
    }
    static int CoinsIn(std::string_view file) { return Files::LoadObjectFromPersistentDataPath<Store>(file).coins; }
    // As if the game started again: another name of the folder makes it forget what it knows.
    static void Restart() { Engine::PersistentFolder::Move(Engine::PersistentFolder::Path() + "/."); }

    Engine::TestScene scene;
    Engine::TestFolder folder;
};

TEST_F(PersistentData, LiesInTheFolderOfTheAccount) {
    // This question alone makes the provider file and the Internal folder, which are looked at
    // next.
    EXPECT_FALSE(Files::Exists("Shop.json"));
    EXPECT_EQ(TextOf("lastUsedAccountProviderFilename.json"), "{\n  \"providerType\": \"Internal\"\n}");
    EXPECT_THAT(FilesIn("Internal"), ElementsAre());

    Files::SaveObjectToPersistentDataPath(Store{7, Surface::Sand}, "Shop.json");
    // Sand is written as 1, its place in the enum, while the provider file above holds a name.
    EXPECT_EQ(TextOf("Internal/Shop.json"), "{\n  \"coins\": 7,\n  \"surface\": 1\n}");
    EXPECT_EQ(CoinsIn("Shop.json"), 7);
    EXPECT_EQ(Files::LoadScriptableObjectFromPresistentDataPath<Store>("Shop.json")->surface, Surface::Sand);

    Files::DeleteObjectFromPersistentDataPath("Shop.json");
    EXPECT_FALSE(Files::Exists("Shop.json"));
    EXPECT_EQ(CoinsIn("Shop.json"), 0);
}

TEST_F(PersistentData, FollowsThePlayerToTheGameServiceAndStaysThere) {
    Files::SaveObjectToPersistentDataPath(Store{1}, "A.json");
    Files::SaveObjectToPersistentDataPath(Store{2}, "B.json");

    // The first link renames the whole Internal folder, so both files move at once and an empty
    // Internal is made anew.
    Files::SetAccountProvider(true);
    EXPECT_THAT(FilesIn("GameService"), UnorderedElementsAre("A.json", "B.json"));
    EXPECT_THAT(FilesIn("Internal"), ElementsAre());
    EXPECT_EQ(CoinsIn("B.json"), 2);

    // The files stay with the game service, so the local player starts with none and B.json reads
    // as a new Store with 0 coins.
    Files::SetAccountProvider(false);
    EXPECT_EQ(CoinsIn("B.json"), 0);
    Files::SaveObjectToPersistentDataPath(Store{3}, "B.json");

    Restart();
    EXPECT_EQ(CoinsIn("B.json"), 3);
    // The GameService folder exists by now, so nothing is moved: B.json is 2 again, and the local
    // one with 3 stays in Internal.
    Files::SetAccountProvider(true);
    Restart();
    EXPECT_EQ(CoinsIn("A.json"), 1);
    EXPECT_EQ(CoinsIn("B.json"), 2);
    EXPECT_THAT(FilesIn("Internal"), ElementsAre("B.json"));
}

TEST_F(PersistentData, StaysWhereItIsWhenTheAccountIsAboutToBeRestored) {
    Files::SaveObjectToPersistentDataPath(Store{1}, "A.json");
    Files::SetAccountProvider(true, true);
    // Checked before any path is asked for, because the Exists below makes the folder.
    EXPECT_FALSE(Files::HasGameSeviceFolder());
    EXPECT_FALSE(Files::Exists("A.json"));
    EXPECT_TRUE(Files::HasGameSeviceFolder());
    EXPECT_THAT(FilesIn("Internal"), ElementsAre("A.json"));

    Files::SaveObjectToPersistentDataPath(Store{5}, "B.json");
    // B.json is now in both folders. Only A.json may move, and the 5 coins of the game service
    // must survive.
    folder.Write("Internal/B.json", "{}");
    Files::MoveAllFromInternalToGameService();
    EXPECT_THAT(FilesIn("Internal"), ElementsAre("B.json"));
    EXPECT_EQ(CoinsIn("A.json"), 1);
    EXPECT_EQ(CoinsIn("B.json"), 5);
}

TEST_F(PersistentData, DamagedFilesReadAsNewObjectsAndAreKeptAside) {
    // An empty file, one that was cut off, a list in place of an object, and a member of the wrong
    // type.
    for (const std::string text : {"", "{\"coins\": 7", "[1, 2]", "{\"coins\": \"many\"}"}) {
        folder.Write("Internal/Shop.json", text);
        EXPECT_EQ(CoinsIn("Shop.json"), 0) << text;
        EXPECT_THAT(scene.TakeErrors(), ElementsAre(HasSubstr("Shop.json"))) << text;
        Files::SaveObjectToPersistentDataPath(Store{}, "Shop.json");
        // The copy holds the text of this round, so it has replaced the copy of the round before.
        EXPECT_EQ(TextOf("Internal/Shop.json.damaged"), text);
    }
    folder.Write("Internal/Shop.json", R"({"coins": 7, "gems": 3})");
    EXPECT_EQ(CoinsIn("Shop.json"), 7) << "An unknown member is no damage";
}

TEST_F(PersistentData, OldFileStaysWhenTheNewOneCantBeWritten) {
    Files::SaveObjectToPersistentDataPath(Store{1}, "Shop.json");
    // A folder with a file in it takes the name Shop.json.new, which makes the next save fail.
    folder.Write("Internal/Shop.json.new/blocker", "");
    Files::SaveObjectToPersistentDataPath(Store{2}, "Shop.json");
    EXPECT_EQ(CoinsIn("Shop.json"), 1);
}

TEST_F(PersistentData, UnknownAccountProviderMeansTheLocalOne) {
    // No JSON at all, a name that isn't in the enum, and a number outside it. Both folders hold an
    // A.json, so the 2 coins show that the local one was read.
    for (const std::string text : {"nonsense", R"({"providerType": "Moon"})", R"({"providerType": 7})"}) {
        folder.Write("lastUsedAccountProviderFilename.json", text);
        folder.Write("GameService/A.json", R"({"coins": 1})");
        folder.Write("Internal/A.json", R"({"coins": 2})");
        Restart();
        EXPECT_EQ(CoinsIn("A.json"), 2);
        scene.TakeErrors();
    }
}

TEST_F(PersistentData, ListSavesItselfAfterEveryChange) {
    // Builds a second list from the same file, so it shows what is on disk and not what list holds
    // in memory.
    const auto saved = [&] { return Cache::CacheList<std::string>("New.json").Values(); };
    Cache::CacheList<std::string> list("New.json");
    EXPECT_EQ(TextOf("Internal/New.json"), "[]");

    list.Add({"Club", "Ball", "Club", "Glove"});
    EXPECT_FALSE(list.AddUnique("Ball"));
    EXPECT_TRUE(list.AddUnique("Tee"));
    EXPECT_THAT(saved(), ElementsAre("Club", "Ball", "Club", "Glove", "Tee"));
    // Only the first of the two goes; the Club behind Ball stays.
    EXPECT_TRUE(list.Remove("Club"));
    EXPECT_FALSE(list.Remove("Cap"));
    EXPECT_THAT(saved(), ElementsAre("Ball", "Club", "Glove", "Tee"));
    // Cap is not in the list and is passed over. Club and Glove are left, and the next Add puts a
    // second Club at the end.
    list.Remove({"Tee", "Cap", "Ball"});
    list.Add("Club");
    EXPECT_EQ(list.ToString(), "[CacheList]: Collection of string with 3 elements:\n\nClub\nGlove\nClub");
    EXPECT_TRUE(list.RemoveAll("Club"));
    EXPECT_THAT(saved(), ElementsAre("Glove"));
    list.Clear();
    EXPECT_THAT(saved(), ElementsAre());
}

}  // namespace
}  // namespace Pendra::Utilities
