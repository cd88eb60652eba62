/*
 * Checks how two kinds of singleton choose their current object. A system becomes the instance
 * when it is added with AddSystem, while a plain Singleton takes over as soon as an object of it
 * is built. In both, the newest object wins, and when it goes the instance is null.
 */
#include "core/singletons/Singleton.h"

#include <gtest/gtest.h>

#include "core/singletons/TestSystems.h"

namespace Pendra::Utilities {
namespace {

class ScoreSystem : public SingletonMonoBehaviour<ScoreSystem> {
public:
    int preparations = 0;

private:
    void OnAwake() override { ++preparations; }
};

TEST(SingletonMonoBehaviour, LastOneThatAsksForItIsTheInstance) {
    Engine::TestScene scene;
    EXPECT_FALSE(ScoreSystem::InstanceExists());
    auto& unregistered = scene.Add<ScoreSystem>();
    EXPECT_EQ(unregistered.preparations, 1);
    EXPECT_EQ(ScoreSystem::Instance(), nullptr);

    AddSystem<ScoreSystem>(scene);
    auto& last = AddSystem<ScoreSystem>(scene);
    EXPECT_EQ(ScoreSystem::Instance(), &last);

    // The system added before is still in the scene but does not take its place back.
    Destroy(last);
    EXPECT_FALSE(ScoreSystem::InstanceExists());
    EXPECT_EQ(ScoreSystem::Instance(), nullptr);
}

TEST(SingletonMonoBehaviour, KnowsWhenTheGameIsQuitting) {
    Engine::TestScene scene;
    AddSystem<ScoreSystem>(scene);
    EXPECT_FALSE(ScoreSystem::IsApplicationQuitting());
    Engine::Application::Quit();
    EXPECT_TRUE(ScoreSystem::IsApplicationQuitting());
    // Adding a system after the quit clears the flag again.
    AddSystem<ScoreSystem>(scene);
    EXPECT_FALSE(ScoreSystem::IsApplicationQuitting());
}

struct LoaderTimes : Singleton<LoaderTimes> {};

TEST(Singleton, NewObjectReplacesTheInstance) {
    EXPECT_EQ(LoaderTimes::Instance(), nullptr);
    auto& first = LoaderTimes::CreateInstance();
    EXPECT_EQ(LoaderTimes::Instance(), &first);
    {
        // Built without CreateInstance, yet it replaces first until the block ends.
        const LoaderTimes own;
        EXPECT_EQ(LoaderTimes::Instance(), &own);
    }
    EXPECT_EQ(LoaderTimes::Instance(), nullptr);
}

}  // namespace
}  // namespace Pendra::Utilities
