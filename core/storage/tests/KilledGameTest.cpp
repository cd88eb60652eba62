// What is left of the player's files when the game is killed in the middle of its work on them.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <functional>

#include "core/storage/PersistentDataUtility.h"
#include "engine/PersistentFolder.h"
#include "engine/TestScene.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Utilities {
namespace {

using Files = PersistentDataUtility;
using testing::AnyOf;

// Plays the work in a process of its own and kills it before its system call of that number. False if it was done
// before.
bool KillBeforeCall(int number, const std::function<void()>& work) {
    const pid_t game = fork();
    if (game == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    int status = 0;
    waitpid(game, &status, 0);
    for (int stop = 0; stop < 2 * number && WIFSTOPPED(status); ++stop) {  // each call stops when it begins and ends
        ptrace(PTRACE_SYSCALL, game, nullptr, nullptr);
        waitpid(game, &status, 0);
    }
    if (!WIFSTOPPED(status)) {
        EXPECT_EQ(status, 0);
        return false;
    }
    kill(game, SIGKILL);
    waitpid(game, &status, 0);
    return true;
}

struct KilledGame : testing::Test {
    // Kills the work at each of its system calls, each time with the same files before, and checks what is left.
    void KillEverywhere(const std::function<void()>& prepare, const std::function<void()>& work,
                        const std::function<void()>& check) const {
        int calls = 0;
        for (bool killed = true; killed && !testing::Test::HasFailure(); ++calls) {
            for (const auto& entry : std::filesystem::directory_iterator(folder.Path())) {
                std::filesystem::remove_all(entry);
            }
            Restart();
            prepare();
            killed = KillBeforeCall(calls, work);
            Restart();
            SCOPED_TRACE("killed at call " + std::to_string(calls));
            check();
        }
        EXPECT_GT(calls, 10);
    }
    void Restart() const { Engine::PersistentFolder::Move(folder.Path() + (++starts % 2 ? "/." : "")); }

    static void Save(int value, std::string_view file) { Files::SaveObjectToPersistentDataPath(value, file); }
    static int Read(std::string_view file) { return Files::LoadObjectFromPersistentDataPath<int>(file); }

    Engine::TestScene scene;
    Engine::TestFolder folder;
    mutable int starts = 0;
};

TEST_F(KilledGame, KeepsOldOrNewFilesWhileTheAccountIsLinked) {
    KillEverywhere(
        [] {
            Save(1, "A.json");
            Save(2, "B.json");
        },
        [] {
            Save(10, "A.json");
            Files::SetAccountProvider(true);
            Save(20, "B.json");
        },
        [] {
            EXPECT_THAT(Read("A.json"), AnyOf(1, 10));
            EXPECT_THAT(Read("B.json"), AnyOf(2, 20));
            Files::SetAccountProvider(true);
            EXPECT_NE(Read("A.json") * Read("B.json"), 0) << "Files were left behind";
        });
}

TEST_F(KilledGame, KeepsTheLinkedFilesWhileTheAccountIsUnlinked) {
    KillEverywhere(
        [] {
            Save(1, "A.json");
            Files::SetAccountProvider(true);
        },
        [] {
            Files::SetAccountProvider(false);
            Save(3, "A.json");
        },
        [] {
            EXPECT_THAT(Read("A.json"), AnyOf(1, 0, 3));
            Files::SetAccountProvider(true);
            EXPECT_EQ(Read("A.json"), 1);
        });
}

}  // namespace
}  // namespace Pendra::Utilities
