/*
 * Checks that preferences come back from their file after a restart, and that a file that can't be
 * used is kept under another name while a new one takes its place. Restart plays a new start of
 * the game by moving the persistent folder away and back. The last test checks the replacing and
 * reading of files on their own.
 */
#include "engine/Preferences.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/Files.h"
#include "engine/Log.h"
#include "engine/PersistentFolder.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Engine {
namespace {

struct PreferencesTest : testing::Test {
    PreferencesTest() { Restart(); }

    // As after a new start of the game: nothing is known but what the folder holds.
    void Restart() {
        PersistentFolder::Move(elsewhere.Path());
        // Called for its effect, not its answer: Preferences has to be used while the other folder
        // is set, or it might not notice the move.
        Preferences::Has("");
        PersistentFolder::Move(folder.Path() + "/");
    }

    TestFolder folder, elsewhere;
};

TEST_F(PreferencesTest, AreFoundAgainAtTheNextStart) {
    Preferences::SetNumber("Master Volume", 0.3f);
    // JSON has no way to write NaN, so this entry must not spoil the file for the others.
    Preferences::SetNumber("broken", std::nanf(""));
    Preferences::SetText("settings.graphics", "High \"1\"");
    Preferences::SetText("gone", "");
    Preferences::Remove("gone");
    Restart();
    EXPECT_EQ(Preferences::GetNumber("Master Volume", 1), 0.3f);
    EXPECT_EQ(Preferences::GetText("settings.graphics"), "High \"1\"");
    EXPECT_FALSE(Preferences::Has("gone"));

    EXPECT_EQ(Preferences::GetNumber("missing", 0.5f), 0.5f);
    // A value of the other kind counts as missing.
    EXPECT_EQ(Preferences::GetText("Master Volume", "a text"), "a text");
}

TEST_F(PreferencesTest, KeepADamagedFileAside) {
    folder.Write("preferences.json", "{\"Master Volume\": 0.");
    std::string logged;
    const LogReader before = SetLogReader([&](LogLevel, std::string_view line) { logged = line; });
    Restart();
    Preferences::SetNumber("Master Volume", 1);
    // The reader refers to the local string, so the former one has to be back before the test
    // ends.
    SetLogReader(before);
    EXPECT_NE(logged.find("preferences.json"), logged.npos);
    EXPECT_EQ(ReadFile(folder / "preferences.json.damaged"), "{\"Master Volume\": 0.");
    Restart();
    EXPECT_EQ(Preferences::GetNumber("Master Volume"), 1);
}

TEST_F(PreferencesTest, KeepAFileAsideThatCantBeRead) {
    // Makes preferences.json a folder, which is then set aside with its contents.
    folder.Write("preferences.json/inside", "a folder in its place");
    const LogReader before = SetLogReader([](LogLevel, std::string_view) {});
    Restart();
    Preferences::SetNumber("Master Volume", 1);
    SetLogReader(before);
    EXPECT_EQ(ReadFile(folder / "preferences.json.damaged/inside"), "a folder in its place");
    Restart();
    EXPECT_EQ(Preferences::GetNumber("Master Volume"), 1);
}

TEST(Files, AFailedWriteLeavesTheOldFile) {
    const TestFolder folder;
    EXPECT_TRUE(ReplaceFile(folder / "file", "old"));
    std::filesystem::create_directory(folder / "file.new");  // nothing can be written there
    EXPECT_FALSE(ReplaceFile(folder / "file", "new"));
    EXPECT_EQ(ReadFile(folder / "file"), "old");
    EXPECT_EQ(ReadFile(folder / "none"), std::nullopt);
    EXPECT_EQ(ReadFile(folder.Path()), std::nullopt);
}

}  // namespace
}  // namespace Pendra::Engine
